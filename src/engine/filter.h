// Filter: changes the colours of one image or shape. One at a time; `object->filter = Filter::exposure(1)`
// sets it, `object->filter.reset()` takes it off, tweens move its `value`.
#pragma once

#include "engine/geometry.h"

struct Filter {
    enum class Kind { greyscale, monotone, exposure, brightness, sepia, duotone, radialWipe, iris };

    Kind kind;
    double value = 0;
    // monotone: r, g, b as factors up to 2; duotone: what dark and light become, components 0 to 1.
    Color dark = {0, 0, 0, 0}, light = {0, 0, 0, 0};
    double aspect = 1;  // iris: displayed width / height

    static Filter greyscale() { return {Kind::greyscale}; }
    // Mixes the picture with its brightness times the factors, by the share `value`.
    static Filter monotone(double r, double g, double b, double share = 1) {
        return {Kind::monotone, share, {r, g, b, 0}};
    }
    // 0 changes nothing, each step doubles the light.
    static Filter exposure(double value) { return {Kind::exposure, value}; }
    // 0 changes nothing, 1 is white.
    static Filter brightness(double value) { return {Kind::brightness, value}; }
    static Filter sepia(double share) { return {Kind::sepia, share}; }
    static Filter duotone(Color dark, Color light) { return {Kind::duotone, 0, dark, light}; }
    // 1 shows nothing of the picture, 0 all; it sweeps clockwise from the top.
    static Filter radialWipe(double progress) { return {Kind::radialWipe, progress}; }
    // 1 shows nothing of the picture, 0 all; a clear circle around the centre closes.
    static Filter iris(double aperture, double aspect) {
        return {Kind::iris, aperture, {0, 0, 0, 0}, {0, 0, 0, 0}, aspect};
    }

    // Whether it matters where in the picture a pixel lies.
    bool dependsOnPlace() const { return kind == Kind::radialWipe || kind == Kind::iris; }
    bool isLight() const { return kind == Kind::exposure || kind == Kind::brightness; }
    bool operator==(const Filter&) const = default;
};
