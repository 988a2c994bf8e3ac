/*
 * Checks the bounds of drawn numbers, the independence of two generators and the form of new
 * identities.
 */
#include "engine/random.h"

#include <gtest/gtest.h>
#include <limits>
#include <regex>

TEST(Random, WholeNumbersIncludeBothEnds) {
    constexpr int lowest = std::numeric_limits<int>::min(), highest = std::numeric_limits<int>::max();
    Random random(1);
    std::set<int> drawn;
    for (int i = 0; i < 200; i++)
        drawn.insert(random.between(-1, 2));
    EXPECT_EQ(drawn, (std::set<int>{-1, 0, 1, 2}));
    EXPECT_EQ(random.between(5, 5), 5);
    // Reversed bounds give the first one.
    EXPECT_EQ(random.between(5, 3), 5);
    bool hasLow = false, hasHigh = false;
    for (int i = 0; i < 100; i++)
        (random.between(lowest, highest) < 0 ? hasLow : hasHigh) = true;
    EXPECT_TRUE(hasLow && hasHigh);
}

TEST(Random, WhatIsShownNeverChangesABattle) {
    auto draw = [](bool withSparks) {
        std::vector<int> draws;
        battleRandom().seed(7);
        for (int i = 0; i < 20; i++) {
            // If both drew from one state, these extra draws would shift the battle's numbers
            // despite the same seed of 7.
            if (withSparks) showRandom().between(1, 100);
            draws.push_back(battleRandom().between(1, 100));
        }
        return draws;
    };
    EXPECT_EQ(draw(false), draw(true));
}

TEST(Random, IdentitiesHaveTheirForm) {
    std::regex form("[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}");
    std::set<std::string> all;
    for (int i = 0; i < 100; i++) {
        // Only this one is collected; the next line checks the form of another.
        all.insert(newUuid());
        EXPECT_TRUE(std::regex_match(newUuid(), form));
    }
    EXPECT_EQ(all.size(), 100u);
}
