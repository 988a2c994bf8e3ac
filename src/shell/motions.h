// Motions that give life to still pictures: they go on until their object is removed. Call them on an object
// once; `cancelTweens(object)` ends them where they are.
#pragma once

#include "engine/tween.h"
#include "shell/frame_animation.h"

// To the target in `time` ms, a jump back to where it was, and again: a spin, an arrow that drifts.
// Of the target only x, y, xScale, yScale, alpha and rotation count.
void repeatMotion(const Ref<DisplayObject>& object, double time, Tween target);
// To the target and back, each way in `time` ms: the common pulse.
void repeatMotionB(const Ref<DisplayObject>& object, double time, Tween target);
// The scale around which such a motion moves the object: a press squashes it from there.
std::optional<Point> pulseBase(const Ref<DisplayObject>& object);

// A white shimmer that marks what can be tapped.
void flashing(const Ref<DisplayObject>& object);
void flashingCancel(const Ref<DisplayObject>& object);

// One tick of a flip-book: after `fps` ticks comes the next picture. False once the last pass is over and the
// animation gone.
bool simpleAnimationFunc(const Ref<FrameAnimation>& animation, double step = 1);
// Ticks by itself, 60 times a second.
void transSimpleAnimationFunc(const Ref<FrameAnimation>& animation, std::function<void()> onEnd = {});
