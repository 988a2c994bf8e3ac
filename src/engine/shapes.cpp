// Rectangles, circles, polygons and lines, cut into triangles.
#include "engine/display.h"
#include "engine/painter.h"

#include <numbers>

namespace {

// Twice the signed area of the triangle: above 0 when a, b, c turn clockwise on a screen whose y
// grows downwards. (0,0), (1,0), (0,1) gives 1.
double cross(Point a, Point b, Point c) { return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x); }

// Cuts a simple outline into triangles, ear by ear.
std::vector<int> triangulated(const std::vector<Point>& points) {
    std::vector<int> left(points.size()), triangles;
    double area = 0;
    for (std::size_t i = 0; i < points.size(); i++) {
        left[i] = int(i);
        Point a = points[i], b = points[(i + 1) % points.size()];
        area += a.x * b.y - b.x * a.y;
    }
    // Brings the walk into the turn for which cross is positive at a convex corner. The indices
    // are reversed, not the points, so the triangles still fit the caller's list.
    if (area < 0) std::reverse(left.begin(), left.end());
    auto at = [&](std::size_t i) { return points[std::size_t(left[i % left.size()])]; };
    std::size_t here = 0, failed = 0;
    // failed counts misses in a row. After a full round without an ear the loop ends with the
    // triangles found so far, instead of circling for ever.
    while (left.size() > 2 && failed < left.size()) {
        std::size_t count = left.size();
        Point a = at(here), b = at(here + 1), c = at(here + 2);
        bool isEar = cross(a, b, c) > 0;
        for (std::size_t i = 3; isEar && i < count; i++) {
            Point p = at(here + i);
            // A point inside, or exactly on an edge where cross is 0, spoils the ear.
            isEar = cross(a, b, p) < 0 || cross(b, c, p) < 0 || cross(c, a, p) < 0;
        }
        if (!isEar) {
            here++;
            failed++;
            continue;
        }
        for (std::size_t i = 0; i < 3; i++)
            triangles.push_back(left[(here + i) % count]);
        // The middle corner is the tip. It goes after the three are noted, since erasing shifts
        // the positions behind it.
        left.erase(left.begin() + std::ptrdiff_t((here + 1) % count));
        failed = 0;
    }
    return triangles;
}

// Every triangle starts at corner 0, which suits convex outlines. Five corners give 0 1 2, 0 2 3,
// 0 3 4.
std::vector<int> fan(std::size_t corners) {
    std::vector<int> triangles;
    for (int i = 1; i + 1 < int(corners); i++)
        triangles.insert(triangles.end(), {0, i, i + 1});
    return triangles;
}

// An arc of a circle, from one angle to another, smooth at the given size in pixels.
void addArc(std::vector<Point>& points, Point centre, double radius, double from, double to, double scale) {
    // A full circle of radius 100 at scale 1 gets 10 * 6.28 * 1.2, cut to 75 steps.
    int steps = std::clamp(int(std::sqrt(radius * scale) * std::abs(to - from) * 1.2), 2, 90);
    for (int i = 0; i <= steps; i++) {
        double angle = from + (to - from) * i / steps;
        points.push_back({centre.x + radius * std::cos(angle), centre.y + radius * std::sin(angle)});
    }
}

std::vector<Point> outlineOf(const Box& box, double radius, double scale) {
    // Half the shorter side is the most that fits: a box of 40 by 20 turns a radius of 50 into 10.
    radius = std::min({radius, box.width() / 2, box.height() / 2});
    if (radius <= 0)
        return {{box.left, box.top}, {box.right, box.top}, {box.right, box.bottom}, {box.left, box.bottom}};
    std::vector<Point> points;
    constexpr double quarter = std::numbers::pi / 2;
    // With y downwards, -quarter points up. The corners follow clockwise from the top right, and
    // the straight sides arise between the end of one arc and the start of the next.
    addArc(points, {box.right - radius, box.top + radius}, radius, -quarter, 0, scale);
    addArc(points, {box.right - radius, box.bottom - radius}, radius, 0, quarter, scale);
    addArc(points, {box.left + radius, box.bottom - radius}, radius, quarter, 2 * quarter, scale);
    addArc(points, {box.left + radius, box.top + radius}, radius, 2 * quarter, 3 * quarter, scale);
    return points;
}

}  // namespace

Ref<Rectangle> Rectangle::make(const Ref<Group>& parent, double left, double top, double width, double height,
                               Color fill, double cornerRadius) {
    auto shape = std::make_shared<Rectangle>();
    shape->size_ = {width, height};
    shape->fill = fill;
    shape->cornerRadius = cornerRadius;
    shape->settle(parent, left + width / 2, top + height / 2);
    return shape;
}

void Rectangle::paint(Painter& painter) {
    bool isPlain = cornerRadius <= 0 && (filter || painter.isUpright());
    if (isPlain && fill.a > 0) painter.rectangle(box(), fill);
    if (isPlain && strokeWidth <= 0) return;
    // A plain fill is done by now. When the painter is not upright, the stroke still needs the
    // outline below.
    if (isPlain && painter.isUpright()) return painter.frame(box(), strokeWidth, stroke);
    auto outline = outlineOf(box(), cornerRadius, painter.scale());
    if (!isPlain && fill.a > 0 && size_.x > 0 && size_.y > 0)
        painter.shape(outline, fan(outline.size()), fill);
    if (strokeWidth > 0) painter.band(outline, true, strokeWidth, stroke);
}

Ref<Circle> Circle::make(const Ref<Group>& parent, double x, double y, double radius, Color fill) {
    auto shape = std::make_shared<Circle>();
    shape->radius = radius;
    shape->fill = fill;
    shape->settle(parent, x, y);
    return shape;
}

void Circle::paint(Painter& painter) {
    std::vector<Point> outline;
    addArc(outline, {0, 0}, radius, 0, 2 * std::numbers::pi, painter.scale());
    // addArc includes both ends, and after a full turn the last point falls on the first.
    outline.pop_back();
    if (fill.a > 0) painter.shape(outline, fan(outline.size()), fill);
    if (strokeWidth > 0) painter.band(outline, true, strokeWidth, stroke);
}

Ref<Polygon> Polygon::make(const Ref<Group>& parent, std::vector<Point> points, Color fill) {
    auto shape = std::make_shared<Polygon>();
    shape->points_ = std::move(points);
    // Taken before the points move, since box reads them. Points from 10 to 30 have their middle
    // at 20 and become -10 to 10.
    Box whole = shape->box();
    Point middle = {(whole.left + whole.right) / 2, (whole.top + whole.bottom) / 2};
    for (Point& point : shape->points_)
        point = {point.x - middle.x, point.y - middle.y};
    shape->triangles_ = triangulated(shape->points_);
    shape->fill = fill;
    shape->settle(parent, middle.x, middle.y);
    return shape;
}

Ref<Polygon> Polygon::line(const Ref<Group>& parent, std::vector<Point> points, Color color, double width) {
    auto shape = make(parent, std::move(points), color);
    shape->lineWidth_ = width;
    return shape;
}

Box Polygon::box() const {
    if (points_.empty()) return {};
    Box whole = {points_[0].x, points_[0].y, points_[0].x, points_[0].y};
    for (Point p : points_)
        whole = {std::min(whole.left, p.x), std::min(whole.top, p.y), std::max(whole.right, p.x),
                 std::max(whole.bottom, p.y)};
    return whole;
}

void Polygon::paint(Painter& painter) {
    if (lineWidth_ > 0)
        painter.band(points_, false, lineWidth_, fill);
    else if (points_.size() > 2)
        painter.shape(points_, triangles_, fill);
}
