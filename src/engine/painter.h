// Painter: draws the display tree with OpenGL ES 3. It gathers triangles and hands them over in as few calls
// as possible: only filters and masks end a batch. Display objects draw themselves through it, in their own
// coordinates.
#pragma once

#include "engine/display.h"
#include "engine/live_picture.h"
#include "engine/picture.h"
#include "engine/shader.h"

#include <cstdint>
#include <vector>

class Painter {
public:
    Painter();
    ~Painter();
    Painter(const Painter&) = delete;
    Painter& operator=(const Painter&) = delete;

    // The one that lives; none without an engine.
    static Painter* current();

    // Draws into the framebuffer in use, `screen` placing the logical screen in its pixels.
    void begin(int width, int height, const Transform& screen, bool clearBackground);
    void end();
    // Makes one form of the shader, until all are there, so that the first mask or filter stops no frame.
    void prepareShader();
    int drawCalls() const { return drawCalls_; }

    void draw(DisplayObject& object);
    // Only what lies within the box, whose sides are upright on the screen.
    void drawCut(DisplayObject& object, const Box& box);

    // For the objects themselves, while they are drawn:
    void rectangle(const Box& box, Color fill) { picture(*white_, box, fill); }
    // A line along the sides of an upright box.
    void frame(const Box& box, double width, Color fill);
    void picture(const Picture& picture, const Box& box, Color fill);
    void pictureAt(const Picture& picture, const std::array<Point, 4>& corners, Color fill,
                   bool additive = false);
    // Filters leave it as it is, and of the masks only plain boxes cut it.
    void live(const LivePicture& picture, const Box& box);
    // The picture over a net of places, given for the shares 0 to 1 across and down.
    void grid(const Picture& picture, int steps, Color fill,
              const std::function<Point(double, double)>& placeOf);
    // A convex or concave outline, cut into triangles, with soft edges.
    void shape(const std::vector<Point>& outline, const std::vector<int>& triangles, Color fill);
    // A band along the points, its edges soft as well.
    void band(const std::vector<Point>& points, bool closed, double width, Color fill);
    // How large a point is on the target, and where one lies.
    double scale() const;
    Point pixel(Point local) const { return place_(local); }
    // Draws a letter, whose size and place are given in pixels of the target.
    void letter(const Picture& picture, Point leftTop, Color fill);
    bool isUpright() const { return place_.b == 0 && place_.c == 0; }
    // Neither turned, mirrored nor squeezed.
    bool isEven() const {
        return isUpright() && place_.a > 0 && std::abs(place_.a - place_.d) < 1e-6 * place_.a;
    }

private:
    static constexpr std::uint16_t fullLight = 256;
    using Tint = std::array<std::uint8_t, 4>;
    struct Vertex {
        float x, y, u, v;
        Tint color;
        std::uint8_t page, glow;  // glow is added, light is a factor
        std::uint16_t light;      // that the shader reads as two bytes, the lower one first
    };

    Tint tint(Color fill, double share = 1) const;
    // Shows that spot of the picture, in shares of its width and height.
    std::uint32_t vertex(Point pixel, const atlas::Place& from, Point spot, Tint color,
                         bool additive = false);
    void dot(Point pixel, Color fill, double share);
    void addQuad(std::uint32_t a, std::uint32_t b, std::uint32_t c, std::uint32_t d);
    void pictureOn(const Picture& picture, const std::array<Point, 4>& at, Color fill, bool additive);
    // Cuts off what the outline from that corner on has beyond the target.
    void trim(std::uint32_t first);
    void useFilter(const atlas::Place& from);
    void useMask(const Mask& mask);
    // From now on nothing shows outside of both: the box and what was cut before.
    void cut(const Box& box);
    void useCut(const Box& pixels);
    void flush(const LivePicture* live = nullptr);

    int width_ = 0, height_ = 0, drawCalls_ = 0, frames_ = 0;
    Transform place_;
    double alpha_ = 1;
    bool additive_ = false;
    const Filter* filter_ = nullptr;    // of the object that is drawn
    std::optional<Filter> usedFilter_;  // of the triangles that wait
    Box usedFrame_;
    std::uint16_t light_ = fullLight;  // of the next triangles
    std::uint8_t glow_ = 0;
    std::vector<MaskUse> masks_;
    Box cut_;  // in whole pixels
    std::vector<Vertex> vertices_;
    std::vector<std::uint16_t> indices_;
    std::array<std::optional<Shader>, 6> shaders_;
    std::unique_ptr<const Picture> white_;  // one pixel, for shapes
    unsigned vertexArray_ = 0, vertexBuffer_ = 0, indexBuffer_ = 0;
};

// From the framebuffer in use, the topmost row first.
Pixels readPixels(int width, int height);
