// PlayedTest: what tests of screens begin with, a player whose taps are answered before the next one.
#pragma once

#include "tests/harness.h"

#include <gtest/gtest.h>

class PlayedTest : public testing::Test {
protected:
    void tap(const std::string& text) {
        EXPECT_TRUE(player.tap(text)) << text;
        player.frames(60);
    }

    Harness player;
};
