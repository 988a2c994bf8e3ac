// Points, boxes, colours and the flat transformation that places one display object in another.
#pragma once

#include <cmath>

struct Point {
    double x = 0, y = 0;
};

// std::clamp for results that may be no numbers at all: these become `least`.
inline double bounded(double value, double least, double most) {
    return std::fmin(std::fmax(value, least), most);
}

struct Box {
    double left = 0, top = 0, right = 0, bottom = 0;

    double width() const { return right - left; }
    double height() const { return bottom - top; }
    bool contains(Point p) const { return p.x >= left && p.x <= right && p.y >= top && p.y <= bottom; }
    bool operator==(const Box&) const = default;
};

// Components from 0 to 255.
struct Color {
    double r = 255, g = 255, b = 255, a = 255;

    constexpr Color() = default;
    constexpr Color(double red, double green, double blue, double alpha = 255)
        : r(red), g(green), b(blue), a(alpha) {}
    bool operator==(const Color&) const = default;
};

inline constexpr Color white{255, 255, 255};
inline constexpr Color black{0, 0, 0};

// x' = a·x + c·y + x0, y' = b·x + d·y + y0
struct Transform {
    double a = 1, b = 0, c = 0, d = 1, x0 = 0, y0 = 0;

    Point operator()(Point p) const { return {a * p.x + c * p.y + x0, b * p.x + d * p.y + y0}; }
    // First `inner`, then this.
    Transform operator*(const Transform& inner) const {
        return {a * inner.a + c * inner.b,        b * inner.a + d * inner.b,
                a * inner.c + c * inner.d,        b * inner.c + d * inner.d,
                a * inner.x0 + c * inner.y0 + x0, b * inner.x0 + d * inner.y0 + y0};
    }
    double area() const { return a * d - b * c; }
    Transform inverse() const {
        double f = area();
        if (f == 0) return {0, 0, 0, 0, 0, 0};
        return {d / f, -b / f, -c / f, a / f, (c * y0 - d * x0) / f, (b * x0 - a * y0) / f};
    }
};
