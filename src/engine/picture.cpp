#include "engine/picture.h"

#include "engine/display.h"
#include "engine/files.h"
#include "engine/log.h"

#include <png.h>

namespace {

struct Known {
    std::shared_ptr<const Picture> picture;
    std::filesystem::file_time_type written;
    std::uint64_t lastUse;
};

constexpr std::size_t keptUnused = 300;  // pictures that nobody shows at the moment

std::unordered_map<std::string, Known> known;
std::uint64_t uses = 0;
std::set<std::string> captures;  // pictures of the screen, which lie in the documents folder

std::optional<std::filesystem::path> pathOf(const std::string& file) {
    return captures.count(file) ? folders().documents / file : assetPath(file);
}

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

// Pictures that nobody shows are kept for the next screen, but not without end.
void dropOldest() {
    if (known.size() < 2 * keptUnused) return;
    std::vector<std::pair<std::uint64_t, std::string>> unused;
    for (const auto& [file, entry] : known)
        if (entry.picture.use_count() == 1) unused.emplace_back(entry.lastUse, file);
    if (unused.size() <= keptUnused) return;
    std::sort(unused.begin(), unused.end());
    for (std::size_t i = 0; i < unused.size() - keptUnused / 2; i++)
        known.erase(unused[i].second);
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
    auto path = pathOf(file);
    std::error_code fault;
    auto written = path ? std::filesystem::last_write_time(*path, fault) : std::filesystem::file_time_type();
    if (!path || fault) {
        noteMissingAsset(file);
        return nullptr;
    }
    auto found = known.find(file);
    if (found != known.end() && found->second.written == written) {
        found->second.lastUse = ++uses;
        return found->second.picture;
    }
    auto pixels = readPng(*path);
    auto picture = pixels ? atlas::add(*pixels, atlas::Edge::repeated) : nullptr;
    if (!picture) {
        report("damaged picture: " + file);
        return nullptr;
    }
    dropOldest();
    known[file] = {picture, written, ++uses};
    return picture;
}

void forgetPictures() {
    known.clear();
    captures.clear();
}

void noteCapture(const std::string& name) { captures.insert(name); }

bool MaskPicture::shows(Point p) const {
    int x = std::clamp(int(std::floor(p.x + width / 2.0)), 0, width - 1);
    int y = std::clamp(int(std::floor(p.y + height / 2.0)), 0, height - 1);
    return light[std::size_t(y * width + x)] > 0;
}

bool Mask::shows(Point p) const {
    return !picture || picture->shows({(p.x - x) / xScale, (p.y - y) / yScale});
}

std::shared_ptr<const MaskPicture> loadMask(const std::string& file) {
    static std::unordered_map<std::string, std::weak_ptr<const MaskPicture>> masks;
    if (auto mask = masks[file].lock()) return mask;
    auto picture = loadPicture(file);
    auto path = pathOf(file);
    auto pixels = picture && path ? readPng(*path) : std::nullopt;
    if (!pixels) return nullptr;
    auto mask = std::make_shared<MaskPicture>(MaskPicture{picture, pixels->width, pixels->height, {}});
    for (std::size_t i = 0; i < pixels->bytes.size(); i += 4)
        mask->light.push_back(pixels->bytes[i]);
    masks[file] = mask;
    return mask;
}

bool pictureExists(const std::string& file) {
    auto path = pathOf(file);
    std::error_code fault;
    return path && std::filesystem::is_regular_file(*path, fault);
}
