/*
 * Draws letters with FreeType and keeps each as a picture, so that only its first use costs the
 * drawing. glyph() is outline() without reach; when nothing is kept yet, a font is found, the sign
 * rendered into a Letter of coverage, and keep() makes the picture. Fonts are opened at the first
 * need and stay until close(). Each use stamps a glyph with the frame number that tidy() moves on,
 * so tidy() belongs at the end of a frame, once.
 */
#include "engine/font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H

#include "engine/files.h"
#include "engine/log.h"
#include "engine/picture.h"

namespace {

constexpr double mostPages = 0.8;  // beyond it, letters give way that the last frame didn't show

struct Kept {
    font::Glyph glyph;
    std::uint64_t lastFrame;
};

struct Library {
    FT_Library handle = nullptr;
    FT_Stroker pen = nullptr;
    std::vector<FT_Face> faces;
};
std::optional<Library> library;
std::unordered_map<std::uint64_t, Kept> glyphs;
std::uint64_t frame = 0;
std::unordered_map<char32_t, double> advances;

Library& fonts() {
    if (library) return *library;
    // Set before the folder is searched, so that one without fonts is reported once and not
    // searched for each sign.
    library.emplace();
    FT_Init_FreeType(&library->handle);
    FT_Stroker_New(library->handle, &library->pen);
    auto folder = folders().application / "font";
    for (const std::string& name : listFolder(folder)) {
        FT_Face face = nullptr;
        // A file that FreeType can't open as a font is skipped.
        if (FT_New_Face(library->handle, (folder / name).c_str(), 0, &face) == 0)
            library->faces.push_back(face);
    }
    if (library->faces.empty()) report("no font in " + folder.filename().string());
    return *library;
}

// The first font that knows the sign.
std::pair<FT_Face, FT_UInt> find(char32_t sign) {
    for (FT_Face face : fonts().faces)
        if (FT_UInt index = FT_Get_Char_Index(face, sign)) return {face, index};
    auto& faces = fonts().faces;
    // Index 0 is the font's own mark for a missing letter, which gets drawn. shows() recognises by
    // it that no font has the sign.
    return {faces.empty() ? nullptr : faces.front(), 0};
}

// How much of each pixel a letter covers, from 0 to 1.
struct Letter {
    int left = 0, top = 0, width = 0, height = 0;
    std::vector<float> cover = {};
};

Letter letterOf(const FT_Bitmap& bitmap, int left, int top) {
    // FreeType counts the top upwards from the baseline, Letter downwards: 12 becomes -12.
    Letter letter = {left, -top, int(bitmap.width), int(bitmap.rows)};
    // pitch is the length of a row in memory, which may be more than the width.
    for (unsigned y = 0; y < bitmap.rows; y++)
        for (unsigned x = 0; x < bitmap.width; x++)
            letter.cover.push_back(float(bitmap.buffer[y * unsigned(bitmap.pitch) + x]) / 255);
    return letter;
}

// The letter with a round pen drawn along its edge, which reaches so many pixels beyond it.
Letter draw(char32_t sign, int pixels, double reach) {
    auto [face, index] = find(sign);
    // FreeType's calls return 0 for success, so whatever counts as true here is a failure and
    // gives an empty letter.
    if (!face || FT_Set_Pixel_Sizes(face, 0, FT_UInt(pixels))) return {};
    FT_Glyph glyph = nullptr;
    if (FT_Load_Glyph(face, index, FT_LOAD_NO_HINTING) || FT_Get_Glyph(face->glyph, &glyph)) return {};
    if (reach > 0) {
        // The radius is in 64ths of a pixel: 1.5 becomes 96.
        FT_Stroker_Set(fonts().pen, FT_Fixed(std::lround(reach * 64)), FT_STROKER_LINECAP_ROUND,
                       FT_STROKER_LINEJOIN_ROUND, 0);
        // The last argument frees the old glyph and puts the new one in its place, as in
        // FT_Glyph_To_Bitmap below, so one FT_Done_Glyph is enough.
        FT_Glyph_StrokeBorder(&glyph, fonts().pen, false, true);
    }
    Letter letter;
    if (FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, nullptr, true) == 0) {
        auto drawn = reinterpret_cast<FT_BitmapGlyph>(glyph);
        letter = letterOf(drawn->bitmap, drawn->left, drawn->top);
    }
    FT_Done_Glyph(glyph);
    return letter;
}

// The least that the letter covers of a pixel and its neighbours.
float leastAround(const Letter& letter, int x, int y) {
    // At the rim a neighbour lies outside the picture and is uncovered, so the least is 0. This
    // also keeps the reads below within the vector.
    if (x < 1 || y < 1 || x + 1 >= letter.width || y + 1 >= letter.height) return 0;
    const float* middle = &letter.cover[std::size_t(y * letter.width + x)];
    float least = 1;
    for (const float* row : {middle - letter.width, middle, middle + letter.width})
        least = std::min({least, row[-1], row[0], row[1]});
    return least;
}

// Leaves out what the letter itself hides: that would show through a text that fades.
Letter outlineOf(char32_t sign, int pixels, double reach) {
    Letter letter = draw(sign, pixels, 0), outline = draw(sign, pixels, reach);
    // Both pictures are placed from the baseline's start: with outline.left -2 and letter.left 1,
    // column 3 of the outline meets column 0 of the letter. Since the least around counts, the
    // outline still reaches under the letter's soft edge and leaves no gap.
    for (int y = 0; y < outline.height; y++)
        for (int x = 0; x < outline.width; x++)
            outline.cover[std::size_t(y * outline.width + x)] *=
                1 - leastAround(letter, x + outline.left - letter.left, y + outline.top - letter.top);
    return outline;
}

font::Glyph keep(const Letter& letter) {
    if (letter.cover.empty()) return {};
    Pixels image{letter.width, letter.height};
    // All four channels get the coverage: 0.5 becomes 128 in each.
    for (float cover : letter.cover)
        image.bytes.insert(image.bytes.end(), 4, std::uint8_t(std::lround(cover * 255)));
    return {std::make_shared<const Picture>(std::move(image), atlas::Edge::clear), letter.left, letter.top};
}

}  // namespace

namespace font {

double advance(char32_t sign) {
    auto found = advances.find(sign);
    if (found != advances.end()) return found->second;
    auto [face, index] = find(sign);
    double width = 1;
    // Unscaled, the width comes in the font's own units: 1024 of 2048 gives 0.5 em. Without a
    // font, or when loading fails, it stays 1.
    if (face && FT_Load_Glyph(face, index, FT_LOAD_NO_SCALE) == 0)
        width = double(face->glyph->advance.x) / face->units_per_EM;
    return advances[sign] = width;
}

const Glyph& glyph(char32_t sign, int pixels) { return outline(sign, pixels, 0); }

const Glyph& outline(char32_t sign, int pixels, double reach) {
    // Whole eighths, so that 1.3 and 1.25 share one picture. The limit of 255 keeps them within
    // their 8 bits of the key.
    auto eighths = std::uint64_t(bounded(reach * 8, 0, 255));
    // Sign 0x41 at 32 pixels with reach 1.5 gives 0x41000c0020. The size has to stay below 65536,
    // or it would run into the eighths.
    std::uint64_t key = std::uint64_t(sign) << 32 | eighths << 16 | std::uint64_t(pixels);
    auto found = glyphs.find(key);
    if (found != glyphs.end()) {
        found->second.lastFrame = frame;
        return found->second.glyph;
    }
    Glyph made = keep(eighths > 0 ? outlineOf(sign, pixels, double(eighths) / 8) : draw(sign, pixels, 0));
    // The map doesn't move its entries when it grows, so the reference holds until tidy() or
    // close() removes the glyph.
    return (glyphs[key] = {std::move(made), frame}).glyph;
}

void tidy() {
    if (atlas::pagesOfLetters() > mostPages)
        std::erase_if(glyphs, [](const auto& each) { return each.second.lastFrame < frame; });
    frame++;
}

void close() {
    glyphs.clear();
    advances.clear();
    if (library) {
        // The pen goes before its library, which frees the faces itself.
        FT_Stroker_Done(library->pen);
        FT_Done_FreeType(library->handle);
    }
    library.reset();
}

std::vector<char32_t> signsOf(std::string_view text) {
    std::vector<char32_t> signs;
    for (std::size_t i = 0; i < text.size();) {
        auto byte = [&](std::size_t at) { return at < text.size() ? std::uint8_t(text[at]) : 0u; };
        unsigned first = byte(i);
        // Bytes from 0x80 to 0xc1 and from 0xf5 up can't begin a sign; each counts as one damaged
        // byte.
        std::size_t length = first < 0xc2 ? 1 : first < 0xe0 ? 2 : first < 0xf0 ? 3 : first < 0xf5 ? 4 : 1;
        // Keeps the bits that belong to the sign: of c3 a9, 0xc3 leaves 3, and 3 << 6 | 0x29 is
        // 0xe9.
        char32_t sign = length == 1 ? first : first & (0x7fu >> length);
        for (std::size_t k = 1; k < length; k++) {
            if ((byte(i + k) & 0xc0u) != 0x80) {  // cut or damaged: show what is there and go on
                sign = 0xfffd;
                // Skips only the bytes that fitted: e2 82 41 gives 0xfffd and then the A.
                length = k;
                break;
            }
            sign = sign << 6 | (byte(i + k) & 0x3fu);
        }
        signs.push_back(length == 1 && first >= 0x80 ? 0xfffd : sign);
        i += length;
    }
    return signs;
}

bool shows(std::string_view text) {
    constexpr int anySize = 16;
    // Empty text passes. The letters drawn for the test are kept like others.
    return std::ranges::all_of(
        signsOf(text), [](char32_t sign) { return find(sign).second && glyph(sign, anySize).picture; });
}

}  // namespace font
