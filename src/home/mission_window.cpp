/*
 * Shows the missions in three tabs and lets the player claim their rewards. Each tab has its own
 * script: "check" brings its missions, "homeCheck" tells whether a reward waits there, and "get"
 * claims one. An answer to "check" sets tab_ and has show build the whole window anew, so the two
 * fit together and the rows can rely on tab_. After a claim, showClaimed lists the rewards, and
 * closing that list loads the tab again with the new states.
 */
#include "home/mission_window.h"

#include "engine/tween.h"
#include "home/goods_windows.h"
#include "home/mission.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/shields.h"
#include "ui/general_button.h"
#include "ui/menu.h"
#include "ui/notice.h"
#include "ui/panel_texts.h"
#include "ui/title.h"
#include "ui/window.h"
#include "windows/level_up.h"

namespace {

// A tab's number is its index in the table below, so the entries must keep the order of the enum.
struct TabKind {
    const char *label, *image, *script, *heading;
    bool isByNumber;  // its missions are sorted by their number
};

// By MissionWindow::Tab.
constexpr TabKind tabs[] = {{"デイリー", "button_y", "dailymission.php", "デイリーミッション", false},
                            {"メイン", "button_y", "mission.php", "ミッション", true},
                            {"期間限定", "button_b", "limitedmission.php", "期間限定", true}};

// showRow lets the rows with index 0 to 6 slide in, if they are made while the window opens.
constexpr double slidingRows = 7;  // that come in, one after another
constexpr double wordsLeft = -97;
constexpr Color done = {255, 255, 0};

// The cover is 2 smaller than the plate on every side, which leaves the plate's rim in view.
Ref<Rectangle> coverRow(const Ref<Group>& row, const Ref<Image>& base, Color color) {
    double width = base->shownWidth() - 4, height = base->shownHeight() - 4;
    return Rectangle::make(row, -width / 2, -height / 2, width, height, color, 3);
}

void addRewards(const Ref<Group>& row, const std::vector<Goods>& rewards) {
    auto label = leftText(row, "報酬：", wordsLeft, 15, 10);
    double x = label->x + 19;
    // One reward takes 40: its number starts 7 right of the icon's middle and is held to 26, so it
    // ends at 33, before the next icon, which is 11 wide and begins at about 34.
    for (const Goods& reward : rewards) {
        addGoodsIcon(row, reward, x, 15, 11);
        leftText(row, "×" + numberText(reward.qty), x + 7, 15, 10, tone::ink, 26);
        x += 40;
    }
}

// It shines, and the stamp comes down on it after `delay` ms; below 0 it lies there already.
void addAchieved(const Ref<Group>& row, const Ref<Image>& base, double delay) {
    flashing(coverRow(row, base, {255, 232, 0, 60}));
    auto stamp = setImage(row, "image/ui/home/mi_achieve.png", 20 - base->shownWidth() / 2, -9, 0.4);
    stamp->rotation = -30;
    if (delay < 0) return;
    // The stamp starts at twice its size, 0.8 against 0.4, and shrinks onto the row.
    tweenFrom(stamp, {.time = 800, .delay = delay, .ease = Ease::inBack, .xScale = 0.8, .yScale = 0.8});
}

void addLimit(const Ref<Group>& row, const std::string& limit) {
    auto frame = makeInfoWaku(row, -80, -34, 140, {.fill = tone::open, .stems = false});
    newText(frame, limit, 0, 0, {.size = 10, .color = white});
}

void showRewards(const std::vector<Goods>& rewards) {
    // Three rewards need 42 * 3 + 22 = 148 and four need 190. From five on the height stays at
    // 240.
    double height = rewards.size() > 4 ? 240 : 42 * double(rewards.size()) + 22;
    makeGoodsPopup("ミッションクリア報酬", rewards, height);
}

void addProgress(const Ref<Group>& button, const Mission& mission, const Ref<Image>& face) {
    // Both numbers are needed for "3/10"; a mission without one of them shows no progress.
    if (!mission.now || !mission.max) return;
    double width = face->shownWidth() + 5;
    auto frame = makeInfoWaku(button, 0, face->shownHeight() / 2, width, {.height = 10, .stems = false});
    bool isAchieved = mission.state == Mission::State::achieved;
    if (isAchieved) frame->frame->stroke = done;
    auto text = newText(frame, numberText(*mission.now) + "/" + numberText(*mission.max), 0, 0,
                        {.size = 10, .color = isAchieved ? done : white});
    // Long numbers are fitted to the frame, with 5 to spare.
    fitWidth(text, width - 5);
}

}  // namespace

MissionWindow::MissionWindow(MainScreen& home, std::function<void()> onClaimed)
    : home_(home), onClaimed_(std::move(onClaimed)) {}

// tab_ changes when the answer is here, not at the tap. Until then the old tab is still on the
// screen, and a claim made there must go to the old tab's script.
void MissionWindow::openMissionTab(Tab tab) {
    home_.ask(tabs[tab].script, command("check"), [this, tab](const Value& reply) {
        tab_ = tab;
        show(reply);
    });
}

// Asks the tabs one after another, starting at `from`, and stops at the first that has something
// waiting. If the second says yes, onAnswer gets true and the third isn't asked; false comes after
// the last one. A refusal is judged like an answer, so it doesn't break the chain, and no loading
// sign shows meanwhile.
void MissionWindow::askWhetherAnyWaits(std::function<void(bool waits)> onAnswer, Tab from) {
    auto hear = [=, this](const Value& reply) {
        bool waits = reply["flag"].whole() == 1;
        if (waits || from == event) return onAnswer(waits);
        askWhetherAnyWaits(onAnswer, Tab(from + 1));
    };
    home_.ask(tabs[from].script, command("homeCheck"), hear, {.onRefusal = hear, .loading = false});
}

void MissionWindow::show(const Value& reply) {
    del(window_);
    window_ = Group::make(home_.windows());
    addPageGround(window_);
    setImage(window_, "image/ui/title/band.png", 160, 54, 0.5);
    setImage(window_, "image/ui/crusade/drop_detail.png", 160, 82, 0.5);
    newLabel(window_, tabs[tab_].heading, 160, 82, 18);
    auto missions = missionsOf(reply, tabs[tab_].isByNumber);
    // The list has one height for all its rows, so a single mission with a time limit makes every
    // row 75 high instead of 65.
    bool hasLimits = std::ranges::any_of(missions, [](const Mission& each) { return !each.limit.empty(); });
    auto list = RowList::make(window_, {.area = {160, 96, screenWidth, 292},
                                        .rowHeight = hasLimits ? 75.0 : 65.0,
                                        .foot = 70,
                                        .bar = ScrollView::Bar{10, white, 6, Color{71, 71, 71}}});
    // True just while fillList runs. Rows that are made later, as by scrolling, appear in place
    // without sliding.
    isEntering_ = true;
    fillList(list, std::move(missions), [this](const Ref<Group>& row, const Mission& mission, std::size_t i) {
        showRow(row, mission, i);
    });
    isEntering_ = false;
    addTabs();
    setTitle(window_, "mission");
    setBackButton(window_, [this](PressEvent&) { del(window_); });
}

void MissionWindow::addTabs() {
    // From the last one, so that each mark lies above the next tab.
    for (Tab tab : {event, mission, daily}) {
        // The tabs stand 75 apart, at 131, 206 and 281.
        auto button = makeGeneralButton(window_, "image/ui/button/" + std::string(tabs[tab].image) + ".png",
                                        131 + 75 * int(tab), 50, tabs[tab].label);
        // The tabs that aren't open get the effect, so the open one stands out.
        if (tab != tab_) button->changeEffect();
        Push(button, [this, tab](PressEvent&) { openMissionTab(tab); });
        markTab(tab, button);
    }
}

// The answer may come when the window has been rebuilt or closed, so the button must still be
// alive before a mark is put on it. A refusal is passed over in silence, as the player didn't ask
// for anything himself.
void MissionWindow::markTab(Tab tab, const Ref<Group>& button) {
    home_.ask(tabs[tab].script, command("homeCheck"),
              [button](const Value& reply) {
                  if (reply["flag"].whole() != 1 || !alive(button)) return;
                  // Beside the label, clear of the header and the screen's edge.
                  double x = std::min(button->width() / 2 + 5, screenWidth - 9 - button->x);
                  auto mark =
                      setImage(button, "image/ui/general/notice.png", x, 10 - button->height() / 2, 0.5);
                  flashing(mark);
              },
              {.onRefusal = [](const Value&) {}});
}

// The order of the steps is the order of the layers: a claimed mission's cover comes after the
// words and darkens them. Such a row takes no taps and has no claim button.
void MissionWindow::showRow(const Ref<Group>& row, const Mission& mission, std::size_t index) {
    bool isNew = isEntering_ && double(index) < slidingRows;
    auto base = setImage(row, "image/ui/base/base.png", 0, 0, 0.5);
    addWords(row, mission);
    if (mission.state == Mission::State::claimed) {
        coverRow(row, base, {20, 50, 20, 200});
        setImage(row, "image/ui/home/mi_clear.png", base->shownWidth() / 2 - 60, 0, 0.5)->rotation = -8;
    } else {
        Push(base, [rewards = mission.rewards](PressEvent&) { showRewards(rewards); });
        addClaimButton(row, mission);
    }
    // The third row, index 2, slides in after 80 ms, and its stamp comes down after 200. A row
    // that doesn't slide passes -1 and has its stamp at once.
    if (mission.state == Mission::State::achieved) addAchieved(row, base, isNew ? 100 * double(index) : -1);
    if (!mission.limit.empty()) addLimit(row, mission.limit);
    if (isNew)
        tweenFrom(row, {.time = 300,
                        .delay = 40 * double(index),
                        .ease = Ease::outBack,
                        .y = row->y + 20,
                        .alpha = 0.25});
}

void MissionWindow::addWords(const Ref<Group>& row, const Mission& mission) {
    // In the event tab the icon name "ordeal" stands for another picture than in the other two.
    std::string icon = tab_ == event && mission.icon == "ordeal" ? "ordealNon" : mission.icon;
    scaleToWidth(setImage(row, "image/document/mission/" + icon + ".png", wordsLeft - 28, 0), 40);
    leftText(row, mission.name, wordsLeft, -13, mission.nameFontSize, tone::ink, 180);
    leftText(row, mission.info, wordsLeft, 2, 10, tone::ink, 165);
    addRewards(row, mission.rewards);
}

void MissionWindow::addClaimButton(const Ref<Group>& row, const Mission& mission) {
    bool isAchieved = mission.state == Mission::State::achieved;
    auto button = Group::make(row);
    auto face = setImage(button, "image/ui/button/kobetsu_get.png", 0, 0, 0.5);
    // Comes after the face is set, as the button's width is what places its right edge at 142.
    placeRight(button, 142);
    // The button looks different before the goal is reached but still takes taps, to tell why
    // nothing can be claimed.
    if (!isAchieved) changeEffect(face);
    addProgress(button, mission, face);
    // The mission is copied into the handler, since the tap comes long after this call.
    Push(button, [this, mission, isAchieved](PressEvent&) {
        if (isAchieved)
            claim(mission);
        else
            makeNotice("まだ達成していません");
    });
}

void MissionWindow::claim(const Mission& mission) {
    // The script of the middle tab knows a mission by its number, the other two by its key. The
    // enumerator needs its class name here because the parameter has the same name and hides it.
    Value id = tab_ == MissionWindow::mission ? Value(mission.no) : Value(mission.key);
    home_.ask(
        tabs[tab_].script, command("get", {{"no", id}}),
        [this, name = mission.name](const Value& reply) { showClaimed(name, reply); },
        {.keep = keepRewards,
         .onRefusal = [](const Value& reply) { makeNotice(messageOf(reply, "すでに受け取っています")); },
         .isDeed = true});
}

// Runs for a granted claim. The rewards are read from the reply's own list, not from the mission,
// so the window shows what the server really gave.
void MissionWindow::showClaimed(const std::string& name, const Value& reply) {
    setTopValue();
    makeLevelUpView(reply);
    std::vector<Goods> rewards;
    for (const Value& reward : reply["reward"].items())
        rewards.push_back(Goods::of(reward));
    // The visit is captured by value and asked before any member is touched, because the player
    // may have left the home while the window was open. onClaimed_ comes first, then the tab is
    // fetched again, so that the mission moves to its new place.
    itemGetWindow(name, std::move(rewards), [this, visit = home_.visit] {
        if (visit->ended()) return;
        onClaimed_();
        openMissionTab(tab_);
    });
}
