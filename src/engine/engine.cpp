#include "engine/engine.h"

#include "engine/clock.h"
#include "engine/device.h"
#include "engine/events.h"
#include "engine/font.h"
#include "engine/keyboard.h"
#include "engine/layers.h"
#include "engine/log.h"
#include "engine/newfile.h"
#include "engine/painter.h"
#include "engine/steps.h"
#include "engine/touching.h"

#include <GLES3/gl3.h>
#include <SDL.h>

namespace {

constexpr double frameLength = 1000.0 / 60;
constexpr double farewell = 1000;  // how long the last requests may take when the game goes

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
    int width, height;                          // in pixels
    std::vector<std::function<void()>> orders;  // what a test does with finger and keys
    Point lastFinger;
    bool hasMoved = false;  // since the last frame, which nobody has been told yet
    Box typedLine;          // where the input method shows its choice
    bool suspended = false, ended = false;
    int drawCalls = 0;

    explicit Machine(Options given)
        : options(std::move(given)), width(options.width), height(options.height) {
        waitForDisk(!options.headless);
        setFolders(options.folders);
        if (options.headless) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
        SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
        SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
        SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");  // long unfinished texts, uncut
        if (SDL_Init(SDL_INIT_VIDEO)) throw std::runtime_error(std::string("no display: ") + SDL_GetError());
        bool isVisible = std::string_view(SDL_GetCurrentVideoDriver()) != "offscreen";
        if (!options.headless && !isVisible) throw std::runtime_error("no display");
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
        openWindow();
        painter = std::make_unique<Painter>();
        steps::resetClock(options.headless);
        steps::startSound(!options.headless);
        layers::reset();
    }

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
        SDL_GL_GetDrawableSize(window, &width, &height);
        SDL_StopTextInput();  // until a field wants it
    }

    Transform screenPlace() const {
        double scale = std::min(width / screenWidth, height / screenHeight);
        return {scale, 0, 0, scale, (width - screenWidth * scale) / 2, (height - screenHeight * scale) / 2};
    }

    // Windows count in units of their own, which can be several pixels.
    double pixelsPerUnit() const {
        int units = 0;
        SDL_GetWindowSize(window, &units, nullptr);
        return double(width) / std::max(units, 1);
    }

    Point fingerAt(int x, int y) const {
        return screenPlace().inverse()({x * pixelsPerUnit(), y * pixelsPerUnit()});
    }

    Point windowPlace(Point onScreen) const {
        Point pixel = screenPlace()(onScreen);
        return {pixel.x / pixelsPerUnit(), pixel.y / pixelsPerUnit()};
    }

    // One move a frame, with the last position.
    void touch(TouchEvent::Phase phase, Point at) {
        lastFinger = at;
        hasMoved |= phase == TouchEvent::Phase::moved;
        if (phase == TouchEvent::Phase::moved) return;
        sendMove();
        touching::handle(phase, at);
    }

    void sendMove() {
        if (std::exchange(hasMoved, false)) touching::handle(TouchEvent::Phase::moved, lastFinger);
    }

    // Dialogs take all input. A key that is held down repeats for texts only.
    void pressKey(const std::string& name, bool released, bool withControl = false, bool repeated = false) {
        if (openAlerts() > 0) return;
        bool typed = Keyboard::key(name, released, withControl);
        if (!typed && !repeated) events::sendKey({name, released});
    }

    void type(const std::string& text) {
        if (openAlerts() == 0) Keyboard::type(text);
    }

    void read(const SDL_Event& event) {
        switch (event.type) {
            case SDL_MOUSEBUTTONDOWN:
            case SDL_MOUSEBUTTONUP:
            case SDL_MOUSEMOTION:
                readMouse(event);
                break;
            case SDL_KEYDOWN:
            case SDL_KEYUP:
                pressKey(keyName(event.key.keysym.sym), event.type == SDL_KEYUP,
                         event.key.keysym.mod & KMOD_CTRL, event.key.repeat);
                break;
            case SDL_TEXTINPUT:
                type(event.text.text);
                break;
            case SDL_TEXTEDITING:
                Keyboard::compose(event.edit.text);
                break;
            case SDL_TEXTEDITING_EXT:
                Keyboard::compose(event.editExt.text);
                SDL_free(event.editExt.text);
                break;
            case SDL_WINDOWEVENT:
                followWindow();
                break;
            case SDL_QUIT:
                quit();
                break;
            default:
                break;
        }
    }

    void readMouse(const SDL_Event& event) {
        using Phase = TouchEvent::Phase;
        if (event.type == SDL_MOUSEMOTION) {
            if (event.motion.state & SDL_BUTTON_LMASK)
                touch(Phase::moved, fingerAt(event.motion.x, event.motion.y));
        } else if (event.button.button == SDL_BUTTON_LEFT) {
            touch(event.type == SDL_MOUSEBUTTONDOWN ? Phase::began : Phase::ended,
                  fingerAt(event.button.x, event.button.y));
        }
    }

    void followWindow() {
        bool isHidden = SDL_GetWindowFlags(window) & (SDL_WINDOW_MINIMIZED | SDL_WINDOW_HIDDEN);
        if (!isHidden) SDL_GL_GetDrawableSize(window, &width, &height);
        isHidden ? suspend() : resume();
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

    void end() {
        if (std::exchange(ended, true)) return;
        events::sendSystem(SystemEvent::exit);
        steps::flushRequests(farewell);
    }

    // Everything in the order in which it came.
    void readInput() {
        Keyboard::step();
        for (const auto& order : std::exchange(orders, {}))
            order();
        SDL_Event event;
        while (SDL_PollEvent(&event))
            read(event);
        sendMove();
        placeInputMethod();
    }

    void placeInputMethod() {
        Box line = Keyboard::line();
        if (line == std::exchange(typedLine, line)) return;
        Point from = windowPlace({line.left, line.top}), to = windowPlace({line.right, line.bottom});
        SDL_Rect place = {int(from.x), int(from.y), int(to.x - from.x), int(to.y - from.y)};
        SDL_SetTextInputRect(&place);
    }

    void step(double ms) {
        if (options.headless) steps::awaitUnpacking();
        steps::gatherReplies();
        steps::advanceClock(ms);
        readInput();
        if (suspended) return;
        steps::runReplies();
        steps::advanceSound(ms);
        steps::runTimersAndTweens();
        steps::runFrameListeners();
        if (events::isQuitting()) end();
    }

    void paint() {
        painter->begin(width, height, screenPlace(), false);
        painter->draw(*stage());
        painter->draw(*layers::dialogs());
        painter->end();
        drawCalls = painter->drawCalls();
    }
};

Engine::Engine(Options options) : machine_(std::make_unique<Machine>(std::move(options))) {}

Engine::~Engine() = default;

void Engine::run() {
    Machine& machine = *machine_;
    SDL_DisplayMode mode = {};
    SDL_GetCurrentDisplayMode(0, &mode);
    SDL_GL_SetSwapInterval(1);
    // An ordinary display sets the pace; on a faster one the game keeps its own.
    bool followsDisplay = mode.refresh_rate > 0 && mode.refresh_rate <= 62;
    double next = monotonicTime(), last = next - frameLength;
    while (!machine.ended) {
        if (machine.suspended) {
            SDL_Event event;
            if (SDL_WaitEventTimeout(&event, 500)) machine.read(event);
            if (events::isQuitting()) machine.end();
            next = monotonicTime();
            last = next - frameLength;
            continue;
        }
        double now = monotonicTime();
        machine.step(now - std::exchange(last, now));
        machine.paint();
        SDL_GL_SwapWindow(machine.window);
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

void Engine::press(double x, double y) {
    machine_->orders.push_back([=, this] { machine_->touch(TouchEvent::Phase::began, {x, y}); });
}

void Engine::moveTo(double x, double y) {
    machine_->orders.push_back([=, this] { machine_->touch(TouchEvent::Phase::moved, {x, y}); });
}

void Engine::release() {
    machine_->orders.push_back([this] { machine_->touch(TouchEvent::Phase::ended, machine_->lastFinger); });
}

void Engine::key(const std::string& name) {
    machine_->orders.push_back([=, this] {
        machine_->pressKey(name, false);
        machine_->pressKey(name, true);
    });
}

void Engine::type(const std::string& text) {
    machine_->orders.push_back([=, this] { machine_->type(text); });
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
