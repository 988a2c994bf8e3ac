/*
 * Gathers the PNG files below out/app and out/downloads by folder and writes one sheet for each
 * folder into out/contact. makeSheet loads every picture twice: first only to measure it, so that
 * arrange can give each Print its place and tell the height of the sheet, then in draw to paint
 * it. The surface can only be created between these two passes, as its height depends on all the
 * prints.
 */
#include "art/contact.h"

#include <algorithm>
#include <cairo.h>
#include <cstdio>
#include <map>
#include <vector>

namespace fs = std::filesystem;

namespace art {

namespace {

constexpr double sheetWidth = 1500, largestSide = 340, gap = 14, captionHeight = 16;

struct Print {
    fs::path file;
    double width, height, scale;
    double x = 0, y = 0;
};

std::map<std::string, std::vector<fs::path>> picturesByFolder(const fs::path& root,
                                                              const std::string& prefix) {
    std::map<std::string, std::vector<fs::path>> folders;
    if (!fs::exists(root)) return folders;
    for (const auto& entry : fs::recursive_directory_iterator(root)) {
        std::string path = fs::relative(entry.path(), root).string();
        // The prefix is held against the whole path below root, so "image/ui" also takes
        // image/uix/a.png, and an empty prefix takes every picture.
        if (entry.path().extension() != ".png" || !path.starts_with(prefix)) continue;
        folders[fs::path(path).parent_path().string()].push_back(entry.path());
    }
    return folders;
}

// Sets the prints in rows and returns the height of the sheet.
double arrange(std::vector<Print>& prints) {
    double x = gap, y = gap, rowHeight = 0;
    for (Print& print : prints) {
        // At least 90 wide, so that the caption of a narrow picture has some room before the next
        // print.
        double width = std::max(print.width * print.scale, 90.0),
               height = print.height * print.scale + captionHeight;
        // Four prints of width 340 fit into a row, at 14, 368, 722 and 1076; a fifth at 1430 would
        // need 1784 with its gap, beyond 1500, and starts the next row.
        if (x + width + gap > sheetWidth) {
            x = gap;
            y += rowHeight + gap;
            rowHeight = 0;
        }
        print.x = x;
        print.y = y;
        x += width + gap;
        rowHeight = std::max(rowHeight, height);
    }
    return y + rowHeight + gap;
}

void draw(cairo_t* canvas, const Print& print) {
    cairo_surface_t* picture = cairo_image_surface_create_from_png(print.file.c_str());
    // Save and restore confine the shift and the scale to the picture; the caption is set in sheet
    // units, so its letters keep their size however much the picture shrinks.
    cairo_save(canvas);
    cairo_translate(canvas, print.x, print.y);
    cairo_scale(canvas, print.scale, print.scale);
    cairo_set_source_surface(canvas, picture, 0, 0);
    cairo_paint(canvas);
    cairo_restore(canvas);
    cairo_surface_destroy(picture);

    cairo_set_source_rgb(canvas, 1, 1, 1);
    cairo_move_to(canvas, print.x, print.y + print.height * print.scale + 12);
    cairo_show_text(canvas, print.file.stem().c_str());
}

void makeSheet(const fs::path& sheet, std::vector<fs::path> files) {
    std::sort(files.begin(), files.end());
    std::vector<Print> prints;
    for (const fs::path& file : files) {
        cairo_surface_t* picture = cairo_image_surface_create_from_png(file.c_str());
        double width = cairo_image_surface_get_width(picture),
               height = cairo_image_surface_get_height(picture);
        cairo_surface_destroy(picture);
        // Only shrinks: 680 by 340 gets the scale 0.5, while 100 by 50 stays at 1. The 1.0 among
        // the sides keeps the divisor above 0 when both are 0.
        prints.push_back({file, width, height, std::min(1.0, largestSide / std::max({width, height, 1.0}))});
    }
    int height = int(arrange(prints));
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_RGB24, int(sheetWidth), height);
    cairo_t* canvas = cairo_create(surface);
    cairo_set_source_rgb(canvas, 0.40, 0.52, 0.50);
    cairo_paint(canvas);
    cairo_select_font_face(canvas, "sans-serif", CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_NORMAL);
    cairo_set_font_size(canvas, 11);
    for (const Print& print : prints)
        draw(canvas, print);
    fs::create_directories(sheet.parent_path());
    cairo_surface_write_to_png(surface, sheet.c_str());
    cairo_destroy(canvas);
    cairo_surface_destroy(surface);
    std::puts(sheet.c_str());
}

}  // namespace

void makeContactSheets(const fs::path& out, const std::string& prefix) {
    for (const char* root : {"app", "downloads"}) {
        for (const auto& [folder, files] : picturesByFolder(out / root, prefix)) {
            std::string name = folder;
            std::replace(name.begin(), name.end(), '/', '_');
            makeSheet(out / "contact" / (name + ".png"), files);
        }
    }
}

}  // namespace art
