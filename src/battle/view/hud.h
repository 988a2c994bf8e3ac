// Hud: what lies over a fight for the player: counters above, the buttons for speed, pause and AUTO, the
// arrow to the next wave, and the pause menu.
#pragma once

#include "battle/view/battle_time.h"

#include <functional>

class Hud {
public:
    // Where others find them.
    static constexpr Point chestCounter = {120, 20}, goldCounter = {20, 20}, autoButton = {240, 55};

    struct Rights {
        bool speed = true, pause = true;
        bool autoButton = true;     // offered at all
        bool isAutoOn = false;      // until the player chooses
        bool isAutoLocked = false;  // on, whatever is pressed
    };
    struct Actions {
        std::function<void(double speed)> setSpeed;
        std::function<void(bool on)> setAuto;
        std::function<bool()> canPause;
        std::function<void()> pause, resume, withdraw, moveOn;
    };
    struct Layers {
        Ref<Group> counters, buttons, pauseMenu;
    };
    Hud(Layers layers, const BattleTime& time, Rights rights, Actions actions);

    void showTime(int seconds);
    void showWave(int wave, int count);
    void showArrow(bool isShown);
    void setVisible(bool isVisible);
    void closePause();
    bool isPauseOpen() const { return pauseOn_->visible; }
    const Layers& layers() const { return layers_; }

private:
    void addCounters();
    void addSpeed();
    void applySpeed(int index);
    void addPause();
    void openPause();
    void addAuto();
    void setAuto(bool on);
    void addArrow();

    Layers layers_;
    const BattleTime& time_;
    const Rights rights_;
    const Actions actions_;
    int speedIndex_ = 1;
    bool isAuto_ = false;
    int shownTime_ = -1;
    Ref<Group> speedButton_, pauseButton_, arrow_, waveCounter_;
    Ref<Image> autoOff_, autoOn_, pauseOn_;
    Ref<Text> timeText_;
};
