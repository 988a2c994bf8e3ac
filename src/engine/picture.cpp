/*
 * Loads pictures and masks by file name and shares them among their users. A loaded picture knows
 * its size at once while a worker decodes its pixels; the first call of place() waits for them and
 * puts them into the atlas, dropping unused pictures when room is short. A common counter, moved
 * on by loading and tidying, tells which pictures have gone unused longest. Masks are built on top
 * of loaded pictures and live only as long as somebody holds them.
 */
#include "engine/picture.h"

#include "engine/display.h"
#include "engine/files.h"
#include "engine/log.h"
#include "engine/workers.h"

namespace {

struct Known {
    std::shared_ptr<const Picture> picture;
    std::filesystem::path path;
    std::filesystem::file_time_type written;
    std::uint64_t lastUse;
};

std::unordered_map<std::string, Known> known;
// Weak, so that a mask goes with its last user; its key stays until forgetPictures.
std::unordered_map<std::string, std::weak_ptr<const MaskPicture>> masks;
std::uint64_t moment = 0;                // goes on with each use and each frame
constexpr std::uint64_t recently = 300;  // moments: the next step of an animation may ask for it again

// Forgets the picture that nobody has shown for the longest time; false when all are in use.
bool forgetOldest() {
    auto oldest = known.end();
    for (auto each = known.begin(); each != known.end(); ++each) {
        // The cache itself holds one reference, so a count of 1 means nobody else has the picture.
        bool isUnused = each->second.picture.use_count() == 1;
        if (isUnused && (oldest == known.end() || each->second.lastUse < oldest->second.lastUse))
            oldest = each;
    }
    if (oldest == known.end()) return false;
    known.erase(oldest);
    return true;
}

// Finds the white box of a mask that is otherwise black, measured from the centre. In an 8 x 6
// mask with white columns 2 to 5 and rows 1 to 4, the sides 2, 1, 6, 5 become -2, -2, 2, 2. Grey
// pixels or gaps in the white give none.
std::optional<Box> windowOf(const MaskPicture& mask) {
    const double width = mask.width, height = mask.height;
    Box white = {width, height, 0, 0};
    for (double y = 0, i = 0; y < height; y++)
        for (double x = 0; x < width; x++, i++)
            if (mask.light[std::size_t(i)] == 255)
                white = {std::min(white.left, x), std::min(white.top, y), std::max(white.right, x + 1),
                         std::max(white.bottom, y + 1)};
    auto pixels = [&](std::uint8_t light) { return double(std::ranges::count(mask.light, light)); };
    // MaskPicture::shows continues the edge pixels outwards, so white at the border would reach
    // beyond the box.
    bool hasRim = white.left > 0 && white.top > 0 && white.right < width && white.bottom < height;
    bool isFull = pixels(255) == white.width() * white.height() && pixels(255) + pixels(0) == width * height;
    if (!hasRim || !isFull) return std::nullopt;
    return Box{white.left - width / 2, white.top - height / 2, white.right - width / 2,
               white.bottom - height / 2};
}

}  // namespace

Picture::Picture(Pixels pixels, atlas::Edge edge)
    : width(pixels.width / pixels.density), height(pixels.height / pixels.density) {
    place_.emplace(atlas::cutOut(std::move(pixels), edge));
}

Picture::Picture(const Pixels& blank, std::function<Pixels()> make)
    : width(blank.width / blank.density),
      height(blank.height / blank.density),
      coming_(
          workers::begin([make = std::move(make)] { return atlas::cutOut(make(), atlas::Edge::repeated); })) {
}

// Callers need a reference of their own: a picture held only by the cache could be dropped by the
// loop below.
const atlas::Place& Picture::place() const {
    if (place_) return *place_;
    atlas::Cutout cutout = workers::finish(coming_);
    // Pictures that nobody shows are kept for the next screen while there is room.
    while (!atlas::hasRoom(cutout) && forgetOldest()) {
    }
    return place_.emplace(cutout);
}

std::shared_ptr<const Picture> loadPicture(const std::string& file) {
    auto found = known.find(file);
    auto path = found == known.end() ? assetPath(file) : found->second.path;
    std::error_code fault;
    auto written = std::filesystem::last_write_time(path, fault);
    if (fault) {
        noteMissingAsset(file);
        return nullptr;
    }
    if (found != known.end() && found->second.written == written) {
        found->second.lastUse = ++moment;
        return found->second.picture;
    }
    auto png = openPng(path);
    if (!png) {
        report("damaged picture: " + file);
        return nullptr;
    }
    // The job may run after this function has returned, so it owns copies. If decoding fails, the
    // blank keeps the size already announced.
    auto picture = std::make_shared<const Picture>(png->blank, [png = *png, file] {
        auto pixels = decodePng(png);
        if (!pixels) report("damaged picture: " + file);
        return std::move(pixels).value_or(png.blank);
    });
    // Whoever holds the picture of an older file version keeps that one; only later loads get the
    // new one.
    known[file] = {picture, path, written, ++moment};
    return picture;
}

void forgetPictures() {
    known.clear();
    masks.clear();
}

void tidyPictures() {
    // Without loads in between, a picture last asked for at 1000 is 300 moments old after five
    // calls and stays; the sixth makes it 360, past the limit.
    moment += 60;  // frames since the last time
    std::erase_if(known, [](const auto& each) {
        const auto& [picture, path, written, lastUse] = each.second;
        return picture.use_count() == 1 && moment - lastUse > recently && picture->isBurden();
    });
    atlas::giveBack();
}

void forgetPicture(const std::string& file) { known.erase(file); }

bool MaskPicture::shows(Point p) const {
    // Points count from the centre, and those outside take the nearest edge pixel: at width 8, x =
    // -4 gives column 0 and x = 100 column 7.
    int x = int(bounded(p.x + width / 2.0, 0, width - 1));
    int y = int(bounded(p.y + height / 2.0, 0, height - 1));
    return light[std::size_t(y * width + x)] > 0;
}

bool Mask::shows(Point local) const { return !picture || picture->shows(placement().inverse()(local)); }

// The sign is kept for mirrored masks, and a scale of 0 becomes 1e-6 so that shows() can invert
// the transform.
Transform Mask::placement() const {
    // At scale 0 only the picture's edge shows, everywhere.
    auto atLeast = [](double scale) { return std::copysign(std::max(std::abs(scale), 1e-6), scale); };
    return {atLeast(xScale), 0, 0, atLeast(yScale), x, y};
}

std::shared_ptr<const MaskPicture> loadMask(const std::string& file) {
    if (auto mask = masks[file].lock()) return mask;
    auto picture = loadPicture(file);
    auto pixels = picture ? readPng(assetPath(file)) : std::nullopt;
    if (!pixels) return nullptr;
    // Holding the picture keeps its use count above 1, so the cache can't drop it while the mask
    // lives.
    auto mask = std::make_shared<MaskPicture>(MaskPicture{picture, pixels->width, pixels->height, {}});
    for (std::size_t i = 0; i < pixels->bytes.size(); i += 4)
        mask->light.push_back(pixels->bytes[i]);
    // Needs the light of all pixels, so it comes after the loop.
    mask->window = windowOf(*mask);
    masks[file] = mask;
    return mask;
}

// Unlike loadPicture, this doesn't note an absent file as missing.
bool pictureExists(const std::string& file) {
    std::error_code fault;
    return std::filesystem::is_regular_file(assetPath(file), fault);
}
