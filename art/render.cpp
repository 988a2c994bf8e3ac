#include "art/render.h"

#include <cairo.h>
#include <cmath>
#include <librsvg/rsvg.h>
#include <memory>
#include <stdexcept>

namespace {

template <typename Object, void (*release)(Object*)>
struct Release {
    void operator()(Object* object) const { release(object); }
};

void unref(RsvgHandle* handle) { g_object_unref(handle); }

}  // namespace

void renderPicture(const std::string& svg, const std::filesystem::path& file) {
    GError* error = nullptr;
    std::unique_ptr<RsvgHandle, Release<RsvgHandle, unref>> drawing(
        rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(svg.data()), svg.size(), &error));
    if (!drawing) throw std::runtime_error(error->message);

    double width = 0, height = 0;
    if (!rsvg_handle_get_intrinsic_size_in_pixels(drawing.get(), &width, &height)) {
        throw std::runtime_error("the template's <svg> needs a width and a height");
    }
    std::unique_ptr<cairo_surface_t, Release<cairo_surface_t, cairo_surface_destroy>> surface(
        cairo_image_surface_create(CAIRO_FORMAT_ARGB32, int(std::lround(width)), int(std::lround(height))));
    std::unique_ptr<cairo_t, Release<cairo_t, cairo_destroy>> canvas(cairo_create(surface.get()));
    RsvgRectangle whole{0, 0, std::round(width), std::round(height)};
    if (!rsvg_handle_render_document(drawing.get(), canvas.get(), &whole, &error)) {
        throw std::runtime_error(error->message);
    }
    std::filesystem::create_directories(file.parent_path());
    cairo_status_t written = cairo_surface_write_to_png(surface.get(), file.c_str());
    if (written != CAIRO_STATUS_SUCCESS) {
        throw std::runtime_error("cannot write " + file.string() + ": " + cairo_status_to_string(written));
    }
}
