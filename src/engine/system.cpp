/*
 * Builds dialogs from the engine's own display objects and hands clipboard, address and screen
 * saver requests to SDL and `xdg-open`. Alerts and the share sheet both go through `showDialog`,
 * which records each dialog in `dialogs` until `close` takes it off the screen and out of the
 * list. Listeners for keys, addresses and system events wait in file-level variables; the
 * functions in `events` deliver to them, report a wish to quit and clear this state.
 */
#include "engine/system.h"

#include "engine/background.h"
#include "engine/events.h"
#include "engine/layers.h"
#include "engine/log.h"

#include <SDL.h>
#include <spawn.h>
#include <sys/wait.h>

extern char** environ;

namespace {

constexpr Color paper = {250, 250, 250}, ink = {40, 40, 45}, accent = {30, 100, 220}, rule = {215, 215, 220};

struct Dialog {
    AlertId id;
    Ref<Group> group;
};

// Counted up before use, so the first dialog gets 1 and 0 stays free for "no alert".
AlertId lastAlert = 0;
std::vector<Dialog> dialogs;
std::function<bool(const KeyEvent&)> keyListener;
std::vector<std::function<void(SystemEvent)>> systemListeners;
std::function<void(const std::string&)> addressListener;
std::string copied;  // the pasteboard of a run without a window
bool isEnding = false;

// Takes the dialog off the screen and out of the list together, so `isOpen` and `openAlerts` agree
// with what is shown. An id that is unknown or already closed matches nothing and does no harm.
void close(AlertId id) {
    std::erase_if(dialogs, [&](Dialog& each) {
        if (each.id != id) return false;
        each.group->remove();
        return true;
    });
}

void addButton(const Ref<Group>& panel, const std::string& label, const Box& box,
               std::function<void()> onPress) {
    Rectangle::make(panel, box.left, box.top, box.width(), 0.5, rule);
    auto area = Rectangle::make(panel, box.left, box.top, box.width(), box.height(), {0, 0, 0, 1});
    area->onTap = [onPress = std::move(onPress)](TouchEvent&) {
        // Pressing may remove the dialog and this listener with it, so a copy on the stack is what
        // runs.
        auto press = onPress;
        press();
        return true;
    };
    auto text = Text::make(panel, label.empty() ? "OK" : label, (box.left + box.right) / 2,
                           (box.top + box.bottom) / 2, 14, accent);
    // Squeezes a long label: a button 135 wide leaves 115, so a label of 230 is drawn at half its
    // width. The lower limit of 1 avoids a division by zero.
    text->xScale = std::min(1.0, (box.width() - 20) / std::max(text->width(), 1.0));
}

AlertId showDialog(const std::string& title, const std::string& text, const std::vector<std::string>& buttons,
                   const std::function<void(int)>& onAnswer) {
    constexpr double width = 270, margin = 16, buttonHeight = 40;
    auto group = Group::make(layers::dialogs(), screenWidth / 2, screenHeight / 2);
    auto shade = Rectangle::make(group, -1000, -1000, 2000, 2000, {0, 0, 0, 110});
    // Swallows both streams, so nothing under the dialog hears a touch. The panel is added later
    // and lies above the shade, so its buttons are asked first.
    shade->onTouch = shade->onTap = [](TouchEvent&) { return true; };
    auto panel = Group::make(group);
    // Made first so that it lies beneath texts and buttons; its height is set once `y` has passed
    // them all.
    auto plate = Rectangle::make(panel, 0, 0, width, 10, paper, 12);
    double y = margin;
    auto addText = [&](const std::string& content, double size) {
        if (content.empty()) return;
        auto line = Text::make(panel, content, 0, 0, size, ink);
        // Tried on a single line first. Only a text wider than 238, which is 270 less both
        // margins, is made again with a width to wrap in.
        if (line->width() > width - 2 * margin) {
            line->remove();
            line = Text::make(panel, content, 0, 0, size, ink, width - 2 * margin);
        }
        placeTop(line, y);
        line->x = width / 2;
        y += line->height() + 6;
    };
    addText(title, 15);
    addText(text, 13);
    y += margin - 6;
    AlertId id = ++lastAlert;
    bool sideBySide = buttons.size() == 2;
    for (std::size_t i = 0; i < buttons.size(); i++) {
        // Two buttons share a row, from 0 to 135 and from 135 to 270. With any other number each
        // takes a full row.
        double left = sideBySide && i ? width / 2 : 0, right = sideBySide && !i ? width / 2 : width;
        addButton(panel, buttons[i], {left, y, right, y + buttonHeight}, [id, i, onAnswer] {
            // `close` may destroy this closure, so the answer is copied beforehand. The dialog is
            // gone before the answer runs, so the listener already finds it closed and can open
            // another.
            auto answer = onAnswer;
            close(id);
            if (answer) answer(int(i));
        });
        if (sideBySide && !i) Rectangle::make(panel, width / 2, y, 0.5, buttonHeight, rule);
        if (!sideBySide || i) y += buttonHeight;
    }
    plate->setHeight(y);
    plate->y = y / 2;
    // A text that is longer than the screen must not push the buttons off it.
    panel->xScale = panel->yScale = std::min(1.0, (screenHeight - margin) / y);
    // The panel was laid out from its top left corner, while the group sits in the middle of the
    // screen. Half the size after scaling brings it to the centre.
    panel->x = -panel->shownWidth() / 2;
    panel->y = -panel->shownHeight() / 2;
    dialogs.push_back({id, group});
    return id;
}

bool hasScheme(const std::string& address, const std::string& scheme) {
    return address.size() > scheme.size() &&
           SDL_strncasecmp(address.c_str(), scheme.c_str(), scheme.size()) == 0;
}

// Waits for the program that looks for the right one. Some stay until the page is closed: what they say then
// is no news.
bool openOutside(std::string address) {
    using Clock = std::chrono::steady_clock;
    auto start = Clock::now();
    std::string program = "xdg-open";
    char* arguments[] = {program.data(), address.data(), nullptr};
    pid_t child = 0;
    int outcome = 0;
    // A result other than 0 means that no child was started, so there is nothing to wait for.
    if (posix_spawnp(&child, program.c_str(), nullptr, nullptr, arguments, environ)) return false;
    waitpid(child, &outcome, 0);
    // Either a clean exit or more than ten seconds of running counts as success. The wait blocks,
    // which is why `openAddress` calls this on a thread of its own.
    return outcome == 0 || Clock::now() - start > std::chrono::seconds(10);
}

}  // namespace

AlertId nativeAlert(std::string title, std::string text, std::vector<std::string> buttons,
                    std::function<void(int)> onAnswer) {
    // Without a button the player could not get rid of the dialog.
    if (buttons.empty()) buttons = {"OK"};
    return showDialog(title, text, buttons, onAnswer);
}

void closeAlert(AlertId alert) { close(alert); }

bool isOpen(AlertId alert) {
    return std::any_of(dialogs.begin(), dialogs.end(), [&](const Dialog& each) { return each.id == alert; });
}

int openAlerts() { return int(dialogs.size()); }

bool canShare() { return true; }

void share(std::string text, std::string link, std::function<void(const std::string&)> onDone) {
    std::string whole = text + (text.empty() || link.empty() ? "" : "\n") + link;
    showDialog("", whole, {"キャンセル", "コピー"}, [whole, onDone = std::move(onDone)](int button) {
        if (button == 1) copyToPasteboard(whole);
        if (onDone) onDone(button == 1 ? "sent" : "cancelled");
    });
}

void copyToPasteboard(const std::string& text) {
    // Kept even when SDL has a clipboard, since `pasteboard` falls back on it when that holds no
    // text.
    copied = text;
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_SetClipboardText(text.c_str());
}

std::string pasteboard() {
    if (!SDL_WasInit(SDL_INIT_VIDEO) || !SDL_HasClipboardText()) return copied;
    char* text = SDL_GetClipboardText();
    std::string found = text;
    SDL_free(text);
    return found;
}

void openAddress(const std::string& address, std::function<void()> onFailure) {
    if (!hasScheme(address, "https://") && !hasScheme(address, "http://") && !hasScheme(address, "mailto:"))
        return answerLater(std::move(onFailure));
    // Comes after the check of the scheme, so a test sees refused addresses fail just as they do
    // in a real run.
    if (addressListener) return addressListener(address);
    std::thread([address, onFailure = std::move(onFailure)]() mutable {
        if (!openOutside(address)) answerLater(std::move(onFailure));
    }).detach();
}

void catchAddresses(std::function<void(const std::string&)> listener) {
    addressListener = std::move(listener);
}

void keepScreenOn(bool on) { on ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver(); }

void onKey(std::function<bool(const KeyEvent&)> listener) { keyListener = std::move(listener); }

void onSystemEvent(std::function<void(SystemEvent)> listener) {
    systemListeners.push_back(std::move(listener));
}

void quit() { isEnding = true; }

namespace events {

bool sendKey(const KeyEvent& event) { return keyListener && keyListener(event); }

void sendSystem(SystemEvent event) {
    // Goes by index and calls a copy because a listener may add another, which can move the
    // vector's contents. The new one still hears this event.
    for (std::size_t i = 0; i < systemListeners.size(); i++) {
        auto listener = systemListeners[i];
        listener(event);
    }
}

bool isQuitting() { return isEnding; }

// `lastAlert` is left alone, so an id from before the reset does not match a later dialog.
void reset() {
    keyListener = nullptr;
    systemListeners.clear();
    addressListener = nullptr;
    dialogs.clear();
    isEnding = false;
}

}  // namespace events
