/*
 * Draws a motion as sheets of pictures and prints a line of measurements for each figure.
 * drawStrip builds a Puppet for each name and lets judge play its motion through. It then puts the
 * chosen frames of all figures on one sheet and, for a single figure that strikes, draws the way
 * of the weapon's tip on another. Each pass steps a Player of its own forward, so frames have to
 * be taken in rising order. The ground is y 0 and y grows downwards.
 */
#include "art/motion/strip.h"

#include "art/motion/puppet.h"

#include <algorithm>
#include <cstdio>

namespace fs = std::filesystem;

namespace art {

namespace {

constexpr double scale = 0.8;  // of body units

// The greatest value so far, and when it was.
struct Peak {
    // Starting at 0 means that values below 0 leave no trace: feet that stay above the ground are
    // reported as 0.0 below it. Of equal peaks the earliest keeps its frame.
    double value = 0;
    int frame = 0;
    void add(double other, int at) {
        if (other <= value) return;
        value = other;
        frame = at;
    }
};

// Text beyond 199 characters is cut off. The values pass through C's variable arguments, so they
// must be plain numbers or pointers that fit the pattern.
std::string format(const char* pattern, auto... values) {
    char text[200];
    std::snprintf(text, sizeof text, pattern, values...);
    return text;
}

// What eyes miss: feet that slide or sink, and whether the hit is the fastest moment.
std::string judge(const Puppet& puppet) {
    const Motion& motion = puppet.motion();
    const Rig rig(puppet.skeleton());
    // Gives heel and ball of each sole in a fixed order, so that the same index means the same
    // point in two frames.
    auto feetOf = [&](const Player& player) {
        std::vector<Spot> feet;
        for (const Rig::Sole& sole : rig.soles()) {
            feet.push_back(player.spot(sole.part, sole.heel));
            feet.push_back(player.spot(sole.part, sole.ball));
        }
        return feet;
    };
    Peak slide, below, fastest;
    std::string hits;
    Player player(puppet.skeleton(), motion);
    std::vector<Spot> before = feetOf(player);
    std::optional<Spot> tipBefore = puppet.tip(player);
    // The first frame serves as the one to compare with; measuring starts at the second.
    while (player.frame() < motion.lastFrame()) {
        player.step();
        int frame = player.frame();
        std::vector<Spot> feet = feetOf(player);
        for (std::size_t i = 0; i < feet.size(); i++) {
            below.add(feet[i].y, frame);
            // A foot slides if it is on the ground, within 0.4, in both frames. One that comes
            // down from -3 to 0 while moving ahead is landing and does not count; one that goes
            // from x 10 to 11.5 at y -0.2 slides by 1.5.
            bool stands = feet[i].y > -0.4 && before[i].y > -0.4;
            if (stands) slide.add(std::abs(feet[i].x - before[i].x), frame);
        }
        std::optional<Spot> tip = puppet.tip(player);
        // Speed is the way between two frames, so the tip must be there in both.
        if (tip && tipBefore) fastest.add(length(*tip - *tipBefore), frame);
        if (tip && player.strikes()) hits += format(", hit %d reaches %.0f", frame, tip->x / 2);
        before = feet;
        tipBefore = tip;
    }
    std::string verdict =
        format("%d frames, %zu keys, feet slide %.1f at %d, %.1f below the ground", motion.lastFrame(),
               motion.keys.size(), slide.value, slide.frame, below.value);
    // The fastest moment is told beside the hits, so that their frames can be compared.
    if (!hits.empty()) verdict += format(", fastest %.0f at %d", fastest.value, fastest.frame) + hits;
    return verdict;
}

void writeText(cairo_t* canvas, double x, double y, const std::string& text, double size = 13) {
    cairo_set_source_rgb(canvas, 0.2, 0.15, 0.1);
    cairo_set_font_size(canvas, size);
    cairo_move_to(canvas, x, y);
    cairo_show_text(canvas, text.c_str());
}

Surface sheet(double width, double height) {
    Surface surface(cairo_image_surface_create(CAIRO_FORMAT_RGB24, int(width), int(height)));
    const Canvas canvas(cairo_create(surface.get()));
    cairo_set_source_rgb(canvas.get(), 0.86, 0.89, 0.78);
    cairo_paint(canvas.get());
    return surface;
}

void save(const Surface& surface, const fs::path& file) {
    fs::create_directories(file.parent_path());
    cairo_surface_write_to_png(surface.get(), file.c_str());
    std::puts(file.c_str());
}

void drawGround(cairo_t* canvas, double x, double y, double width) {
    cairo_set_source_rgba(canvas, 0.25, 0.2, 0.1, 0.25);
    cairo_rectangle(canvas, x, y, width, 1.5);
    cairo_fill(canvas);
}

// Every second or third frame, all blows, the last one.
std::vector<int> framesToShow(const Motion& motion) {
    // A motion of 40 frames shows 1, 4, 7 and so on to 37, then 40. The set drops doubles and
    // sorts, which the forward-stepping Player in drawFrames relies on.
    int last = motion.lastFrame(), every = last > 75 ? 5 : last > 38 ? 3 : 2;
    std::set<int> frames = {last};
    for (int frame = 1; frame < last; frame += every)
        frames.insert(frame);
    for (const auto& [frame, numbers] : motion.blows)
        frames.insert(frame);
    return {frames.begin(), frames.end()};
}

void drawFrames(const std::vector<std::unique_ptr<Puppet>>& puppets, const std::vector<int>& chosen,
                const fs::path& file) {
    // One box around all figures gives all cells the same size and ground height, so that rows can
    // be compared.
    Box box;
    for (const auto& puppet : puppets) {
        Box extent = puppet->extent();
        box.add({extent.left, extent.top});
        box.add({extent.right, extent.bottom});
    }
    // The margins are 4 at each side, 8 below and 18 above, where the frame's number is written.
    double width = (box.right - box.left) * scale + 8, height = (box.bottom - box.top) * scale + 26;
    std::vector<int> frames = chosen.empty() ? framesToShow(puppets.front()->motion()) : chosen;
    // A row is about 1560 pixels wide at most but holds at least one cell. Cells 150 wide make 10
    // columns, and 24 frames then take 3 rows.
    std::size_t columns = std::min(frames.size(), std::max<std::size_t>(1, std::size_t(1560 / width)));
    std::size_t rows = (frames.size() + columns - 1) / columns;
    Surface surface = sheet(width * double(columns), height * double(rows * puppets.size()));
    const Canvas canvas(cairo_create(surface.get()));
    cairo_t* c = canvas.get();
    for (std::size_t f = 0; f < puppets.size(); f++) {
        Player player(puppets[f]->skeleton(), puppets[f]->motion());
        for (std::size_t i = 0; i < frames.size(); i++) {
            // A Player is not turned back here, so the frames must rise. A figure whose motion is
            // shorter than the first one's stays on its last frame.
            while (player.frame() < std::min(frames[i], puppets[f]->motion().lastFrame()))
                player.step();
            double x = double(i % columns) * width, y = double(i / columns + f * rows) * height;
            // The clip keeps the tint of a hit and a wide figure inside their cell. The number is
            // written after the restore, so it is not scaled.
            cairo_save(c);
            cairo_rectangle(c, x, y, width, height);
            cairo_clip(c);
            if (player.strikes()) {
                cairo_set_source_rgb(c, 1, 0.86, 0.6);
                cairo_paint(c);
            }
            double feet = y + height - 8 - box.bottom * scale;
            drawGround(c, x, feet, width);
            cairo_translate(c, x + 4 - box.left * scale, feet);
            cairo_scale(c, scale, scale);
            puppets[f]->draw(c, player);
            cairo_restore(c);
            writeText(c, x + 4, y + 14, std::to_string(frames[i]) + (player.strikes() ? "  hit" : ""));
        }
    }
    save(surface, file);
}

// The way of the weapon's tip, and the three moments that must read as black shapes: rest, wind-up, hit.
void drawPath(const Puppet& puppet, const fs::path& file) {
    // There must be a blow; drawStrip tests this before it calls.
    int hit = puppet.motion().blows.front().first;
    Box box = puppet.extent();
    // Puts the left edge of the box 20 pixels into the sheet: an edge at -60 makes left 80.
    double left = 20 - box.left, width = box.right - box.left + 40, height = box.bottom - box.top + 40;
    // One figure in full size and three columns of half width: 2.5 widths, as long as the ground
    // line.
    Surface surface = sheet(width + 3 * width * 0.5, height);
    const Canvas canvas(cairo_create(surface.get()));
    cairo_t* c = canvas.get();
    double feet = height - 12 - box.bottom;
    drawGround(c, 0, feet, width * 2.5);

    std::vector<Spot> path;
    Player player(puppet.skeleton(), puppet.motion());
    double column = width;
    for (;; player.step()) {
        int frame = player.frame();
        auto at = [&](double x, double size, bool isBlack) {
            cairo_save(c);
            cairo_translate(c, x, feet);
            cairo_scale(c, size, size);
            puppet.draw(c, player, isBlack);
            cairo_restore(c);
        };
        if (frame == hit) at(left, 1, false);
        // A hit on frame 10 shows frames 1, 7 and 10. With a hit on frame 2 the last two moments
        // are one, and a column stays empty.
        if (frame == 1 || frame == std::max(2, hit - 3) || frame == hit) {
            at(column + left * 0.5, 0.5, true);
            column += width * 0.5;
        }
        // Uses the same shift as the full-size figure, so the way runs through the weapon in its
        // hand.
        if (const auto tip = puppet.tip(player)) path.push_back({tip->x + left, tip->y + feet});
        if (frame >= puppet.motion().lastFrame()) break;
    }
    // Drawn after the loop so that it lies on top of the figure. Point i is counted as frame i +
    // 1, so for a hit on frame 10 the points 0 to 9 are red, the ninth is the large dot, and blue
    // starts at 10.
    for (std::size_t i = 0; i < path.size(); i++) {
        bool isBefore = int(i) < hit;
        cairo_set_source_rgb(c, isBefore ? 0.9 : 0.2, isBefore ? 0.25 : 0.45, isBefore ? 0.1 : 0.8);
        if (i > 0) {
            cairo_move_to(c, path[i - 1].x, path[i - 1].y);
            cairo_line_to(c, path[i].x, path[i].y);
            cairo_stroke(c);
        }
        // An end angle of 7 is more than a full turn of about 6.28, so the circle closes.
        cairo_arc(c, path[i].x, path[i].y, int(i) + 1 == hit ? 6 : 3, 0, 7);
        cairo_fill(c);
        if (i % 2 == 0) writeText(c, path[i].x + 5, path[i].y - 4, std::to_string(i + 1), 10);
    }
    save(surface, file);
}

}  // namespace

void drawStrip(const MotionTables& tables, const fs::path& out, const std::string& who,
               const std::string& weapon, const std::string& motion, const std::vector<int>& frames) {
    std::vector<std::unique_ptr<Puppet>> puppets;
    for (std::size_t start = 0; start < who.size();) {
        // Without a further comma the name runs to the end. In "10001,10003" the names start at 0
        // and 6, and the next start, 12, ends the loop.
        std::size_t end = std::min(who.find(',', start), who.size());
        std::string one = who.substr(start, end - start);
        puppets.push_back(
            std::make_unique<Puppet>(tables, out / "downloads/image/document", one, weapon, motion));
        std::printf("%s %s: %s\n", one.c_str(), motion.c_str(), judge(*puppets.back()).c_str());
        start = end + 1;
    }
    // Long lists of figures would make unwieldy file names, so above 30 characters they become
    // "many".
    std::string name = (who.size() > 30 ? "many" : who) + "-" + weapon + "-" + motion;
    drawFrames(puppets, frames, out / "strip" / (name + ".png"));
    if (puppets.size() == 1 && !puppets[0]->motion().blows.empty())
        drawPath(*puppets[0], out / "strip" / (name + "-path.png"));
}

}  // namespace art
