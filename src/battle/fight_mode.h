// FightMode: how far a fight is. Later ones are greater; from `won` on it is over.
#pragma once

enum class FightMode {
    setup = 0,  // the fighters of a wave take their places
    running = 1,
    paused = 30,
    waveWon = 90,
    nextWave = 91,  // the party walks on, or has bought another try
    victory = 102,
    victoryPose = 103,
    defeat = 104,
    defeatPose = 105,
    defeatWait = 106,
    won = 1000,
    lost = 2000,  // or given up, or broken off
};
