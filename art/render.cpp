/*
 * Draws SVG text with librsvg onto a cairo surface, packs that as PNG in memory and writes it to
 * disk. Nothing touches the disk before the PNG is complete, so the density can be inserted first
 * and a failed drawing leaves no file behind. The handles of both libraries sit in unique_ptrs,
 * which release them on a throw too.
 */
#include "art/render.h"

#include <cairo.h>
#include <cmath>
#include <cstdint>
#include <fstream>
#include <librsvg/rsvg.h>
#include <memory>
#include <stdexcept>

namespace {

template <typename Object, void (*release)(Object*)>
struct Release {
    void operator()(Object* object) const { release(object); }
};

void unref(RsvgHandle* handle) { g_object_unref(handle); }

cairo_status_t append(void* png, const unsigned char* bytes, unsigned count) {
    static_cast<std::string*>(png)->append(reinterpret_cast<const char*>(bytes), count);
    return CAIRO_STATUS_SUCCESS;
}

// The highest byte comes first, as PNG wants it: 5670 becomes 00 00 16 26 in hex.
std::string word(std::uint32_t number) {
    return {char(number >> 24), char(number >> 16), char(number >> 8), char(number)};
}

// The CRC-32 of PNG, worked out bit by bit; it covers a chunk's type and data but not its length.
std::uint32_t checksum(const std::string& chunk) {
    std::uint32_t sum = ~0u;
    for (unsigned char byte : chunk) {
        sum ^= byte;
        for (int bit = 0; bit < 8; bit++)
            sum = sum >> 1 ^ (sum & 1 ? 0xedb88320u : 0);
    }
    return ~sum;
}

void tellDensity(std::string& png, int density) {
    // The signature takes 8 bytes and the IHDR chunk 25; pHYs has to stand before the picture
    // data.
    constexpr std::size_t header = 33;
    std::string fineness = word(std::uint32_t(density * plainFineness));
    // Type, fineness across and down, and 1 for the metre as unit: 13 bytes, of which the 9 after
    // the type count as length.
    std::string chunk = "pHYs" + fineness + fineness + '\1';
    png.insert(header, word(std::uint32_t(chunk.size() - 4)) + chunk + word(checksum(chunk)));
}

}  // namespace

void renderPicture(const std::string& svg, const std::filesystem::path& file, int density) {
    GError* error = nullptr;
    std::unique_ptr<RsvgHandle, Release<RsvgHandle, unref>> drawing(
        rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(svg.data()), svg.size(), &error));
    if (!drawing) throw std::runtime_error(error->message);

    double width = 0, height = 0;
    if (!rsvg_handle_get_intrinsic_size_in_pixels(drawing.get(), &width, &height)) {
        throw std::runtime_error("the template's <svg> needs a width and a height");
    }
    // Rounded before multiplying, so a finer picture is an exact multiple: a width of 40.4 gives
    // 80 at density 2, not 81.
    RsvgRectangle whole{0, 0, std::round(width) * density, std::round(height) * density};
    std::unique_ptr<cairo_surface_t, Release<cairo_surface_t, cairo_surface_destroy>> surface(
        cairo_image_surface_create(CAIRO_FORMAT_ARGB32, int(whole.width), int(whole.height)));
    std::unique_ptr<cairo_t, Release<cairo_t, cairo_destroy>> canvas(cairo_create(surface.get()));
    if (!rsvg_handle_render_document(drawing.get(), canvas.get(), &whole, &error)) {
        throw std::runtime_error(error->message);
    }
    std::string png;
    cairo_status_t packed = cairo_surface_write_to_png_stream(surface.get(), append, &png);
    if (packed != CAIRO_STATUS_SUCCESS) throw std::runtime_error(cairo_status_to_string(packed));
    if (density != 1) tellDensity(png, density);
    std::filesystem::create_directories(file.parent_path());
    if (!(std::ofstream(file, std::ios::binary) << png)) {
        throw std::runtime_error("cannot write " + file.string());
    }
}
