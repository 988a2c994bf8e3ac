// Transition: a named change of views. What it draws lies in `scene_move_effect`, above everything but the
// tap sparkle and the now-loading overlay. Its steps hang on the clock alone, not on its pictures: whoever
// removes those, the views are switched and the player gets his fingers back.
#pragma once

#include "engine/display.h"
#include "engine/tween.h"

class GameMaster;

class Transition {
public:
    Transition(GameMaster& gm, const Ref<Group>& parent, std::function<void()> swap);
    ~Transition();

    void start(const std::string& name);
    // Until the end, when touches reach the game again.
    bool isRunning() const { return isRunning_; }
    // Until the views are swapped.
    bool isCovering() const { return isCovering_; }

private:
    void at(double ms, std::function<void()> step);
    void swap();
    void end();

    void sweep(Filter filter, Ease ease, double swapDelay);
    void slide(double dx, double dy, bool risesAgain = false);
    void moveCamera(Tween tween);
    void restCamera();

    void slash();
    void cutInHalves();
    void drawSlashLine();
    void emitSparks(const Ref<Group>& blade, int counter);
    void zoomOut();

    GameMaster& gm_;
    std::function<void()> swapViews_;
    Ref<Rectangle> backdrop_;  // what shows behind views that slide
    Ref<Group> blocker_;       // swallows all touches while it runs
    std::shared_ptr<Visit> life_ = std::make_shared<Visit>();
    TweenId cameraTween_ = 0;
    bool isRunning_ = false, isCovering_ = false;
};
