/*
 * Reads PNG files into four-byte pixels and writes them back. Reading has two steps: the header
 * yields size and density at once, and the slower decoding needs nothing but the PngFile that came
 * of it. In memory colours are multiplied by alpha and in the file they are not, so decoding ends
 * with one conversion and writing begins with the other. Failures come back as nullopt or false.
 */
#include "engine/png.h"

#include "engine/files.h"

#include <png.h>

namespace {

// Rounds to the nearest: 200 at alpha 128 becomes (25600 + 127) / 255 = 100.
void multiplyByAlpha(Pixels& pixels) {
    for (std::size_t i = 0; i < pixels.bytes.size(); i += 4) {
        unsigned alpha = pixels.bytes[i + 3];
        if (alpha == 255) continue;
        for (std::size_t c = i; c < i + 3; c++)
            pixels.bytes[c] = std::uint8_t((pixels.bytes[c] * alpha + 127) / 255);
    }
}

// Not an exact inverse: that 100 comes back as (25500 + 64) / 128 = 199. A colour above its alpha
// would exceed 255 and wrap round in its byte, hence the limit.
void divideByAlpha(Pixels& pixels) {
    for (std::size_t i = 0; i < pixels.bytes.size(); i += 4) {
        unsigned alpha = pixels.bytes[i + 3];
        if (alpha == 255 || alpha == 0) continue;
        for (std::size_t c = i; c < i + 3; c++)
            pixels.bytes[c] = std::uint8_t(std::min(255u, (pixels.bytes[c] * 255u + alpha / 2) / alpha));
    }
}

// Pictures that are shown large are drawn finer than they are laid out; their files say so right after the
// header, in pixels a metre (chunk pHYs): 2835 of them are density 1.
int densityOf(std::string_view file) {
    // The signature takes 8 bytes, the header chunk 25 and the length of the next chunk 4, so its
    // name stands at 37 and its first number at 41.
    if (file.size() < 45 || file.substr(37, 4) != "pHYs") return 1;
    unsigned fineness = 0;
    for (char part : file.substr(41, 4))
        fineness = fineness * 256 + std::uint8_t(part);
    // 5670 gives 2; a file that says 0 still gets 1.
    return int(std::clamp(fineness / 2835, 1u, 8u));
}

}  // namespace

std::optional<PngFile> openPng(const std::filesystem::path& path) {
    auto bytes = readFile(path);
    return bytes ? asPng(std::move(*bytes)) : std::nullopt;
}

std::optional<PngFile> asPng(std::string bytes) {
    png_image image = {};
    image.version = PNG_IMAGE_VERSION;
    // The last chunk is missing when the file was cut off.
    if (bytes.rfind("IEND") == bytes.npos ||
        !png_image_begin_read_from_memory(&image, bytes.data(), bytes.size()))
        return std::nullopt;
    // The density has to be read before the bytes are moved away below.
    Pixels blank = {int(image.width), int(image.height), {}, densityOf(bytes)};
    png_image_free(&image);
    constexpr int longest = 8192;
    if (blank.width > longest || blank.height > longest) return std::nullopt;
    return PngFile{std::move(bytes), blank};
}

std::optional<Pixels> decodePng(const PngFile& file) {
    png_image image = {};
    image.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&image, file.bytes.data(), file.bytes.size())) return std::nullopt;
    // Must come after the header is read, which fills in the file's own format, and before
    // PNG_IMAGE_SIZE, which counts the bytes of this one.
    image.format = PNG_FORMAT_RGBA;
    Pixels pixels = file.blank;
    pixels.bytes.resize(PNG_IMAGE_SIZE(image));
    if (!png_image_finish_read(&image, nullptr, pixels.bytes.data(), 0, nullptr)) return std::nullopt;
    multiplyByAlpha(pixels);
    return pixels;
}

std::optional<Pixels> readPng(const std::filesystem::path& path) {
    auto file = openPng(path);
    return file ? decodePng(*file) : std::nullopt;
}

bool writePng(const std::filesystem::path& file, Pixels pixels) {
    divideByAlpha(pixels);
    png_image image = {};
    image.version = PNG_IMAGE_VERSION;
    image.width = png_uint_32(pixels.width);
    image.height = png_uint_32(pixels.height);
    image.format = PNG_FORMAT_RGBA;
    image.flags = PNG_IMAGE_FLAG_FAST;
    // Written beside the old file and then renamed over it, so that a failed write leaves the old
    // one whole.
    auto beside = file;
    beside += ".part";
    std::error_code fault;
    if (png_image_write_to_file(&image, beside.c_str(), 0, pixels.bytes.data(), 0, nullptr))
        std::filesystem::rename(beside, file, fault);
    else
        fault = std::make_error_code(std::errc::io_error);
    return !fault;
}
