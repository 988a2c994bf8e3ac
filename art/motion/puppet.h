// Puppet: a figure with the pictures that the game would give it, playing one motion. For strips.
#pragma once

#include "art/motion/player.h"
#include "art/motion/tables.h"

#include <cairo.h>
#include <optional>

namespace art {

struct Release {
    void operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }
    void operator()(cairo_t* canvas) const { cairo_destroy(canvas); }
};
using Surface = std::unique_ptr<cairo_surface_t, Release>;
using Canvas = std::unique_ptr<cairo_t, Release>;

// A part's picture with its size in the layout.
struct PuppetPicture {
    explicit PuppetPicture(const std::filesystem::path& file);
    double fineness() const { return cairo_image_surface_get_width(surface.get()) / width; }

    Surface surface;
    double width, height;
};

struct Box {
    double left = 0, top = 0, right = 0, bottom = 0;
    void add(Spot spot) {
        left = std::min(left, spot.x);
        right = std::max(right, spot.x);
        top = std::min(top, spot.y);
        bottom = std::max(bottom, spot.y);
    }
};

class Puppet {
public:
    Puppet(const MotionTables& tables, const std::filesystem::path& pictures, const std::string& who,
           const std::string& weapon, const std::string& motion);

    const Skeleton& skeleton() const { return skeleton_; }
    const Motion& motion() const { return motion_; }
    // The point that strikes, while one can see it.
    std::optional<Spot> tip(const Player& player) const;
    // What the figure needs for all its frames, from its feet.
    Box extent() const;
    // With its feet at the canvas's origin.
    void draw(cairo_t* canvas, const Player& player, bool isBlack = false) const;

private:
    void drawPart(cairo_t* canvas, const Player& player, int part, double alpha, bool isBlack) const;
    void drawTrail(cairo_t* canvas, const Trail& trail, const PuppetPicture& picture, int frame) const;
    std::vector<std::filesystem::path> weaponPictures(const std::string& part, int variant) const;
    void loadPictures(const std::filesystem::path& folder);

    const Skeleton& skeleton_;
    std::string type_;
    int item_ = 0;
    Motion motion_;
    std::vector<std::vector<PuppetPicture>> pictures_;  // of each part, its variants
    std::vector<PuppetPicture> trails_;
    std::vector<std::vector<int>> behind_, before_;
    std::vector<int> roots_;
};

}  // namespace art
