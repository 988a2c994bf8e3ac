// Window: the system's window, or a picture in memory where nobody watches. It tells where the logical screen
// lies in it. Only Engine and Input include this.
#pragma once

#include "engine/geometry.h"

#include <filesystem>
#include <string>

struct SDL_Window;

class Window {
public:
    // The size is that of the drawing, in pixels; a window that would not fit on the display is smaller,
    // on a very large display it is larger.
    Window(const std::string& title, int width, int height, bool isHidden);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    void setIcon(const std::filesystem::path& file);
    int width() const { return width_; }
    int height() const { return height_; }
    // From the logical screen to pixels: as large as it fits, in the middle.
    Transform screenPlace() const;
    // Between the logical screen and the window's own units, which can be several pixels.
    Point toScreen(int x, int y) const;
    Point fromScreen(Point onScreen) const;

    // Takes over the size that the player gave it; false while he can't see it.
    bool follow();
    // Shows what was drawn.
    void show();

private:
    double pixelsPerUnit() const;

    SDL_Window* window_;
    void* context_;
    int width_, height_;
};
