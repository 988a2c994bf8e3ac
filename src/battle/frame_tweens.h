// FrameTweens: values that change over the steps of a fight, and what follows their ends. The oldest is
// served first; what is added meanwhile begins with the next step.
#pragma once

#include "battle/skills/skill_scene.h"

class FrameTweens {
public:
    void ownTransSet(StageObject& object, FrameTween tween);
    // Any number that lives as long as the wave.
    void move(double& value, double target, double ms, std::function<void()> onEnd = {});
    void wait(double ms, std::function<void()> onEnd);

    void ownTransPlay();
    // Tweens that hold in specials stand still from now on, or go on.
    void hold(bool isHeld) { isHeld_ = isHeld; }
    void clear();
    std::size_t size() const { return entries_.size(); }

private:
    struct Move {
        double* value;
        double start, target;
    };
    struct Entry {
        StageObject* object = nullptr;
        std::array<Move, 6> moves = {};
        int count = 0;  // of the moves
        double time = 0, steps = 0;
        bool holdsInSpecials = false;
        std::function<void()> onEnd = {};
    };

    void add(double& value, std::optional<double> target, Entry& entry);
    bool play(std::size_t place);

    std::vector<Entry> entries_;
    bool isHeld_ = false;
};
