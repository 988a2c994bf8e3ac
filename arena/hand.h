// Hand: a player who has AUTO off and calls the specials himself, with an idea in mind. Beside AUTO he shows
// what the right second is worth at a stage.
#pragma once

#include "battle/battle.h"

struct Hand {
    bool isSaving = false;    // keeps what strikes for the last wave
    bool isWaiting = false;   // heals only once somebody is badly hurt
    bool isWatching = false;  // keeps one special until somebody prepares a great blow

    // What he does before the next step.
    void play(Battle& battle) const;

private:
    bool isRightSecond(const Battle& battle, const Actor& hero) const;
};
