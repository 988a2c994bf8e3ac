/*
 * Turns touches into presses: the face is held still under the finger, springs when it lifts, and
 * then the action runs. handle gets the touches of an object that Push has prepared and passes
 * them to beginPress, movePress or releasePress, according to the phase and `isFocus`. The
 * PressState hangs on the object and is made at first use. tapPushFlag is shared by all objects,
 * so one release plays out before another touch counts; pushObjPointa lets cancelLongPress find
 * the object touched last.
 */
#include "ui/push.h"

#include "engine/tween.h"
#include "shell/game_master.h"
#include "shell/motions.h"
#include "shell/sound_effects.h"

namespace {

constexpr double squash = 0.88, squashTime = 40, returnTime = 35;
constexpr double coolTime = 200, longPressTime = 800;

bool tapPushFlag = false;                    // a release animation runs: everybody else waits
std::weak_ptr<DisplayObject> pushObjPointa;  // who heard the latest touch

void setScale(DisplayObject& object, Point scale) {
    object.xScale = scale.x;
    object.yScale = scale.y;
}

// What springs under the finger.
Ref<DisplayObject> faceOf(const Ref<DisplayObject>& object) {
    const Ref<DisplayObject>& face = press(object).face;
    return face ? face : object;
}

// A finger that is lifted beside the object leaves it pressed, but its motion goes on.
void goOnWhenLifted(const Ref<DisplayObject>& object) {
    if (presentTouch() == press(object).touch)
        after(coolTime, object, [object] { goOnWhenLifted(object); });
    else
        resumeTweens(faceOf(object));
}

// However a press ends, what the object did before goes on.
void endPress(const Ref<DisplayObject>& object, PressState& state) {
    state.timerCancel();
    state.isFocus = false;
    resumeTweens(faceOf(object));
}

void holdLong(const Ref<DisplayObject>& object, const TouchEvent& began) {
    PressState& state = press(object);
    state.longPressTimer = 0;
    if (tapPushFlag || !state.isFocus || presentTouch() != state.touch) return;
    dropTouchFocus();
    // Clears `isFocus`, so lifting the finger after a long press does not run `pushFunc` as well.
    endPress(object, state);
    PressEvent event = began;
    if (auto action = state.longPress) action(event);
}

void beginPress(const Ref<DisplayObject>& object, PressState& state, const TouchEvent& event) {
    auto face = faceOf(object);
    state.timerCancel();
    pauseTweens(face);
    state.isFocus = true;
    state.touch = presentTouch();
    // Noted before the face is set to its base scale: the release brings this one back, so a
    // paused pulse goes on from where it stood.
    state.restScale = Point{face->xScale, face->yScale};
    if (auto base = pulseBase(face)) setScale(*face, *base);
    if (state.longPress)
        state.longPressTimer = after(longPressTime, object, [object, event] { holdLong(object, event); });
    // For the next 200 ms a further touch begins no new press.
    state.isCooling = true;
    after(coolTime, object, [object] {
        press(object).isCooling = false;
        goOnWhenLifted(object);
    });
}

void movePress(const Ref<DisplayObject>& object, PressState& state, const TouchEvent& event) {
    // The finger may stray by 30% of the size, but at least 2 and at most 20 points: 12 for a
    // width of 40, 20 for 100. Beyond that the press is off, and lifting the finger runs nothing.
    double acrossLimit = std::clamp(0.3 * object->width(), 2.0, 20.0);
    double downLimit = std::clamp(0.3 * object->height(), 2.0, 20.0);
    bool strayed =
        std::abs(event.x - event.xStart) > acrossLimit || std::abs(event.y - event.yStart) > downLimit;
    if (strayed) endPress(object, state);
}

void releasePress(const Ref<DisplayObject>& object, PressState& state, const TouchEvent& event) {
    dropTouchFocus();
    state.timerCancel();
    state.isFocus = false;
    tapPushFlag = true;
    gameMaster().sound->play("sound/click.wav");
    auto face = faceOf(object);
    Point base = pulseBase(face).value_or(Point{face->xScale, face->yScale});
    Point rest = state.restScale.value_or(base);
    // A face at scale 0.5 shrinks to 0.44 in 40 ms and then takes 35 ms to its rest scale; the
    // action waits for both.
    tweenTo(face,
            {.time = squashTime, .xScale = base.x * squash, .yScale = base.y * squash, .onEnd = [face, rest] {
                 tweenTo(face, {.time = returnTime, .xScale = rest.x, .yScale = rest.y});
             }});
    resumeTweens(face);
    // Without an owner: the flag would block every press of the game if it went with the object.
    after(squashTime + returnTime, nobody, [object, rest, event] {
        tapPushFlag = false;
        if (!alive(object)) return;
        setScale(*faceOf(object), rest);
        PressState& pressed = press(object);
        pressed.timerCancel();
        PressEvent released = event;
        released.target = object;
        // Comes last and from a copy, since the action may remove the object or give it a new
        // Push.
        if (auto action = pressed.pushFunc) action(released);
    });
}

bool handle(const TouchEvent& event) {
    const Ref<DisplayObject>& object = event.target;
    PressState& state = press(object);
    if (!state.touchFlag) return true;
    pushObjPointa = object;
    if (tapPushFlag) return true;
    if (event.phase == TouchEvent::Phase::began) {
        if (!state.isCooling) beginPress(object, state, event);
    } else if (state.isFocus && event.isOver()) {
        releasePress(object, state, event);
    } else if (state.isFocus) {
        movePress(object, state, event);
    }
    return true;
}

}  // namespace

// Calling this again replaces both actions; without `onLongPress` an earlier one is gone.
void Push(const Ref<DisplayObject>& object, PressAction onPush, PressAction onLongPress) {
    PressState& state = press(object);
    state.pushFunc = std::move(onPush);
    state.longPress = std::move(onLongPress);
    object->onTouch = [](TouchEvent& event) { return handle(event); };
    object->onTap = [](TouchEvent&) { return true; };
}

void pushAround(const Ref<DisplayObject>& face, const Box& area, PressAction onPush) {
    if (!alive(face) || !face->parent()) return;
    auto group = std::static_pointer_cast<Group>(face->parent()->shared_from_this());
    // The rectangle goes into the face's parent, so `area` is in that group's coordinates and
    // stays put when the face moves.
    auto button = Rectangle::make(group, area.left, area.top, area.width(), area.height(), {0, 0, 0, 1});
    Push(button, std::move(onPush));
    press(button).face = face;
}

PressState& press(const Ref<DisplayObject>& object) {
    if (!object->pressState) object->pressState = std::make_shared<PressState>();
    return *std::static_pointer_cast<PressState>(object->pressState);
}

void cancelLongPress() {
    // Only the long press is called off; the press itself goes on, and a release still runs
    // `pushFunc`.
    if (auto object = pushObjPointa.lock()) press(object).timerCancel();
    pushObjPointa.reset();
}

void resetPress() {
    tapPushFlag = false;
    pushObjPointa.reset();
}
