#include "art/motion/strip.h"

#include "art/motion/picture_size.h"
#include "art/motion/player.h"

#include <algorithm>
#include <cairo.h>
#include <cstdio>

namespace fs = std::filesystem;

namespace art {

namespace {

struct Release {
    void operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }
    void operator()(cairo_t* canvas) const { cairo_destroy(canvas); }
};
using Surface = std::unique_ptr<cairo_surface_t, Release>;
using Canvas = std::unique_ptr<cairo_t, Release>;

constexpr double scale = 0.8;  // of body units

// A part's picture with its size in the layout.
struct Drawing {
    explicit Drawing(const fs::path& file) : surface(cairo_image_surface_create_from_png(file.c_str())) {
        std::tie(width, height) = sizeInLayout(file);
    }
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

// The game gives trails more light than their pictures have.
void lighten(cairo_surface_t* picture) {
    constexpr double light = 2.3;
    cairo_surface_flush(picture);
    const int bytes = cairo_image_surface_get_stride(picture) * cairo_image_surface_get_height(picture);
    unsigned char* pixels = cairo_image_surface_get_data(picture);
    for (int pixel = 0; pixel < bytes; pixel += 4) {
        for (int channel = 0; channel < 3; ++channel) {
            const double lit = pixels[pixel + channel] * light;
            pixels[pixel + channel] = (unsigned char)(std::min<double>(pixels[pixel + 3], lit));
        }
    }
    cairo_surface_mark_dirty(picture);
}

// A figure with the pictures that the game would give it.
class Figure {
public:
    Figure(const MotionTables& tables, const fs::path& pictures, const std::string& who,
           const std::string& weapon, const std::string& motion);

    const Skeleton& skeleton() const { return skeleton_; }
    const Motion& motion() const { return motion_; }
    std::optional<Spot> tip(const Player& player) const;
    Box extent() const;
    void draw(cairo_t* canvas, const Player& player, bool isBlack = false) const;
    std::string judge() const;

private:
    void drawPart(cairo_t* canvas, const Player& player, int part, double alpha, bool isBlack) const;
    void drawTrail(cairo_t* canvas, const Trail& trail, const Drawing& picture, int frame) const;
    std::vector<fs::path> weaponPictures(const std::string& part, int variant) const;
    void loadPictures(const fs::path& folder);

    const Skeleton& skeleton_;
    std::string type_;
    int item_ = 0;
    Motion motion_;
    std::vector<std::vector<Drawing>> pictures_;  // of each part, its variants
    std::vector<Drawing> trails_;
    std::vector<std::vector<int>> behind_, before_;
    std::vector<int> roots_;
};

int firstItem(std::string_view type) {
    static const std::map<std::string_view, int> items = {
        {"sword", 10001}, {"blade", 20001},   {"spear", 30001},  {"bow", 40001}, {"rod", 50001},
        {"whip", 60001},  {"knuckle", 70101}, {"dagger", 80001}, {"axe", 90001}};
    const auto found = items.find(type);
    return found == items.end() ? 0 : found->second;
}

// Motions that several figures share count from one skeleton's order of parts.
Motion fitted(Motion motion, const Skeleton& from, const Skeleton& to) {
    for (Key& key : motion.keys) {
        const std::vector<Properties> parts = key.parts;
        for (std::size_t i = 0; i < to.parts.size(); ++i) {
            const int place = from.find(to.parts[i].name);
            if (i + 1 >= key.parts.size()) key.parts.push_back(atRest);
            key.parts[i + 1] = place < 0 ? atRest : parts[std::size_t(place) + 1];
        }
    }
    return motion;
}

// Only this blade has a second one in the other hand.
constexpr int twoBlades = 20402;

Motion motionOf(const MotionTables& tables, const std::string& who, const std::string& weapon,
                const std::string& type, const std::string& motion) {
    std::vector<std::string> names = {who + "/" + weapon, "common/" + type, who + "/" + type, who};
    if (!motion.starts_with("skill") && motion != "a.skill") std::swap(names[1], names[2]);
    for (const std::string& name : names) {
        if (!tables.has(name)) continue;
        const Table table = tables.compile(name);
        if (const Motion* found = table.find(motion))
            return fitted(*found, *table.skeleton, tables.skeletons().find(who)->second);
    }
    throw std::runtime_error(who + " has no motion " + motion);
}

Figure::Figure(const MotionTables& tables, const fs::path& pictures, const std::string& who,
               const std::string& weapon, const std::string& motion)
    : skeleton_([&]() -> const Skeleton& {
          const auto found = tables.skeletons().find(who);
          if (found == tables.skeletons().end()) throw std::runtime_error("there is no figure " + who);
          return found->second;
      }()),
      type_(weapon == "-" ? "" : weaponTypeOf(weapon)),
      item_(std::isdigit(weapon[0]) ? std::stoi(weapon) : firstItem(type_)),
      motion_(motionOf(tables, who, weapon, type_, motion)),
      behind_(skeleton_.parts.size()),
      before_(skeleton_.parts.size()) {
    for (int i = 0; i < int(skeleton_.parts.size()); ++i) {
        const int parent = skeleton_.parts[i].parent;
        if (parent < 0) {
            roots_.push_back(i);
        } else if (i < parent) {
            behind_[parent].insert(behind_[parent].begin(), i);
        } else {
            before_[parent].push_back(i);
        }
    }
    loadPictures(pictures);
    for (const Trail& trail : motion_.trails) {
        trails_.emplace_back(pictures / "effect" / ("effect" + std::to_string(trail.picture()) + "_1.png"));
        lighten(trails_.back().surface.get());
    }
    if (motion_.openAlpha >= 0 && item_ != twoBlades) pictures_[skeleton_.find("R_Weapon")].clear();
}

std::vector<fs::path> Figure::weaponPictures(const std::string& part, int variant) const {
    const std::string item = std::to_string(item_), n = variant == 0 ? "" : std::to_string(variant);
    const bool isFree = part.ends_with('B'), isLeft = part.starts_with('L');
    if (type_ == "bow") {
        if (isFree) return {};
        return isLeft ? std::vector<fs::path>{item + "_b" + n, item + n}
                      : std::vector<fs::path>{item + "_a" + n, "arrow" + n};
    }
    if (type_ == "knuckle")
        return {item + (part == "L_WeaponB" ? "_l" : part == "R_WeaponB" ? "_r" : "") + n, item + n};
    if (isFree) return {};
    if (item_ == twoBlades && !isLeft) return {item + "_s" + n, "vintro" + n};
    if (type_ == "whip" && variant > 0) return {item + "_" + n};
    return {item + n};
}

void Figure::loadPictures(const fs::path& folder) {
    for (const BodyPart& part : skeleton_.parts) {
        std::vector<Drawing>& variants = pictures_.emplace_back();
        for (int variant = 0;; ++variant) {
            std::vector<fs::path> files = {skeleton_.folder + "/" + part.name +
                                           (variant == 0 ? "" : std::to_string(variant))};
            if (item_ > 0 && part.name.find("_Weapon") != std::string::npos) {
                files = weaponPictures(part.name, variant);
                for (fs::path& file : files)
                    file = "weapon" / file;
            }
            const auto found = std::ranges::find_if(
                files, [&](const fs::path& file) { return fs::exists(folder / (file.string() + ".png")); });
            if (found == files.end()) break;
            variants.emplace_back(folder / (found->string() + ".png"));
        }
    }
}

// The point that strikes, while one can see it.
std::optional<Spot> Figure::tip(const Player& player) const {
    const int part = skeleton_.find(motion_.tip.part);
    if (part < 0 || player.values(part)[Alpha] < 0.5) return {};
    return player.spot(part, motion_.tip.at);
}

Box Figure::extent() const {
    Box box;
    Player player(skeleton_, motion_);
    for (; player.frame() < motion_.lastFrame(); player.step()) {
        for (int part = 0; part < int(pictures_.size()); ++part) {
            if (pictures_[part].empty() || player.values(part)[Alpha] == 0) continue;
            const double width = pictures_[part][0].width * 0.42;
            const double height = pictures_[part][0].height * 0.42;
            for (Spot corner : {Spot{-width, -height}, {width, -height}, {width, height}, {-width, height}})
                box.add(player.spot(part, skeleton_.parts[part].picture + corner));
        }
    }
    return box;
}

// Around its middle.
void paint(cairo_t* canvas, const Drawing& picture, double alpha, bool isBlack) {
    cairo_scale(canvas, 1 / picture.fineness(), 1 / picture.fineness());
    cairo_translate(canvas, -picture.width / 2 * picture.fineness(),
                    -picture.height / 2 * picture.fineness());
    if (isBlack) {
        cairo_set_source_rgba(canvas, 0.1, 0.07, 0.16, alpha);
        cairo_mask_surface(canvas, picture.surface.get(), 0, 0);
    } else {
        cairo_set_source_surface(canvas, picture.surface.get(), 0, 0);
        cairo_paint_with_alpha(canvas, alpha);
    }
}

// Nothing may be scaled to nothing; the game does the same.
void scaleBy(cairo_t* canvas, const Properties& p) {
    cairo_scale(canvas, p[XScale] == 0 ? 0.001 : p[XScale], p[YScale] == 0 ? 0.001 : p[YScale]);
}

void Figure::drawPart(cairo_t* canvas, const Player& player, int index, double alpha, bool isBlack) const {
    const BodyPart& part = skeleton_.parts[index];
    const Properties& p = player.values(index);
    const Spot rest = part.parent < 0 ? part.joint : part.joint - skeleton_.parts[part.parent].joint;
    alpha *= p[Alpha];
    cairo_save(canvas);
    cairo_translate(canvas, rest.x + p[X], rest.y + p[Y]);
    cairo_rotate(canvas, radians(p[Turn]));
    scaleBy(canvas, p);
    for (int child : behind_[index])
        drawPart(canvas, player, child, alpha, isBlack);
    if (player.picture(index) < int(pictures_[index].size())) {
        const Drawing& picture = pictures_[index][player.picture(index)];
        cairo_save(canvas);
        cairo_translate(canvas, part.picture.x, part.picture.y);
        cairo_rotate(canvas, radians(part.pictureTurn));
        cairo_scale(canvas, part.pictureScale, part.pictureScale);
        paint(canvas, picture, alpha, isBlack);
        cairo_restore(canvas);
    }
    for (int child : before_[index])
        drawPart(canvas, player, child, alpha, isBlack);
    cairo_restore(canvas);
}

void Figure::draw(cairo_t* canvas, const Player& player, bool isBlack) const {
    const auto drawTrails = [&](bool isBehind) {
        for (std::size_t i = 0; i < motion_.trails.size() && !isBlack; ++i) {
            if (motion_.trails[i].isBehind() == isBehind)
                drawTrail(canvas, motion_.trails[i], trails_[i], player.frame());
        }
    };
    drawTrails(true);
    const Properties& base = player.values(-1);
    cairo_save(canvas);
    cairo_translate(canvas, base[X], base[Y]);
    cairo_rotate(canvas, radians(base[Turn]));
    scaleBy(canvas, base);
    for (int root : roots_)
        drawPart(canvas, player, root, base[Alpha], isBlack);
    cairo_restore(canvas);
    drawTrails(false);
}

void Figure::drawTrail(cairo_t* canvas, const Trail& trail, const Drawing& picture, int frame) const {
    if (frame < trail.firstFrame() || frame > trail.lastFrame()) return;
    const Properties p = trail.at(frame);
    cairo_save(canvas);
    cairo_translate(canvas, p[X], p[Y]);
    cairo_rotate(canvas, radians(p[Turn]));
    scaleBy(canvas, p);
    paint(canvas, picture, p[Alpha], false);
    cairo_restore(canvas);
}

// What eyes miss: feet that slide or sink, the jump of a loop, and whether the hit is the fastest moment.
std::string Figure::judge() const {
    const Rig rig(skeleton_);
    Player player(skeleton_, motion_);
    std::vector<std::pair<Spot, Spot>> feet;
    std::optional<Spot> lastTip = tip(player);
    double slide = 0, below = 0, fastest = 0;
    int slideAt = 0, fastestAt = 0;
    std::string atHit;
    for (int frame = 1;; ++frame, player.step()) {
        std::vector<std::pair<Spot, Spot>> now;
        for (const Rig::Sole& sole : rig.soles())
            now.emplace_back(player.spot(sole.part, sole.heel), player.spot(sole.part, sole.ball));
        for (std::size_t i = 0; i < now.size(); ++i) {
            below = std::max({below, now[i].first.y, now[i].second.y});
            if (feet.empty()) continue;
            const auto moved = [&](Spot before, Spot after) {
                return before.y > -0.4 && after.y > -0.4 ? std::abs(after.x - before.x) : 0;
            };
            const double way =
                std::max(moved(feet[i].first, now[i].first), moved(feet[i].second, now[i].second));
            if (way > slide) {
                slide = way;
                slideAt = frame;
            }
        }
        feet = now;
        const std::optional<Spot> end = tip(player);
        const double speed = end && lastTip ? length(*end - *lastTip) : 0;
        if (speed > fastest && frame <= motion_.lastFrame() * 2 / 3) {
            fastest = speed;
            fastestAt = frame;
        }
        if (player.strikes() && end) {
            char text[64];
            std::snprintf(text, sizeof text, ", hit %d reaches %.0f", frame, end->x / 2);
            atHit += text;
        }
        lastTip = end;
        if (frame >= motion_.lastFrame()) break;
    }
    char text[200];
    std::snprintf(text, sizeof text, "%d frames, %zu keys, feet slide %.1f at %d, %.1f below the ground",
                  motion_.lastFrame(), motion_.keys.size(), slide, slideAt, below);
    std::string verdict = text;
    if (!motion_.blows.empty()) {
        std::snprintf(text, sizeof text, ", fastest %.0f at %d%s", fastest, fastestAt, atHit.c_str());
        verdict += text;
    }
    return verdict;
}

// ---------------------------------------------------------------- sheets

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
    const int last = motion.lastFrame(), every = last > 75 ? 5 : last > 38 ? 3 : 2;
    std::set<int> frames = {last};
    for (int frame = 1; frame < last; frame += every)
        frames.insert(frame);
    for (const auto& [frame, numbers] : motion.blows)
        frames.insert(frame);
    return {frames.begin(), frames.end()};
}

void drawFrames(const std::vector<std::unique_ptr<Figure>>& figures, const std::vector<int>& chosen,
                const fs::path& file) {
    Box box;
    for (const auto& figure : figures) {
        const Box extent = figure->extent();
        box.add({extent.left, extent.top});
        box.add({extent.right, extent.bottom});
    }
    const double width = (box.right - box.left) * scale + 8, height = (box.bottom - box.top) * scale + 26;
    const std::vector<int> frames = chosen.empty() ? framesToShow(figures.front()->motion()) : chosen;
    const std::size_t columns = std::min(frames.size(), std::max<std::size_t>(1, std::size_t(1560 / width)));
    const std::size_t rows = (frames.size() + columns - 1) / columns;
    const Surface surface = sheet(width * double(columns), height * double(rows * figures.size()));
    const Canvas canvas(cairo_create(surface.get()));
    cairo_t* c = canvas.get();
    for (std::size_t f = 0; f < figures.size(); ++f) {
        Player player(figures[f]->skeleton(), figures[f]->motion());
        for (std::size_t i = 0; i < frames.size(); ++i) {
            while (player.frame() < std::min(frames[i], figures[f]->motion().lastFrame()))
                player.step();
            const double x = double(i % columns) * width, y = double(i / columns + f * rows) * height;
            cairo_save(c);
            cairo_rectangle(c, x, y, width, height);
            cairo_clip(c);
            if (player.strikes()) {
                cairo_set_source_rgb(c, 1, 0.86, 0.6);
                cairo_paint(c);
            }
            const double feet = y + height - 8 - box.bottom * scale;
            drawGround(c, x, feet, width);
            cairo_translate(c, x + 4 - box.left * scale, feet);
            cairo_scale(c, scale, scale);
            figures[f]->draw(c, player);
            cairo_restore(c);
            writeText(c, x + 4, y + 14, std::to_string(frames[i]) + (player.strikes() ? "  hit" : ""));
        }
    }
    save(surface, file);
}

// The way of the weapon's tip, and the three moments that must read as black shapes: rest, wind-up, hit.
void drawPath(const Figure& figure, const fs::path& file) {
    const int hit = figure.motion().blows.front().first;
    Box box = figure.extent();
    const double left = 20 - box.left, width = box.right - box.left + 40, height = box.bottom - box.top + 40;
    const Surface surface = sheet(width + 3 * width * 0.5, height);
    const Canvas canvas(cairo_create(surface.get()));
    cairo_t* c = canvas.get();
    const double feet = height - 12 - box.bottom;
    drawGround(c, 0, feet, width * 2.5);

    std::vector<Spot> path;
    Player player(figure.skeleton(), figure.motion());
    double column = width;
    for (;; player.step()) {
        const int frame = player.frame();
        const auto at = [&](double x, double size, bool isBlack) {
            cairo_save(c);
            cairo_translate(c, x, feet);
            cairo_scale(c, size, size);
            figure.draw(c, player, isBlack);
            cairo_restore(c);
        };
        if (frame == hit) at(left, 1, false);
        if (frame == 1 || frame == std::max(2, hit - 3) || frame == hit) {
            at(column + left * 0.5, 0.5, true);
            column += width * 0.5;
        }
        if (const auto tip = figure.tip(player)) path.push_back({tip->x + left, tip->y + feet});
        if (frame >= figure.motion().lastFrame()) break;
    }
    for (std::size_t i = 0; i < path.size(); ++i) {
        const bool isBefore = int(i) < hit;
        cairo_set_source_rgb(c, isBefore ? 0.9 : 0.2, isBefore ? 0.25 : 0.45, isBefore ? 0.1 : 0.8);
        if (i > 0) {
            cairo_move_to(c, path[i - 1].x, path[i - 1].y);
            cairo_line_to(c, path[i].x, path[i].y);
            cairo_stroke(c);
        }
        cairo_arc(c, path[i].x, path[i].y, int(i) + 1 == hit ? 6 : 3, 0, 7);
        cairo_fill(c);
        if (i % 2 == 0) writeText(c, path[i].x + 5, path[i].y - 4, std::to_string(i + 1), 10);
    }
    save(surface, file);
}

}  // namespace

void drawStrip(const MotionTables& tables, const fs::path& out, const std::string& who,
               const std::string& weapon, const std::string& motion, const std::vector<int>& frames) {
    std::vector<std::unique_ptr<Figure>> figures;
    for (std::size_t start = 0; start < who.size();) {
        const std::size_t end = std::min(who.find(',', start), who.size());
        const std::string one = who.substr(start, end - start);
        figures.push_back(
            std::make_unique<Figure>(tables, out / "downloads/image/document", one, weapon, motion));
        std::printf("%s %s: %s\n", one.c_str(), motion.c_str(), figures.back()->judge().c_str());
        start = end + 1;
    }
    const std::string name = (who.size() > 30 ? "many" : who) + "-" + weapon + "-" + motion;
    drawFrames(figures, frames, out / "strip" / (name + ".png"));
    if (figures.size() == 1 && !figures[0]->motion().blows.empty())
        drawPath(*figures[0], out / "strip" / (name + "-path.png"));
}

}  // namespace art
