/*
 * Raises SIGTERM in the second of up to a hundred headless frames and expects the process to die
 * by that very signal, not to return from the loop.
 */
#include "engine/engine.h"

#include "tests/engine/folder.h"

#include <csignal>
#include <gtest/gtest.h>

TEST(EngineDeathTest, WithoutAWindowItEndsWhenItIsToldTo) {
    testing::FLAGS_gtest_death_test_style = "threadsafe";
    auto playOn = [] {
        auto folder = testFolder("ending");
        Engine engine({.folders = {folder, folder, folder}, .headless = true});
        for (int i = 0; i < 100; i++) {
            engine.frame();
            if (i == 1) std::raise(SIGTERM);
        }
    };
    EXPECT_EXIT(playOn(), testing::KilledBySignal(SIGTERM), "");
}
