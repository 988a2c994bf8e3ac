// The pages of the array texture on which all pictures and letters lie: finds room for them and takes it
// back.
#include "engine/picture.h"

#include <GLES3/gl3.h>

// A box on a page (guillotine packing): cut in two for a smaller picture, and whole again when both parts are
// free.
class atlas::Space {
public:
    Space(int left, int top, int width, int height, Space* whole = nullptr)
        : left(left), top(top), width_(width), height_(height), whole_(whole) {}

    // A free box of at least that size; nothing when there is none.
    Space* find(int width, int height) {
        if (isTaken_ || width > width_ || height > height_) return nullptr;
        if (!first_) return this;
        Space* found = first_->find(width, height);
        return found ? found : second_->find(width, height);
    }

    // Cuts the corner off a free box.
    Space* take(int width, int height) {
        assert(isFree() && width <= width_ && height <= height_);
        if (width == width_ && height == height_) {
            isTaken_ = true;
            return this;
        }
        bool sideBySide = width_ - width > height_ - height;  // the larger rest stays in one piece
        int right = sideBySide ? width : 0, down = sideBySide ? 0 : height;
        first_ = std::make_unique<Space>(left, top, right ? right : width_, down ? down : height_, this);
        second_ = std::make_unique<Space>(left + right, top + down, width_ - right, height_ - down, this);
        return first_->take(width, height);
    }

    void release() {
        assert(isTaken_);
        isTaken_ = false;
        Space* box = whole_;
        while (box && box->first_->isFree() && box->second_->isFree()) {
            box->first_.reset();
            box->second_.reset();
            box = box->whole_;
        }
    }

    bool isFree() const { return !isTaken_ && !first_; }

    const int left, top;

private:
    const int width_, height_;
    Space* const whole_;
    bool isTaken_ = false;
    std::unique_ptr<Space> first_, second_;
};

namespace {

constexpr int levels = 3;                // full, half, quarter: art is shown at down to a quarter
constexpr int step = 1 << (levels - 1);  // places are whole pixels on every level
constexpr int border = step;

constexpr int letterPages = 1;
constexpr int usualPages = 5;                // beyond them, pictures that nobody shows give way to others
constexpr int usualLayers = usualPages + 1;  // for the moment in which two full screens meet

struct Page {
    atlas::Edge kind;  // letters have pages of their own: they stay long, and would leave holes elsewhere
    std::unique_ptr<atlas::Space> space;
};

// The pages are never destroyed: when the process is ended from outside, pictures may go after all else.
std::vector<Page>& pages = *new std::vector<Page>;
int life = 0;
int letterPixels = 0;
GLuint texture = 0;
int textureLayers = 0;

GLuint makeTexture(int layers) {
    GLuint made = 0;
    glGenTextures(1, &made);
    glBindTexture(GL_TEXTURE_2D_ARRAY, made);
    glTexStorage3D(GL_TEXTURE_2D_ARRAY, levels, GL_RGBA8, atlas::pageSize, atlas::pageSize, layers);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_NEAREST);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    return made;
}

// An array texture has a fixed number of layers: another one takes over what the old one holds. That stops
// the game for a moment.
void resizeTexture(int layers) {
    GLuint other = makeTexture(layers);
    GLint drawnTo = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &drawnTo);
    GLuint reader = 0;
    glGenFramebuffers(1, &reader);
    glBindFramebuffer(GL_FRAMEBUFFER, reader);
    for (int layer = 0; layer < std::min(layers, textureLayers); layer++)
        for (int level = 0; level < levels; level++) {
            glFramebufferTextureLayer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, texture, level, layer);
            int size = atlas::pageSize >> level;
            glCopyTexSubImage3D(GL_TEXTURE_2D_ARRAY, level, 0, 0, layer, 0, 0, size, size);
        }
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(drawnTo));
    glDeleteFramebuffers(1, &reader);
    glDeleteTextures(1, &texture);
    texture = other;
    textureLayers = layers;
}

int padded(int size) { return (size + 2 * border + step - 1) / step * step; }

// Around the part either its own edges go on or nothing is.
Pixels withBorder(const Pixels& source, const atlas::Part& part, atlas::Edge edge) {
    int width = part.right - part.left, height = part.bottom - part.top;
    Pixels out{padded(width), padded(height)};
    out.bytes.resize(std::size_t(out.width) * std::size_t(out.height) * 4);
    for (int y = 0; y < out.height; y++) {
        int fromY = std::clamp(y - border, 0, height - 1);
        if (edge == atlas::Edge::clear && fromY != y - border) continue;
        const std::uint8_t* row =
            &source
                 .bytes[(std::size_t(part.top + fromY) * std::size_t(source.width) + std::size_t(part.left)) *
                        4];
        std::uint8_t* target = &out.bytes[std::size_t(y) * std::size_t(out.width) * 4];
        std::memcpy(target + border * 4, row, std::size_t(width) * 4);
        if (edge == atlas::Edge::clear) continue;
        for (int x = 0; x < border; x++)
            std::memcpy(target + x * 4, row, 4);
        for (int x = border + width; x < out.width; x++)
            std::memcpy(target + x * 4, row + (width - 1) * 4, 4);
    }
    return out;
}

// The mean of four pixels, two of their bytes at a time.
std::uint32_t mean(std::uint32_t a, std::uint32_t b, std::uint32_t c, std::uint32_t d) {
    constexpr std::uint32_t everySecond = 0x00ff00ff, half = 0x00020002;
    auto meanOf = [&](int shift) {
        auto part = [&](std::uint32_t pixel) { return pixel >> shift & everySecond; };
        return (part(a) + part(b) + part(c) + part(d) + half) >> 2 & everySecond;
    };
    return meanOf(0) | meanOf(8) << 8;
}

Pixels halved(const Pixels& source) {
    Pixels out{source.width / 2, source.height / 2};
    out.bytes.resize(std::size_t(out.width) * std::size_t(out.height) * 4);
    std::size_t line = std::size_t(source.width) * 4;
    std::uint8_t* target = out.bytes.data();
    for (int y = 0; y < out.height; y++) {
        const std::uint8_t* from = &source.bytes[std::size_t(y) * 2 * line];
        for (int x = 0; x < out.width; x++, from += 8, target += 4) {
            std::uint32_t upper[2], lower[2];
            std::memcpy(upper, from, 8);
            std::memcpy(lower, from + line, 8);
            std::uint32_t pixel = mean(upper[0], upper[1], lower[0], lower[1]);
            std::memcpy(target, &pixel, 4);
        }
    }
    return out;
}

bool isTooLarge(const Pixels& pixels) {
    return padded(pixels.width) > atlas::pageSize || padded(pixels.height) > atlas::pageSize;
}

bool isClear(const Pixels& pixels, int x, int y) {
    return pixels.bytes[std::size_t(y * pixels.width + x) * 4 + 3] == 0;
}

// What can be seen of a picture, with as many clear pixels around it as the smaller levels need.
atlas::Part seenPart(const Pixels& pixels) {
    atlas::Part part = {pixels.width, pixels.height, 0, 0};
    for (int y = 0; y < pixels.height; y++) {
        int left = 0, right = pixels.width;
        while (left < right && isClear(pixels, left, y))
            left++;
        while (left < right && isClear(pixels, right - 1, y))
            right--;
        if (left == right) continue;
        part = {std::min(part.left, left), std::min(part.top, y), std::max(part.right, right), y + 1};
    }
    if (part.right == 0) return {0, 0, 1, 1};
    return {std::max(part.left - border, 0), std::max(part.top - border, 0),
            std::min(part.right + border, pixels.width), std::min(part.bottom + border, pixels.height)};
}

// The clear box around the middle of a picture, as far as `part` of it is kept. It leaves the smaller levels
// their clear pixels as well.
atlas::Part holeOf(const Pixels& pixels, const atlas::Part& part) {
    constexpr int worthIt = 100 * 1000;  // pixels
    int middle = pixels.height / 2;
    atlas::Part hole = {pixels.width / 2, middle, pixels.width / 2, middle};
    while (hole.left > 0 && isClear(pixels, hole.left - 1, middle))
        hole.left--;
    while (hole.right < pixels.width && isClear(pixels, hole.right, middle))
        hole.right++;
    auto isRowClear = [&](int y) {
        for (int x = hole.left; x < hole.right; x++)
            if (!isClear(pixels, x, y)) return false;
        return true;
    };
    while (hole.top > 0 && isRowClear(hole.top - 1))
        hole.top--;
    while (hole.bottom < pixels.height && isRowClear(hole.bottom))
        hole.bottom++;
    hole = {std::max(hole.left + border, part.left), std::max(hole.top + border, part.top),
            std::min(hole.right - border, part.right), std::min(hole.bottom - border, part.bottom)};
    int width = hole.right - hole.left, height = hole.bottom - hole.top;
    return width > 0 && height > 0 && width * height > worthIt ? hole : atlas::Part{};
}

void addPage(atlas::Edge kind) {
    pages.push_back({kind, std::make_unique<atlas::Space>(0, 0, atlas::pageSize, atlas::pageSize)});
}

// On the first page of that kind that has room, or on a new one.
std::pair<int, atlas::Space*> findSpace(int width, int height, atlas::Edge kind) {
    for (std::size_t i = 0; i < pages.size(); i++)
        if (atlas::Space* space = pages[i].kind == kind ? pages[i].space->find(width, height) : nullptr)
            return {int(i), space->take(width, height)};
    addPage(kind);
    if (int(pages.size()) > textureLayers) resizeTexture(textureLayers + 4);
    return {int(pages.size()) - 1, pages.back().space->take(width, height)};
}

}  // namespace

namespace atlas {

Cutout cutOut(Pixels pixels, Edge edge) {
    pixels.bytes.resize(std::size_t(pixels.width) * std::size_t(pixels.height) * 4);
    while (isTooLarge(pixels))
        pixels = halved(pixels);
    if (pixels.bytes.empty()) pixels = {1, 1, {0, 0, 0, 0}};  // too narrow to be seen
    Part part = edge == Edge::clear ? Part{0, 0, pixels.width, pixels.height} : seenPart(pixels);
    Cutout made = {edge, pixels.width, pixels.height, part, holeOf(pixels, part), {}};
    made.levels.push_back(withBorder(pixels, part, edge));
    pixels = {};  // several are made at once
    while (made.levels.size() < levels)
        made.levels.push_back(halved(made.levels.back()));
    return made;
}

Place::Place(const Cutout& picture) : life_(life) {
    const Pixels& largest = picture.levels[0];
    std::tie(page, space_) = findSpace(largest.width, largest.height, picture.edge);
    const Part& part = picture.part;
    const double width = picture.width, height = picture.height;
    auto shares = [&](const Part& of) {
        return Box{of.left / width, of.top / height, of.right / width, of.bottom / height};
    };
    shown = shares(part);
    hole = shares(picture.hole);
    whole.left = double(space_->left + border - part.left) / pageSize;
    whole.top = double(space_->top + border - part.top) / pageSize;
    whole.right = whole.left + width / pageSize;
    whole.bottom = whole.top + height / pageSize;
    if (picture.edge == Edge::clear) letterPixels += pixels_ = largest.width * largest.height;
    bind();
    for (int i = 0; i < levels; i++) {
        const Pixels& level = picture.levels[std::size_t(i)];
        glTexSubImage3D(GL_TEXTURE_2D_ARRAY, i, space_->left >> i, space_->top >> i, page, level.width,
                        level.height, 1, GL_RGBA, GL_UNSIGNED_BYTE, level.bytes.data());
    }
}

Place::~Place() {
    if (life_ != life) return;
    space_->release();
    letterPixels -= pixels_;
}

void open() {
    textureLayers = usualLayers;
    texture = makeTexture(textureLayers);
    for (int i = 0; i < letterPages; i++)
        addPage(Edge::clear);
}

void close() {
    pages.clear();
    letterPixels = 0;
    life++;
    glDeleteTextures(1, &texture);
    texture = 0;
}

void bind() { glBindTexture(GL_TEXTURE_2D_ARRAY, texture); }

int pageCount() { return int(pages.size()); }

bool isCrowded(int page) { return page >= usualLayers; }

void giveBack() {
    while (pageCount() > usualLayers && pages.back().space->isFree())
        pages.pop_back();
    if (textureLayers > usualLayers && pageCount() <= usualLayers) resizeTexture(usualLayers);
}

double pagesOfLetters() { return double(letterPixels) / (pageSize * pageSize); }

bool hasRoom(const Cutout& picture) {
    const Pixels& largest = picture.levels[0];
    return pageCount() < usualPages || std::ranges::any_of(pages, [&](const Page& page) {
               return page.kind == picture.edge && page.space->find(largest.width, largest.height);
           });
}

}  // namespace atlas
