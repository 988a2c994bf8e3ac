// BattleLessons: the moments in which a fight stops and tells the player something: in the fights of the
// tutorial, and the first time that he could let AUTO fight for him.
#pragma once

#include "battle/view/battle_show.h"
#include "windows/guide/tutorial_overlay.h"

#include <optional>

class BattleLessons {
public:
    // `mayAuto`: the player sees the AUTO button and may press it.
    BattleLessons(Battle& battle, const BattleShow& show, const Ref<Group>& layer, bool mayAuto);

    void beginWave(int wave);
    // After the steps of a displayed frame.
    void frame();

private:
    enum class Pointer { nowhere, portrait, autoButton };
    struct Lesson {
        int text;
        double after;  // ms of the running wave
        Pointer pointer = Pointer::nowhere;
        int hero = 0;  // whose special is made ready
        bool waitsForBlow = false;
    };
    std::optional<Lesson> lessonOf(int wave) const;
    bool isDue() const;
    void tell();
    void pointAtFace(int text, Actor& actor, Point face);
    void goOn();

    Battle& battle_;
    const BattleShow& show_;
    const Ref<Group> layer_;
    TutorialOverlay overlay_;
    const bool mayAuto_;
    std::optional<Lesson> next_;
    std::optional<std::uint64_t> begunAt_;  // the step in which the wave began to move
    bool isAboutAuto_ = false;
};
