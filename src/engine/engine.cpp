#include "engine/engine.h"

#include "engine/clock.h"
#include "engine/device.h"
#include "engine/events.h"
#include "engine/font.h"
#include "engine/keyboard.h"
#include "engine/layers.h"
#include "engine/log.h"
#include "engine/painter.h"
#include "engine/steps.h"
#include "engine/touching.h"

#include <GLES3/gl3.h>
#include <SDL.h>

namespace {

constexpr double frameLength = 1000.0 / 60;
constexpr double farewell = 1000;  // how long the last requests may take when the game goes

struct Finger {
    TouchEvent::Phase phase;
    Point at;
};

std::string lowerCase(std::string name) {
    for (char& sign : name)
        sign = char(std::tolower(std::uint8_t(sign)));
    return name;
}

std::string keyName(SDL_Keycode key) {
    if (key == SDLK_ESCAPE || key == SDLK_AC_BACK) return "back";
    if (key == SDLK_KP_ENTER) return "return";
    return lowerCase(SDL_GetKeyName(key));
}

}  // namespace

struct Engine::Machine {
    Options options;
    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
    std::unique_ptr<Painter> painter;
    int width, height;  // in pixels
    std::vector<Finger> fingers;
    std::vector<std::function<void()>> keys;
    Point lastFinger;
    bool suspended = false, ended = false;
    int drawCalls = 0;

    explicit Machine(Options given)
        : options(std::move(given)), width(options.width), height(options.height) {
        setFolders(options.folders);
        if (options.headless) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
        SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
        SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
        if (SDL_Init(SDL_INIT_VIDEO)) throw std::runtime_error(std::string("no display: ") + SDL_GetError());
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
        openWindow();
        painter = std::make_unique<Painter>();
        steps::resetClock();
        steps::startSound(!options.headless);
        layers::reset();
    }

    ~Machine() {
        Keyboard::reset();
        layers::reset();
        touching::reset();
        events::reset();
        steps::resetClock();
        steps::endUnpacking();
        steps::resetNetwork();
        steps::endSound();
        font::close();
        painter.reset();
        SDL_GL_DeleteContext(context);
        SDL_DestroyWindow(window);
        SDL_Quit();
    }

    void openWindow() {
        Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
        int shownHeight = height;
        SDL_Rect screen;
        if (!options.headless && SDL_GetDisplayUsableBounds(0, &screen) == 0)
            shownHeight = std::min(height, screen.h - 40);
        window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                  width * shownHeight / height, shownHeight, flags);
        context = window ? SDL_GL_CreateContext(window) : nullptr;
        if (!context) throw std::runtime_error(std::string("no graphics: ") + SDL_GetError());
    }

    Transform screenPlace() const {
        double scale = std::min(width / screenWidth, height / screenHeight);
        return {scale, 0, 0, scale, (width - screenWidth * scale) / 2, (height - screenHeight * scale) / 2};
    }

    Point fingerAt(int x, int y) const {
        int shownWidth = 1, shownHeight = 1;
        SDL_GetWindowSize(window, &shownWidth, &shownHeight);
        return screenPlace().inverse()({double(x) * width / shownWidth, double(y) * height / shownHeight});
    }

    void touch(TouchEvent::Phase phase, Point at) {
        lastFinger = at;
        // One move a frame, with the last position.
        bool follows = phase == TouchEvent::Phase::moved && !fingers.empty() && fingers.back().phase == phase;
        if (follows)
            fingers.back().at = at;
        else
            fingers.push_back({phase, at});
    }

    void pressKey(const std::string& name, bool released, bool withControl = false) {
        keys.push_back([=] {
            bool typed = !released && Keyboard::key(name, withControl);
            if (!typed) events::sendKey({name, released});
        });
    }

    void read(const SDL_Event& event) {
        using Phase = TouchEvent::Phase;
        switch (event.type) {
            case SDL_MOUSEBUTTONDOWN:
                if (event.button.button == SDL_BUTTON_LEFT)
                    touch(Phase::began, fingerAt(event.button.x, event.button.y));
                break;
            case SDL_MOUSEMOTION:
                if (event.motion.state & SDL_BUTTON_LMASK)
                    touch(Phase::moved, fingerAt(event.motion.x, event.motion.y));
                break;
            case SDL_MOUSEBUTTONUP:
                if (event.button.button == SDL_BUTTON_LEFT)
                    touch(Phase::ended, fingerAt(event.button.x, event.button.y));
                break;
            case SDL_KEYDOWN:
            case SDL_KEYUP:
                pressKey(keyName(event.key.keysym.sym), event.type == SDL_KEYUP,
                         event.key.keysym.mod & KMOD_CTRL);
                break;
            case SDL_TEXTINPUT:
                keys.push_back([text = std::string(event.text.text)] { Keyboard::type(text); });
                break;
            case SDL_TEXTEDITING:
                Keyboard::compose(event.edit.text);
                break;
            case SDL_WINDOWEVENT:
                readWindow(event.window.event);
                break;
            case SDL_QUIT:
                quit();
                break;
            default:
                break;
        }
    }

    void readWindow(Uint8 event) {
        if (event == SDL_WINDOWEVENT_MINIMIZED || event == SDL_WINDOWEVENT_HIDDEN) suspend();
        if (event == SDL_WINDOWEVENT_RESTORED || event == SDL_WINDOWEVENT_SHOWN) resume();
        if (event == SDL_WINDOWEVENT_SIZE_CHANGED && !options.headless)
            SDL_GL_GetDrawableSize(window, &width, &height);
    }

    void suspend() {
        if (std::exchange(suspended, true)) return;
        if (isTouchDown()) touching::handle(TouchEvent::Phase::cancelled, lastFinger);
        events::sendSystem(SystemEvent::suspend);
        steps::pauseSound(true);
        steps::flushRequests(farewell);
    }

    void resume() {
        if (!std::exchange(suspended, false)) return;
        steps::pauseSound(false);
        events::sendSystem(SystemEvent::resume);
    }

    void readInput() {
        SDL_Event event;
        while (SDL_PollEvent(&event))
            read(event);
        for (const auto& each : std::exchange(keys, {}))
            each();
        Keyboard::step();
        for (const Finger& each : std::exchange(fingers, {}))
            touching::handle(each.phase, each.at);
    }

    void step(double ms) {
        steps::advanceClock(ms);
        readInput();
        steps::runReplies();
        steps::advanceSound(ms);
        steps::runTimersAndTweens();
        steps::runFrameListeners();
        if (events::isQuitting() && !std::exchange(ended, true)) {
            events::sendSystem(SystemEvent::exit);
            steps::flushRequests(farewell);
        }
    }

    void paint() {
        painter->begin(width, height, screenPlace(), false);
        painter->draw(*stage());
        painter->drawPostponed();  // text fields lie above the game, dialogs above them
        painter->draw(*layers::dialogs());
        painter->end();
        drawCalls = painter->drawCalls();
    }
};

Engine::Engine(Options options) : machine_(std::make_unique<Machine>(std::move(options))) {}

Engine::~Engine() = default;

void Engine::run() {
    SDL_DisplayMode mode = {};
    SDL_GetCurrentDisplayMode(0, &mode);
    // An ordinary display sets the pace; on a faster one the game keeps its own.
    bool followsDisplay = mode.refresh_rate > 0 && mode.refresh_rate <= 62;
    SDL_GL_SetSwapInterval(followsDisplay);
    SDL_GL_GetDrawableSize(machine_->window, &machine_->width, &machine_->height);
    double last = monotonicTime() - frameLength, next = last;
    while (!machine_->ended) {
        if (machine_->suspended) {
            SDL_Event event;
            if (SDL_WaitEventTimeout(&event, 500)) machine_->read(event);
            if (events::isQuitting()) machine_->resume();
            last = next = monotonicTime() - frameLength;
            continue;
        }
        double now = monotonicTime();
        machine_->step(now - std::exchange(last, now));
        machine_->paint();
        SDL_GL_SwapWindow(machine_->window);
        next = std::max(next + frameLength, now - frameLength);
        double rest = next - monotonicTime();
        if (rest > (followsDisplay ? frameLength / 2 : 0)) SDL_Delay(Uint32(rest));
    }
}

void Engine::frame() {
    machine_->step(frameLength);
    // Everything but the pixels, which nobody sees before `savePicture`.
    glEnable(GL_RASTERIZER_DISCARD);
    machine_->paint();
    glDisable(GL_RASTERIZER_DISCARD);
}

bool Engine::hasEnded() const { return machine_->ended; }

void Engine::press(double x, double y) { machine_->touch(TouchEvent::Phase::began, {x, y}); }
void Engine::moveTo(double x, double y) { machine_->touch(TouchEvent::Phase::moved, {x, y}); }
void Engine::release() { machine_->touch(TouchEvent::Phase::ended, machine_->lastFinger); }

void Engine::key(const std::string& name) {
    machine_->pressKey(name, false);
    machine_->pressKey(name, true);
}

void Engine::type(const std::string& text) {
    machine_->keys.push_back([text] { Keyboard::type(text); });
}

void Engine::suspend(double seconds) {
    machine_->suspend();
    turnDeviceClock(deviceSeconds() + std::int64_t(seconds));
    machine_->resume();
}

bool Engine::savePicture(const std::filesystem::path& file) {
    machine_->paint();
    return writePng(file, readPixels(machine_->width, machine_->height));
}

int Engine::drawCalls() const { return machine_->drawCalls; }
