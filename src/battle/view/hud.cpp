/*
 * Builds the controls and counters over a fight and passes presses on through the Actions
 * callbacks. The rights decide which buttons are seen or react. Speed and auto are remembered in
 * small system files and applied again at the next fight. The visibility of pauseOn_ is itself the
 * record of whether the pause menu is open, and openPause and closePause must keep the two
 * together.
 */
#include "battle/view/hud.h"

#include "engine/device.h"
#include "engine/system.h"
#include "shell/bgm.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/shields.h"
#include "shell/small_files.h"
#include "shell/sound_effects.h"
#include "ui/countdown.h"
#include "ui/label.h"
#include "ui/message.h"
#include "ui/push.h"

namespace {

constexpr double countersY = 20, buttonsY = 55;
constexpr double speedX = 290, pauseX = 30, timeX = 285, waveX = 215;
constexpr int hurry = 20;  // seconds from which on the time is red
constexpr const char *speedFile = "bspd", *autoFile = "bauto";

const std::vector<double>& speeds() {
    static const std::vector<double> phone = {1, 1.3, 1.5}, strong = {1, 2, 2.5};
    // Android devices get the gentler steps, everything else and the simulator the faster ones.
    // Both lists have three entries, so a saved index fits either.
    return device().isAndroid() && !device().simulator ? phone : strong;
}

void addFrame(const Ref<Group>& layer, const char* picture, double left, double y) {
    auto frame = setImage(layer, "image/battle/" + std::string(picture) + ".png", 0, y);
    frame->xScale = 0.4;
    frame->yScale = 0.5;
    placeLeft(frame, left);
}

}  // namespace

// addSpeed and addAuto may already call setSpeed and setAuto from in here, so those callbacks must
// work before the Hud is fully built.
Hud::Hud(Layers layers, const BattleTime& time, Rights rights, Actions actions)
    : layers_(std::move(layers)), time_(time), rights_(rights), actions_(std::move(actions)) {
    addCounters();
    addSpeed();
    addPause();
    addAuto();
    addArrow();
}

void Hud::addCounters() {
    auto [chestX, chestY] = chestCounter;
    addFrame(layers_.counters, "chest_frame", chestX, chestY);
    scaleToWidth(setImage(layers_.counters, "image/battle/chest.png", chestX, chestY), 25);
    auto [goldX, goldY] = goldCounter;
    addFrame(layers_.counters, "gold_mark_frame", goldX, goldY);
    scaleToWidth(setImage(layers_.counters, "image/globalnavi/header/icoMoney.png", goldX, goldY), 30);
    addFrame(layers_.counters, "chest_frame", timeX - 26, countersY);
}

void Hud::showTime(int seconds) {
    // The text is rebuilt only when the second changes; a repeated call with the same value leaves
    // the text and its pulse alone.
    if (std::exchange(shownTime_, seconds) == seconds) return;
    del(timeText_);
    // 20 is still white, 19 is the first red one.
    bool isLate = seconds < hurry;
    timeText_ =
        newText(layers_.counters, makeCountDown(seconds), timeX, countersY,
                {.size = 12, .color = isLate ? Color{255, 100, 100} : white, .outline = Outline::Kind::dark});
    if (!isLate) return;
    time_.tr(timeText_, {.time = 960, .ease = Ease::thereAndBack, .xScale = 1.1, .yScale = 1.1});
}

void Hud::showWave(int wave, int count) {
    // The old counter goes even when there is just one wave and no new one follows.
    del(waveCounter_);
    if (count <= 1) return;
    waveCounter_ = Group::make(layers_.counters, waveX, countersY);
    auto frame = setImage(waveCounter_, "image/battle/chest_frame.png");
    frame->xScale = 0.55;
    frame->yScale = 0.5;
    newText(waveCounter_, "WAVE " + std::to_string(wave) + "/" + std::to_string(count), 0, 0,
            {.size = 12, .color = white, .outline = Outline::Kind::dark});
}

void Hud::addSpeed() {
    speedButton_ = Group::make(layers_.buttons, speedX, buttonsY);
    // Without the right the button is a grey picture that takes no presses, and setSpeed is not
    // called from here.
    if (!rights_.speed) {
        setImage(speedButton_, "image/battle/speed1.png", 0, 0, 0.5)->fill = {100, 100, 100};
        return;
    }
    // A missing or unreadable value counts as 1.
    applySpeed(int(parseNumber(dataLoadSys(speedFile, true)).value_or(1)));
    Push(speedButton_, [this](PressEvent&) { applySpeed(speedIndex_ + 1); });
}

void Hud::applySpeed(int index) {
    // Counted from 1, as the pictures are. A press at 3 asks for 4 and wraps to 1, and a saved
    // value out of range falls back the same way.
    speedIndex_ = index >= 1 && index <= int(speeds().size()) ? index : 1;
    speedButton_->clear();
    setImage(speedButton_, "image/battle/speed" + std::to_string(speedIndex_) + ".png", 0, 0, 0.5);
    dataSaveSys(speedFile, speedIndex_, true);
    actions_.setSpeed(speeds()[std::size_t(speedIndex_ - 1)]);
}

void Hud::addPause() {
    pauseButton_ = Group::make(layers_.buttons, pauseX, buttonsY);
    pauseButton_->visible = rights_.pause;
    setImage(pauseButton_, "image/battle/pause.png", 0, 0, 0.5);
    pauseOn_ = setImage(pauseButton_, "image/battle/pause_on.png", 0, 0, 0.5);
    pauseOn_->visible = false;
    Push(pauseButton_, [this](PressEvent&) {
        // Closing is always possible; only opening asks canPause.
        if (pauseOn_->visible)
            closePause();
        else if (actions_.canPause())
            openPause();
    });
}

void Hud::openPause() {
    pauseOn_->visible = true;
    actions_.pause();
    // The veil lies in the same layer as the buttons, so one clear in closePause takes the whole
    // menu away.
    addVeil(layers_.pauseMenu, 150);
    auto add = [this](const char* picture, double x, PressAction action) {
        auto button =
            setImage(layers_.pauseMenu, "image/battle/" + std::string(picture) + ".png", x, 240, 0.5);
        Push(button, std::move(action));
        return button;
    };
    add("button_withdraw", 60, [this](PressEvent&) {
        showAlert("撤退すると\n獲得した道具や装備を持ち帰ることが出来ません\n\n本当に諦めてよろしいですか？",
                  {"はい", "いいえ"}, [this](int selected) {
                      // 0 is the first answer, yes. Any other leaves the fight paused with the
                      // menu open.
                      if (selected == 0) actions_.withdraw();
                  });
    });
    // Two buttons share one place and one of them is seen at a time. They get their actions
    // further down, because setSound needs both to exist first.
    auto on = add("button_sound", 160, {}), off = add("button_soundoff", 160, {});
    auto setSound = [on, off](bool isOn) {
        GameMaster& gm = gameMaster();
        gm.bgm->volume = isOn ? gm.bgm->defVolume : 0;
        gm.bgm->volchange(gm.bgm->volume);
        gm.sound->volume = isOn ? 1 : 0;
        on->visible = isOn;
        off->visible = !isOn;
    };
    // The state is read from the music's volume alone; setSound switches music and sounds
    // together.
    on->visible = gameMaster().bgm->volume > 0;
    off->visible = !on->visible;
    Push(on, [setSound](PressEvent&) { setSound(false); });
    Push(off, [setSound](PressEvent&) { setSound(true); });
    add("button_start", 260, [this](PressEvent&) { closePause(); });
}

void Hud::closePause() {
    // Without this a call while nothing is paused would resume the fight a second time.
    if (!pauseOn_->visible) return;
    pauseOn_->visible = false;
    layers_.pauseMenu->clear();
    actions_.resume();
}

void Hud::addAuto() {
    auto button = Group::make(layers_.counters, autoButton.x, autoButton.y);
    button->visible = rights_.autoButton;
    autoOff_ = setImage(button, "image/battle/AUTO.png", 0, 0, 0.5);
    autoOn_ = setImage(button, "image/battle/AUTO_on.png", 0, 0, 0.5);
    // A locked fight runs by itself: the saved choice is neither read nor changed, and the button
    // gets no action.
    if (rights_.isAutoLocked) return setAuto(true);
    std::string chosen = rights_.autoButton ? dataLoadSys(autoFile, true) : "";
    // A saved choice goes before the default from the rights. Where the button is not granted, the
    // choice is not even loaded, so an old one cannot steer a fight in which it could not be
    // changed.
    setAuto(chosen.empty() ? rights_.isAutoOn : chosen == "true");
    Push(button, [this](PressEvent&) {
        setAuto(!isAuto_);
        dataSaveSys(autoFile, isAuto_, true);
    });
}

// Nobody touches a fight that runs by itself, so the screen must stay lit.
void Hud::setAuto(bool on) {
    isAuto_ = on;
    autoOn_->visible = on;
    autoOff_->visible = !on;
    keepScreenOn(on);
    actions_.setAuto(on);
}

void Hud::addArrow() {
    arrow_ = Group::make(layers_.counters, 280, 230);
    arrow_->alpha = 0;
    auto picture = setImage(arrow_, "image/battle/battle_arrow.png", 0, 0, 0.5);
    repeatMotionB(picture, 400, {.x = 4, .xScale = 0.475, .yScale = 0.475});
    // The whole field leads on.
    auto field = Rectangle::make(arrow_, -280, -150, screenWidth, 210, {0, 0, 0, 2});
    field->onTouch = [](TouchEvent&) { return true; };
    field->onTap = [this](TouchEvent&) {
        actions_.moveOn();
        return true;
    };
}

void Hud::showArrow(bool isShown) { arrow_->alpha = isShown ? 1 : 0; }

// The auto button and the arrow lie in the counters' layer and vanish with it; the pause menu is
// left as it is.
void Hud::setVisible(bool isVisible) {
    layers_.counters->alpha = isVisible ? 1 : 0;
    layers_.buttons->alpha = isVisible ? 1 : 0;
}
