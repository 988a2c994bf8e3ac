#include "engine/engine.h"
#include "engine/picture.h"
#include "engine/textfield.h"
#include "tests/engine/showcase.h"

#include <fstream>
#include <gtest/gtest.h>

namespace {

const std::filesystem::path folder = std::filesystem::temp_directory_path() / "drawing_test";

class Drawing : public testing::Test {
protected:
    Drawing() {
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

    // Colours of the picture that the next frame shows; places are points of the logical screen.
    std::array<int, 3> colorAt(double x, double y) {
        engine->frame();
        engine->savePicture(folder / "shot.png");
        auto pixels = readPng(folder / "shot.png");
        std::size_t at = (std::size_t(y * 2) * std::size_t(pixels->width) + std::size_t(x * 2)) * 4;
        return {pixels->bytes[at], pixels->bytes[at + 1], pixels->bytes[at + 2]};
    }

    std::optional<Engine> engine;
};

using Shade = std::array<int, 3>;

}  // namespace

TEST_F(Drawing, ShowsEveryKindOfObject) {
    auto scene = buildShowcase();
    EXPECT_EQ(colorAt(10, 10), (Shade{210, 50, 50}));
    EXPECT_EQ(colorAt(45, 10), (Shade{98, 98, 98}));      // greyscale
    EXPECT_EQ(colorAt(150, 75), (Shade{230, 90, 90}));    // circle
    EXPECT_EQ(colorAt(185, 75), (Shade{253, 246, 226}));  // the notch of the polygon
    EXPECT_EQ(colorAt(28, 140), colorAt(5, 200));         // hidden by the mask
    EXPECT_EQ(colorAt(115, 130), colorAt(5, 200));        // hidden by the outer of two masks
    EXPECT_GT(colorAt(230, 140)[1], 200);                 // red and green light make yellow
    EXPECT_LE(engine->drawCalls(), 25);
}

TEST_F(Drawing, ManyPicturesCostOneCall) {
    for (int i = 0; i < 500; i++)
        Image::make(stage(), i % 2 ? "card.png" : "hole.png", i % 300, i % 450);
    engine->frame();
    EXPECT_LE(engine->drawCalls(), 10);
}

TEST_F(Drawing, ACapturedScreenCanBeShownAtOnce) {
    auto group = Group::make(stage());
    Rectangle::make(group, 100, 100, 100, 100, {255, 0, 0, 128});
    ASSERT_TRUE(capture(group, "screen"));
    group->remove();
    auto shown = Image::make(stage(), "screen", 160, 240);
    ASSERT_TRUE(shown);
    EXPECT_EQ(shown->width(), 320);
    EXPECT_NEAR(colorAt(150, 150)[0], 128, 2);
    EXPECT_EQ(colorAt(50, 50)[0], 0);
}

TEST_F(Drawing, ADamagedOrReplacedPictureIsNoticed) {
    std::ofstream(folder / "application/bad.png") << "no picture at all";
    EXPECT_FALSE(Image::make(stage(), "bad.png"));
    EXPECT_FALSE(Image::make(stage(), "missing.png"));
    auto first = Image::make(stage(), "card.png");
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    writePng(folder / "application/card.png", {2, 2, std::vector<std::uint8_t>(16, 255)});
    EXPECT_EQ(Image::make(stage(), "card.png")->width(), 2);
    EXPECT_EQ(first->width(), 64);
}

TEST_F(Drawing, TypingGoesToTheFieldWithTheFocus) {
    std::string heard;
    auto field = TextField::make(stage(), 160, 100, 200, 30, {},
                                 [&](TextField::Event event) { heard += "bcex"[int(event)]; });
    engine->type("lost");
    engine->press(160, 100);
    engine->release();
    engine->frame();
    engine->type("勇者a");
    engine->key("backspace");
    engine->key("backspace");
    engine->frame();
    EXPECT_EQ(field->text(), "勇");
    field->setFocus(false);
    EXPECT_EQ(heard, "bccc");
    engine->frame();
    EXPECT_EQ(heard, "bccce");
}
