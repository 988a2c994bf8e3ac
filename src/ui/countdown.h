// Remaining times: as the game writes them, and as they pass.
#pragma once

#include "engine/life.h"

#include <functional>
#include <string>

struct CountDownStyle {
    // Which units are shown. 0: days to seconds, 2: hours to seconds, 3: minutes and seconds, 4: seconds;
    // -1: days to minutes, -2: days and hours, -3: days.
    int level = 0;
    bool words = false;  // "01時間02分05秒" instead of "01:02:05"
    std::string daySuffix = "";
};

// "1日01:02:05"; days and hours only when there are any.
std::string makeCountDown(double seconds, CountDownStyle style = {});
// The largest unit alone: "2時間".
std::string makeCountDownB(double seconds);

// Tells at once and then each second how many are left, below zero once the time is over. It passes also
// while the window is minimised.
void countDown(const Owner& owner, double seconds, std::function<void(double left)> show);
