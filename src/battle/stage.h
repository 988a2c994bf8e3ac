// The stage and its fighters in numbers, for the rules and for those who draw them. Points of the screen,
// feet at x, y; times in steps of a sixtieth of a second.
#pragma once

inline constexpr int fps = 60;
inline constexpr double MS_TO_STEPS = 0.06;
constexpr double inSteps(double ms) { return ms * MS_TO_STEPS; }

inline constexpr double CHARA_HEIGHT = 96, CHARA_WIDTH = 120;
inline constexpr double STAGE_MIN_X = 29, STAGE_MAX_X = 310;
inline constexpr double STAGE_MIN_Y = 180, STAGE_MAX_Y = 320;
inline constexpr double STAGE_CENTRE_X = 160;
inline constexpr double MAX_ENERGY = 1000;
