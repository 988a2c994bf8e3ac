// mode_gacha_play: the reveal, a small film of what was drawn. The best item comes first, a chest and a card
// for each, and all of them together at the end. A tap goes on, the skip button goes to the end.
#include "engine/clock.h"
#include "engine/random.h"
#include "server/master_rows.h"
#include "server/player_story.h"
#include "shell/bgm.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/now_loading.h"
#include "shell/services.h"
#include "shell/view.h"
#include "shop/gacha/prize.h"
#include "shop/gacha/reveal_card.h"
#include "shop/gacha/reveal_intro.h"
#include "shop/gacha/summary_grid.h"
#include "ui/push.h"
#include "windows/things/item_info.h"

namespace {

// What a viewer sees who brings nothing.
const std::vector<int> sampleItems = {10001, 10002, 10003, 20001, 20002, 20003, 30001, 30002, 30003, 40001};
const std::vector<int> sampleNew = {10001, 10002, 20002, 20003};

// The sample stands in for a list that is absent. A list that is there but empty stays empty, as
// when nothing drawn is new.
std::vector<int> numbersOf(const Value& list, const std::vector<int>& sample) {
    if (list.isAbsent()) return sample;
    std::vector<int> numbers;
    for (const Value& each : list.items())
        numbers.push_back(each.whole());
    return numbers;
}

std::vector<DrawnItem> itemsOf(const Value& post) {
    std::vector<int> numbers = numbersOf(post["getItem"], sampleItems);
    const Value& presents = post["getItemPresent"];
    std::vector<DrawnItem> items;
    // Numbers and presents are matched by index here, before the order of the show is made;
    // afterwards each item carries its own mark.
    for (std::size_t i = 0; i < numbers.size(); i++)
        items.push_back({.no = numbers[i],
                         .grade = getITEMMASTER(numbers[i])["grade"].whole(),
                         .isPresent = presents[i].whole() == 1});
    return items;
}

std::string voice(const char* line) { return std::string("other/pellyn_") + line; }

// Each item passes through gachaPlay1() for the chest, gachaPlay2() for the opening and
// getItemView() for the prize, and nextViewFunc() then starts the next one or gathers them all.
// gachaMode_ says where the show stands and what a tap means; the steps themselves move it on, as
// their films end. The picture is thrown away and rebuilt between items, while the lists and the
// index stay.
class GachaPlay final : public View {
public:
    void init(const Value& post) override;
    void final() override;
    void touch(TouchEvent& event) override;

private:
    // The order matters: skip() and the prompts compare modes with >= and >, so a new mode has to
    // go in at its place in the show.
    enum class Mode {
        intro,
        chest,    // waits, closed
        opening,  // the card shows
        arriving,
        item,  // is shown
        movingOn,
        gathering,
        summary,
        leaving,
    };

    void addSkipButton();
    void skip();
    void resetView();

    void gachaPlay1(bool isShort);
    void gachaPlay2();
    void getItemView(bool isQuick);
    void welcome(int no, bool isQuick);
    void waitForTap();
    void nextViewFunc(bool fromTap);
    void gather(bool fromTap);
    void gachaEnd();
    // Beneath the prizes, which stay in sight.
    Ref<Group> openInfo(int no) {
        auto holder = Group::make(gm.front_ui, 0, 120);
        makeItemInfoWindow(holder, {.no = no});
        return holder;
    }

    Ref<Group> gachaGroup_;
    // Lives in gachaGroup_ and is made anew after each resetView(), which empties that group.
    Ref<RevealStage> stage_;
    Ref<Image> skip_;
    Mode gachaMode_ = Mode::intro;
    std::vector<DrawnItem> getItemList_;  // in the order of the show
    // Shrinks during the show, as welcome() takes out what it has introduced.
    std::vector<int> getItemNew_;
    // Equal to the size of getItemList_ once no item is left to show.
    std::size_t getIndex_ = 0;
    bool isFirstGacha_ = false;  // whose mascot has words of its own
    std::string backMode_;
    Value backPost_;
};

void GachaPlay::init(const Value& post) {
    callIf(services.removeMenu);
    gameGroup = Group::make(gm.camera);
    gachaGroup_ = Group::make(gameGroup);
    gm.nowLoading->stopFunc();
    gm.bgm->loadPlayABLoop("bgm/gacha.wav", "bgm/gacha_Loop.wav", 0);
    getItemList_ = revealOrder(itemsOf(post));
    getItemNew_ = numbersOf(post["getItemNew"], sampleNew);
    isFirstGacha_ = post["currentGachaIndex"].whole() == 1;
    // A post that names no screen to return to leads home.
    backMode_ = post["backMode"].text("mode_home");
    backPost_ = post["backPost"];
    getIndex_ = 0;
    addSkipButton();
    gachaPlay1(false);
}

void GachaPlay::final() {
    game.BUTTONCASE.clear();
    stage_ = nullptr;
    del(gameGroup);
}

void GachaPlay::addSkipButton() {
    // In a group of its own outside gachaGroup_, so that resetView() doesn't remove it between
    // items.
    skip_ = setImage(Group::make(gameGroup), "image/ui/adv/skip.png", 290, 460, 0.5);
    changeEffect(skip_, "brown");  // nobody should feel invited
    skip_->alpha = 0.82;
    Push(skip_, [this](PressEvent&) { skip(); });
}

void GachaPlay::skip() {
    // From the gathering on there is nothing left to skip.
    if (gachaMode_ >= Mode::gathering) return;
    cancelTweens(showTag);
    // Past the last item, which makes nextViewFunc() go straight to the gathering.
    getIndex_ = getItemList_.size();
    nextViewFunc(false);
}

void GachaPlay::touch(TouchEvent& event) {
    // A tap counts when the finger is lifted, so one tap can't act twice.
    if (event.phase != TouchEvent::Phase::ended) return;
    switch (gachaMode_) {
        case Mode::intro:
            // A tap during the intro drops it and opens the first chest at once, without a second
            // tap.
            resetView();
            gachaPlay1(true);
            return gachaPlay2();
        case Mode::chest:
            return gachaPlay2();
        case Mode::opening:
            // The opening film is stopped before its picture is cleared; getItemView() then builds
            // the finished scene itself.
            cancelTweens(showTag);
            resetView();
            return getItemView(true);
        case Mode::item:
            gachaMode_ = Mode::movingOn;
            getIndex_++;
            return nextViewFunc(true);
        case Mode::summary:
            return gachaEnd();
        // While things are on the move, as in arriving and gathering, taps are ignored.
        default:
            return;
    }
}

void GachaPlay::resetView() {
    cancelTweens(gachaGroup_);  // the jolt of a lid
    gachaGroup_->clear();
    gachaGroup_->y = 0;
}

void GachaPlay::gachaPlay1(bool isShort) {
    gachaMode_ = Mode::intro;
    stage_ = RevealStage::make(gachaGroup_);
    // The short form sets the scene as the intro would leave it, ready to be opened. The long one
    // reaches that mode when the intro has finished.
    if (isShort) {
        stage_->place(340, 1.7);
        stage_->addChest(RevealStage::Chest::closed);
        stage_->addChestSparks(true);
        gachaMode_ = Mode::chest;
        return;
    }
    playIntro(gachaGroup_, stage_, voice(isFirstGacha_ ? "010" : "011"), [this] {
        gachaMode_ = Mode::chest;
        stage_->addPrompts([this] { return gachaMode_ > Mode::chest; });
    });
}

void GachaPlay::gachaPlay2() {
    gachaMode_ = Mode::opening;
    // The prompts of a waiting chest would otherwise stay over the film.
    stage_->removePrompts();
    stage_->place(350, 1.8);
    auto card = RevealCard::of(getItemList_, getIndex_, showRandom().between(0, 1) == 1);
    const char* praise = card.color == 6 ? "016" : "017";
    openChest(gachaGroup_, stage_, card,
              {.onFalseCard = voice(isFirstGacha_ ? "012" : "013"),
               .onTrueCard = voice(isFirstGacha_ ? "015" : praise)},
              [this] { getItemView(false); });
}

void GachaPlay::getItemView(bool isQuick) {
    gachaMode_ = Mode::arriving;
    // After a tap the group is empty, so the stage with its open chest is made again. After the
    // whole film the stage is still there and is used on.
    if (isQuick) {
        stage_ = RevealStage::make(gachaGroup_);
        stage_->place(350, 1.8);
        stage_->addChest(RevealStage::Chest::open);
        stage_->addChestSparks(true);
    }
    constexpr int rare = 4, precious = 5;
    // Needs getIndex_ to be below the number of items; nextViewFunc() checks it before each
    // further item.
    const DrawnItem& item = getItemList_[getIndex_];
    // Grade 3 is just dimmed, grade 4 is dimmed and has the orbit, grade 5 has the open sky and
    // the orbit.
    item.grade >= precious ? stage_->openSky() : stage_->dim(0.42);
    if (item.grade >= rare) stage_->addOrbit();
    addCardLight(stage_, -90);
    showPrize(stage_, item, isQuick, [this, no = item.no, isQuick] { welcome(no, isQuick); });
}

// A new item tells about itself; a second one of its kind in the same draw isn't new any more.
void GachaPlay::welcome(int no, bool isQuick) {
    auto found = std::ranges::find(getItemNew_, no);
    if (found == getItemNew_.end()) return waitForTap();
    // Takes out one entry only: if 10001 was drawn twice and is listed once, the first opens the
    // window and the second just waits for a tap.
    getItemNew_.erase(found);
    stage_->at(isQuick ? 10 : 1000, [this, no] {
        gachaMode_ = Mode::item;
        auto window = openInfo(no);
        // The window gives no word when it closes, so its holder is looked at in each frame.
        onEachFrame(window, [this, window] {
            if (!window->children().empty()) return;  // closing empties it
            window->remove();
            if (alive(stage_)) waitForTap();
        });
    });
}

void GachaPlay::waitForTap() {
    gachaMode_ = Mode::item;
    stage_->addPrompts([this] { return gachaMode_ > Mode::item; });
}

void GachaPlay::nextViewFunc(bool fromTap) {
    resetView();
    if (getIndex_ >= getItemList_.size()) return gather(fromTap);
    // From the second item on the chest doesn't wait for a tap: it is set up closed and opened in
    // the same step.
    gachaPlay1(true);
    gachaPlay2();
}

void GachaPlay::gather(bool fromTap) {
    gachaMode_ = Mode::gathering;
    skip_->visible = false;
    stage_ = RevealStage::make(gachaGroup_);
    stage_->place(350, 1.8);
    stage_->addChestSparks(true);
    bool isSingle = getItemList_.size() == 1;
    // A single item that the player has just tapped away needs no summary. If it was skipped, he
    // hasn't seen it to the end, and the summary shows it.
    if (isSingle && fromTap) return gachaEnd();
    stage_->dim(0.28);
    showSummary(stage_, getItemList_, [this](int no) { openInfo(no); });
    // One item can be left at once. With several, taps count only after two seconds, so that a
    // hasty one doesn't close the summary unseen.
    if (isSingle) {
        gachaMode_ = Mode::summary;
        return;
    }
    playSound(voice("018"));
    stage_->at(2000, [this] { gachaMode_ = Mode::summary; });
}

void GachaPlay::gachaEnd() {
    // Set first, so that another tap during the change of screens does nothing.
    gachaMode_ = Mode::leaving;
    playSound("click");
    // During the tutorial the story decides what comes next, and the way back that the lobby gave
    // is not used.
    if (!tutorialEndCheck())
        checkTutorial();
    else
        gm.setView(backMode_, backPost_);
}

}  // namespace

std::unique_ptr<View> makeGachaPlay() { return std::make_unique<GachaPlay>(); }
