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

font::Glyph draw(char32_t sign, int pixels) {
    auto [face, index] = find(sign);
    if (!face || FT_Set_Pixel_Sizes(face, 0, FT_UInt(pixels))) return {};
    if (FT_Load_Glyph(face, index, FT_LOAD_RENDER | FT_LOAD_NO_HINTING)) return {};
    const FT_Bitmap& bitmap = face->glyph->bitmap;
    if (bitmap.width == 0 || bitmap.rows == 0) return {};
    Pixels image{int(bitmap.width), int(bitmap.rows)};
    for (unsigned y = 0; y < bitmap.rows; y++)
        for (unsigned x = 0; x < bitmap.width; x++)
            image.bytes.insert(image.bytes.end(), 4, bitmap.buffer[y * unsigned(bitmap.pitch) + x]);
    return {atlas::add(std::move(image), atlas::Edge::clear), face->glyph->bitmap_left,
            -face->glyph->bitmap_top};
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

const Glyph& glyph(char32_t sign, int pixels) {
    std::uint64_t key = std::uint64_t(sign) << 16 | std::uint64_t(pixels);
    auto found = glyphs.find(key);
    if (found != glyphs.end()) return found->second;
    return glyphs[key] = draw(sign, pixels);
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
