// A screen of its own for a test, with one font and the pictures of the showcase, whose colours can be read.
#pragma once

#include "engine/engine.h"
#include "engine/picture.h"
#include "tests/engine/folder.h"
#include "tests/engine/showcase.h"

#include <gtest/gtest.h>

using Shade = std::array<int, 3>;

class ScreenTest : public testing::Test {
protected:
    ScreenTest() {
        std::filesystem::remove_all(folder);
        for (const char* name : {"documents", "application/font"})
            std::filesystem::create_directories(folder / name);
        std::filesystem::create_symlink("/usr/share/fonts/opentype/mplus/Mplus1-Medium.otf",
                                        folder / "application/font/1.otf");
        writeShowcasePictures(folder / "application");
        engine.emplace(
            Engine::Options{.folders = {folder / "documents", folder / "application", folder / "temporary"},
                            .headless = true});
    }

    // What the next frame shows.
    Pixels shot() {
        engine->frame();
        engine->savePicture(folder / "shot.png");
        return *readPng(folder / "shot.png");
    }
    // Places are points of the logical screen.
    static Shade colorAt(const Pixels& shot, double x, double y) {
        std::size_t at = (std::size_t(y * 2) * std::size_t(shot.width) + std::size_t(x * 2)) * 4;
        return {shot.bytes[at], shot.bytes[at + 1], shot.bytes[at + 2]};
    }
    Shade colorAt(double x, double y) { return colorAt(shot(), x, y); }

    const std::filesystem::path folder = testFolder("screen");
    std::optional<Engine> engine;
};
