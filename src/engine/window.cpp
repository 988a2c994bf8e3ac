/*
 * Opens the game's window with an OpenGL ES 3 context through SDL and converts between window
 * units, drawable pixels and the logical screen. The constructor works in a fixed order: hints,
 * then SDL_Init, then the GL attributes, then window and context, as each step reads what was set
 * before it. follow() refreshes the pixel size on which screenPlace() and both conversions rest,
 * so a resized window needs it before they are used. Failures while opening are thrown as
 * std::runtime_error.
 */
#include "engine/window.h"

#include "engine/display.h"
#include "engine/png.h"

#include <SDL.h>

namespace {

// Adds SDL's own error text when there is one, so a message left over from an earlier call would
// show up here.
[[noreturn]] void fail(const std::string& what) {
    throw std::runtime_error(what + (*SDL_GetError() ? std::string(": ") + SDL_GetError() : ""));
}

}  // namespace

Window::Window(const std::string& title, int width, int height, bool isHidden) {
    if (isHidden) {
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
        SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");  // what nobody watches ends when it is told to
    }
    // Mouse input makes no extra touch events, so a click isn't reported in both forms.
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");  // a tap counts in a window that lay behind, too
    SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");  // long unfinished texts, uncut
    if (SDL_Init(SDL_INIT_VIDEO)) fail("no display");
    // SDL_Init can succeed and still leave a message behind; it must not end up in the text of a
    // later fail().
    SDL_ClearError();
    // SDL may settle for the offscreen driver by itself, where a player would see nothing.
    if (!isHidden && std::string_view(SDL_GetCurrentVideoDriver()) == "offscreen") fail("no display");
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);  // pictures lie over each other as they are drawn

    int shownHeight = height;
    SDL_Rect display;
    // With a height of 600 on a display of 1080, max gives 810 and the limit of 1040 doesn't
    // matter; a height of 1200 is cut to 1040. The width below is scaled by the same ratio, so the
    // shape stays.
    if (!isHidden && SDL_GetDisplayUsableBounds(0, &display) == 0)
        shownHeight = std::min(std::max(height, display.h * 3 / 4), display.h - 40);  // the title bar
    window_ = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                               width * shownHeight / height, shownHeight,
                               SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    context_ = window_ ? SDL_GL_CreateContext(window_) : nullptr;
    if (!context_) fail("the game needs OpenGL ES 3, which the driver of this display does not offer");
    SDL_GL_SetSwapInterval(1);
    SDL_GL_GetDrawableSize(window_, &width_, &height_);
    SDL_StopTextInput();  // until a field wants it
}

Window::~Window() {
    SDL_GL_DeleteContext(context_);
    SDL_DestroyWindow(window_);
    SDL_Quit();
}

void Window::setIcon(const std::filesystem::path& file) {
    auto icon = readPng(file);
    if (!icon) return;
    // The surface borrows the icon's bytes without copying them, so `icon` must outlive it. A row
    // is width * 4 bytes long.
    SDL_Surface* picture = SDL_CreateRGBSurfaceWithFormatFrom(icon->bytes.data(), icon->width, icon->height,
                                                              32, icon->width * 4, SDL_PIXELFORMAT_RGBA32);
    SDL_SetWindowIcon(window_, picture);
    SDL_FreeSurface(picture);
}

Transform Window::screenPlace() const {
    // The smaller ratio lets the whole screen fit. With twice its width and three times its height
    // in pixels, the scale is 2 and the spare height is split evenly above and below.
    double scale = std::min(width_ / screenWidth, height_ / screenHeight);
    return {scale, 0, 0, scale, (width_ - screenWidth * scale) / 2, (height_ - screenHeight * scale) / 2};
}

double Window::pixelsPerUnit() const {
    int units = 0;
    SDL_GetWindowSize(window_, &units, nullptr);
    // At least 1, so that a window without width doesn't divide by zero.
    return double(width_) / std::max(units, 1);
}

Point Window::toScreen(int x, int y) const {
    return screenPlace().inverse()({x * pixelsPerUnit(), y * pixelsPerUnit()});
}

Point Window::fromScreen(Point onScreen) const {
    Point pixel = screenPlace()(onScreen);
    return {pixel.x / pixelsPerUnit(), pixel.y / pixelsPerUnit()};
}

bool Window::follow() {
    // A minimised or hidden window keeps its last size.
    if (SDL_GetWindowFlags(window_) & (SDL_WINDOW_MINIMIZED | SDL_WINDOW_HIDDEN)) return false;
    SDL_GL_GetDrawableSize(window_, &width_, &height_);
    return true;
}

void Window::show() { SDL_GL_SwapWindow(window_); }
