// Turns what is drawn into pixels and files.
#include "engine/display.h"
#include "engine/files.h"
#include "engine/painter.h"

#include <GLES3/gl3.h>

// Reads from whichever framebuffer is bound at the moment, four bytes a pixel. OpenGL delivers the
// bottom row first, so the rows change places about the middle: of five rows, 0 swaps with 4 and 1
// with 3, while 2 stays.
Pixels readPixels(int width, int height) {
    Pixels pixels{width, height};
    std::size_t line = std::size_t(width) * 4;
    pixels.bytes.resize(line * std::size_t(height));
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.bytes.data());
    for (int y = 0; y < height / 2; y++) {
        auto row = pixels.bytes.begin() + std::ptrdiff_t(line) * y;
        std::swap_ranges(row, row + std::ptrdiff_t(line),
                         pixels.bytes.begin() + std::ptrdiff_t(line) * (height - 1 - y));
    }
    return pixels;
}

// Draws the group alone, at screen size, into a texture of its own, and writes that as PNG. False
// when the name yields no path, the group has ended, no painter is at work or the writing fails.
bool capture(const Ref<Group>& group, const std::string& name) {
    auto file = pathInside(folders().downloads, name);  // where pictures are looked for
    if (!file || !alive(group) || !Painter::current()) return false;
    constexpr int width = int(screenWidth), height = int(screenHeight);
    GLint before = 0;
    GLuint target = 0, texture = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &before);
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, width, height);
    glGenFramebuffers(1, &target);
    glBindFramebuffer(GL_FRAMEBUFFER, target);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);

    Painter& painter = *Painter::current();
    painter.begin(width, height, {}, true);
    painter.draw(*group);
    painter.end();
    // Must come while `target` is still bound, or the pixels of another framebuffer would be read.
    Pixels pixels = readPixels(width, height);

    glBindFramebuffer(GL_FRAMEBUFFER, GLuint(before));
    glDeleteFramebuffers(1, &target);
    glDeleteTextures(1, &texture);
    forgetPicture(name);
    return writePng(*file, std::move(pixels));
}
