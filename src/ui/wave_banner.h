// The banner that announces a wave of a battle: "WAVE 2", and "FINAL WAVE" for the last one.
#pragma once

#include "engine/display.h"

// Sweeps across the screen and removes itself. Closes the strip of stamps.
Ref<Group> waveStartEffect(int wave, int lastWave = 3);
