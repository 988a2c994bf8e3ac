/*
 * Runs the game's loop around one Machine, which owns the window, the painter and the input and
 * starts and ends the engine's global parts. A frame is a step(), which brings in replies, time
 * and input before the game's own code runs, and then a paint(). In a window run() paces the
 * frames by the clock; tests call frame() and put touches and keys into `orders`, which the next
 * step plays ahead of the system's events. While isSuspended is set, timers and listeners rest;
 * hasEnded stops run().
 */
#include "engine/engine.h"

#include "engine/clock.h"
#include "engine/events.h"
#include "engine/font.h"
#include "engine/input.h"
#include "engine/keyboard.h"
#include "engine/layers.h"
#include "engine/newfile.h"
#include "engine/painter.h"
#include "engine/steps.h"
#include "engine/touching.h"
#include "engine/window.h"

#include <GLES3/gl3.h>
#include <SDL.h>
#include <malloc.h>

namespace {

constexpr double frameLength = 1000.0 / 60;
constexpr double farewell = 1000;  // how long the last requests may take when the game goes

// What a decoded picture took goes back to the system at once; what a frame takes stays for the next one.
void shareMemory() {
    // Blocks from 1 MiB up are mapped on their own, so freeing one hands it back. Smaller ones
    // come from the heap, whose free end stays until it passes 32 MiB.
    mallopt(M_MMAP_THRESHOLD, 1 << 20);
    mallopt(M_TRIM_THRESHOLD, 32 << 20);
}

}  // namespace

// Members are built in the order written: window needs isHeadless, and input keeps a reference to
// window, so both have to stay behind what they use.
struct Engine::Machine {
    const bool isHeadless;
    Window window;
    Painter painter;
    Input input{window};
    std::vector<std::function<void()>> orders;  // what a test does with finger and keys
    bool isSuspended = false, hasEnded = false;
    int drawCalls = 0;

    explicit Machine(const Options& options)
        : isHeadless(options.headless), window(options.title, options.width, options.height, isHeadless) {
        if (!isHeadless) window.setIcon(options.icon);
        shareMemory();
        waitForDisk(!isHeadless);
        setFolders(options.folders);
        steps::resetClock(isHeadless);
        steps::startSound(!isHeadless);
        layers::reset();
    }

    // The members are destroyed after this body, so the window and the painter still exist during
    // all these resets.
    ~Machine() {
        Keyboard::reset();
        layers::reset();
        touching::reset();
        events::reset();
        steps::resetClock(false);
        steps::endUnpacking();
        steps::resetNetwork();
        steps::endSound();
        font::close();
    }

    void read(const SDL_Event& event) {
        if (event.type == SDL_WINDOWEVENT)
            window.follow() ? resume() : suspend();
        else if (event.type == SDL_QUIT)
            quit();
        else
            input.read(event);
    }

    void suspend() {
        // Window events repeat; the exchange lets only a real change through, here and in
        // resume().
        if (std::exchange(isSuspended, true)) return;
        input.cancelTouch();
        events::sendSystem(SystemEvent::suspend);
        steps::pauseSound(true);
        steps::flushRequests(farewell);
    }

    void resume() {
        if (!std::exchange(isSuspended, false)) return;
        steps::pauseSound(false);
        events::sendSystem(SystemEvent::resume);
    }

    void end() {
        if (std::exchange(hasEnded, true)) return;
        events::sendSystem(SystemEvent::exit);
        steps::flushRequests(farewell);
    }

    void readInput() {
        Keyboard::step();
        // Taken out before they run: an order added meanwhile waits for the next frame and can't
        // disturb this loop.
        for (const auto& order : std::exchange(orders, {}))
            order();
        SDL_Event event;
        while (SDL_PollEvent(&event))
            read(event);
        input.endFrame();
    }

    void step(double ms) {
        if (isHeadless) steps::awaitUnpacking();
        steps::gatherReplies();
        steps::advanceClock(ms);
        readInput();
        // The input just read may have suspended the game. run() then goes on with waitForPlayer()
        // in its next round.
        if (isSuspended) return;
        steps::runReplies();
        steps::advanceSound(ms);
        steps::runTimersAndTweens();
        steps::runFrameListeners();
        if (events::isQuitting()) end();
    }

    // Sleeps until the player comes back or closes the game.
    void waitForPlayer() {
        SDL_Event event;
        if (SDL_WaitEventTimeout(&event, 500)) read(event);
        // No step() runs during a suspension, so quitting has to be noticed here too.
        if (events::isQuitting()) end();
    }

    void paint() {
        painter.begin(window.width(), window.height(), window.screenPlace(), false);
        painter.draw(*stage());
        painter.draw(*layers::dialogs());
        painter.end();
        drawCalls = painter.drawCalls();
    }
};

Engine::Engine(Options options) : machine_(std::make_unique<Machine>(options)) {}

Engine::~Engine() = default;

void Engine::run() {
    SDL_DisplayMode mode = {};
    SDL_GetCurrentDisplayMode(0, &mode);
    // An ordinary display sets the pace; on a faster one the game keeps its own.
    bool followsDisplay = mode.refresh_rate > 0 && mode.refresh_rate <= 62;
    // As if a frame had just passed, so the first step gets about 16.7 ms. The same after a
    // suspension keeps the time away from arriving as one huge step.
    double next = monotonicTime(), last = next - frameLength;
    while (!machine_->hasEnded) {
        if (machine_->isSuspended) {
            machine_->waitForPlayer();
            next = monotonicTime();
            last = next - frameLength;
            continue;
        }
        double now = monotonicTime();
        machine_->step(now - std::exchange(last, now));
        machine_->paint();
        machine_->painter.prepareShader();
        machine_->window.show();
        // Cuts the backlog to one frame length. With next at 1000 and now at 1100, next becomes
        // 1083.3 and not 1016.7, so a long stall isn't followed by a burst of hurried frames.
        next = std::max(next + frameLength, now - frameLength);
        double rest = next - monotonicTime();
        // Where the display sets the pace, a rest of up to 8.3 ms isn't slept. The cast drops
        // fractions: 12.9 asks for 12 ms.
        if (rest > (followsDisplay ? frameLength / 2 : 0)) SDL_Delay(Uint32(rest));
    }
}

void Engine::frame() {
    machine_->step(frameLength);
    // The painter does all its work and counts its calls, but OpenGL drops the shapes before they
    // become pixels.
    glEnable(GL_RASTERIZER_DISCARD);
    machine_->paint();
    glDisable(GL_RASTERIZER_DISCARD);
}

void Engine::wholeFrame() {
    machine_->step(frameLength);
    machine_->paint();
    machine_->painter.prepareShader();
    machine_->window.show();
    // Waits until the graphics chip is through, so that a measured time includes its work.
    glFinish();
}

bool Engine::hasEnded() const { return machine_->hasEnded; }

void Engine::press(double x, double y) {
    machine_->orders.push_back([=, this] { machine_->input.touch(TouchEvent::Phase::began, {x, y}); });
}

void Engine::moveTo(double x, double y) {
    machine_->orders.push_back([=, this] { machine_->input.touch(TouchEvent::Phase::moved, {x, y}); });
}

void Engine::release() {
    machine_->orders.push_back([this] { machine_->input.release(); });
}

void Engine::key(const std::string& name) {
    // Without a '+', rfind gives npos and adding 1 wraps to 0, so "back" stays whole; "shift+left"
    // is cut at 6, which leaves "left".
    TypedKey key = {name.substr(name.rfind('+') + 1), name.find("ctrl+") != name.npos,
                    name.find("shift+") != name.npos};
    machine_->orders.push_back([=, this] {
        machine_->input.key(key, false);
        machine_->input.key(key, true);
    });
}

void Engine::type(const std::string& text) {
    machine_->orders.push_back([=, this] { machine_->input.type(text); });
}

void Engine::suspend(double seconds) {
    // Not queued like the orders above: it happens within this call. The clock moves by whole
    // seconds, so 1.9 counts as 1.
    machine_->suspend();
    turnDeviceClock(deviceSeconds() + std::int64_t(seconds));
    machine_->resume();
}

bool Engine::savePicture(const std::filesystem::path& file) {
    // Painted anew, as frame() leaves no pixels to read. drawCalls() then tells of this painting.
    machine_->paint();
    return writePng(file, readPixels(machine_->window.width(), machine_->window.height()));
}

int Engine::drawCalls() const { return machine_->drawCalls; }
