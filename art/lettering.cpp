/*
 * Sets a line of text with HarfBuzz and writes the outlines of its glyphs as SVG path data.
 * Fonts::set splits the line into runs that share a font, shapes each run and returns Letters
 * measured in the line's own size; width needs only their total. outline then fetches each glyph's
 * shape in font units, scales and squeezes it, turns its y axis over, bends it if there is an arc,
 * and appends it to the path. Opened fonts stay in the Fonts object and are shared by all later
 * calls.
 */
#include "art/lettering.h"

#include "art/expression.h"

#include <cmath>
#include <hb-ot.h>
#include <map>
#include <stdexcept>
#include <vector>

namespace art {

namespace {

// The start of a file name; set adds the weight and the ending, as in Mplus1-Bold.otf.
const std::string gameFonts = "/usr/share/fonts/opentype/mplus/Mplus1-";
const std::string fontOfRareSigns = "/usr/share/fonts/truetype/vlgothic/VL-PGothic-Regular.ttf";
// Capitals and kanji have their middle this much of their size above the line that they stand on.
constexpr double middleOfLetters = 0.37;

struct Font {
    explicit Font(const std::string& file) {
        hb_blob_t* blob = hb_blob_create_from_file_or_fail(file.c_str());
        if (!blob) throw std::runtime_error("there is no font " + file);
        hb_face_t* face = hb_face_create(blob, 0);
        font = hb_font_create(face);
        unitsPerEm = hb_face_get_upem(face);
        // The font keeps its own reference to the face and the face one to the blob, so both can
        // be released here and live until the font is destroyed.
        hb_face_destroy(face);
        hb_blob_destroy(blob);
    }
    ~Font() { hb_font_destroy(font); }
    Font(const Font&) = delete;
    Font& operator=(const Font&) = delete;

    hb_font_t* font;
    double unitsPerEm;
};

struct Point {
    double x, y;
};

// Position and advance are already scaled to the line's size, with y pointing up. The font has to
// outlive the letter.
struct Letter {
    const Font* font;
    hb_codepoint_t glyph;
    Point position;
    double advance;
};

// One order of an SVG path: M, L, Q, C or Z with its points.
struct Move {
    char order;
    std::vector<Point> points;
};

using Outline = std::vector<Move>;

void add(void* outline, Move move) { static_cast<Outline*>(outline)->push_back(std::move(move)); }

hb_draw_funcs_t* outlineCollector() {
    // Made at the first call and kept for the rest of the program, since the callbacks hold no
    // state: the outline to fill comes in as a pointer with each glyph.
    static hb_draw_funcs_t* const collector = [] {
        hb_draw_funcs_t* made = hb_draw_funcs_create();
        hb_draw_funcs_set_move_to_func(
            made,
            [](hb_draw_funcs_t*, void* outline, hb_draw_state_t*, float x, float y, void*) {
                add(outline, {'M', {{x, y}}});
            },
            nullptr, nullptr);
        hb_draw_funcs_set_line_to_func(
            made,
            [](hb_draw_funcs_t*, void* outline, hb_draw_state_t*, float x, float y, void*) {
                add(outline, {'L', {{x, y}}});
            },
            nullptr, nullptr);
        hb_draw_funcs_set_quadratic_to_func(
            made,
            [](hb_draw_funcs_t*, void* outline, hb_draw_state_t*, float x1, float y1, float x, float y,
               void*) {
                add(outline, {'Q', {{x1, y1}, {x, y}}});
            },
            nullptr, nullptr);
        hb_draw_funcs_set_cubic_to_func(
            made,
            [](hb_draw_funcs_t*, void* outline, hb_draw_state_t*, float x1, float y1, float x2, float y2,
               float x, float y, void*) {
                add(outline, {'C', {{x1, y1}, {x2, y2}, {x, y}}});
            },
            nullptr, nullptr);
        hb_draw_funcs_set_close_path_func(
            made,
            [](hb_draw_funcs_t*, void* outline, hb_draw_state_t*, void*) {
                add(outline, {'Z', {}});
            },
            nullptr, nullptr);
        return made;
    }();
    return collector;
}

// Length in bytes of a UTF-8 sign, told by its first byte: 0x41 gives 1, 0xe3 gives 3. The
// parameter is unsigned because a plain char may be negative from 0x80 on.
std::size_t lengthOfSign(unsigned char first) {
    return first < 0x80 ? 1 : first < 0xe0 ? 2 : first < 0xf0 ? 3 : 4;
}

// Where a point of an unbent line lies once the line is bent around a circle.
Point bend(Point point, double middleOfLetter, double radius) {
    // The circle's centre is (0, radius), below the line for a positive radius. The whole letter
    // turns by one angle and so keeps its shape. With radius 100 and its middle at 50 the turn is
    // 0.5 radians, and the point (50, 0) lands at about (47.9, 12.2). A negative radius puts the
    // centre above and turns the other way.
    double turn = middleOfLetter / radius;
    double x = point.x - middleOfLetter, y = point.y - radius;
    return {x * std::cos(turn) - y * std::sin(turn), radius + x * std::sin(turn) + y * std::cos(turn)};
}

}  // namespace

struct Lettering::Fonts {
    // Loads a file only at its first use. Entries of a std::map do not move when others are added,
    // so the references given out, and the pointers in Letters, stay valid.
    const Font& open(const std::string& file) { return opened.try_emplace(file, file).first->second; }

    // The letters side by side, from x = 0 on, and the line's width.
    std::pair<std::vector<Letter>, double> set(const TextLine& line) {
        std::vector<Letter> letters;
        double width = 0;
        const Font& usual = open(gameFonts + line.weight + ".otf");
        for (std::size_t start = 0, end = 0; start < line.text.size(); start = end) {
            const Font& font = fontFor(usual, line.text, end);
            // Fonts are compared by address, which works because open returns the same object for
            // the same file. The first sign always matches, so each run moves on by at least one
            // sign.
            while (end < line.text.size() && &fontFor(usual, line.text, end) == &font) {
                end += lengthOfSign(line.text[end]);
            }
            append(letters, width, font, line.text.substr(start, end - start), line);
        }
        // Each letter added tracking behind it; the last one is taken off again. Three advances of
        // 10 with tracking 2 make 36 and so a width of 34.
        return {letters, letters.empty() ? 0 : width - line.tracking};
    }

private:
    const Font& fontFor(const Font& usual, const std::string& text, std::size_t position) {
        std::string sign = text.substr(position, lengthOfSign(text[position]));
        hb_buffer_t* buffer = hb_buffer_create();
        hb_buffer_add_utf8(buffer, sign.data(), int(sign.size()), 0, int(sign.size()));
        // The buffer serves only to decode UTF-8: before shaping, codepoint holds the character,
        // after it the glyph's number.
        hb_codepoint_t glyph, code = hb_buffer_get_glyph_infos(buffer, nullptr)[0].codepoint;
        hb_buffer_destroy(buffer);
        return hb_font_get_nominal_glyph(usual.font, code, &glyph) ? usual : open(fontOfRareSigns);
    }

    static void append(std::vector<Letter>& letters, double& width, const Font& font, const std::string& text,
                       const TextLine& line) {
        hb_buffer_t* buffer = hb_buffer_create();
        hb_buffer_add_utf8(buffer, text.data(), int(text.size()), 0, int(text.size()));
        // Shaping needs a script and a direction, which are derived from the text here.
        hb_buffer_guess_segment_properties(buffer);
        hb_shape(font.font, buffer, nullptr, 0);
        unsigned count = 0;
        const hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(buffer, &count);
        const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, &count);
        double scale = line.size / font.unitsPerEm;
        for (unsigned i = 0; i < count; i++) {
            const hb_glyph_position_t& place = positions[i];
            double advance = place.x_advance * scale;
            letters.push_back({&font,
                               glyphs[i].codepoint,
                               {width + place.x_offset * scale, place.y_offset * scale},
                               advance});
            // The offsets above shift only this glyph; the advance alone moves the place of the
            // next.
            width += advance + line.tracking;
        }
        hb_buffer_destroy(buffer);
    }

    std::map<std::string, Font> opened;
};

Lettering::Lettering() : fonts_(std::make_unique<Fonts>()) {}
// Stands here because unique_ptr can delete Fonts only where its definition is known.
Lettering::~Lettering() = default;

double Lettering::width(const TextLine& line) {
    double width = fonts_->set(line).second;
    return line.maxWidth > 0 ? std::min(width, line.maxWidth) : width;
}

std::string Lettering::outline(const TextLine& line) {
    auto [letters, width] = fonts_->set(line);
    double squeeze = line.maxWidth > 0 && width > line.maxWidth ? line.maxWidth / width : 1;
    double left = line.anchor == "start" ? 0 : line.anchor == "end" ? -width * squeeze : -width * squeeze / 2;
    std::string path;
    for (const Letter& letter : letters) {
        Outline outline;
        hb_font_get_glyph_shape(letter.font->font, letter.glyph, outlineCollector(), &outline);
        double scale = line.size / letter.font->unitsPerEm;
        double middle = left + (letter.position.x + letter.advance / 2) * squeeze;
        for (const Move& move : outline) {
            path += move.order;
            for (Point point : move.points) {
                // Font y points up and SVG y down, hence the minus. At size 24 the foot of the
                // letters lies at y = 8.88, and a point 8.88 above it at 0, the height at which an
                // arc's radius is measured.
                Point placed{left + (letter.position.x + point.x * scale) * squeeze,
                             middleOfLetters * line.size - letter.position.y - point.y * scale};
                if (line.arc != 0) placed = bend(placed, middle, line.arc);
                path += text(placed.x) + " " + text(placed.y) + " ";
            }
        }
    }
    return path;
}

}  // namespace art
