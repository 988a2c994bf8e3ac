// Tweens: values that change over time. `tweenTo(image, {.time = 300, .x = 40, .alpha = 0})` moves and fades
// an image; a tween without values is a delay of its length.
#pragma once

#include "engine/life.h"

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>

class DisplayObject;

enum class Ease {
    linear,
    inQuad,
    outQuad,
    inOutQuad,
    inCubic,
    outCubic,
    inOutCubic,
    inQuart,
    outQuart,
    inQuint,
    outQuint,
    inExpo,
    outExpo,
    outInExpo,
    inCirc,
    outCirc,
    outSine,
    inOutSine,
    inBack,
    outBack,
    outElastic,
    thereAndBack,  // to the target and back within the time
};

// The share of the way that is done when the share `progress` of the time is gone.
double eased(Ease ease, double progress);

// Members stand in the order in which they must be named.
struct Tween {
    double time = 500;
    double delay = 0;
    Ease ease = Ease::linear;
    std::optional<double> x = {}, y = {};
    std::optional<double> xScale = {}, yScale = {};
    std::optional<double> alpha = {}, rotation = {};
    std::optional<double> width = {}, height = {};
    // The main value of the object's filter: exposure, brightness, share of sepia, progress, aperture.
    std::optional<double> filter = {};
    std::optional<double> maskX = {}, maskY = {}, maskXScale = {}, maskYScale = {};
    // Offsets of a FreeImage's corners: x and y of top left, bottom left, bottom right, top right.
    std::optional<std::array<double, 8>> corners = {};
    std::string tag = {};
    std::function<void()> onEnd = {};
    // The tween ends with its owner: the object itself when nobody is named.
    Owner owner = {};
};

using TweenId = std::uint64_t;  // 0 is no tween

// To the given values, from what the object shows when the delay is over.
TweenId tweenTo(const std::shared_ptr<DisplayObject>& object, Tween tween);
// By a difference.
TweenId tweenBy(const std::shared_ptr<DisplayObject>& object, Tween tween);
// From the given values, which show at once, to the present ones.
TweenId tweenFrom(const std::shared_ptr<DisplayObject>& object, Tween tween);
// Any number that belongs to no display object. Only time, delay, ease, tag and onEnd count.
TweenId tweenNumber(Owner owner, double from, double to, Tween tween, std::function<void(double)> set);

// Cancelling leaves the object where it is and calls nothing.
void cancelTween(TweenId& tween);
void cancelTweens(const std::shared_ptr<DisplayObject>& object);
void cancelTweens(const std::string& tag);

// Pausing holds what runs at that moment, delays included; tweens started later run.
void pauseTweens(const std::shared_ptr<DisplayObject>& object);
void resumeTweens(const std::shared_ptr<DisplayObject>& object);
void pauseTweens(const std::string& tag);
void resumeTweens(const std::string& tag);
