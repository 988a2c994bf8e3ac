/*
 * Draws one figure in one motion with cairo. The constructor settles skeleton, weapon and motion,
 * sorts the parts into a tree that knows what lies behind or before its parent, and loads the
 * pictures; afterwards a Player says where the parts are in the frame at hand. Drawing walks the
 * tree from the roots, and cairo's saved state carries place, turn and scale down to the children.
 */
#include "art/motion/puppet.h"

#include "art/motion/picture_size.h"

#include <algorithm>

namespace fs = std::filesystem;

namespace art {

namespace {

// The game gives trails more light than their pictures have.
void lighten(cairo_surface_t* picture) {
    constexpr double light = 2.3;
    // Cairo must finish its own drawing before the bytes are touched, and be told of it
    // afterwards.
    cairo_surface_flush(picture);
    int bytes = cairo_image_surface_get_stride(picture) * cairo_image_surface_get_height(picture);
    unsigned char* pixels = cairo_image_surface_get_data(picture);
    // The fourth byte is the alpha, and colours are stored already multiplied by it, so none may
    // exceed it: at alpha 100 a colour of 40 becomes 92, but 60 stops at 100 instead of 138.
    for (int pixel = 0; pixel < bytes; pixel += 4) {
        for (int channel = 0; channel < 3; channel++) {
            double lit = pixels[pixel + channel] * light;
            pixels[pixel + channel] = (unsigned char)(std::min<double>(pixels[pixel + 3], lit));
        }
    }
    cairo_surface_mark_dirty(picture);
}

// 0 for a type that isn't listed, such as the empty one of an unarmed figure; loadPictures then
// looks for no weapon files.
int firstItem(std::string_view type) {
    static const std::map<std::string_view, int> items = {
        {"sword", 10001}, {"blade", 20001},   {"spear", 30001},  {"bow", 40001}, {"rod", 50001},
        {"whip", 60001},  {"knuckle", 70101}, {"dagger", 80001}, {"axe", 90001}};
    auto found = items.find(type);
    return found == items.end() ? 0 : found->second;
}

// Motions that several figures share count from one skeleton's order of parts.
Motion fitted(Motion motion, const Skeleton& from, const Skeleton& to) {
    for (Key& key : motion.keys) {
        // Read from a copy, since writing in the new order would overwrite values that are still
        // needed. Place 0 belongs to the whole figure and stays, so part i has place i + 1; a part
        // that the other skeleton lacks is put at rest.
        std::vector<Properties> parts = key.parts;
        for (std::size_t i = 0; i < to.parts.size(); i++) {
            int place = from.find(to.parts[i].name);
            if (i + 1 >= key.parts.size()) key.parts.push_back(atRest);
            key.parts[i + 1] = place < 0 ? atRest : parts[std::size_t(place) + 1];
        }
    }
    return motion;
}

Motion motionOf(const MotionTables& tables, const std::string& who, const std::string& weapon,
                const std::string& type, const std::string& motion) {
    // From the most particular table to the most general. Skills look under common/ before the
    // figure's own table for the weapon type, other motions after it.
    std::vector<std::string> names = {who + "/" + weapon, "common/" + type, who + "/" + type, who};
    if (!motion.starts_with("skill") && motion != "a.skill") std::swap(names[1], names[2]);
    for (const std::string& name : names) {
        if (!tables.has(name)) continue;
        // The table lives for one turn of the loop; fitted works on its own copy of the motion, so
        // the result doesn't depend on it.
        Table table = tables.compile(name);
        if (const Motion* found = table.find(motion))
            return fitted(*found, *table.skeleton, tables.skeletons().find(who)->second);
    }
    throw std::runtime_error(who + " has no motion " + motion);
}

// Around its middle.
void paint(cairo_t* canvas, const PuppetPicture& picture, double alpha, bool isBlack) {
    // From here on one unit is a pixel of the picture: 200 pixels for a width of 100 make a
    // fineness of 2, and the shift of 100 pixels is 50 in the layout.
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
    // Cairo refuses a scale of 0 and then draws nothing more on that canvas.
    cairo_scale(canvas, p[XScale] == 0 ? 0.001 : p[XScale], p[YScale] == 0 ? 0.001 : p[YScale]);
}

}  // namespace

PuppetPicture::PuppetPicture(const fs::path& file)
    : surface(cairo_image_surface_create_from_png(file.c_str())) {
    std::tie(width, height) = sizeInLayout(file);
}

// Members are set up in the order in which the class declares them: the motion needs the type, and
// an unknown figure is turned away before motionOf looks it up. A weapon that begins with a digit
// is an item's number; otherwise the type's first item is taken. The skeleton stays a reference
// into the tables, which must outlive the puppet.
Puppet::Puppet(const MotionTables& tables, const fs::path& pictures, const std::string& who,
               const std::string& weapon, const std::string& motion)
    : skeleton_([&]() -> const Skeleton& {
          auto found = tables.skeletons().find(who);
          if (found == tables.skeletons().end()) throw std::runtime_error("there is no figure " + who);
          return found->second;
      }()),
      type_(weapon == "-" ? "" : weaponTypeOf(weapon)),
      item_(std::isdigit(weapon[0]) ? std::stoi(weapon) : firstItem(type_)),
      motion_(motionOf(tables, who, weapon, type_, motion)),
      behind_(skeleton_.parts.size()),
      before_(skeleton_.parts.size()) {
    // A child listed before its parent is drawn behind it, a later one before it. Parts 0 and 1 on
    // parent 2 make behind_ {1, 0}, so 1 lies deepest; 3 and 4 make before_ {3, 4}.
    for (int i = 0; i < int(skeleton_.parts.size()); i++) {
        int parent = skeleton_.parts[i].parent;
        if (parent < 0) {
            roots_.push_back(i);
        } else if (i < parent) {
            behind_[parent].insert(behind_[parent].begin(), i);
        } else {
            before_[parent].push_back(i);
        }
    }
    loadPictures(pictures);
    // Each trail has its picture at the same index, which draw relies on.
    for (const Trail& trail : motion_.trails) {
        trails_.emplace_back(pictures / "effect" / ("effect" + std::to_string(trail.picture()) + "_1.png"));
        lighten(trails_.back().surface.get());
    }
}

// File names in order of preference, without folder and ending; loadPictures takes the first that
// exists, and an empty list leaves the part without pictures. Bow 40001 gives the left hand
// 40001_b or else 40001, the right one 40001_a or else arrow.
std::vector<fs::path> Puppet::weaponPictures(const std::string& part, int variant) const {
    std::string item = std::to_string(item_), n = variant == 0 ? "" : std::to_string(variant);
    bool isFree = part.ends_with('B'), isLeft = part.starts_with('L');
    if (type_ == "bow") {
        if (isFree) return {};
        return isLeft ? std::vector<fs::path>{item + "_b" + n, item + n}
                      : std::vector<fs::path>{item + "_a" + n, "arrow" + n};
    }
    if (type_ == "knuckle")
        return {item + (part == "L_WeaponB" ? "_l" : part == "R_WeaponB" ? "_r" : "") + n, item + n};
    if (isFree) return {};
    if (part == "R_Weapon" && type_ == "blade") return {item + "_s" + n, "vintro" + n};
    if (type_ == "whip" && variant > 0) return {item + "_" + n};
    return {item + n};
}

void Puppet::loadPictures(const fs::path& folder) {
    for (const BodyPart& part : skeleton_.parts) {
        // A part without pictures gets an empty list too, so that the indexes stay those of the
        // skeleton.
        std::vector<PuppetPicture>& variants = pictures_.emplace_back();
        // Variants end at the first number without a file: with 0, 1 and 3 present, 3 is not
        // loaded.
        for (int variant = 0;; variant++) {
            std::vector<fs::path> files = {skeleton_.folder + "/" + part.name +
                                           (variant == 0 ? "" : std::to_string(variant))};
            if (item_ > 0 && part.name.find("_Weapon") != std::string::npos) {
                files = weaponPictures(part.name, variant);
                for (fs::path& file : files)
                    file = "weapon" / file;
            }
            auto found = std::ranges::find_if(
                files, [&](const fs::path& file) { return fs::exists(folder / (file.string() + ".png")); });
            if (found == files.end()) break;
            variants.emplace_back(folder / (found->string() + ".png"));
        }
    }
}

std::optional<Spot> Puppet::tip(const Player& player) const {
    int part = skeleton_.find(motion_.tip.part);
    if (part < 0 || player.values(part)[Alpha] < 0.5) return {};
    return player.spot(part, motion_.tip.at);
}

// Plays the motion and gathers the corners of the visible parts' first pictures, taken a little
// small: one 100 wide counts as 84. The box starts as a point at the feet, so it holds the origin
// even when the figure leaves it. Trails don't count.
Box Puppet::extent() const {
    Box box;
    Player player(skeleton_, motion_);
    for (; player.frame() < motion_.lastFrame(); player.step()) {
        for (int part = 0; part < int(pictures_.size()); part++) {
            if (pictures_[part].empty() || player.values(part)[Alpha] == 0) continue;
            double width = pictures_[part][0].width * 0.42;
            double height = pictures_[part][0].height * 0.42;
            for (Spot corner : {Spot{-width, -height}, {width, -height}, {width, height}, {-width, height}})
                box.add(player.spot(part, skeleton_.parts[part].picture + corner));
        }
    }
    return box;
}

void Puppet::drawPart(cairo_t* canvas, const Player& player, int index, double alpha, bool isBlack) const {
    const BodyPart& part = skeleton_.parts[index];
    const Properties& p = player.values(index);
    // Joints are given for the whole figure, but the canvas already stands at the parent's: a
    // joint at (15, -50) under one at (10, -80) lies at (5, 30).
    Spot rest = part.parent < 0 ? part.joint : part.joint - skeleton_.parts[part.parent].joint;
    alpha *= p[Alpha];
    cairo_save(canvas);
    cairo_translate(canvas, rest.x + p[X], rest.y + p[Y]);
    cairo_rotate(canvas, radians(p[Turn]));
    scaleBy(canvas, p);
    for (int child : behind_[index])
        drawPart(canvas, player, child, alpha, isBlack);
    // Where the part has no picture of this number nothing is drawn for it, but its children still
    // are.
    if (player.picture(index) < int(pictures_[index].size())) {
        const PuppetPicture& picture = pictures_[index][player.picture(index)];
        // The picture's own place, turn and scale must not reach the children that follow.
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

// Trails are drawn outside the turn and shift of the whole figure, whose values have the index -1.
// A black figure has no trails.
void Puppet::draw(cairo_t* canvas, const Player& player, bool isBlack) const {
    auto drawTrails = [&](bool isBehind) {
        for (std::size_t i = 0; i < motion_.trails.size() && !isBlack; i++) {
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

void Puppet::drawTrail(cairo_t* canvas, const Trail& trail, const PuppetPicture& picture, int frame) const {
    if (frame < trail.firstFrame() || frame > trail.lastFrame()) return;
    Properties p = trail.at(frame);
    cairo_save(canvas);
    cairo_translate(canvas, p[X], p[Y]);
    cairo_rotate(canvas, radians(p[Turn]));
    scaleBy(canvas, p);
    paint(canvas, picture, p[Alpha], false);
    cairo_restore(canvas);
}

}  // namespace art
