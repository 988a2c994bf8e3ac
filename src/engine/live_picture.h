// LivePicture: pixels that change all the time, in a texture of their own, which may be larger than the pages
// of all other pictures. `Painter::live` shows it.
#pragma once

#include "engine/png.h"

class LivePicture {
public:
    explicit LivePicture(const Pixels& pixels);
    ~LivePicture();
    LivePicture(const LivePicture&) = delete;
    LivePicture& operator=(const LivePicture&) = delete;

    void change(const Pixels& pixels);
    void bind() const;

private:
    unsigned texture_ = 0;
};
