// The dial of the chapters, at the lower right of the map: a wheel of ten plates that comes out of its button
// and turns under the finger.
#pragma once

#include "engine/display.h"
#include "engine/tween.h"

#include <functional>
#include <optional>

class ChapterDial {
public:
    // `rotation`: where the dial was left when a chapter was picked; it is open then.
    ChapterDial(const Ref<Group>& parent, int chapters, int present, std::optional<double> rotation,
                std::function<void(int chapter, double rotation)> onPick);

private:
    struct Slot {
        Ref<Group> plate;
        Ref<Text> label;
        Point offset;  // from the middle, when the dial is open
    };
    void addSlots();
    void addTurning(const Ref<DisplayObject>& part);
    void turn(const TouchEvent& event);
    void pressButton();
    void show();
    int chapterOn(int slot) const;
    bool isStepAllowed(int step) const { return step >= 0 && step <= chapters_ - 3; }

    const int chapters_;
    const std::function<void(int, double)> onPick_;
    Ref<Group> dial_;
    std::vector<Slot> slots_;
    bool isOpen_ = false, isMoving_ = false;
    double startRotation_ = 0, lastAngle_ = 0, swept_ = 0, lastSwing_ = 0;  // of the finger's way
    TweenId snap_ = 0;
};
