// Places and angles of a body: x ahead, y down, in the pixels it is drawn in. Parts turn clockwise, as the
// screen sees it; limbs count from hanging: 0 hangs, 90 points ahead, 180 up.
#pragma once

#include <cmath>
#include <numbers>

namespace art {

struct Spot {
    double x = 0, y = 0;

    friend Spot operator+(Spot a, Spot b) { return {a.x + b.x, a.y + b.y}; }
    friend Spot operator-(Spot a, Spot b) { return {a.x - b.x, a.y - b.y}; }
    friend Spot operator*(Spot a, double by) { return {a.x * by, a.y * by}; }
};

inline double radians(double degrees) { return degrees * std::numbers::pi / 180; }
inline double degrees(double radians) { return radians * 180 / std::numbers::pi; }

inline double length(Spot way) { return std::hypot(way.x, way.y); }
inline Spot turned(Spot way, double by) {
    double c = std::cos(radians(by)), s = std::sin(radians(by));
    return {way.x * c - way.y * s, way.x * s + way.y * c};
}
inline Spot hanging(double angle, double length) {
    return {length * std::sin(radians(angle)), length * std::cos(radians(angle))};
}
inline double hangOf(Spot way) { return degrees(std::atan2(way.x, way.y)); }

}  // namespace art
