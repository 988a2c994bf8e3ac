// One scene with every kind of display object, every filter, masks within masks and additive light.
#pragma once

#include "engine/display.h"

struct Showcase {
    Ref<Group> all;
    Ref<Emitter> emitter;
};

// Needs "card.png" (a picture of 64 pixels, half red, half white) and "hole.png" (a mask: white square, black
// border) in the application folder.
Showcase buildShowcase();
void writeShowcasePictures(const std::filesystem::path& folder);
