// Engine: boots everything beneath the game and steps it frame by frame. `run` plays in a window in real
// time; tests call `frame` themselves, each exactly a sixtieth of a second, with no window and no sound
// device.
#pragma once

#include "engine/files.h"

#include <filesystem>
#include <memory>
#include <string>

class Engine {
public:
    struct Options {
        Folders folders;
        bool headless = false;
        std::string title = "";
        std::filesystem::path icon = {};
        int width = 640, height = 960;  // of the window, or of the pictures taken without one
    };

    explicit Engine(Options options);
    ~Engine();
    Engine(const Engine&) = delete;
    Engine& operator=(const Engine&) = delete;

    // Until the window is closed or somebody calls quit().
    void run();
    // One frame: system events and keys, touches, finished requests, timers, tweens, listeners, drawing.
    // The pixels are left out, which nobody sees without a window; `savePicture` makes them.
    void frame();
    // The same with its pixels, as in a window; for measuring.
    void wholeFrame();
    bool hasEnded() const;

    // What a person would do. Positions are on the logical screen; events are handled in the next frame.
    void press(double x, double y);
    void moveTo(double x, double y);
    void release();
    void key(const std::string& name);  // "back", "ctrl+a", "shift+left"
    void type(const std::string& text);
    void suspend(double seconds);

    // What the last frame showed, as a PNG in the size of the window.
    bool savePicture(const std::filesystem::path& file);
    // How many the last frame took.
    int drawCalls() const;

private:
    struct Machine;
    std::unique_ptr<Machine> machine_;
};
