/*
 * Keeps objects moving without end and steps flip-books at a chosen pace. The repeated motions and
 * the shimmer are chains of tweens in which the end of one starts the next; a flip-book is driven
 * by calls from outside or by a timer. The marks on an object hold its scale from before the
 * motion and the shimmer's current tween, from which pulseBase and flashingCancel read them.
 */
#include "shell/motions.h"

#include "engine/clock.h"

namespace {

constexpr const char* pulse = "repFuncHnd";  // the running tween of a shimmer

// Pairs a field of the target with the object's property, so that the loops below treat all six
// alike. A property missing here would be tweened but not put back.
struct Moved {
    std::optional<double> Tween::*target;
    double DisplayObject::*value;
};
constexpr Moved moved[] = {
    {&Tween::x, &DisplayObject::x},           {&Tween::y, &DisplayObject::y},
    {&Tween::xScale, &DisplayObject::xScale}, {&Tween::yScale, &DisplayObject::yScale},
    {&Tween::alpha, &DisplayObject::alpha},   {&Tween::rotation, &DisplayObject::rotation},
};

// Where the object is now, in everything that the target names.
Tween restOf(const Ref<DisplayObject>& object, const Tween& target) {
    // Takes over the time but not the easing, so the way back in a swing runs with a Tween's
    // default.
    Tween rest{.time = target.time};
    for (const Moved& each : moved)
        if (target.*each.target) rest.*each.target = object.get()->*each.value;
    if (target.xScale || target.yScale) {
        // Remembers the size before the pulse, since the object's own scale keeps changing from
        // now on.
        object->marks.set("DxScale", object->xScale);
        object->marks.set("DyScale", object->yScale);
    }
    return rest;
}

void drift(const Ref<DisplayObject>& object, const Tween& rest, const Tween& target) {
    Tween leg = target;
    leg.onEnd = [=] {
        // Jumps back to the start before the next leg, so the motion runs one way. An `onEnd` that
        // came with the target is overwritten.
        for (const Moved& each : moved)
            if (rest.*each.target) object.get()->*each.value = *(rest.*each.target);
        drift(object, rest, target);
    };
    tweenTo(object, std::move(leg));
}

void swing(const Ref<DisplayObject>& object, const Tween& there, const Tween& back) {
    Tween leg = there;
    // Swaps the two ends each time: from alpha 1 to 0.3 with time 500, it takes 500 ms down, 500
    // ms back, and so on.
    leg.onEnd = [=] { swing(object, back, there); };
    tweenTo(object, std::move(leg));
}

// Until somebody takes the filter off.
void shimmer(const Ref<DisplayObject>& object) {
    TweenId tween = tweenTo(object, {.time = 600, .ease = Ease::thereAndBack, .filter = 0.5, .onEnd = [=] {
                                         if (object->filter) shimmer(object);
                                     }});
    // Each round is a new tween, so the mark is renewed for flashingCancel.
    object->marks.set(pulse, double(tween));
}

}  // namespace

void repeatMotion(const Ref<DisplayObject>& object, double time, Tween target) {
    if (!alive(object)) return;
    target.time = time;
    drift(object, restOf(object, target), target);
}

void repeatMotionB(const Ref<DisplayObject>& object, double time, Tween target) {
    if (!alive(object)) return;
    target.time = time;
    swing(object, target, restOf(object, target));
}

std::optional<Point> pulseBase(const Ref<DisplayObject>& object) {
    auto x = object->marks["DxScale"].num(), y = object->marks["DyScale"].num();
    // Both scales or nothing: an object that was never pulsed has neither mark.
    return x && y ? std::optional(Point{*x, *y}) : std::nullopt;
}

void flashing(const Ref<DisplayObject>& object) {
    if (!alive(object)) return;
    object->filter = Filter::exposure(0);
    shimmer(object);
}

// Accepts a null object, and does nothing to one that isn't shimmering.
void flashingCancel(const Ref<DisplayObject>& object) {
    TweenId tween = object ? TweenId(object->marks[pulse].num(0)) : 0;
    if (!tween) return;
    cancelTween(tween);
    object->marks.remove(pulse);
    // Somebody may have greyed the object since.
    if (object->filter && object->filter->kind == Filter::Kind::exposure) object->filter.reset();
}

bool simpleAnimationFunc(const Ref<FrameAnimation>& animation, double step) {
    if (!alive(animation)) return false;
    animation->animTimer += step;
    // With fps 4 and step 1 every fourth call turns the page. What goes beyond fps is dropped:
    // step 3 turns at 6, on every second call.
    if (animation->animTimer < animation->fps) return true;
    animation->animTimer = 0;
    // `frame` begins at 0, so the first turn shows picture 1 again, which therefore stays for two
    // periods at the start.
    if (++animation->frame > animation->totalFrames()) {
        // Loop 3 counts down to 2 and 1 at the ends of the first two passes, and the third end
        // removes the animation. Loop 0 meets neither condition and runs on.
        if (animation->loop == 1) {
            animation->remove();
            return false;
        }
        if (animation->loop > 1) animation->loop--;
        animation->frame = 1;
    }
    animation->stopAtFrame(animation->frame);
    return true;
}

void transSimpleAnimationFunc(const Ref<FrameAnimation>& animation, std::function<void()> onEnd) {
    auto tick = [animation, onEnd = std::move(onEnd)] {
        if (!simpleAnimationFunc(animation, animation->speed) && onEnd) onEnd();
    };
    // The first step comes at once, not a sixtieth of a second later; for an animation that is
    // already gone, `onEnd` therefore runs before this returns.
    tick();
    every(1000.0 / 60, animation, tick);
}
