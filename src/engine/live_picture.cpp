/*
 * Keeps one texture with a single layer and fills it with new pixels on demand; the constructor
 * does so through the same method.
 */
#include "engine/live_picture.h"

#include <GLES3/gl3.h>

// The shader knows only textures with layers: this one has a single one.
LivePicture::LivePicture(const Pixels& pixels) {
    glGenTextures(1, &texture_);
    bind();
    // Only level 0 is ever filled, and the default filter would want smaller levels too.
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    change(pixels);
}

LivePicture::~LivePicture() { glDeleteTextures(1, &texture_); }

void LivePicture::change(const Pixels& pixels) {
    bind();
    // Gives the texture new storage each time, so the size may change.
    glTexImage3D(GL_TEXTURE_2D_ARRAY, 0, GL_RGBA8, pixels.width, pixels.height, 1, 0, GL_RGBA,
                 GL_UNSIGNED_BYTE, pixels.bytes.data());
}

void LivePicture::bind() const { glBindTexture(GL_TEXTURE_2D_ARRAY, texture_); }
