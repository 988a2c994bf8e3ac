/*
 * Builds one scene that shows filters, shapes, masks, texts and particles side by side, and writes
 * the two pictures it uses. The pictures must be in the application folder before buildShowcase
 * asks for them by name, and the stage must be there to hold the scene. Each helper adds its own
 * band of the screen to the group it is given. The emitter is handed back apart from the group, so
 * that a caller can reach it directly.
 */
#include "tests/engine/showcase.h"

#include "engine/picture.h"

namespace {

// Fills the bytes row by row from the top, four for each pixel: red, green, blue and opacity.
// colorAt must give values from 0 to 255, as the cast would wrap others round.
Pixels painted(int size, const std::function<std::array<int, 4>(int, int)>& colorAt) {
    Pixels pixels{size, size};
    for (int y = 0; y < size; y++)
        for (int x = 0; x < size; x++)
            for (int part : colorAt(x, y))
                pixels.bytes.push_back(std::uint8_t(part));
    return pixels;
}

void caption(const Ref<Group>& group, const std::string& text, double x, double y) {
    Text::make(group, text, x, y, 6, {60, 40, 20});
}

void addFilters(const Ref<Group>& group) {
    struct Shown {
        const char* name;
        std::optional<Filter> filter;
    };
    const Shown all[] = {{"plain", std::nullopt},
                         {"greyscale", Filter::greyscale()},
                         {"monotone", Filter::monotone(0.1, 0.1, 1.5, 0.5)},
                         {"exposure", Filter::exposure(1)},
                         {"brightness", Filter::brightness(0.4)},
                         {"sepia", Filter::sepia(1)},
                         {"duotone", Filter::duotone({0.1, 0, 0.4, 1}, {1, 0.9, 0.3, 1})},
                         {"wipe 0.6", Filter::radialWipe(0.6)},
                         {"iris 0.5", Filter::iris(0.5, 1)}};
    // The count must match the rows of the table above. The places run from 20 to 300 in steps of
    // 35.
    for (int i = 0; i < 9; i++) {
        auto image = Image::make(group, "card.png", 20 + 35 * i, 20);
        image->xScale = image->yScale = 0.45;
        image->filter = all[i].filter;
        caption(group, all[i].name, 20 + 35 * i, 42);
    }
}

void addShapes(const Ref<Group>& group) {
    auto framed = Rectangle::make(group, 10, 60, 50, 30, {250, 220, 120});
    framed->stroke = {73, 24, 0};
    framed->strokeWidth = 2;
    auto round = Rectangle::make(group, 70, 60, 50, 30, {120, 200, 250}, 9);
    round->stroke = {20, 40, 90};
    round->strokeWidth = 3;
    round->rotation = 10;
    Circle::make(group, 150, 75, 17, {230, 90, 90});
    // The corners at 205 and 190 lie inside the outline, so the shape is notched on both sides and
    // a fill made only for convex shapes would show.
    Polygon::make(group, {{180, 60}, {215, 60}, {205, 75}, {215, 92}, {180, 92}, {190, 75}}, {90, 170, 90});
    Polygon::line(group, {{225, 90}, {240, 60}, {255, 90}, {270, 60}}, {90, 60, 160}, 3);
    auto free = FreeImage::make(group, "card.png", 297, 75);
    free->xScale = free->yScale = 0.5;
    free->corners = {10, 0, -4, 0, 4, 0, -10, 8};
}

void addMasks(const Ref<Group>& group) {
    auto masked = Group::make(group, 50, 140);
    Image::make(masked, "card.png");
    masked->setMask("hole.png");
    caption(group, "mask", 50, 180);

    auto outer = Group::make(group, 130, 140), inner = Group::make(outer);
    Image::make(inner, "card.png");
    inner->setMask("hole.png");
    outer->setMask("hole.png");
    // Both masks use the same picture, so without this shift the result would look the same if
    // only one of them worked. The mask exists only after setMask.
    outer->mask->x = 16;
    caption(group, "mask in mask", 130, 180);

    auto dark = Rectangle::make(group, 180, 110, 130, 60, {40, 40, 70});
    dark->alpha = 0.9;
    for (int i = 0; i < 3; i++) {
        // The circles stand 30 apart with a radius of 24, so neighbours overlap but the first and
        // last do not. Where red and green meet, they add 240, 240 and 80 to the dark ground.
        auto light = Circle::make(group, 215 + 30 * i, 140, 24,
                                  {i == 0 ? 200. : 40, i == 1 ? 200. : 40, i == 2 ? 200. : 40});
        light->blend = Blend::additive;
    }
    caption(group, "additive", 245, 180);
}

void addTexts(const Ref<Group>& group) {
    // Mixes Japanese, Latin and full-width characters with symbols, so that a glyph missing from
    // the font shows up.
    Text::make(group, "物理攻撃力 +120 ※★♪～％", 100, 205, 14);
    auto outlined = Text::make(group, "冒険の準備", 250, 205, 20, white);
    outlined->outline = Text::Outline{{73, 24, 0}, 1.5};
    Text::make(group,
               "昇華に必要な素材が足りません。 Words of Latin letters wrap as a whole, 日本語はどこでも。",
               85, 250, 10, black, 150);
    auto turned = Text::make(group, "Lv 99", 205, 250, 16, {200, 30, 30});
    turned->rotation = -20;
    auto squeezed = Text::make(group, "squeezed text", 270, 250, 14);
    squeezed->xScale = 0.6;
}

Ref<Emitter> addEmitter(const Ref<Group>& group) {
    // Some parts are left out, such as the green and blue of the final colour, so the picture also
    // depends on what the emitter takes for absent keys.
    auto table = Value::object({{"textureFileName", "card.png"},
                                {"maxParticles", 60},
                                {"particleLifespan", 1.2},
                                {"angle", 90},
                                {"angleVariance", 40},
                                {"speed", 60},
                                {"gravityy", 60},
                                {"startParticleSize", 12},
                                {"finishParticleSize", 2},
                                {"startColorRed", 1},
                                {"startColorGreen", 0.6},
                                {"startColorBlue", 0.2},
                                {"startColorAlpha", 1},
                                {"finishColorRed", 1},
                                {"blendFuncDestination", 1}});
    return Emitter::make(group, table, 160, 340);
}

}  // namespace

void writeShowcasePictures(const std::filesystem::path& folder) {
    std::filesystem::create_directories(folder);
    writePng(folder / "card.png", painted(64, [](int x, int y) {
                 // Red above the diagonal and white from it on: (0, 0) is red, (32, 32) already
                 // white. A picture turned upside down is thus easy to tell.
                 bool isRed = x + y < 64;
                 return std::array{isRed ? 210 : 255, isRed ? 50 : 255, isRed ? 50 : 255, 255};
             }));
    writePng(folder / "hole.png", painted(64, [](int x, int y) {
                 // A light square of 40 by 40 pixels, from 12 to 51 each way, in a black frame.
                 // Opacity is 255 throughout, so the shape of the hole lies in the brightness
                 // alone.
                 int light = x >= 12 && x < 52 && y >= 12 && y < 52 ? 255 : 0;
                 return std::array{light, light, light, 255};
             }));
}

Showcase buildShowcase() {
    Showcase made;
    made.all = Group::make(stage());
    // Covers the whole screen and is made before everything else, so that the rest is added on top
    // of it.
    Rectangle::make(made.all, 0, 0, screenWidth, screenHeight, {253, 246, 226});
    addFilters(made.all);
    addShapes(made.all);
    addMasks(made.all);
    addTexts(made.all);
    made.emitter = addEmitter(made.all);
    return made;
}
