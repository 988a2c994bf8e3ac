/*
 * Raises the level of a material that sits in one of a piece's six slots, by feeding owned items
 * for gold or in one go for gems. chooseSlot asks the server for the slot's sheet and build
 * redraws the window from it; without a sheet just the piece and its slots appear, waiting for a
 * choice. Feeding changes nothing but fed_, from which showProgress works out gauge, pips, cost
 * and gains. Either button leads through confirm, which asks for a preview and shows before and
 * after, to improve, which does the deed and returns to chooseSlot for fresh numbers.
 */
#include "equip/improvement.h"

#include "engine/strings.h"
#include "equip/growth.h"
#include "equip/growth_result.h"
#include "server/master_rows.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/outside.h"
#include "shell/services.h"
#include "shell/setting.h"
#include "shell/shields.h"
#include "shell/sound_effects.h"
#include "shell/words.h"
#include "ui/gauge.h"
#include "ui/general_button.h"
#include "ui/item_thumb.h"
#include "ui/menu.h"
#include "ui/message.h"
#include "ui/notice.h"
#include "ui/panel_texts.h"
#include "ui/push.h"
#include "ui/title.h"
#include "ui/window.h"

namespace {

constexpr double width = 290, upperHeight = 160, lowerHeight = 210;
constexpr int slotCount = 6;
// The food list is 150 high with rows of 42, so fewer than four show at once; five sliding rows
// cover what is seen at the start.
constexpr std::size_t slidingRows = 5;

constexpr double ringX = -68, ringY = 6;  // the piece, in the middle of its slots

// Three at the left of the piece, three at its right.
Point placeOf(int slot) {
    // Slots count from 1. Slot 5 gives side 1 and row (5 - 1) % 3 - 1 = 0, so it stands at (-68 +
    // 49, 6), level with the piece.
    double side = slot <= 3 ? -1 : 1, row = (slot - 1) % 3 - 1;
    return {ringX + 49 * side, ringY + 43 * row};
}

// Conditions on the item number, with the lower bound included and the upper one left out.
// fillFood uses them alone or joined.
constexpr const char* elixirs = "no >= 27010000 AND no < 27030000";
constexpr const char* materials = "no >= 24010000 AND no < 24030000";

// A short gleam now and then: it can be tapped.
void gleam(const Ref<ItemThumb>& thumb, int slot) {
    auto shine = [thumb] {
        for (const auto& part : {thumb->thum, thumb->frame})
            flash(part, 400, 1, 0.8);
    };
    // The wait grows with the slot, 90 for slot 1 and 540 for slot 6, so the gleams run round as a
    // wave. The first shine is called by hand because the repeat is set going at that moment, for
    // the rounds after it.
    after(90 * slot, thumb, [thumb, shine] {
        shine();
        every(4400, thumb, shine);
    });
}

// One after another, from the left.
void slideIn(const Ref<Group>& row, double index) {
    // Later rows start later and also take longer: row 0 takes 190 at once, row 4 waits 160 and
    // takes 350. The row's present x is where the movement ends.
    tweenFrom(row, {.time = 190 + 40 * index,
                    .delay = 40 * index,
                    .ease = Ease::outBack,
                    .x = row->x - 30,
                    .alpha = 0.25});
}

// The icon is placed from the number's centre and shown width at the time of the call, so the
// number needs its final text and place before this.
void addPrice(const Ref<Group>& parent, const char* icon, const Ref<Text>& number) {
    auto image = setImage(parent, std::string("image/ui/general/icon_") + icon + ".png", 0, number->y);
    scaleToWidth(image, 13);
    placeRight(image, number->x - number->shownWidth() / 2 - 2);
}

}  // namespace

void Improvement::open(int equip, int slot, const Value& check, std::function<void(bool)> onClose) {
    piece_ = loadEquipsData(equip);
    check_ = check;
    // build takes a present sheet as the sign that a slot is chosen, so one left from an earlier
    // piece has to go first.
    sheet_.reset();
    begin(std::move(onClose));
    slot_ = 0;
    // With a slot given, nothing is drawn here until the server has answered; slot 0 goes straight
    // to the view that lets the player choose.
    slot ? chooseSlot(slot, true) : build(true);
}

// slot_ and sheet_ change together, once the answer is in, so the old choice stands while the
// server is asked. A refusal falls back to slot 0 without a sheet, which is the choosing view. A
// message handed in goes before the refusal's own words, since it tells what led here.
void Improvement::chooseSlot(int slot, bool animate, const std::string& message) {
    auto show = [=, this](int chosen, std::optional<ImprovementSheet> sheet, const std::string& words) {
        slot_ = chosen;
        sheet_ = std::move(sheet);
        // The window may have been closed while the server was asked; the answer then has nothing
        // to draw on.
        if (!alive(all_)) return;
        build(animate);
        if (!words.empty()) makeNotice(words);
    };
    screen_.ask("materialimprove.php", command("check", {{"eqid", piece_.id}, {"slot", slot}}),
                [=](const Value& reply) { show(slot, ImprovementSheet::of(reply), message); },
                {.onRefusal = [=](const Value& reply) {
                    show(0, {}, message.empty() ? refusalText(reply) : message);
                }});
}

// Starts from nothing each time: the chosen food is forgotten and the piece is read again by its
// id, because after an improvement both are out of date.
void Improvement::build(bool animate) {
    all_->clear();
    fed_.clear();
    tab_ = Tab::elixirs;
    shownLevels_ = 0;
    piece_ = loadEquipsData(piece_.id);
    addVeil(all_, 120);
    // With a sheet the window moves up under the header to leave room for the food below; alone it
    // stands a little above the middle.
    double y = sheet_ ? setting().HEADER_HEIGHT + upperHeight / 2 + 6 : screenHeight / 2 - 30;
    auto window = Group::make(all_, screenWidth / 2, y);
    makeGeneralWindow(window, 0, 0, {.width = width, .height = upperHeight});
    setWindowTitle(window, getWord("mix") + "素材の強化", 0, -upperHeight / 2);
    addPiece(window);
    setCloseButton(window, width / 2 - 5, 5 - upperHeight / 2, [this] { close(); });
    if (animate) makePopupWindowTransition(window);
    // This view makes no gauge, cost or food list, so showProgress and feed must not be reached
    // from it.
    if (!sheet_) {
        setImage(window, "image/ui/equip/anvil.png", 70, 6, 0.5)->alpha = 0.3;
        setWindowTitle(all_, "強化する素材を選んで下さい", screenWidth / 2, y + upperHeight / 2 + 25, "long");
        return;
    }
    addSheet(window);
    addFood();
    // Must follow addSheet, whose gauge, cost and button it fills. False keeps the level-up sound
    // out of a freshly drawn window.
    showProgress(false);
}

void Improvement::addPiece(const Ref<Group>& window) {
    constexpr double x = ringX, y = ringY;
    auto ring = Circle::make(window, x, y, 29, {0, 0, 0, 60});
    ring->stroke = {255, 220, 60};
    ring->strokeWidth = 2;
    // The line runs from centre to centre, so it is drawn before the slots and the piece, which
    // then cover its ends.
    if (slot_) {
        Polygon::line(window, {{x, y}, placeOf(slot_)}, {255, 220, 60}, 2);
    }
    for (int slot = 1; slot <= slotCount; slot++)
        addSlot(window, slot);
    auto thumb =
        makeItemThum(window, x, y, piece_.no,
                     {.lv = piece_.lv, .evo = piece_.star, .hero = piece_.heroNo, .mix = piece_.color});
    thumb->fit(40);
}

// slot counts from 1, the piece's list from 0. The slot must hold a material for the answer to
// mean something, so addSlot and pressSlot look at its number first.
int Improvement::grade(int slot) const {
    return getITEMMASTER(piece_.slots[std::size_t(slot - 1)].no)["grade"].whole();
}

void Improvement::addSlot(const Ref<Group>& window, int slot) {
    const Equip::Material& material = piece_.slots[std::size_t(slot - 1)];
    auto [x, y] = placeOf(slot);
    auto thumb = makeItemThum(window, x, y, material.no, {.evo = material.lv});
    thumb->fit(33);
    if (slot == slot_) thumb->setSelectLine();
    if (material.no && grade(slot) >= check_["improveGrade"].whole())
        gleam(thumb, slot);
    else
        thumb->changeEffect();
    if (material.no && material.lv > 0)
        newText(window, "＋" + std::to_string(material.lv), x - 11, y - 13,
                {.size = 12, .color = white, .outline = Color{40, 130, 40}});
    // Slots that cannot be improved take the press too, since pressSlot then tells the reason.
    Push(thumb, [this, slot](PressEvent&) { pressSlot(slot); });
}

// Emptiness is tested before the grade, as an empty slot has no grade to compare. The limit is the
// same one that decides in addSlot which thumbs gleam: with improveGrade 3, a material of grade 2
// gets the notice and one of grade 3 is chosen.
void Improvement::pressSlot(int slot) {
    if (!piece_.slots[std::size_t(slot - 1)].no) return makeNotice("何もセットしていません");
    if (grade(slot) < check_["improveGrade"].whole())
        return makeNotice("レア" + check_["improveGrade"].text("") + "の素材から強化できます");
    chooseSlot(slot, true);
}

// The right half: how far the material is, what it would gain, and the two ways to get there.
void Improvement::addSheet(const Ref<Group>& window) {
    constexpr double x = 70;
    // This holder and the groups for pips and gains stay empty here; showProgress and showGains
    // clear and refill them whenever the food changes.
    gaugeHolder_ = Group::make(window, x, -49);
    pips_ = Group::make(window, x, -36);
    newText(window, numberText(sheet_->statusup) + "%UP", x, -24, {.size = 11, .color = tone::power});
    gains_ = Group::make(window, x, -16);
    improveButton_ =
        makeGeneralButton(window, "image/ui/button/button_y.png", 37, 45, "強化する", {.size = 13});
    Push(improveButton_, [this](PressEvent&) { pressImprove(); });
    auto maximum =
        makeGeneralButton(window, "image/ui/button/button_b.png", 105, 45, "最大強化", {.size = 13});
    // At the top the button changes its look but still answers, because pressMaximum has a notice
    // for that case.
    if (sheet_->isAtTop()) maximum->changeEffect();
    Push(maximum, [this](PressEvent&) { pressMaximum(); });
    cost_ = newText(window, "0", 42, 65, {.size = 11, .color = white});
    scaleToWidth(setImage(window, "image/ui/general/icon_gold.png", 23, 65), 13);
    // A usegem of 0 or less marks the top level, so a negative one is shown as 0.
    addPrice(
        window, "gem",
        newText(window, number_format(std::max(sheet_->usegem, 0.0)), 110, 65, {.size = 11, .color = white}));
}

void Improvement::addFood() {
    double y = setting().HEADER_HEIGHT + upperHeight + lowerHeight / 2 + 16;
    foodPart_ = Group::make(all_, screenWidth / 2, y);
    touchOff(makeGeneralWindow(foodPart_, 0, 0, {.width = width, .height = lowerHeight}));
    setWindowTitle(foodPart_, "強化素材を選択", 0, -lowerHeight / 2);
    // At the top there is nothing left to feed, so neither tabs nor a list are made, and without
    // rows nothing can call feed.
    if (sheet_->isAtTop()) {
        newText(foodPart_, "最大強化済みです", 0, 0, {.size = 16, .color = white});
        return;
    }
    food_ = RowList::make(foodPart_, {.area = {0, -54, 276, 150}, .rowHeight = 42});
    std::vector<Ref<GeneralButton>> tabs;
    // The words stand in the order of the Tab values, since a button's index is cast to Tab below.
    // Their x comes out as -80, 0 and 80.
    for (const char* word : {"全部", "秘薬", "素材"}) {
        std::string picture = tabs.empty() ? "button_b_l" : "button_y_l";
        double x = 80 * (double(tabs.size()) - 1);
        tabs.push_back(
            makeGeneralButton(foodPart_, "image/ui/button/" + picture + ".png", x, -72, word, {.size = 12}));
    }
    // Copies the list of tabs as it stands, so it has to be made after the loop has filled it. The
    // copy also lets the handlers use it after addFood has returned.
    auto light = [this, tabs] {
        for (std::size_t i = 0; i < tabs.size(); i++)
            i == std::size_t(tab_) ? tabs[i]->resetEffect() : tabs[i]->changeEffect();
    };
    for (std::size_t i = 0; i < tabs.size(); i++)
        Push(tabs[i], [=, this](PressEvent&) {
            // Set before the two calls, which both read it. fed_ is left alone: food chosen under
            // another tab still counts towards cost and progress.
            tab_ = Tab(i);
            light();
            fillFood();
        });
    light();
    fillFood();
}

void Improvement::fillFood() {
    // The joined filter is bracketed so that its OR holds together if further conditions are added
    // to it.
    std::string filter = tab_ == Tab::elixirs     ? elixirs
                         : tab_ == Tab::materials ? materials
                                                  : std::string("(") + elixirs + " OR " + materials + ")";
    auto items = loadItemsData({{filter}}, true);
    // Asked before the items are moved into the list, after which the vector could no longer tell.
    bool isEmpty = items.empty();
    // Up just while the list is first filled. Rows that are drawn later by the same function, as
    // on the refresh after a feed, find it down and appear without sliding.
    isEntering_ = true;
    fillList(food_, std::move(items), [this](const Ref<Group>& row, const OwnedItem& item, std::size_t i) {
        // The slide moves this inner group, so the place of the row itself stays the list's own
        // business.
        auto body = Group::make(row);
        addFoodRow(body, item);
        if (isEntering_ && i < slidingRows) slideIn(body, double(i));
    });
    isEntering_ = false;
    if (isEmpty) newText(food_->foot(), "素材アイテムを持っていません", 0, 60, {.size = 14, .color = white});
}

void Improvement::addFoodRow(const Ref<Group>& row, const OwnedItem& item) {
    auto thumb = makeItemThum(row, -112, 0, item.no, {.qty = item.qty});
    thumb->fit(36);
    leftText(row, item.master["name"].text(""), -88, -8, 12, white, 120);
    // Looks the item up without creating an entry. An item that was fed and taken back reads 0,
    // the same as one that was not touched.
    auto used = fed_.contains(item.no) ? fed_.at(item.no) : 0;
    leftText(row, used ? "使用：" + std::to_string(used) + "個" : "未使用", -88, 9, 11,
             used ? tone::power : tone::dim);
    // Minus stands at 62 and plus at 104. Neither is switched off at its limit, because feed
    // clamps the count.
    for (int change : {-1, 1}) {
        auto button = makeGeneralButton(
            row, change > 0 ? "image/ui/button/button_b_s.png" : "image/ui/button/button_y_s.png",
            change > 0 ? 104 : 62, 0, change > 0 ? "＋" : "－", {.size = 14});
        Push(button, [=, this](PressEvent&) { feed(item, change); });
    }
}

// Gold is charged per unit whatever the item, so confirm and showProgress multiply this sum by
// usegold.
double Improvement::units() const {
    double all = 0;
    for (auto [no, count] : fed_)
        all += count;
    return all;
}

// Each item's worth comes from the sheet: 3 units worth 100 and 2 worth 50 make 400.
double Improvement::fedExp() const {
    double exp = 0;
    for (auto [no, count] : fed_)
        exp += count * sheet_->expOf(getITEMMASTER(no));
    return exp;
}

// lvexp has one entry for each level, so its size is the top level. At level 3 of 5, food for two
// levels gives 3 + 2 >= 5 and further additions are ignored, while taking away still works. The
// unit that reaches the top may carry more than was needed.
void Improvement::feed(const OwnedItem& item, int change) {
    bool isFull = sheet_->lv + sheet_->with(fedExp()).gained >= int(sheet_->lvexp.size());
    if (change > 0 && isFull) return;
    int& count = fed_[item.no];
    // Keeps the count between nothing and what is owned: minus at 0 stays 0, and plus at the full
    // quantity changes nothing.
    count = std::clamp(count + change, 0, item.qty);
    food_->refresh();
    showProgress(true);
}

// Works everything out anew from fed_, so adding and taking away need no separate paths.
// tellsLevelUp allows the sound and the rising word when the player has just fed something.
void Improvement::showProgress(bool tellsLevelUp) {
    double fed = fedExp(), cost = units() * sheet_->usegold;
    cost_->setText(number_format(cost));
    placeLeft(cost_, 32);  // beside its coin
    cost > 0 ? improveButton_->resetEffect() : improveButton_->changeEffect();

    // With lvexp 100, 200, 300, level 1, 50 already there and 200 fed, 250 pays the 200 of that
    // step: gained is 1, rest 50, and the gauge shows 50 of 300.
    auto [gained, rest] = sheet_->with(fed);
    auto level = std::size_t(sheet_->lv + gained);
    // At the top there is no next entry in lvexp to read, so the gauge is drawn full as 1 of 1.
    bool isTop = level >= sheet_->lvexp.size();
    gaugeHolder_->clear();
    makeGage(gaugeHolder_, 0, 0, isTop ? 1 : rest, isTop ? 1 : sheet_->lvexp[level],
             {.width = 110, .height = 11});
    if (fed > 0)
        newText(gaugeHolder_, "(+" + number_format(fed) + ")", 0, -11, {.size = 9, .color = tone::power});
    pips_->clear();
    // Centres the row of pips whatever their number: five of them stand at -28, -14, 0, 14 and 28.
    for (std::size_t i = 0; i < sheet_->lvexp.size(); i++)
        setImage(pips_, i < level ? "image/ui/equip/ico_evo_on.png" : "image/ui/equip/ico_evo_off.png",
                 14 * (double(i) - double(sheet_->lvexp.size() - 1) / 2), 0, 0.5);
    showGains(gained);
    // Compares with the levels shown last, so more food within the same level stays quiet.
    // shownLevels_ also follows downwards, so a level that was taken back and reached again is
    // told again.
    if (tellsLevelUp && gained > shownLevels_) {
        screen_.gm.sound->play("sound/common/enmax.wav");
        auto word = setImage(gaugeHolder_, "image/ui/general/unit_lvup.png", 0, 10, 0.5);
        tweenTo(word, {.time = 300, .ease = Ease::outBack, .y = -10, .onEnd = [word] { word->remove(); }});
    }
    shownLevels_ = gained;
}

// statusList came with the check handed to open; it names the values that count for this piece.
bool Improvement::isStat(const std::string& key) const {
    return std::ranges::any_of(check_["statusList"].items(),
                               [&](const Value& stat) { return stat.text("") == key; });
}

// Lists what the levels would add, from the material's own master values. Values that gain nothing
// or do not belong to the piece are left out, and without a level gained the box is not drawn at
// all.
void Improvement::showGains(int levels) {
    gains_->clear();
    if (levels <= 0) return;
    Value material = getITEMMASTER(sheet_->material);
    std::vector<std::pair<std::string, double>> lines;
    for (const StatusName& stat : getStatusName())
        if (double gain = sheet_->gain(material, stat.key, levels); gain > 0 && isStat(stat.key))
            lines.emplace_back(stat.name, gain);
    Rectangle::make(gains_, -66, 0, 132, 44, tone::sunk, 4);
    // At 13 a row the box shows about three lines; the bar is for longer lists.
    auto list = RowList::make(
        gains_, {.area = {0, 0, 128, 44}, .rowHeight = 13, .bar = ScrollView::Bar{3, white, 2}});
    fillList(list, std::move(lines), [](const Ref<Group>& row, const std::pair<std::string, double>& line) {
        leftText(row, line.first, -60, 0, 10, white);
        rightText(row, "+" + numberText(line.second), 54, 0, 11, tone::power);
    });
}

// The top is tested first: there no food can be chosen, so asking for some would mislead.
void Improvement::pressImprove() {
    if (sheet_->isAtTop()) return makeNotice("これ以上強化できません");
    if (units() <= 0) return makeNotice("素材強化に必要な素材を\n選んで下さい");
    confirm({.gold = units() * sheet_->usegold, .levels = sheet_->with(fedExp()).gained});
}

void Improvement::pressMaximum() {
    if (sheet_->isAtTop()) return makeNotice("これ以上強化できません");
    // A material's top level is its grade, so one of grade 4 at level 1 is promised 3 levels.
    confirm({.gems = sheet_->usegem, .levels = grade(slot_) - sheet_->lv});
}

// Preview and deed are the same command, told apart by "check". A price in gems leaves the food
// out, even if some has been chosen.
std::string Improvement::request(const Price& price, bool isPreview) const {
    Value::Members pairs = {{"eqid", piece_.id}, {"slot", slot_}};
    if (price.gems > 0) {
        pairs.emplace_back("gem", price.gems);
    } else {
        std::vector<std::string> used;
        for (auto [no, count] : fed_)
            used.push_back(std::to_string(no) + "*" + std::to_string(count));
        // Items are written as number*count and joined by a dash, as in 5*2-8*1 for two units of
        // item 5 and one of item 8.
        pairs.emplace_back("use", joined(used, "-"));
    }
    if (isPreview) pairs.emplace_back("check", 1);
    return command("improve", pairs);
}

// Works out the improved piece here for the before and after view. Values the piece lacks or that
// are not in statusList stay as they are, and the power grows by the sum of the gains: 1000 with
// gains of 12 and 6 becomes 1018.
void Improvement::confirm(const Price& price) {
    Equip after = piece_;
    Value material = getITEMMASTER(sheet_->material);
    double power = piece_.power;
    for (const StatusName& stat : getStatusName()) {
        if (!after.stats.has(stat.key) || !isStat(stat.key)) continue;
        double gain = sheet_->gain(material, stat.key, price.levels);
        after.stats.set(stat.key, after.stat(stat.key) + gain);
        power += gain;
    }
    // Serves a refusal as well, so the question opens either way and a lasting obstacle is told
    // when the deed is tried. The reply's power is used where it has one, the sum from above
    // otherwise.
    auto show = [=, this](const Value& reply) {
        Equip told = after;
        told.stats.set("power", reply["power"].num(power));
        showQuestion(price, Equip::of(told.stats));
    };
    screen_.ask("materialimprove.php", request(price, true), show, {.onRefusal = show});
}

void Improvement::showQuestion(const Price& price, const Equip& after) {
    bool isGems = price.gems > 0;
    auto popup = makeStrengtheningResultWindow(
        screen_.gm.front_ui, "素材強化確認",
        {.before = piece_, .after = after, .zeroView = false, .addHeight = isGems ? 34.0 : 20.0}, {});
    double foot = popup->pos.bottom;
    constexpr double icon = 15, gap = 8;
    // A price in gems has one more line below the question, so the question stands higher and the
    // window is given more height.
    double y = foot - (isGems ? 33 : 17);
    auto question = newText(popup, "この内容で強化しますか？", 0, y, {.size = 12, .color = white});
    auto number = newText(popup, number_format(isGems ? price.gems : price.gold), 0, y,
                          {.size = 13, .color = tone::power});
    // Centres icon, number and question as one line. With a number 30 wide and a question 130
    // wide, all is 183: the number starts at -76.5 and the question ends at 91.5. The 15 left free
    // in front hold the icon of 13 and the 2 that addPrice puts between.
    double all = icon + number->shownWidth() + gap + question->shownWidth();
    placeLeft(number, icon - all / 2);
    placeRight(question, all / 2);
    addPrice(popup, isGems ? "gem" : "gold", number);
    if (isGems)
        newText(popup, "最大強化では選んだ素材は消費されません", 0, foot - 18,
                {.size = 10, .color = Color{255, 150, 180}});
    // The popup's parent is kept for improve, which clears it once the server has answered.
    auto holder = std::static_pointer_cast<Group>(popup->parent()->shared_from_this());
    auto cancel =
        makeGeneralButton(popup, "image/ui/button/button_r.png", -55, foot + 6, "キャンセル", {.size = 12});
    Push(cancel, [popup](PressEvent&) { popup->closeWindowFunc(); });
    auto ok = makeGeneralButton(popup, "image/ui/button/button_b.png", 55, foot + 6, "OK", {.size = 14});
    Push(ok, [=, this](PressEvent&) { improve(price, holder); });
}

void Improvement::improve(const Price& price, const Ref<Group>& question) {
    // A copy, because build empties fed_ before the next choice. Gems use up no food, so nothing
    // is taken off for them.
    auto used = price.gems > 0 ? std::map<int, int>() : fed_;
    screen_.ask("materialimprove.php", request(price, false),
                [=, this](const Value&) {
                    question->clear();
                    setTopValue(true);
                    hasChanged_ = true;
                    tellDone(price);
                    // Asks for the slot's new sheet and rebuilds, which also empties fed_. build
                    // reads the piece back from the store, so keepPiece must have put the new one
                    // there by then.
                    chooseSlot(slot_, false);
                },
                {.keep =
                     [used](const Value& reply) {
                         // Items that went back to 0 are still in the map and are skipped.
                         for (auto [no, count] : used)
                             if (count) addItem(no, -count);
                         keepPiece(reply["equip"]);
                     },
                 .onRefusal =
                     [=, this](const Value& reply) {
                         question->clear();
                         tellRefusal(reply);
                     },
                 .isDeed = true});
}

// What was chosen stays where only gold or gems are missing.
void Improvement::tellRefusal(const Value& reply) {
    std::string info = reply["info"].text("");
    // The last entry is keyed by the reply's own code, so a code without words of its own is still
    // shown with its name.
    std::string words = refusalText(reply, {{"lvmax", "これ以上強化できません"},
                                            {"qty", "素材アイテムが足りません"},
                                            {"gem", getWord("gem") + "が足りません"},
                                            {"gold", getWord("money") + "が足りません"},
                                            {info, "通信エラー：" + info}});
    if (isShortOfMoney(reply)) {
        setTopValue(true);
        // A window that opens takes the words of before away.
        if (info == "gem") callIf(services.makeGemChargeView, screen_, nullptr);
        return makeNotice(words);
    }
    doubtPossessions();
    // Holds the group of this opening, so that an answer that comes late is tested against the
    // window it belongs to.
    settleDoubts([=, this, all = all_] {
        if (!alive(all)) return;
        hasChanged_ = true;
        // A piece that is no longer found has number 0 and leaves nothing to show. Otherwise the
        // slot is asked for again, and the words go along so that they appear after the rebuild.
        loadEquipsData(piece_.id).no ? chooseSlot(slot_, false, words) : close();
    });
}

// The price tells which way was taken: without gems it was food and gold, and just the gem way is
// reported by sendKPI.
void Improvement::tellDone(const Price& price) {
    if (price.gems <= 0) return showAlert("素材強化しました", {"はい"});
    sendKPI("useGem", "", "素材の最大強化", price.gems);
    showAlert(number_format(price.gems) + getWord("gem") + "使って最大強化しました", {"はい"});
}
