/*
 * Builds modal popups and plays the movements with which windows open and close. makePopupWindow
 * puts the backdrop, the body and the close button into a Popup, from the lowest to the topmost,
 * and only then inserts it into the holder and animates it. The close button runs `push` if there
 * is one, else closeWindowFunc, which empties the holder. The two transitions move an object about
 * its own place, while popupWindow lets a layer grow out of a point or shrink into it under a
 * shield.
 */
#include "ui/popup.h"

#include "engine/clock.h"
#include "engine/tween.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/shields.h"
#include "shell/sound_effects.h"
#include "ui/push.h"
#include "ui/window.h"

namespace {

constexpr Color plainBrown = {43, 24, 0, 204};

void addBackdrop(const Ref<Popup>& popup) {
    // Reaches three quarters of the screen each way from the popup's origin, so it covers the
    // whole screen as long as that origin is within a quarter of the middle.
    popup->bg = Rectangle::make(popup, -0.75 * screenWidth, -0.75 * screenHeight, 1.5 * screenWidth,
                                1.5 * screenHeight, {0, 0, 0, 180});
    touchOff(popup->bg);
    tweenFrom(popup->bg, {.time = 20, .alpha = 0});
}

void addWindow(const Ref<Popup>& popup, const PopupStyle& style) {
    Ref<DisplayObject> window;
    if (style.isPlain)
        window = Rectangle::make(popup, -style.width / 2, -style.height / 2, style.width, style.height,
                                 plainBrown);
    else
        window = makeGeneralWindow(popup, 0, 0,
                                   {.width = style.width,
                                    .height = style.height,
                                    .fill = style.baseColor,
                                    .keepsNotice = style.keepsNotice});
    touchOff(window);
    // Taken from the finished window and not from the style, so that `pos` holds the edges as
    // built. A plain body of 288 by 408 gives -144, -204, 144, 204.
    double right = window->width() / 2, bottom = window->height() / 2;
    popup->pos = {-right, -bottom, right, bottom};
}

void addCloseButton(const Ref<Popup>& popup, const PopupStyle& style) {
    if (style.close == PopupStyle::Close::none) return;
    double right = style.width / 2, bottom = style.height / 2;
    if (style.close == PopupStyle::Close::cross) {
        // 5 points inside the upper right corner: (139, -199) for 288 by 408.
        popup->closeBt = setImage(popup, "image/ui/button/system/batu.png", right - 5, 5 - bottom, 0.5);
    } else {
        popup->closeBt = setImage(popup, "image/ui/button/system/back.png", 0, 0, 0.5);
        placeLeft(popup->closeBt, -right);
        placeTop(popup->closeBt, bottom + 5);
    }
    // `push` is read at the press, so a caller may set it after the popup is made.
    Push(popup->closeBt, [popup](PressEvent&) {
        setTouchOffRect();
        if (auto action = popup->push)
            action();
        else
            popup->closeWindowFunc();
    });
}

}  // namespace

Popup::Popup(PopupStyle style) : style_(std::move(style)) {
    x = style_.x;
    y = style_.y;
}

void Popup::closeWindowFunc() {
    // Keeps the popup alive to the end, even if `onClose` or clear lets go of the last other
    // reference.
    auto self = shared_from_this();
    // Taken out before the call, so it runs once even if it closes the popup again. It may also
    // remove the popup, hence the check of parent() afterwards.
    if (auto action = std::exchange(style_.onClose, nullptr)) action();
    if (parent()) parent()->clear();
}

void Popup::dropAll() {
    push = style_.onClose = nullptr;  // whatever they hold goes with the popup
    Group::dropAll();
}

Ref<Popup> makePopupWindow(const Ref<Group>& holder, PopupStyle style) {
    auto popup = std::make_shared<Popup>(style);
    addBackdrop(popup);
    addWindow(popup, style);
    addCloseButton(popup, style);
    holder->insert(popup);
    if (style.animate) makePopupWindowTransition(popup);
    return popup;
}

void soundWindow(Popping mode) {
    static double last = -1;
    // A second call at the same gameTime() is silent whatever its mode: when one window closes and
    // another opens at once, only the first call is heard.
    if (std::exchange(last, gameTime()) == gameTime()) return;
    gameMaster().sound->play(mode == Popping::set ? "sound/ui/open.wav" : "sound/ui/close.wav");
}

void makePopupWindowTransition(const Ref<DisplayObject>& object, const std::string& kind,
                               std::function<void()> onDone) {
    if (!alive(object)) return;
    soundWindow(Popping::set);
    Tween move = {.time = 150, .ease = Ease::outBack, .onEnd = std::move(onDone)};
    if (kind.empty() || kind == "slideUp") {
        move.y = object->y + 20;
        move.alpha = 0.2;
    } else {
        move.yScale = 0.4;
        move.alpha = 0.8;
    }
    // The values in `move` are where the movement starts; it ends where the object stands now.
    tweenFrom(object, std::move(move));
}

void closePopupWindowTransition(const Ref<DisplayObject>& object, const std::string& kind,
                                std::function<void()> onDone) {
    if (!alive(object)) return;
    soundWindow(Popping::del);
    bool isDefault = kind.empty();
    // The default grows to 1.05 outright and so suits an object at scale 1. Other kinds grow from
    // the object's own scale, 0.5 to 0.515.
    tweenTo(object, {.time = isDefault ? 100.0 : 80.0,
                     .ease = Ease::outSine,
                     .xScale = isDefault ? 1.05 : 1.03 * object->xScale,
                     .yScale = isDefault ? 1.05 : 1.03 * object->yScale,
                     .alpha = 0,
                     .onEnd = std::move(onDone)});
}

namespace {

// How an object stood, to be put back.
struct Stance {
    double x, y, xScale, yScale, alpha;

    static Stance of(const DisplayObject& object) {
        return {object.x, object.y, object.xScale, object.yScale, object.alpha};
    }
    void restore(DisplayObject& object) const {
        object.x = x;
        object.y = y;
        object.xScale = xScale;
        object.yScale = yScale;
        object.alpha = alpha;
    }
};

void growOut(const Ref<DisplayObject>& object, const Ref<DisplayObject>& backdrop, Point from,
             double duration, std::function<void()> onDone) {
    // Must come before the tween, which starts from this state. It ends at 0, 0 and full scale,
    // where a layer in screen coordinates belongs.
    Stance{from.x, from.y, 0.1, 0.1, 0}.restore(*object);
    tweenTo(object, {.time = duration,
                     .ease = Ease::outBack,
                     .x = 0,
                     .y = 0,
                     .xScale = 1,
                     .yScale = 1,
                     .alpha = 1,
                     .onEnd = std::move(onDone)});
    if (!alive(backdrop)) return;
    backdrop->alpha = 0.1;
    tweenTo(backdrop, {.time = 0.8 * duration, .alpha = 1});
}

void shrinkInto(const Ref<DisplayObject>& object, const Ref<DisplayObject>& backdrop, Point to,
                double duration, const std::function<void()>& onDone) {
    Stance before = Stance::of(*object);
    double dimmed = alive(backdrop) ? backdrop->alpha : 0;
    auto finish = [=] {
        // The callback still finds the layer small and transparent; only then is it put back,
        // ready to be opened again.
        if (onDone) onDone();
        before.restore(*object);
        if (backdrop) backdrop->alpha = dimmed;
    };
    tweenTo(object, {.time = duration,
                     .ease = Ease::inBack,
                     .x = to.x,
                     .y = to.y,
                     .xScale = 0.1,
                     .yScale = 0.1,
                     .alpha = 0,
                     .onEnd = finish});
    if (alive(backdrop)) tweenTo(backdrop, {.time = 0.8 * duration, .alpha = 0});
}

}  // namespace

void popupWindow(const Ref<DisplayObject>& object, const Ref<DisplayObject>& backdrop, double x, double y,
                 double duration, Popping mode, std::function<void()> onDone) {
    if (!alive(object)) return;
    soundWindow(mode);
    auto guard = addShield(stage());
    // Without an owner: the guard would block the whole game if it stayed.
    after(duration, nobody, [guard] { guard->remove(); });
    if (mode == Popping::set)
        growOut(object, backdrop, {x, y}, duration, std::move(onDone));
    else
        shrinkInto(object, backdrop, {x, y}, duration, onDone);
}
