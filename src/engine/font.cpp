#include "engine/font.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include "engine/files.h"
#include "engine/log.h"
#include "engine/picture.h"

namespace {

constexpr std::size_t mostGlyphs = 12000;

struct Library {
    FT_Library handle = nullptr;
    std::vector<FT_Face> faces;
};
std::optional<Library> library;
std::unordered_map<std::uint64_t, font::Glyph> glyphs;
std::unordered_map<char32_t, double> advances;

Library& fonts() {
    if (library) return *library;
    library.emplace();
    FT_Init_FreeType(&library->handle);
    auto folder = folders().application / "font";
    for (const std::string& name : listFolder(folder)) {
        FT_Face face = nullptr;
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
    return {faces.empty() ? nullptr : faces.front(), 0};
}

// How much of each pixel a letter covers, from 0 to 1.
struct Letter {
    int left = 0, top = 0, width = 0, height = 0;
    std::vector<float> cover = {};
};

Letter draw(char32_t sign, int pixels) {
    auto [face, index] = find(sign);
    if (!face || FT_Set_Pixel_Sizes(face, 0, FT_UInt(pixels))) return {};
    if (FT_Load_Glyph(face, index, FT_LOAD_RENDER | FT_LOAD_NO_HINTING)) return {};
    const FT_Bitmap& bitmap = face->glyph->bitmap;
    Letter letter = {face->glyph->bitmap_left, -face->glyph->bitmap_top, int(bitmap.width), int(bitmap.rows)};
    for (unsigned y = 0; y < bitmap.rows; y++)
        for (unsigned x = 0; x < bitmap.width; x++)
            letter.cover.push_back(float(bitmap.buffer[y * unsigned(bitmap.pitch) + x]) / 255);
    return letter;
}

// With so many clear pixels around it.
Letter widened(const Letter& letter, int margin) {
    Letter wide = {letter.left - margin, letter.top - margin, letter.width + 2 * margin,
                   letter.height + 2 * margin};
    wide.cover.resize(std::size_t(wide.width * wide.height));
    for (int y = 0; y < letter.height; y++)
        std::copy_n(&letter.cover[std::size_t(y * letter.width)], letter.width,
                    &wide.cover[std::size_t((y + margin) * wide.width + margin)]);
    return wide;
}

// The least of nine neighbours, of which `middle` is one.
float leastAround(const float* middle, int width) {
    float least = *middle;
    for (const float* row : {middle - width, middle, middle + width})
        least = std::min({least, row[-1], row[0], row[1]});
    return least;
}

// Eight copies of the letter around it, without what the letter itself hides: that would show through a text
// that fades.
Letter outlineOf(const Letter& letter, double reach) {
    constexpr double slant = 2 / 3.;
    constexpr Point copies[] = {{0, -1}, {slant, -slant}, {1, 0},  {slant, slant},
                                {0, 1},  {-slant, slant}, {-1, 0}, {-slant, -slant}};
    if (letter.cover.empty()) return {};
    int rim = int(std::ceil(reach)) + 1;
    Letter outline = widened(letter, rim), wide = widened(outline, rim + 1);
    auto row = [&](int x, int y) {
        return &wide.cover[std::size_t((y + rim + 1) * wide.width + x + rim + 1)];
    };
    std::ranges::fill(outline.cover, 1.f);  // what no copy covers yet
    for (Point copy : copies) {
        double dx = -copy.x * reach, dy = -copy.y * reach;
        int left = int(std::floor(dx)), top = int(std::floor(dy));
        auto across = float(dx - left), down = float(dy - top);
        for (int y = 0; y < outline.height; y++) {
            const float *upper = row(left, y + top), *lower = upper + wide.width;
            float* open = &outline.cover[std::size_t(y * outline.width)];
            for (int x = 0; x < outline.width; x++) {
                float above = upper[x] + (upper[x + 1] - upper[x]) * across;
                float below = lower[x] + (lower[x + 1] - lower[x]) * across;
                open[x] *= 1 - (above + (below - above) * down);
            }
        }
    }
    for (int y = 0; y < outline.height; y++)
        for (int x = 0; x < outline.width; x++) {
            float& cover = outline.cover[std::size_t(y * outline.width + x)];
            cover = (1 - cover) * (1 - leastAround(row(x, y), wide.width));
        }
    return outline;
}

font::Glyph keep(const Letter& letter) {
    if (letter.cover.empty()) return {};
    Pixels image{letter.width, letter.height};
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
    if (face && FT_Load_Glyph(face, index, FT_LOAD_NO_SCALE) == 0)
        width = double(face->glyph->advance.x) / face->units_per_EM;
    return advances[sign] = width;
}

const Glyph& glyph(char32_t sign, int pixels) { return outline(sign, pixels, 0); }

const Glyph& outline(char32_t sign, int pixels, double reach) {
    auto eighths = std::uint64_t(bounded(reach * 8, 0, 255));
    std::uint64_t key = std::uint64_t(sign) << 32 | eighths << 16 | std::uint64_t(pixels);
    auto found = glyphs.find(key);
    if (found != glyphs.end()) return found->second;
    Letter letter = draw(sign, pixels);
    return glyphs[key] = keep(eighths > 0 ? outlineOf(letter, double(eighths) / 8) : letter);
}

void tidy() {
    if (glyphs.size() > mostGlyphs) glyphs.clear();
}

void close() {
    glyphs.clear();
    advances.clear();
    if (library) FT_Done_FreeType(library->handle);
    library.reset();
}

std::vector<char32_t> signsOf(std::string_view text) {
    std::vector<char32_t> signs;
    for (std::size_t i = 0; i < text.size();) {
        auto byte = [&](std::size_t at) { return at < text.size() ? std::uint8_t(text[at]) : 0u; };
        unsigned first = byte(i);
        std::size_t length = first < 0xc2 ? 1 : first < 0xe0 ? 2 : first < 0xf0 ? 3 : first < 0xf5 ? 4 : 1;
        char32_t sign = length == 1 ? first : first & (0x7fu >> length);
        for (std::size_t k = 1; k < length; k++) {
            if ((byte(i + k) & 0xc0u) != 0x80) {  // cut or damaged: show what is there and go on
                sign = 0xfffd;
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

}  // namespace font
