// NewsMemory: what this device remembers of the news: the newest entry that the player has seen, and the day
// on which he wanted to see no more of them.
#pragma once

#include <string>

struct NewsMemory {
    int id = 0;         // of the newest entry seen; all above it are new
    bool flag = false;  // "今日は表示しない" is ticked
    std::string today;  // when it was ticked: the day of the year, "001" to "366"

    static NewsMemory load();
    void save() const;

    // Whether the news open by themselves on that day. A tick of another day is void, and so is one that is
    // older than the newest entry.
    bool opensOn(const std::string& day, int newest);
    void turnTick(const std::string& day);
};

// By the device's clock.
std::string dayOfYear();
