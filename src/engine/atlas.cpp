#include "engine/picture.h"

#include <GLES3/gl3.h>

namespace {

constexpr int levels = 3;                // full, half, quarter: art is shown at down to a quarter
constexpr int step = 1 << (levels - 1);  // places are whole pixels on every level
constexpr int border = step;

// The free space of a page: how far down each stretch of its width is filled.
class Page {
public:
    std::optional<std::pair<int, int>> place(int width, int height) {
        int best = -1, bestTop = 0;
        for (int i = 0; i < int(skyline_.size()); i++) {
            int top = topFor(i, width);
            if (top >= 0 && top + height <= atlas::pageSize && (best < 0 || top < bestTop)) {
                best = i;
                bestTop = top;
            }
        }
        if (best < 0) return std::nullopt;
        int left = skyline_[std::size_t(best)].left;
        fill(left, width, bestTop + height);
        live_++;
        return std::pair(left, bestTop);
    }
    void release() {
        if (--live_ == 0) skyline_ = {{0, 0}};
    }

private:
    struct Stretch {
        int left, top;
    };

    int endOf(int i) const {
        return i + 1 < int(skyline_.size()) ? skyline_[std::size_t(i) + 1].left : atlas::pageSize;
    }

    int topFor(int first, int width) const {
        int left = skyline_[std::size_t(first)].left, top = 0;
        if (left + width > atlas::pageSize) return -1;
        for (int i = first; i < int(skyline_.size()) && skyline_[std::size_t(i)].left < left + width; i++)
            top = std::max(top, skyline_[std::size_t(i)].top);
        return top;
    }

    void fill(int left, int width, int top) {
        std::vector<Stretch> next;
        int right = left + width;
        for (int i = 0; i < int(skyline_.size()); i++) {
            Stretch stretch = skyline_[std::size_t(i)];
            if (stretch.left == left) next.push_back({left, top});
            if (stretch.left < left || stretch.left >= right) next.push_back(stretch);
            if (stretch.left < right && endOf(i) > right && stretch.left >= left)
                next.push_back({right, stretch.top});
        }
        skyline_ = std::move(next);
    }

    std::vector<Stretch> skyline_ = {{0, 0}};
    int live_ = 0;
};

// Never destroyed: when the process is ended from outside, pictures may go after everything else.
std::vector<Page>& pages = *new std::vector<Page>;
int life = 0;
GLuint texture = 0;
int textureLayers = 0;
std::shared_ptr<const Picture> whitePicture;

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

// An array texture has a fixed number of layers: a larger one takes over what the old one holds.
void growTexture(int layers) {
    GLuint larger = makeTexture(layers);
    GLint drawnTo = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &drawnTo);
    GLuint reader = 0;
    glGenFramebuffers(1, &reader);
    glBindFramebuffer(GL_FRAMEBUFFER, reader);
    for (int layer = 0; layer < textureLayers; layer++)
        for (int level = 0; level < levels; level++) {
            glFramebufferTextureLayer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, texture, level, layer);
            int size = atlas::pageSize >> level;
            glCopyTexSubImage3D(GL_TEXTURE_2D_ARRAY, level, 0, 0, layer, 0, 0, size, size);
        }
    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(drawnTo));
    glDeleteFramebuffers(1, &reader);
    glDeleteTextures(1, &texture);
    texture = larger;
    textureLayers = layers;
}

int padded(int size) { return (size + 2 * border + step - 1) / step * step; }

Pixels withBorder(const Pixels& source, atlas::Edge edge) {
    Pixels out{padded(source.width), padded(source.height)};
    out.bytes.resize(std::size_t(out.width) * std::size_t(out.height) * 4);
    for (int y = 0; y < out.height; y++) {
        int fromY = y - border;
        if (edge == atlas::Edge::clear && (fromY < 0 || fromY >= source.height)) continue;
        const std::uint8_t* row =
            &source
                 .bytes[std::size_t(std::clamp(fromY, 0, source.height - 1)) * std::size_t(source.width) * 4];
        std::uint8_t* target = &out.bytes[std::size_t(y) * std::size_t(out.width) * 4];
        std::memcpy(target + border * 4, row, std::size_t(source.width) * 4);
        if (edge == atlas::Edge::clear) continue;
        for (int x = 0; x < border; x++)
            std::memcpy(target + x * 4, row, 4);
        for (int x = border + source.width; x < out.width; x++)
            std::memcpy(target + x * 4, row + (source.width - 1) * 4, 4);
    }
    return out;
}

Pixels halved(const Pixels& source) {
    Pixels out{source.width / 2, source.height / 2};
    out.bytes.resize(std::size_t(out.width) * std::size_t(out.height) * 4);
    std::size_t line = std::size_t(source.width) * 4;
    for (int y = 0; y < out.height; y++)
        for (int x = 0; x < out.width * 4; x++) {
            std::size_t from = std::size_t(y) * 2 * line + std::size_t(x / 4 * 8 + x % 4);
            const std::uint8_t* in = &source.bytes[from];
            out.bytes[std::size_t(y * out.width * 4 + x)] =
                std::uint8_t((in[0] + in[4] + in[line] + in[line + 4] + 2) / 4);
        }
    return out;
}

}  // namespace

Picture::Picture(int onPage, int left, int top, int ofWidth, int ofHeight)
    : page(onPage),
      width(ofWidth),
      height(ofHeight),
      u0(float(left) / atlas::pageSize),
      v0(float(top) / atlas::pageSize),
      u1(float(left + ofWidth) / atlas::pageSize),
      v1(float(top + ofHeight) / atlas::pageSize),
      life_(life) {}

Picture::~Picture() {
    if (life_ == life) pages[std::size_t(page)].release();
}

namespace atlas {

void open() {
    textureLayers = 2;
    texture = makeTexture(textureLayers);
    whitePicture = add({1, 1, {255, 255, 255, 255}}, Edge::repeated);
}

void close() {
    whitePicture = nullptr;
    pages.clear();
    life++;
    glDeleteTextures(1, &texture);
    texture = 0;
}

void bind() { glBindTexture(GL_TEXTURE_2D_ARRAY, texture); }

std::shared_ptr<const Picture> add(const Pixels& pixels, Edge edge) {
    int width = padded(pixels.width), height = padded(pixels.height);
    if (width > pageSize || height > pageSize || pixels.width < 1 || pixels.height < 1) return nullptr;
    std::optional<std::pair<int, int>> place;
    std::size_t page = 0;
    for (; page < pages.size() && !place; page += !place)
        place = pages[page].place(width, height);
    if (!place) {
        pages.emplace_back();
        if (int(pages.size()) > textureLayers) growTexture(textureLayers * 2);
        place = pages.back().place(width, height);
    }
    Pixels level = withBorder(pixels, edge);
    bind();
    for (int i = 0; i < levels; i++) {
        if (i) level = halved(level);
        glTexSubImage3D(GL_TEXTURE_2D_ARRAY, i, place->first >> i, place->second >> i, int(page), level.width,
                        level.height, 1, GL_RGBA, GL_UNSIGNED_BYTE, level.bytes.data());
    }
    return std::make_shared<const Picture>(int(page), place->first + border, place->second + border,
                                           pixels.width, pixels.height);
}

const Picture& whitePixel() { return *whitePicture; }

}  // namespace atlas
