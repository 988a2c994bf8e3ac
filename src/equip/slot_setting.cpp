/*
 * Runs the window in which a material is set into one slot of a piece, composed from its parts, or
 * traced to the quests that give it. open() stores the wish and build() draws the upper plate from
 * it; openRecipes() moves that plate up and starts a stack of recipe panels beneath. Pressing a
 * part that has its own recipe adds a panel, while other parts show their places inside the
 * current one. set() and compose() go through the server: success updates the stored counts, and a
 * refusal leads to showTruth(), which reloads them and redraws. Callbacks refer to panels by
 * index, since the list grows and shrinks.
 */
#include "equip/slot_setting.h"

#include "engine/tween.h"
#include "equip/drop_stages.h"
#include "equip/growth.h"
#include "server/loaders.h"
#include "server/master_rows.h"
#include "server/player_story.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/screen_pages.h"
#include "shell/setting.h"
#include "shell/shields.h"
#include "shell/sound_effects.h"
#include "shell/words.h"
#include "ui/general_button.h"
#include "ui/item_thumb.h"
#include "ui/menu.h"
#include "ui/notice.h"
#include "ui/panel_texts.h"
#include "ui/popup.h"
#include "ui/push.h"
#include "ui/row_list.h"
#include "ui/title.h"
#include "windows/guide/guidance.h"
#include "windows/guide/weapon_lessons.h"

namespace {

// The panels are of dark wood.
constexpr Color plain = white, faint{222, 196, 164}, better{170, 205, 255}, lacking{255, 110, 100},
                enough{150, 240, 130};
// plateHeight and panelHeight are used to place the centres of the upper plate and the panels, so
// they have to match the height of the images.
constexpr double raisedGap = 2, plateHeight = 160, panelHeight = 220;

// Decides whether an item can be composed: it governs the second button on the plate and what
// pressing a part opens.
bool hasRecipe(const Value& item) { return !item["recipe"].text("").empty(); }

// The centre of the plate once it sits just below the header. With a header of 50 that is 50 + 80
// + 2 = 132.
double raisedY() { return setting().HEADER_HEIGHT + plateHeight / 2 + raisedGap; }

}  // namespace

// The recipe is stored as text inside the item and parsed here. A lone part may be written as an
// object instead of a list; {"cost":500,"recipe":{"no":7,"qty":2}} gives one part, two of item 7,
// and a cost of 500.
SlotSetting::Recipe SlotSetting::Recipe::of(const Value& item) {
    Value written = Value::parse(item["recipe"].text(""));
    Recipe recipe = {.parts = {}, .cost = written["cost"].num(0)};
    const Value& parts = written["recipe"];
    auto add = [&](const Value& part) { recipe.parts.push_back({part["no"].whole(), part["qty"].whole()}); };
    if (parts.isObject()) add(parts);
    for (const Value& part : parts.items())
        add(part);
    return recipe;
}

// The wish and its material must be set before build(), which reads both. isRaised_ is reset so
// that the plate starts in the middle again, whatever the last use left.
void SlotSetting::open(const Wish& wish, std::function<void(bool)> onClose) {
    wish_ = wish;
    material_ = getITEMMASTER(wish.material);
    isRaised_ = false;
    begin(std::move(onClose));
    build();
    makePopupWindowTransition(plate_);
}

// Draws the window anew, for open() and after a composition. The plate goes where isRaised_ says,
// so after a composition it is at the top at once. The stack is made after the plate and starts
// empty, in step with panels_.
void SlotSetting::build() {
    all_->clear();
    panels_.clear();
    addVeil(all_, 120);
    plate_ = Group::make(all_, screenWidth / 2, isRaised_ ? raisedY() : screenHeight / 2 - 20);
    fillPlate();
    stack_ = Group::make(all_);
}

// Kept apart from build() so that showTruth() can renew the numbers while the plate and the recipe
// panels stay in place.
void SlotSetting::fillPlate() {
    plate_->clear();
    touchOff(setImage(plate_, "image/ui/equip/mix/base_top.png", 0, 0, 0.5));
    addMaterial(plate_);
    addDescription(plate_);
    addButtons(plate_);
}

void SlotSetting::addMaterial(const Ref<Group>& plate) {
    setCloseButton(plate, 146, -72, [this] { close(); });
    auto thumb = makeItemThum(plate, -112, -38, wish_.material);
    thumb->fit(60);
    leftLabel(plate, material_["name"].text(""), -74, -62, 15, white, 180);
    leftText(plate, "所持数:", -74, -44, 10, faint);
    auto owned = leftLabel(plate, std::to_string(ownedCount(wish_.material)), -39, -44, 12, tone::power, 24);
    // The texts of this row follow one another by their measured width: if the count is 14 wide,
    // the next label starts at -34 + 14 = -20.
    double left = -34 + owned->shownWidth();
    int level = material_["equipLevel"].whole();
    // The piece is loaded afresh, not remembered, so the colour follows its present level. The
    // result only colours the number; whether the material may be set is settled by the server's
    // answer to set().
    bool isReady = loadEquipsData(wish_.equip).lv >= level;
    auto words = leftText(plate, "セット可能熟練Lv:", left, -44, 10, faint);
    leftLabel(plate, std::to_string(level), left + 2 + words->shownWidth(), -44, 12,
              isReady ? tone::power : lacking);
    // A material without drop data gets no button for its places.
    if (material_["drop"].text("").empty()) return;
    auto where = makeGeneralButton(plate, "image/ui/button/button_r_l.png", 124, -44, "入手方法",
                                   {.size = 10, .scaleX = 0.33, .scaleY = 0.33});
    Push(where, [this](PressEvent&) { showPlaces(); });
}

void SlotSetting::addDescription(const Ref<Group>& plate) {
    constexpr double x = 34, top = -29, width = 210, height = 96;
    Rectangle::make(plate, x - width / 2, top, width, height, {40, 20, 8, 90}, 5);
    // Without a list of stats in the wish, the material's own description fills the box; with one,
    // the box lists what the material adds.
    if (wish_.stats.isAbsent()) {
        newText(plate, material_["info"].text(""), x, top + height / 2,
                {.size = 12, .color = plain, .width = 200});
        return;
    }
    std::vector<std::pair<std::string, double>> lines;
    for (const StatusName& stat : getStatusName()) {
        bool isRaised = std::ranges::any_of(wish_.stats.items(),
                                            [&](const Value& name) { return name.text("") == stat.key; });
        // A stat is listed if the wish names it and the material has something written for it. A
        // written 0 still counts: it appears as ＋0 in the faint colour.
        if (isRaised && !material_[stat.key].text("").empty())
            lines.emplace_back(stat.name, material_[stat.key].num(0));
    }
    auto list = RowList::make(
        plate, {.area = {x, top + 4, width, height - 8}, .rowHeight = 17, .bar = ScrollView::thinBar()});
    fillList(list, std::move(lines), [](const Ref<Group>& row, const std::pair<std::string, double>& line) {
        leftText(row, line.first, -96, 0, 12, plain);
        rightText(row, "＋" + numberText(line.second), 92, 0, 13, line.second > 0 ? better : faint);
        Rectangle::make(row, -98, 7.5, 196, 0.5, {200, 160, 110, 150});
    });
}

void SlotSetting::addButtons(const Ref<Group>& plate) {
    bool isMade = hasRecipe(material_);
    // A single button stands lower, at 33; with a second one below at 46 it moves up to 11 to make
    // room.
    auto button = makeGeneralButton(plate, "image/ui/button/button_y.png", -112, isMade ? 11 : 33, "セット",
                                    {.size = 14});
    // Slots are counted from 1 in the wish and from 0 in the piece, so slot 3 is slots[2]; a wish
    // with slot 0 would reach outside. A number of 0 or less marks an empty slot.
    bool isEmpty = loadEquipsData(wish_.equip).slots[std::size_t(wish_.slot - 1)].no <= 0;
    // The button acts only if the material is owned and the slot is empty; otherwise it gets no
    // handler.
    if (ownedCount(wish_.material) > 0 && isEmpty)
        Push(button, [this](PressEvent&) { set(); });
    else
        button->changeEffect();
    if (isLearningToPromote()) guideTo(button, "weaponMix-6", {.x = 250});
    if (!isMade) return;
    auto make = makeGeneralButton(plate, "image/ui/button/button_b.png", -112, 46, "合成", {.size = 14});
    Push(make, [this](PressEvent&) { openRecipes(); });
}

void SlotSetting::showPlaces() {
    auto popup = makePopupWindow(Group::make(screen_.gm.front_ui),
                                 {.width = 220, .height = 250, .close = PopupStyle::Close::cross});
    setWindowTitle(popup, "入手方法", 0, -125);
    auto list =
        RowList::make(popup, {.area = {0, -104, 216, 220}, .rowHeight = 34, .bar = ScrollView::thinBar()});
    // Lists campaign stages from the material's own data, without asking the server as showWhere()
    // does.
    fillList(list, stagesThatDrop(material_),
             [this](const Ref<Group>& row, const Stage& stage) { addStageRow(screen_, row, stage, 200); });
}

void SlotSetting::set() {
    // Taken before the request, because the stored count is updated from both the number known
    // until now and the new one in the reply.
    int known = ownedCount(wish_.material);
    screen_.ask("equipment.php",
                command("seteq", {{"eqid", wish_.equip}, {"eq", wish_.slot}, {"item", wish_.material}}),
                [this](const Value&) {
                    screen_.gm.sound->play("sound/ui/equip_matset.wav");
                    // Set before close(), so that the change is already noted when the window
                    // goes.
                    hasChanged_ = true;
                    // The flag is set once; later materials find it there and leave it alone.
                    if (!tutorialEndCheck() && !checkPlayerFlags("weaponSlotSet"))
                        setPlayerFlags("weaponSlotSet", true);
                    close();
                    makeNotice(material_["name"].text("") + "\nを セットしました");
                },
                {.keep =
                     [known](const Value& reply) {
                         keepCount(reply["no"].whole(), known, reply["qty"]);
                         keepPiece(reply["equip"]);
                     },
                 .onRefusal = [this](const Value& reply) { showTruth(messageOf(reply, "エラー")); },
                 .isDeed = true});
}

// The window stays as it stands, with the numbers that hold.
void SlotSetting::showTruth(const std::string& reason) {
    // Everything the window shows about possessions is put in doubt and fetched again before
    // anything is redrawn; the reason is shown once that has settled.
    setTopValue(true);
    doubtPossessions();
    settleDoubts([=, this, all = all_] {
        // The window may have been closed while the data was loading, and its groups must not be
        // drawn into then.
        if (!alive(all)) return;
        makeNotice(reason);
        // If the piece no longer exists there is no slot left to fill, so the window closes and
        // only the notice remains.
        if (!loadEquipsData(wish_.equip).no) return close();
        fillPlate();
        // Panels that show a recipe carry owned counts and are drawn again. Those that show places
        // carry none and stay as they are.
        for (std::size_t panel = 0; panel < panels_.size(); panel++)
            if (panels_[panel].showsRecipe) showRecipe(panel);
    });
}

// Starts the stack over with the material's own recipe, whatever was opened before.
void SlotSetting::openRecipes() {
    stack_->clear();
    panels_.clear();
    addPanel(material_);
    // The exchange marks the plate as raised and tells whether it already was. Only the first call
    // moves the plate and the stack; a second press or the redraw after a composition changes the
    // contents without motion.
    if (std::exchange(isRaised_, true)) return;
    tweenTo(plate_, {.time = 200, .ease = Ease::outSine, .y = raisedY()});
    tweenFrom(stack_, {.time = 200, .ease = Ease::outSine, .y = 120, .alpha = 0.5});
}

void SlotSetting::addPanel(const Value& item) {
    // The centre that puts the panel's lower edge on the footer: with a screen of 568 and a footer
    // of 50, 568 - 50 - 110 = 408.
    double y = screenHeight - setting().FOOTER_HEIGHT - panelHeight / 2;
    Panel panel = {.item = item, .all = Group::make(stack_), .looked = {}, .area = {}};
    auto body = Group::make(panel.all, screenWidth / 2, y);
    touchOff(setImage(body, "image/ui/equip/mix/base_bottom.png", 0, 0, 0.5));
    newText(body, "入手方法", -116, -92, {.size = 10, .color = plain});
    setImage(body, "image/ui/equip/mix/getthumbg.png", -118, -52, 0.5);
    setImage(body, "image/ui/equip/mix/getthumbg_arrow.png", -79, -52, 0.5);
    // The item on the left and the area on the right are separate groups, so each can be cleared
    // without redrawing the frame.
    panel.looked = Group::make(body);
    panel.area = Group::make(body, 40, 0);
    setBackButton(panel.all, [this](PressEvent&) { close(); });
    // The panel has to be in the list before showRecipe(), which finds it by index. Adding may
    // move the other panels in memory, which is why handlers keep the index and not a reference.
    panels_.push_back(std::move(panel));
    showRecipe(panels_.size() - 1);
}

// Shows the item that the right side is about: the panel's own item beside its recipe, or a part
// while its places are listed.
void SlotSetting::showLooked(std::size_t panel, const Value& item) {
    const Ref<Group>& looked = panels_[panel].looked;
    looked->clear();
    auto thumb = makeItemThum(looked, -118, -52, item["no"]);
    thumb->fit(48);
    fitWords(newText(looked, item["name"].text(""), -118, -12,
                     {.size = 9, .color = tone::power, .outline = Outline::Kind::dark}),
             60);
    Push(thumb, [this, panel](PressEvent&) { pressLooked(panel); });
}

// From where something is found back to the recipe, and from there to the panel beneath; the first one tells
// where its own item is found.
void SlotSetting::pressLooked(std::size_t panel) {
    if (!panels_[panel].showsRecipe) return showRecipe(panel);
    if (panel == 0) return showWhere(0, panels_[0].item);
    // The groups on screen are removed first, then the entry. The panel beneath was not cleared
    // when this one was laid over it, so it reappears as it was left.
    del(panels_.back().all);
    panels_.pop_back();
}

void SlotSetting::showRecipe(std::size_t index) {
    Panel& panel = panels_[index];
    // pressLooked() and showTruth() go by this flag, so it has to change together with the
    // contents of the area.
    panel.showsRecipe = true;
    showLooked(index, panel.item);
    panel.area->clear();
    Recipe recipe = Recipe::of(panel.item);
    leftText(panel.area, panel.item["name"].text(""), -104, -96, 13, plain, 130);
    rightText(panel.area, "必要素材", 88, -94, 11, faint);
    auto list = RowList::make(panel.area,
                              {.area = {0, -84, 215, 152}, .rowHeight = 54, .bar = ScrollView::thinBar()});
    fillList(list, recipe.parts,
             [this, index](const Ref<Group>& row, const Recipe::Part& part) { addPart(row, index, part); });
    setImage(panel.area, "image/ui/equip/mix/price_back.png", -32, 88, 0.5);
    leftText(panel.area, "必要", -100, 88, 11, plain);
    scaleToWidth(setImage(panel.area, "image/ui/general/icon_gold.png", -62, 88), 16);
    rightText(panel.area, number_format(recipe.cost), 36, 88, 13, plain);
    auto run = setImage(panel.area, "image/ui/equip/mix/bt_mixrun.png", 78, 88, 0.5);
    // The handler keeps its own copy of the item, because a successful composition clears panels_
    // while the window is rebuilt.
    Push(run, [this, item = panel.item](PressEvent&) { compose(item); });
}

void SlotSetting::addPart(const Ref<Group>& row, std::size_t panel, const Recipe::Part& part) {
    Value item = getITEMMASTER(part.no);
    int owned = ownedCount(part.no);
    // Colours the needed number and changes the thumb if too few are owned: a need of 3 with 5
    // owned reads 3/5 in the colour for enough, with 2 owned 3/2 in the one for lacking.
    bool isEnough = owned >= part.qty;
    auto thumb = makeItemThum(row, -82, 0, part.no);
    thumb->fit(44);
    if (!isEnough) thumb->changeEffect();
    leftText(row, item["name"].text(""), -54, -9, 12, plain, 130);
    auto needed = leftText(row, std::to_string(part.qty), -54, 9, 13, isEnough ? enough : lacking);
    leftText(row, "/" + std::to_string(owned), -53 + needed->shownWidth(), 9, 13, plain, 40);
    // A part with a recipe opens a panel of its own on top; one without shows its places in this
    // panel, from which pressing the item on the left leads back.
    Push(thumb, [=, this](PressEvent&) { hasRecipe(item) ? addPanel(item) : showWhere(panel, item); });
}

// Turns the panel from its recipe to the places of one item. The heading is drawn at once and the
// list follows with the reply.
void SlotSetting::showWhere(std::size_t index, const Value& item) {
    Panel& panel = panels_[index];
    panel.showsRecipe = false;
    showLooked(index, item);
    panel.area->clear();
    leftText(panel.area, material_["name"].text(""), -104, -96, 12, plain, 200);
    leftLabel(panel.area, item["name"].text("") + " の入手クエスト", -104, -79, 11, tone::power, 200);
    // Also serves as the answer to a refusal, so the campaign stages, which need no server, are
    // listed even then. The panel may have been removed before the reply comes, hence the test.
    auto fill = [=, this, area = panel.area](const Value& reply) {
        if (alive(area)) fillWhere(area, item, reply["list"]);
    };
    screen_.ask("inventory.php", command("checkDropEx", {{"no", item["no"]}}), fill, {.onRefusal = fill});
}

// Special quests and whatever else the server names come first, then the stages of the campaign.
void SlotSetting::fillWhere(const Ref<Group>& area, const Value& item, const Value& others) {
    // One row of the list: a nonzero stage.no marks a campaign stage, otherwise the row is drawn
    // from other.
    struct Place {
        Value other;
        Stage stage;
    };
    std::vector<Place> places;
    for (const Value& other : others.items()) {
        // An entry with a chapter is looked up as a campaign stage and left out if no such stage
        // is found. One without a chapter is kept as the server sent it.
        Stage stage = other.has("chapter") ? loadCampaingMaster(other["stage"].whole()) : Stage();
        if (!other.has("chapter") || stage.no) places.push_back({other, stage});
    }
    // Where the stages from the item's own data begin. With two entries from the server it is 2,
    // and the dividing line is drawn at the top of the third row; with none it is 0, and the test
    // for i > 0 keeps a line from heading the list.
    std::size_t firstOfCampaign = places.size();
    for (const Stage& stage : stagesThatDrop(item))
        places.push_back({{}, stage});
    if (places.empty()) {
        newText(area, "入手できるクエストがありません", 0, 10, {.size = 12, .color = plain});
        return;
    }
    auto list =
        RowList::make(area, {.area = {0, -66, 215, 166}, .rowHeight = 34, .bar = ScrollView::thinBar()});
    // The places are copied into the handler, so rows can be filled after this method has
    // returned.
    list->fill(places.size(), [=, this](const Ref<Group>& row, std::size_t i) {
        if (i == firstOfCampaign && i > 0) scaleToWidth(setImage(row, "image/ui/line/line.png", 0, -17), 190);
        if (places[i].stage.no)
            addStageRow(screen_, row, places[i].stage, 196);
        else
            addOtherPlace(row, places[i].other);
    });
}

void SlotSetting::addOtherPlace(const Ref<Group>& row, const Value& place) {
    bool isOrdeal = place["cate"].text("") == "ordeal";
    // Only an ordeal can be closed, and one that does not say whether it is open counts as open.
    bool isClosed = isOrdeal && place["open"].whole(1) == 0;
    auto plate = addPlaceRow(row, place["name"].text(""), 196, [=, this] {
        if (isClosed) return makeNotice(messageOf(place, "今はいけません"));
        if (isOrdeal) {
            screen_.gm.setView("mode_adventure", toPage(HubPage::quests));
            return;
        }
        // An ordeal leads to the page of quests; anything else is entered directly. The stage
        // number is set again from the server's entry, so it holds even if the campaign data has
        // no such stage, and the map number falls back to that data if the entry has none.
        Stage stage = loadCampaingMaster(place["stage"].whole());
        stage.no = place["stage"].whole();
        stage.mapno = place["mapno"].whole(stage.mapno);
        goToStage(screen_, stage);
    });
    if (isClosed)
        changeEffect(plate);
    else if (isOrdeal)
        plate->fill = {150, 190, 255};
}

void SlotSetting::compose(const Value& item) {
    // Copied before the request, as the notice comes after build() has cleared the button whose
    // handler holds the item.
    std::string name = item["name"].text("");
    screen_.ask("equipment.php", command("composition", {{"no", item["no"]}}),
                [=, this](const Value&) {
                    screen_.gm.sound->play("sound/ui/equip_mix.wav");
                    setTopValue(true);
                    // Everything is drawn again because the counts of both the parts and the
                    // product have changed. Deeper panels are dropped, and the player is back at
                    // the recipe of the window's own material.
                    build();
                    openRecipes();
                    makeNotice(name + "を合成しました");
                },
                {.keep = [](const Value& reply) { keepCounts(reply["item"]); },
                 .onRefusal =
                     [this](const Value& reply) {
                         // The codes for a missing recipe, too little gold and missing parts get
                         // words of their own. showTruth() then reloads the counts, so the recipe
                         // shows what is really owned.
                         showTruth(refusalText(reply, {{"recipe", "レシピがありません"},
                                                       {"money", getWord("gold") + "が足りません"},
                                                       {"item", "アイテムが足りません"}}));
                     },
                 .isDeed = true});
}
