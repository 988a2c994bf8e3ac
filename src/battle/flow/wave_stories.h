// WaveStories: announces the waves of a fight. Where a campaign stage has a story that the player does not
// know yet, the fight stands still and the story comes first.
#pragma once

#include "battle/battle.h"
#include "battle/flow/battle_post.h"
#include "engine/display.h"

#include <functional>
#include <optional>

class WaveStories {
public:
    // `playMusic` starts the music of the fight again when a story is over. The first fights of the game lie
    // in the dark until their story is told: a cover on `layer`.
    WaveStories(Battle& battle, const BattlePost& post, const Ref<Group>& layer, Owner visit,
                std::function<void()> playMusic);

    void beginWave(int wave);
    // After the steps of a displayed frame.
    void frame();

private:
    void tell();
    void announce();
    void showBanner();

    Battle& battle_;
    const BattlePost post_;
    const Owner visit_;
    const std::function<void()> playMusic_;

    Ref<Rectangle> openingCover_;
    int wave_ = 1;
    Value scene_;                           // still to be told
    std::optional<std::uint64_t> begunAt_;  // the step in which the wave began to move
    bool isToAnnounce_ = false;
    Ref<Group> banner_;
    double bannerRead_ = 0;  // when everybody has read it
};

// The story that follows a won fight, over a black cover; `next` comes when it is over, or at once.
void tellBattleEnd(const BattlePost& post, const Ref<Group>& layer, std::function<void()> next);
