/*
 * Draws small scenes and reads single points of the finished screen back, so that shapes, filters,
 * masks, captures and particles are judged by their colours. Other tests count draw calls or atlas
 * pages, to keep pictures sharing textures and giving their room back. The pictures are written
 * into the test's own folder, under "application", and found there by name.
 */
#include "art/render.h"
#include "engine/picture.h"
#include "tests/engine/screen.h"
#include "tests/engine/showcase.h"
#include "tests/faults.h"

#include <fstream>

namespace {

class Drawing : public ScreenTest {};

}  // namespace

TEST_F(Drawing, ShowsEveryKindOfObject) {
    auto scene = buildShowcase();
    EXPECT_EQ(colorAt(10, 10), (Shade{210, 50, 50}));
    // The usual weights for brightness fit: 0.299 * 210 + 0.587 * 50 + 0.114 * 50 is 97.8, so 98
    // in each channel.
    EXPECT_EQ(colorAt(45, 10), (Shade{98, 98, 98}));      // greyscale
    // Twice the card's colour: 50 becomes 100, and 420 is held at 255.
    EXPECT_EQ(colorAt(115, 10), (Shade{255, 100, 100}));  // exposure
    EXPECT_EQ(colorAt(150, 10), (Shade{255, 152, 152}));  // brightness
    EXPECT_EQ(colorAt(150, 75), (Shade{230, 90, 90}));    // circle
    EXPECT_EQ(colorAt(185, 75), (Shade{253, 246, 226}));  // the notch of the polygon
    EXPECT_EQ(colorAt(28, 140), colorAt(5, 200));         // hidden by the mask
    EXPECT_EQ(colorAt(115, 130), colorAt(5, 200));        // hidden by the outer of two masks
    EXPECT_GT(colorAt(230, 140)[1], 200);                 // red and green light make yellow
    EXPECT_LE(engine->drawCalls(), 25);
}

TEST_F(Drawing, ManyPicturesCostFewCalls) {
    for (int i = 0; i < 500; i++) {
        // The two pictures alternate, so a single call is possible only if they share a texture
        // and a filter does not break the batch.
        auto image = Image::make(stage(), i % 2 ? "card.png" : "hole.png", i % 300, i % 450);
        if (i % 3 == 0) image->filter = Filter::exposure(1);  // as on a figure that was hit
    }
    engine->frame();
    EXPECT_EQ(engine->drawCalls(), 1);
}

TEST_F(Drawing, ACapturedScreenCanBeShownAtOnce) {
    auto group = Group::make(stage());
    Rectangle::make(group, 100, 100, 100, 100, {255, 0, 0, 128});
    ASSERT_TRUE(capture(group, "screen"));
    // The original goes before a frame has passed, so the capture must own its pixels by now.
    group->remove();
    auto shown = Image::make(stage(), "screen", 160, 240);
    ASSERT_TRUE(shown);
    EXPECT_EQ(shown->width(), 320);
    // Red at half opacity over the black ground gives about 128; a capture that applied the
    // opacity twice would give about 64.
    EXPECT_NEAR(colorAt(150, 150)[0], 128, 2);
    EXPECT_EQ(colorAt(50, 50)[0], 0);
}

TEST_F(Drawing, ALargeFrameIsWholeAroundItsHole) {
    constexpr int size = 400, side = 30;
    auto write = [&](const char* name, int height) {
        Pixels frame{size, size};
        for (int i = 0; i < size * size; i++) {
            int x = i % size, y = i / size;
            // The green rim is 30 pixels wide: column 29 belongs to it and column 30 to the hole.
            // Rows from `height` on are clear as well.
            bool isHole = std::min({x, y, size - 1 - x, size - 1 - y}) >= side || y >= height;
            for (int part : {0, 200, 0, 255})
                frame.bytes.push_back(std::uint8_t(isHole ? 0 : part));
        }
        writePng(folder / "application" / name, std::move(frame));
    };
    // Only the upper 100 rows are painted, so this frame has no lower side.
    write("open.png", size / 4);
    write("frame.png", size);
    Rectangle::make(stage(), 0, 0, 320, 480, {90, 0, 0});
    auto open = Image::make(stage(), "open.png", 160, 240);
    open->xScale = 0.5;
    auto frame = Image::make(stage(), "frame.png", 160, 240);  // from (60, 40) to (260, 440)
    frame->xScale = 0.5;
    // At half width the sides are 15 points wide, from 60 to 75 and from 245 to 260; top and
    // bottom keep their 30. Each pair of points lies near the outer and the inner border of one
    // side.
    for (Point at :
         {Point{62, 200}, {73, 200}, {160, 42}, {160, 68}, {258, 200}, {247, 200}, {160, 438}, {160, 412}})
        EXPECT_EQ(colorAt(at.x, at.y), (Shade{0, 200, 0})) << at.x << " " << at.y;
    // Just inside two corners of the hole, which begins at (75, 70) and ends at (245, 410), and in
    // its middle.
    for (Point at : {Point{76, 72}, {160, 240}, {244, 408}})
        EXPECT_EQ(colorAt(at.x, at.y), (Shade{90, 0, 0})) << at.x << " " << at.y;
    frame->visible = false;
    // The open frame ends at 40 + 100 = 140, so from 145 down nothing but the ground may show.
    for (double y = 145; y < 440; y += 5)
        for (double x : {62, 160, 258})
            EXPECT_EQ(colorAt(x, y), (Shade{90, 0, 0})) << "beneath a frame without a lower side, " << y;
}

TEST_F(Drawing, ADamagedOrReplacedPictureIsNoticed) {
    mayReport("damaged picture");
    mayReport("missing picture");
    std::ofstream(folder / "application/bad.png") << "no picture at all";
    EXPECT_FALSE(Image::make(stage(), "bad.png"));
    EXPECT_FALSE(Image::make(stage(), "missing.png"));
    auto first = Image::make(stage(), "card.png");
    // Lets the file's time of writing move on, so that the new picture can be told from the old
    // one.
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    writePng(folder / "application/card.png", {2, 2, std::vector<std::uint8_t>(16, 255)});
    EXPECT_EQ(Image::make(stage(), "card.png")->width(), 2);
    // An object made before the change keeps the picture it was made with.
    EXPECT_EQ(first->width(), 64);
}

TEST_F(Drawing, AFinerPictureIsShownAtItsSize) {
    renderPicture(
        "<svg xmlns='http://www.w3.org/2000/svg' width='40' height='20'><rect width='40' height='20' "
        "fill='red'/></svg>",
        folder / "application/fine.png", 2);
    EXPECT_EQ(readPng(folder / "application/fine.png")->width, 80);
    EXPECT_EQ(Image::make(stage(), "fine.png", 100, 100)->width(), 40);
    // 40 points around 100 reach from 80 to 120, so 118 is still red and 122 no longer.
    EXPECT_EQ(colorAt(118, 100), (Shade{255, 0, 0}));
    EXPECT_NE(colorAt(122, 100), (Shade{255, 0, 0}));
}

TEST_F(Drawing, WhatHangsOverTheEdgeIsCutNotSqueezed) {
    auto image = Image::make(stage(), "card.png", 160, 240);
    image->xScale = image->yScale = 4;
    image->rotation = 30;
    // The picture is first taken whole in the middle. Each moved shot must then show the same
    // colours, displaced by the shift; a squeezed picture would differ most near the edge.
    Pixels whole = shot();
    for (Point shift : {Point{-160, 0}, {160, 0}, {-100, -240}, {100, 240}}) {
        image->x = 160 + shift.x;
        image->y = 240 + shift.y;
        Pixels cut = shot();
        for (double x = 5; x < screenWidth; x += 10)
            for (double y = 5; y < screenHeight; y += 10) {
                Point before = {x - shift.x, y - shift.y};
                // What lay outside the first shot has nothing to be compared with.
                if (!Box{0, 0, screenWidth, screenHeight}.contains(before)) continue;
                Shade is = colorAt(cut, x, y), was = colorAt(whole, before.x, before.y);
                // The turned edges are smoothed, so a small difference is allowed.
                for (std::size_t i = 0; i < 3; i++)
                    ASSERT_NEAR(is[i], was[i], 6)
                        << x << ' ' << y << " moved by " << shift.x << ' ' << shift.y;
            }
    }
}

TEST_F(Drawing, TwoCapturesInOneFrameAreTwoPictures) {
    auto shape = Rectangle::make(stage(), 0, 0, 320, 480, {255, 0, 0});
    auto group = Group::make(stage());
    group->insert(shape);
    ASSERT_TRUE(capture(group, "screen"));
    auto first = Image::make(stage(), "screen", 160, 240);
    // The second capture takes the same name without a frame between them. The first image must
    // stay red, which shows once the blue one above it is removed.
    shape->fill = {0, 0, 255};
    ASSERT_TRUE(capture(group, "screen"));
    auto second = Image::make(stage(), "screen", 160, 240);
    EXPECT_EQ(colorAt(50, 50), (Shade{0, 0, 255}));
    second->remove();
    EXPECT_EQ(colorAt(50, 50), (Shade{255, 0, 0}));
}

TEST_F(Drawing, AMaskAtScaleZeroShowsOnlyItsEdge) {
    Rectangle::make(stage(), 0, 0, 100, 100, white)->setMask("hole.png", 0, 0);
    EXPECT_EQ(colorAt(50, 50), (Shade{0, 0, 0}));
}

TEST_F(Drawing, AFilterEndsWithItsObject) {
    auto group = Group::make(stage());
    group->filter = Filter::greyscale();
    // A child with its own filter is drawn first, to see that the group's filter is in force again
    // for the picture after it.
    Rectangle::make(group, 0, 0, 50, 50, {255, 0, 0})->filter = Filter::brightness(1);
    Rectangle::make(group, 100, 0, 50, 50, white);
    auto red = Image::make(group, "card.png", 232, 32);
    Image::make(stage(), "card.png", 232, 132);
    EXPECT_EQ(colorAt(210, 10), (Shade{98, 98, 98})) << "the group's filter, after a child with its own";
    EXPECT_EQ(colorAt(210, 110), (Shade{210, 50, 50}));
    // A filter of its own replaces the group's: the colour returns although the group is still
    // grey.
    red->filter = Filter::radialWipe(0);
    EXPECT_EQ(colorAt(225, 2), (Shade{210, 50, 50})) << "a cover at 0 is whole";
}

TEST_F(Drawing, AnOutlinedTextFadesWithoutItsOutlineShowingThrough) {
    auto text = Text::make(stage(), "■", 100, 100, 60, white);
    text->outline = Text::Outline{{255, 0, 0}, 3};
    text->alpha = 0.5;
    Shade middle = colorAt(100, 100);
    // Half white over black is 128 in all channels. If the red outline shone through from beneath,
    // red would come to about 191.
    EXPECT_NEAR(middle[0], 128, 2);
    EXPECT_NEAR(middle[1], 128, 2);
    auto seen = shot();
    bool hasRim = false;
    // Where exactly the rim lies depends on the font, so the whole row to the left of the middle
    // is searched for a strong red without green.
    for (int x = 50; x < 100; x++)
        hasRim |= colorAt(seen, x, 100)[0] > 100 && colorAt(seen, x, 100)[1] < 10;
    EXPECT_TRUE(hasRim);
}

TEST_F(Drawing, ADamagedPictureIsClearAndKeepsItsPlace) {
    mayReport("damaged picture");
    writePng(folder / "application/bad.png", {64, 64, std::vector<std::uint8_t>(64 * 64 * 4, 255)});
    std::string bytes = *readFile(folder / "application/bad.png");
    // Half a file gives no image at all. It is cut before the byte below is spoilt, so each file
    // has one damage only.
    writeFile(folder / "application/cut.png", bytes.substr(0, bytes.size() / 2));
    // A PNG's signature and header take the first 33 bytes. Byte 60 lies behind them, so the size
    // can still be read and the image is made, but with nothing to show.
    bytes[60] ^= 0x55;
    writeFile(folder / "application/bad.png", bytes);
    EXPECT_FALSE(Image::make(stage(), "cut.png"));
    ASSERT_TRUE(Image::make(stage(), "bad.png", 100, 100));
    EXPECT_EQ(colorAt(100, 100), (Shade{0, 0, 0}));
}

TEST_F(Drawing, PicturesLargerThanAPageKeepTheirSize) {
    writePng(folder / "application/wide.png", {3000, 8, std::vector<std::uint8_t>(3000 * 8 * 4, 255)});
    auto wide = Image::make(stage(), "wide.png", 160, 100);
    ASSERT_TRUE(wide);
    EXPECT_EQ(wide->width(), 3000);
    // The picture reaches 1500 points to either side of 160, so this point lies well within it.
    EXPECT_EQ(colorAt(5, 100), (Shade{255, 255, 255}));
}

TEST_F(Drawing, MorePicturesThanUsualAllShow) {
    constexpr int count = 24;  // two fill a page
    for (int i = 0; i < count; i++) {
        std::vector<std::uint8_t> pixels(640 * 960 * 4, 255);
        // Each picture gets its own red, 0, 10 and so on up to 230, so that a mix-up between pages
        // would show.
        for (std::size_t red = 0; red < pixels.size(); red += 4)
            pixels[red] = std::uint8_t(10 * i);
        auto name = "large" + std::to_string(i) + ".png";
        writePng(folder / "application" / name, {640, 960, pixels});
        auto picture = Image::make(stage(), name, 5 + 10 * i, 100);
        // Shrunk to 6.4 by 9.6 points and set 10 apart, so that no picture covers its neighbour.
        picture->xScale = picture->yScale = 0.01;
        engine->frame();
    }
    auto seen = shot();
    for (int i = 0; i < count; i++)
        EXPECT_NEAR(colorAt(seen, 5 + 10 * i, 100)[0], 10 * i, 1) << i;
    stage()->clear();
    // Some seconds after such a screen their room goes back to the system.
    for (int i = 0; i < 400; i++)
        engine->frame();
    EXPECT_LE(atlas::pageCount(), 6);
}

TEST_F(Drawing, LettersOfManySizesShareTheirRoom) {
    // 80 sizes of 20 letters, each drawn for one frame and then removed: far more letters than are
    // ever on the screen together.
    for (int size = 10; size < 90; size++) {
        auto text = Text::make(stage(), "あいうえおかきくけこさしすせそたちつてと", 0, 200, size);
        text->outline = Text::Outline{{0, 0, 0}, 2};
        engine->frame();
        text->remove();
    }
    EXPECT_LE(atlas::pageCount(), 6);
}

TEST_F(Drawing, ScreensThatComeAndGoReuseTheirMemory) {
    for (int i = 0; i < 60; i++) {
        // A new name each time, so no picture can be served from an earlier one, and only giving
        // back the room keeps the pages few.
        auto name = "screen" + std::to_string(i) + ".png";
        writePng(folder / "application" / name, {640, 960, std::vector<std::uint8_t>(640 * 960 * 4, 255)});
        auto background = Image::make(stage(), name, 160, 240);
        ASSERT_TRUE(background);
        background->remove();
        std::filesystem::remove(folder / "application" / name);
    }
    EXPECT_LE(atlas::pageCount(), 6);
}

TEST_F(Drawing, SparksFlyAlsoWhenNobodyDrawsThem) {
    // They start a tenth of a second long and cross 100 points in the second of their life.
    auto emitter = Emitter::make(stage(),
                                 Value::object({{"textureFileName", "card.png"},
                                                {"maxParticles", 60},
                                                {"particleLifespan", 1},
                                                {"speed", 100},
                                                {"startParticleSize", 20},
                                                {"finishParticleSize", 20},
                                                {"startColorRed", 1},
                                                {"startColorAlpha", 1},
                                                {"finishColorRed", 1},
                                                {"finishColorAlpha", 1}}),
                                 100, 200);
    auto frames = [this](int count) {
        for (int i = 0; i < count; i++)
            engine->frame();
    };
    // At 60 frames a second these 6 are the tenth of a second in which sparks start.
    frames(6);
    emitter->stop();
    frames(34);
    // After 40 frames the sparks have flown between 57 and 67 points from x = 100. With a size of
    // 20 they cover about 147 to 177: 164 is lit and 110 is empty again.
    EXPECT_GT(colorAt(164, 200)[0], 100);
    EXPECT_EQ(colorAt(110, 200)[0], 0);
    // 100 frames in all are more than the one second a spark lives, so nothing is left even near
    // the end of the way.
    frames(60);
    EXPECT_EQ(colorAt(195, 200)[0], 0);
}
