/*
 * Runs a button that opens and closes a strip of stamps, and draws a chosen stamp over a place.
 * The button, the strip's window and the board under the button are shared state of the file, so a
 * new button takes the place of the last. Pressing the button builds the strip and slides the
 * button to the left; pressing it again slides both back. A tap on a stamp only reports its name
 * to onStamp, and drawing it with drawStamp is left to the caller.
 */
#include "ui/stamps.h"

#include "engine/clock.h"
#include "engine/tween.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/shields.h"
#include "ui/lateral_scroller.h"
#include "ui/push.h"

namespace {

constexpr double restX = 300, openX = 22;  // of the button
constexpr double slideTime = 200;
constexpr double lockTime = 250;  // before the same stamp can be sent again
constexpr double gap = 8;

// There is one button on a screen and one strip at a time.
Ref<Image> stampButton;
Ref<Group> stampWindow;
Ref<Image> rest;  // the board under the button while the strip is open, before what else lies at the left
// Set when the strip starts to slide out and cleared only when the next one is built.
bool isClosing = false;

const std::vector<std::string>& stampNames() {
    static const std::vector<std::string> names = [] {
        std::vector<std::string> all = {"yoro", "thanks", "yabai", "ikuzo", "yatta"};
        // Gives "chara01" to "chara24", with a zero before single digits.
        for (int i = 1; i <= 24; i++)
            all.push_back((i < 10 ? "chara0" : "chara") + std::to_string(i));
        return all;
    }();
    return names;
}

std::string stampFile(const std::string& name) { return "image/stamp/" + name + ".png"; }

void choose(const Ref<Image>& stamp, const std::string& name,
            const std::function<void(const std::string&)>& onStamp) {
    // A strip that is sliding out is still there to be tapped, but sends nothing more.
    if (isClosing) return;
    // Locks this one stamp; the others can be sent at once.
    press(stamp).touchFlag = false;
    after(lockTime, stamp, [stamp] { press(stamp).touchFlag = true; });
    onStamp(name);
}

Ref<Group> makeStrip(const Ref<Group>& parent, const Ref<Image>& bg,
                     const std::function<void(const std::string&)>& onStamp) {
    double side = bg->shownHeight() - 10;
    auto strip = Group::make(parent);
    // One step before the first stamp: after side + gap is added, its left edge lies 8 inside the
    // board's left edge.
    double x = -(bg->shownWidth() + side) / 2;
    for (const std::string& name : stampNames()) {
        x += side + gap;
        auto stamp = setImage(strip, stampFile(name), x, 0);
        // Each axis has its own scale, so each stamp fills a square whatever the shape of its
        // picture.
        stamp->xScale = side / stamp->width();
        stamp->yScale = side / stamp->height();
        Push(stamp, [=](PressEvent&) { choose(stamp, name, onStamp); });
    }
    return strip;
}

void createStampWindow(const Ref<Group>& parent, const std::function<void(const std::string&)>& onStamp) {
    isClosing = false;
    stampWindow = Group::make(gameMaster().window_ui, 0, stampButton->y);
    // The strip hangs in window_ui and not in the button's parent, so it has to watch for the
    // button's end and go with it.
    onEachFrame(stampWindow, [button = stampButton] {
        if (!alive(button)) del(stampWindow);
    });
    auto body = Group::make(stampWindow);
    auto bg = setImage(body, "image/ui/stamp/bg.png", 0, 0, 0.5);
    // From the button to the edge of the screen.
    double left = openX + stampButton->shownWidth() / 2 + 4;
    // The picture stands at half scale, so twice the distance fills it exactly.
    bg->setWidth(2 * (screenWidth - left));
    body->x = left + bg->shownWidth() / 2;
    touchOff(bg);
    del(rest);
    rest = setImage(parent, "image/ui/stamp/bg.png", 0, stampButton->y, 0.5);
    // At half scale this shows 2 * left, centred on x = 0: the right half reaches just to where
    // the strip begins.
    rest->setWidth(4 * left);
    touchOff(rest);
    parent->insert(stampButton);  // before it
    tweenFrom(rest, {.time = slideTime, .alpha = 0});
    auto masked = Group::make(body);
    // The mask's scale is worked out for a picture of 100 by 100; it leaves 7.5 free at each end
    // of the board.
    masked->setMask("image/mask/mask_100.png", (bg->shownWidth() - 15) / 100, bg->shownHeight() / 100);
    auto strip = makeStrip(masked, bg, onStamp);
    // An alpha of 1 is as good as invisible; the rectangle is there for the finger that drags the
    // strip.
    auto dragArea = Rectangle::make(body, -bg->shownWidth() / 2, -40, bg->shownWidth(), 80, {0, 0, 0, 1});
    double side = bg->shownHeight() - 10;
    setScrollLateral(dragArea, strip, screenWidth - strip->width() - side - 40);
    tweenFrom(stampWindow, {.time = slideTime, .ease = Ease::outExpo, .x = screenWidth});
}

void moveButton(double x) { tweenTo(stampButton, {.time = slideTime, .ease = Ease::outExpo, .x = x}); }

}  // namespace

Ref<Image> newStampButton(const Ref<Group>& parent, std::function<void(const std::string& name)> onStamp) {
    stampButton = setImage(parent, stampFile("yoro"), restX, 370, 0.35);
    Push(stampButton, [parent, onStamp](PressEvent&) {
        // While the strip slides out it is still alive, so a press then ends in closeStampWindow,
        // which does nothing the second time.
        if (alive(stampWindow)) return closeStampWindow();
        createStampWindow(parent, onStamp);
        moveButton(openX);
    });
    return stampButton;
}

void closeStampWindow() {
    // The exchange comes last, so isClosing is set only when there is a strip to close, and a
    // repeated call stops here.
    if (!alive(stampButton) || !alive(stampWindow) || std::exchange(isClosing, true)) return;
    moveButton(restX);
    // The board goes at once, while the strip takes slideTime to leave and is deleted at the end.
    del(rest);
    tweenTo(stampWindow,
            {.time = slideTime, .ease = Ease::outExpo, .x = screenWidth, .onEnd = [] { del(stampWindow); }});
}

Ref<Image> drawStamp(const Ref<Group>& group, double x, double y, const std::string& name) {
    if (name.empty() || !alive(group)) return nullptr;
    const auto& known = stampNames();
    // The name becomes part of a file path only when it is in our own list.
    bool isKnown = std::find(known.begin(), known.end(), name) != known.end();
    auto stamp = setImage(group, isKnown ? stampFile(name) : "image/ui/white.png", x, y - 5);
    // 60 wide whatever the picture's size: one of 120 gets the scale 0.5, and its proportions
    // stay.
    double scale = 60 / stamp->width();
    stamp->xScale = stamp->yScale = scale;
    // Starts only when the entry is over, since both tweens move the scale and alpha. The stamp is
    // gone 300 + 1500 + 300 = 2100 ms after the call.
    auto leave = [stamp, scale] {
        tweenTo(stamp, {.time = 300,
                        .delay = 1500,
                        .xScale = 0.95 * scale,
                        .yScale = 0.95 * scale,
                        .alpha = 0,
                        .onEnd = [stamp] { stamp->remove(); }});
    };
    // Runs from these values to the present ones, so the stamp rises from y + 10 to y - 5.
    tweenFrom(stamp, {.time = 300,
                      .ease = Ease::outBack,
                      .y = y + 10,
                      .xScale = 0.8 * scale,
                      .yScale = 0.8 * scale,
                      .alpha = 0,
                      .onEnd = leave});
    return stamp;
}
