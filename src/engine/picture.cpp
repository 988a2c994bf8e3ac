#include "engine/picture.h"

#include "engine/display.h"
#include "engine/files.h"
#include "engine/log.h"

#include <fstream>
#include <png.h>

namespace {

struct Known {
    std::shared_ptr<const Picture> picture;
    std::filesystem::path path;
    std::filesystem::file_time_type written;
    std::uint64_t lastUse;
};

std::unordered_map<std::string, Known> known;
std::unordered_map<std::string, std::weak_ptr<const MaskPicture>> masks;
std::uint64_t uses = 0;

void multiplyByAlpha(Pixels& pixels) {
    for (std::size_t i = 0; i < pixels.bytes.size(); i += 4) {
        unsigned alpha = pixels.bytes[i + 3];
        if (alpha == 255) continue;
        for (std::size_t c = i; c < i + 3; c++)
            pixels.bytes[c] = std::uint8_t((pixels.bytes[c] * alpha + 127) / 255);
    }
}

void divideByAlpha(Pixels& pixels) {
    for (std::size_t i = 0; i < pixels.bytes.size(); i += 4) {
        unsigned alpha = pixels.bytes[i + 3];
        if (alpha == 255 || alpha == 0) continue;
        for (std::size_t c = i; c < i + 3; c++)
            pixels.bytes[c] = std::uint8_t(std::min(255u, (pixels.bytes[c] * 255u + alpha / 2) / alpha));
    }
}

// Forgets the picture that nobody has shown for the longest time; false when all are in use.
bool forgetOldest() {
    auto oldest = known.end();
    for (auto each = known.begin(); each != known.end(); ++each) {
        bool isUnused = each->second.picture.use_count() == 1;
        if (isUnused && (oldest == known.end() || each->second.lastUse < oldest->second.lastUse))
            oldest = each;
    }
    if (oldest == known.end()) return false;
    known.erase(oldest);
    return true;
}

// Pictures that are shown large are drawn finer than they are laid out; their files say so right after the
// header, in pixels a metre (chunk pHYs): 2835 of them are density 1.
int readDensity(const std::filesystem::path& file) {
    std::array<char, 49> start = {};
    std::ifstream(file, std::ios::binary).read(start.data(), start.size());
    if (std::string_view(&start[37], 4) != "pHYs") return 1;
    int fineness = 0;
    for (std::size_t i = 41; i < 45; i++)
        fineness = fineness * 256 + std::uint8_t(start[i]);
    return std::clamp(fineness / 2835, 1, 8);
}

}  // namespace

std::optional<Pixels> readPng(const std::filesystem::path& file) {
    png_image image = {};
    image.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_file(&image, file.c_str())) return std::nullopt;
    Pixels pixels{int(image.width), int(image.height)};
    image.format = PNG_FORMAT_RGBA;
    constexpr unsigned longest = 8192;
    if (image.width > longest || image.height > longest) {
        png_image_free(&image);
        return std::nullopt;
    }
    pixels.bytes.resize(PNG_IMAGE_SIZE(image));
    if (!png_image_finish_read(&image, nullptr, pixels.bytes.data(), 0, nullptr)) return std::nullopt;
    multiplyByAlpha(pixels);
    pixels.density = readDensity(file);
    return pixels;
}

bool writePng(const std::filesystem::path& file, Pixels pixels) {
    divideByAlpha(pixels);
    png_image image = {};
    image.version = PNG_IMAGE_VERSION;
    image.width = png_uint_32(pixels.width);
    image.height = png_uint_32(pixels.height);
    image.format = PNG_FORMAT_RGBA;
    image.flags = PNG_IMAGE_FLAG_FAST;
    auto beside = file;
    beside += ".part";
    std::error_code fault;
    if (png_image_write_to_file(&image, beside.c_str(), 0, pixels.bytes.data(), 0, nullptr))
        std::filesystem::rename(beside, file, fault);
    else
        fault = std::make_error_code(std::errc::io_error);
    return !fault;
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
        found->second.lastUse = ++uses;
        return found->second.picture;
    }
    auto pixels = readPng(path);
    if (!pixels) {
        report("damaged picture: " + file);
        return nullptr;
    }
    // Pictures that nobody shows are kept for the next screen while there is room.
    while (!atlas::hasRoom(*pixels) && forgetOldest()) {
    }
    auto picture = atlas::add(std::move(*pixels), atlas::Edge::repeated);
    known[file] = {picture, path, written, ++uses};
    return picture;
}

void forgetPictures() {
    known.clear();
    masks.clear();
}

void forgetPicture(const std::string& file) { known.erase(file); }

bool MaskPicture::shows(Point p) const {
    int x = int(bounded(p.x + width / 2.0, 0, width - 1));
    int y = int(bounded(p.y + height / 2.0, 0, height - 1));
    return light[std::size_t(y * width + x)] > 0;
}

bool Mask::shows(Point local) const { return !picture || picture->shows(placement().inverse()(local)); }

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
    auto mask = std::make_shared<MaskPicture>(MaskPicture{picture, pixels->width, pixels->height, {}});
    for (std::size_t i = 0; i < pixels->bytes.size(); i += 4)
        mask->light.push_back(pixels->bytes[i]);
    masks[file] = mask;
    return mask;
}

bool pictureExists(const std::string& file) {
    std::error_code fault;
    return std::filesystem::is_regular_file(assetPath(file), fault);
}
