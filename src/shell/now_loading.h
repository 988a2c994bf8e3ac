// NowLoading: tells the player that the game waits for the server, and holds all input meanwhile. A quick
// answer comes before anything is seen of it; after half a minute it offers the way back to the choice of
// servers.
#pragma once

#include "engine/clock.h"
#include "engine/display.h"
#include "engine/system.h"

class NowLoading {
public:
    explicit NowLoading(const Ref<Group>& parent);

    void playFunc();
    void stopFunc();
    // Only the little pictures: the game can be used meanwhile.
    void noimgPlayFunc();
    bool isShown() const { return group_->visible; }

private:
    static constexpr double quickAnswer = 120;  // ms: to show a shorter wait would only flicker

    void appear();
    void countTick();
    void offerToLeave();
    void rotateFunc();

    Ref<Group> group_, scene_;
    Ref<Rectangle> catcher_, band_;
    Ref<Image> ring_;
    double hiddenSince_ = -quickAnswer;
    TimerId tick_ = 0;
    int count_ = 0;  // ticks since it was shown, or since the last native alert closed
    AlertId offer_ = 0;
};
