// mode_testmotion: shows any character in any equipment and motion, for those who draw and animate them. It
// sends nothing and changes nothing.
#include "chara/new_chara.h"
#include "devtools/choice_list.h"
#include "engine/slider.h"
#include "engine/strings.h"
#include "engine/system.h"
#include "server/equip_type.h"
#include "server/master_rows.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/now_loading.h"
#include "shell/view.h"
#include "ui/general_button.h"
#include "ui/hero_thumb.h"
#include "ui/item_thumb.h"
#include "ui/menu.h"
#include "ui/push.h"
#include "ui/title.h"

namespace {

// The height on which the figure's feet and the strongest guide line are placed.
constexpr double ground = screenHeight / 2 - 15;
constexpr Color red = {200, 30, 30}, blue = {40, 110, 255}, green = {30, 150, 60}, orange = {230, 130, 20};

// The first word is what changeAnim gets and what charaData_.anim holds; the second is the label.
// The place in this table is also the place in motionList_.
constexpr std::pair<const char*, const char*> motions[] = {
    {"idle", "待機"},      {"walk", "移動"},      {"attack", "通常攻撃"}, {"a.skill", "アクティブスキル"},
    {"skill1", "スキル1"}, {"skill2", "スキル2"}, {"damage", "ダメージ"}, {"victory", "勝利"},
    {"die", "HP0"}};

// The value is at once the index into worn, items_ and equipLists_ and the number of the column,
// so changing the order moves the columns: weapon at 97.5, armor at 157, helmet at 216.5.
enum Slot { weapon, armor, helmet };
double columnOf(Slot slot) { return 97.5 + 59.5 * int(slot); }

// The brackets are part of what is looked for, so that hero 1000 isn't found in "[10001]". An item
// without the field is for nobody in particular.
bool isOnlyFor(const Value& item, int hero) {
    return item["onlyEquip"].text("").find("[" + std::to_string(hero) + "]") != std::string::npos;
}

// charaData_ says what is to be seen, and the page follows it. A press changes charaData_ first;
// then makeCharactor builds a new figure from it, addSummary draws the thumbnails, and the lists
// that depend on it are filled again. The figure is never altered in place, except for its size,
// its position and its motion. topView builds the whole page and can be run again, since
// charaData_ lies outside it.
class TestMotion final : public View {
public:
    void init(const Value&) override;
    void play() override;
    void final() override;
    void touch(TouchEvent&) override {}

private:
    struct CharaData {
        int no = 10001;
        // Empty means that newChara gets no equipment at all, whatever worn says. That is so for a
        // monster, and for a hero until his first weapon is chosen.
        std::string weaponType = "sword";
        std::array<int, 3> worn = {100, 0, 0};  // -1: a monster, who wears nothing
        std::string anim = "idle";
    };

    void topView();
    void addControls();
    void addGuideLines();
    void addSummary();
    void setSize(double value);
    void paintBackground(bool isWhite);

    void makeCharactor();
    void addLists();
    void makeCharaList();
    void pressChara(std::size_t place);
    void makeEquipList();
    void findItems(Slot slot);
    void drawItem(const Ref<Group>& button, const Value& item);
    void addArrows(Slot slot);
    void choose(Slot slot, std::size_t place);
    void markWorn(Slot slot);
    void makeMotionList(bool quiet);
    void load(std::function<void()> work);

    CharaData charaData_;
    std::vector<Value> heroes_;
    std::array<std::vector<Value>, 3> items_;
    // 0 until play runs for the first time, which builds the page; later calls build nothing.
    int phase_ = 0;
    // The pending choice of the first weapon, kept so that a new hero can cancel the one before.
    TimerId firstWeapon_ = 0;

    Ref<Rectangle> background_;
    std::vector<Ref<Rectangle>> lines_;
    Ref<Group> page_, figureGroup_, summary_, arrows_;
    Ref<CharacterObject> chara_;
    Ref<Slider> slider_;
    Ref<Text> size_;
    // Optional because a ChoiceList needs page_ when it is made; addLists makes them anew each
    // time the page is built.
    std::optional<ChoiceList> charaList_, motionList_;
    std::array<std::optional<ChoiceList>, 3> equipLists_;
};

void TestMotion::init(const Value&) {
    game.BUTTONCASE = "test";
    removeMenu();
    gameGroup = Group::make(gm.camera);
    bgGroup = Group::make(gameGroup);
    background_ = Rectangle::make(bgGroup, 0, 0, screenWidth, screenHeight, black);
    lines_.clear();
    page_ = Group::make(gameGroup);
    gm.nowLoading->playFunc();
    // Here the choice goes back to the default. The reset button doesn't come this way and keeps
    // the character.
    charaData_ = {};
    heroes_ = getDBdataSQLite("heroMasters",
                              {.conditions = {{"no>0"}}, .limit = 999, .order = "no", .columns = "no, name"});
    phase_ = 0;
}

void TestMotion::play() {
    if (phase_ == 0) {
        gm.nowLoading->stopFunc();
        topView();
    }
    phase_ = phase_ == 0 ? 1 : 999;
}

void TestMotion::final() {
    keepScreenOn(false);
    del(gameGroup);
}

// The overlay is drawn before the work begins.
void TestMotion::load(std::function<void()> work) {
    // The work has to stop the overlay itself. pressChara does so on its early return, and
    // otherwise through makeEquipList.
    gm.nowLoading->playFunc();
    after(5, visit, std::move(work));
}

void TestMotion::topView() {
    page_->clear();
    // The old figure went with the page. Without this reference makeCharactor begins again in the
    // middle of the screen and at full size.
    chara_ = nullptr;
    gm.nowLoading->playFunc();
    after(600, visit, [this] { gm.nowLoading->stopFunc(); });
    // What is made first lies lowest: the guide lines, then the figure, then the controls and
    // lists. The lists must exist before they are filled, and the figure before the slider or a
    // motion button can be used.
    addGuideLines();
    figureGroup_ = Group::make(page_);
    addControls();
    summary_ = Group::make(page_);
    arrows_ = Group::make(page_);
    addLists();
    makeCharactor();
    addSummary();
    makeCharaList();
    makeEquipList();
    makeMotionList(false);
}

void TestMotion::addControls() {
    auto back = setBackButton(page_, [this](PressEvent&) { gm.setView("mode_home"); }, {22, 16});
    back->xScale = back->yScale = 0.4;
    back->alpha = 0.8;
    auto add = [this](const char* label, double x, double y, Color fill, std::function<void()> onPress) {
        auto button = newButton(page_, label, x, y, 55, 18,
                                {.size = 12, .textColor = white, .fill = fill, .cornerRadius = 3});
        fitWidth(button->text, 50);
        Push(button, [onPress = std::move(onPress)](PressEvent&) { onPress(); });
        return button;
    };
    add("リセット", 28, 48, red, [this] {
        // Painted before the page is rebuilt, because addGuideLines takes the colour of its lines
        // from the background it finds.
        paintBackground(false);
        topView();
    });
    add("背景", 290, 48, orange, [this] { paintBackground(background_->fill == black); });
    // 50 on the slider is a scale of 1. The slider is moved as well, so that its knob agrees with
    // the figure.
    add("戦闘サイズ", 290, 72, blue, [this] {
        setSize(50);
        slider_->setValue(50);
    });
    size_ = newText(page_, "100%", 290, 20, {.size = 12, .color = blue});
    slider_ = Slider::make(page_, 155, 20, 50, [this](double value) { setSize(value); });
}

void TestMotion::addGuideLines() {
    lines_.clear();
    // The first number is the distance above the ground, so -10 lies below it. The lines grow
    // fainter with the distance, to tell the ground from the rest.
    for (auto [above, alpha] : {std::pair(0, 1.0), {10, 0.7}, {20, 0.4}, {30, 0.1}, {-10, 0.55}}) {
        lines_.push_back(Rectangle::make(page_, 0, ground - above - 0.25, screenWidth, 0.5, white));
        lines_.back()->alpha = alpha;
    }
    // The new lines are white; this turns them black if the background is white now.
    paintBackground(background_->fill == white);
}

void TestMotion::paintBackground(bool isWhite) {
    background_->fill = isWhite ? white : black;
    for (const auto& line : lines_)
        line->fill = isWhite ? black : white;
}

// The slider's value counts double: 75 gives a scale of 1.5 and the text "150%". There must be a
// figure already.
void TestMotion::setSize(double value) {
    chara_->xScale = chara_->yScale = value * 2 / 100;
    size_->setText(numberText(std::round(value * 2)) + "%");
}

// Who is shown, and what he wears.
void TestMotion::addSummary() {
    summary_->clear();
    // The group itself is kept and only emptied, so the old handler is taken off before Push puts
    // on a new one.
    summary_->onTap = nullptr;
    constexpr double left = 20, top = 65, width = 30;
    Value hero = getHEROMASTER(charaData_.no);
    // Monsters, and numbers without a row in the master table, get a fixed name in place of their
    // own.
    bool isHero = charaData_.no < firstMonster && hero.isObject();
    auto face = makeHeroThum(summary_, 0, 0, charaData_.no,
                             {.name = isHero ? hero["name"].text("") : std::string("テスト")});
    scaleToWidth(face, width);
    placeLeft(face, left);
    placeTop(face, top);
    double next = top + face->shownHeight() + 10;
    for (Slot slot : {weapon, helmet, armor}) {
        // 0 is an empty slot and -1 a monster's; neither has a thumbnail.
        if (int no = charaData_.worn[slot]; no > 0) {
            auto item =
                makeItemThum(summary_, 0, 0, no,
                             {.grade = getITEMMASTER(no)["grade"].whole(), .name = std::to_string(no)});
            scaleToWidth(item, width);
            placeLeft(item, left);
            placeTop(item, next);
        }
        // The step is taken for an empty slot too, so that the other items keep their places.
        next += width + 10;
    }
    // The first press fades the summary almost to nothing, the next brings it back.
    Push(summary_, [this](PressEvent&) { summary_->alpha = summary_->alpha < 1 ? 1 : 0.01; });
}

void TestMotion::makeCharactor() {
    const auto& [no, weaponType, worn, anim] = charaData_;
    std::optional<CharaEquipment> equipment;
    // Without a weapon type the figure is made with no equipment, even if armor or a helmet is
    // set.
    if (!weaponType.empty())
        equipment = {
            .weaponType = weaponType, .weapon = worn[weapon], .armor = worn[armor], .helmet = worn[helmet]};
    auto next = newChara(figureGroup_, std::to_string(no), "idle", equipment);
    // The old figure is still there at this point, so the new one can take over where it stood and
    // how large it was. Changing a helmet thus doesn't undo a drag or a zoom.
    next->x = alive(chara_) ? chara_->x : screenWidth / 2;
    next->y = ground;
    next->xScale = next->yScale = alive(chara_) ? chara_->xScale : 1;
    next->changeAnim(anim);
    next->onTouch = [this](TouchEvent& event) {
        // Dragging moves the figure sideways only, and keeps it 10 from either edge. By the time
        // of a touch chara_ is this new figure.
        chara_->x = std::clamp(event.x, 10.0, screenWidth - 10);
        return true;
    };
    del(chara_);
    chara_ = next;
}

void TestMotion::makeCharaList() {
    auto draw = [this](const Ref<Group>& button, std::size_t place) {
        const Value& hero = heroes_[place];
        scaleToWidth(makeHeroThum(button, 0, 0, hero["no"], HeroThumbStyle::none()), 33);
        addCaption(button, hero["name"].text(""), 60);
    };
    charaList_->fill(heroes_.size(), draw,
                     [this](std::size_t place) { load([this, place] { pressChara(place); }); });
    // Filling has dropped the choice, so the row of the present character is looked up and marked
    // again.
    for (std::size_t place = 0; place < heroes_.size(); place++)
        if (heroes_[place]["no"].whole() == charaData_.no) charaList_->choose(place);
}

void TestMotion::pressChara(std::size_t place) {
    int no = heroes_[place]["no"].whole();
    // The same character again: nothing is rebuilt and his equipment stays, but the overlay that
    // load has put up must go.
    if (no == charaData_.no) return gm.nowLoading->stopFunc();
    charaList_->choose(place);
    charaData_.no = no;
    // The weapon is dropped, since another hero may not be able to hold it. Armor and helmet stay
    // from one hero to the next, as their lists are the same for all.
    charaData_.weaponType = "";
    charaData_.worn[weapon] = 0;
    if (no > firstMonster) charaData_.worn = {-1, -1, -1};
    makeCharactor();
    makeEquipList();
    makeMotionList(false);
    addSummary();
}

void TestMotion::addLists() {
    charaList_.emplace(page_, ChoiceList::Look{.x = 32, .width = 60, .chosen = blue});
    for (Slot slot : {weapon, armor, helmet})
        equipLists_[slot].emplace(
            page_, ChoiceList::Look{
                       .x = columnOf(slot), .width = 50, .chosen = blue, .popTime = 250, .popDelay = 10});
    motionList_.emplace(
        page_, ChoiceList::Look{
                   .x = screenWidth - 38, .width = 60, .chosen = green, .popTime = 200, .popDelay = 50});
}

// For each slot the items come first, because the rows are drawn from items_ by place and the list
// must be as long as that vector. The choice is marked last, since filling clears it.
void TestMotion::makeEquipList() {
    arrows_->clear();
    for (Slot slot : {weapon, armor, helmet}) {
        findItems(slot);
        equipLists_[slot]->fill(
            items_[slot].size(),
            [this, slot](const Ref<Group>& button, std::size_t place) {
                drawItem(button, items_[slot][place]);
            },
            [this, slot](std::size_t place) { choose(slot, place); });
        // An empty list gets no arrows; their handler divides by the number of items.
        if (!items_[slot].empty()) addArrows(slot);
        markWorn(slot);
    }
    gm.nowLoading->stopFunc();
    // Every hero begins with the first weapon of his kind.
    cancel(firstWeapon_);
    // Hurrying through several heroes leaves one timer, that of the last. A monster has no
    // weapons, so nothing is chosen for him.
    firstWeapon_ = after(1000, visit, [this] {
        if (!items_[weapon].empty()) choose(weapon, 0);
    });
}

// What the slot can hold: by type, each in the order of the master table.
void TestMotion::findItems(Slot slot) {
    std::vector<int> types;
    if (slot == armor) types = {101, 102, 103};
    if (slot == helmet) types = {201, 202, 203};
    // The types stand in brackets: "[1][3]" is cut at each "[" into "1]" and "3]", and the part
    // before the "]" gives 1 and 3. A piece without a number becomes 0 and is left out. Monsters
    // get no types and so an empty list.
    if (slot == weapon && charaData_.no < firstMonster)
        for (const std::string& kind : split(getHEROMASTER(charaData_.no)["weaponType"].text(""), "["))
            if (int type = int(parseNumber(kind.substr(0, kind.find(']'))).value_or(0)))
                types.push_back(type);
    auto& items = items_[slot] = {};
    // Armor and helmet begin with a row numbered 0, by which the slot is emptied. A weapon can
    // only be exchanged.
    if (slot != weapon) items.push_back(Value::object({{"no", 0}}));
    for (int type : types)
        for (Value& item : getITEMMASTER({{"type = ?", {type}}}))
            if (item.has("no")) items.push_back(std::move(item));
}

void TestMotion::drawItem(const Ref<Group>& button, const Value& item) {
    constexpr double left = -25, top = -ChoiceList::buttonHeight / 2;
    int no = item["no"].whole();
    addCaption(button, no ? "No." + std::to_string(no) : "はずす", 50);
    auto type = newText(button, checkEquipTypeName(item["type"].whole(), EquipWord::name), 0, top + 6,
                        {.size = 11, .color = white});
    fitWidth(type, 46);
    placeLeft(type, left + 1);
    if (isOnlyFor(item, charaData_.no))
        newText(button, "固有", 14, top + 6, {.size = 9, .color = white, .outline = Color(red)});
    // One star for each grade, 8 apart: grade 3 puts them at -20, -12 and -4.
    for (int star = 0; star < item["grade"].whole(); star++)
        scaleToWidth(setImage(button, "image/ui/general/thum_star.png", left + 5 + 8 * star, 1), 9);
}

void TestMotion::addArrows(Slot slot) {
    for (int step : {-1, 1}) {
        auto arrow =
            newButton(arrows_, step < 0 ? "↑" : "↓", columnOf(slot) + 12 * step, ChoiceList::top - 11, 22, 18,
                      {.size = 12, .textColor = white, .fill = orange, .cornerRadius = 3});
        Push(arrow, [this, slot, step](PressEvent&) {
            auto count = items_[slot].size();
            // The count is added first so that a step back from the top wraps round: with five
            // items, (0 + 5 - 1) % 5 = 4, and one step on from there gives 10 % 5 = 0. If nothing
            // is chosen, it counts from the first.
            std::size_t next = (equipLists_[slot]->chosen().value_or(0) + count + std::size_t(step)) % count;
            choose(slot, next);
            equipLists_[slot]->scrollTo(next);
        });
    }
}

// charaData_ is changed before anything is drawn from it. A weapon also brings its type, and may
// rename the active skill, so the motions are filled again, quietly.
void TestMotion::choose(Slot slot, std::size_t place) {
    const Value& item = items_[slot][place];
    equipLists_[slot]->choose(place);
    charaData_.worn[slot] = item["no"].whole();
    if (slot == weapon) {
        charaData_.weaponType = checkEquipTypeName(item["type"].whole());
        makeMotionList(true);
    }
    makeCharactor();
    addSummary();
}

// Marks the row and scrolls to it, but leaves the figure alone, unlike choose. A monster's -1
// matches no row, so nothing is marked.
void TestMotion::markWorn(Slot slot) {
    for (std::size_t place = 0; place < items_[slot].size(); place++) {
        if (items_[slot][place]["no"].whole() != charaData_.worn[slot]) continue;
        equipLists_[slot]->choose(place);
        equipLists_[slot]->scrollTo(place);
    }
}

// quiet is for a change of weapon: the buttons don't spring in, and the list goes to its place
// without gliding.
void TestMotion::makeMotionList(bool quiet) {
    // Worked out once per filling and then held by the draw function, which is why a new weapon
    // has to fill the list again.
    bool isOwnWeapon = isOnlyFor(getITEMMASTER(charaData_.worn[weapon]), charaData_.no);
    auto draw = [this, isOwnWeapon](const Ref<Group>& button, std::size_t place) {
        auto [motion, label] = motions[place];
        bool isOwn = isOwnWeapon && motion == std::string_view("a.skill");
        // This follows the choice because ChoiceList redraws both the old row and the new one when
        // it moves.
        std::string mark = motionList_->chosen() == place ? "● " : "▶ ";
        auto text = newText(button, mark + (isOwn ? "固有スキル" : label), 0, 0,
                            {.size = 12, .color = isOwn ? Color{255, 240, 60} : white});
        fitWidth(text, 56);
    };
    auto press = [this](std::size_t place) {
        // Remembered so that the next figure, in other equipment, goes on with the same motion.
        charaData_.anim = motions[place].first;
        // Through another motion, so that the same one begins anew.
        chara_->changeAnim(charaData_.anim == "idle" ? "walk" : "idle");
        chara_->changeAnim(charaData_.anim);
        motionList_->choose(place);
    };
    motionList_->fill(std::size(motions), draw, press, !quiet);
    // The motion outlasts the refilling, but its mark doesn't, so it is found again by name.
    for (std::size_t place = 0; place < std::size(motions); place++)
        if (charaData_.anim == motions[place].first) {
            motionList_->choose(place);
            motionList_->scrollTo(place, quiet ? 0 : 400);
        }
}

}  // namespace

std::unique_ptr<View> makeTestMotion() { return std::make_unique<TestMotion>(); }
