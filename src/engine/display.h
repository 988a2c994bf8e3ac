// The display tree: groups of images, shapes, texts and emitters on a logical screen of 320 x 480 points.
//
// The tree owns its objects. A Ref held elsewhere keeps the memory, not the life: `alive(ref)` asks whether
// the object is still shown somewhere, and writing to a removed one is harmless. `x` and `y` are the centre
// of images, texts and shapes and the origin of groups; everything else is drawn in the order of insertion.
#pragma once

#include "engine/filter.h"
#include "engine/geometry.h"
#include "engine/life.h"
#include "engine/rare.h"
#include "engine/touch.h"
#include "engine/value.h"

#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

class Group;
class Painter;
class Picture;
struct MaskPicture;

template <typename T>
using Ref = std::shared_ptr<T>;

constexpr double screenWidth = 320, screenHeight = 480;

enum class Blend { normal, additive };

// A grey picture in the coordinates of its object: what lies under white shows and can be touched. Beyond the
// picture its edge goes on.
struct Mask {
    std::shared_ptr<const MaskPicture> picture;
    double x = 0, y = 0, xScale = 1, yScale = 1;

    bool shows(Point local) const;
    // From the picture, counted from its centre, to the object.
    Transform placement() const;
};

class DisplayObject : public Life, public std::enable_shared_from_this<DisplayObject> {
public:
    virtual ~DisplayObject();
    DisplayObject(const DisplayObject&) = delete;
    DisplayObject& operator=(const DisplayObject&) = delete;

    double x = 0, y = 0;
    double xScale = 1, yScale = 1;
    double rotation = 0;  // degrees, clockwise
    double alpha = 1;     // of the object and all in it; at 0 it takes no input
    bool visible = true;
    Blend blend = Blend::normal;
    Color fill;  // multiplied onto images, the colour of shapes and texts
    Rare<Filter> filter;
    Rare<Mask> mask;

    TouchListener onTouch, onTap;
    // Whatever a caller wants to remember with the object, and what the game's press behaviour keeps there.
    Value marks;
    std::shared_ptr<void> pressState;

    // Without the object's own scale; the shown size is width × scale. 0 once the object is gone.
    double width() const { return ended() ? 0 : size().x; }
    double height() const { return ended() ? 0 : size().y; }
    double shownWidth() const { return width() * xScale; }
    double shownHeight() const { return height() * yScale; }
    // Stretches images and rectangles and leaves their scale; nothing else has a size to write.
    virtual void setWidth(double) {}
    virtual void setHeight(double) {}

    Group* parent() const { return parent_; }
    void toFront();
    void toBack();
    // Takes the object and all in it out of the tree for good: its tweens and timers end, its listeners go.
    void remove();
    // Uses the mask picture of that name, centred on the object's x = 0, y = 0.
    void setMask(const std::string& file, double maskXScale = 1, double maskYScale = 1);

    Point toScreen(Point local) const;
    Point fromScreen(Point screen) const;
    // From the object's own coordinates to its parent's.
    Transform placement() const;
    // The object's own rectangle in its own coordinates.
    virtual Box box() const = 0;

protected:
    DisplayObject() = default;
    // Puts a new object on top of its group. Without one it is gone from the start, like anything that is put
    // into a removed group.
    void settle(const Ref<Group>& parent, double atX, double atY);
    virtual Point size() const { return {box().width(), box().height()}; }
    virtual void paint(Painter& painter) = 0;
    virtual bool covers(Point local) const { return box().contains(local); }
    virtual void dropAll();

private:
    friend class Group;
    friend class Painter;
    friend class TouchSearch;

    Group* parent_ = nullptr;
    std::size_t place_ = 0;  // among the parent's children
};

class Group : public DisplayObject {
public:
    static Ref<Group> make(const Ref<Group>& parent, double x = 0, double y = 0);

    // Puts the object on top of this group and takes it out of its old one; it keeps its own x, y and scale.
    void insert(const Ref<DisplayObject>& child);
    void insertAt(std::size_t place, const Ref<DisplayObject>& child);
    // Removes everything in the group; the group stays.
    void clear();
    // From the lowest to the topmost.
    const std::vector<Ref<DisplayObject>>& children() const;
    Box box() const override;

protected:
    void paint(Painter& painter) override;
    void dropAll() override;

private:
    friend class DisplayObject;
    friend class TouchSearch;

    Ref<DisplayObject> take(DisplayObject* child);

    void closeGaps() const;

    // Who goes leaves a gap for a while, so that a thousand can go as quickly as one.
    mutable std::vector<Ref<DisplayObject>> children_;
    mutable std::size_t gaps_ = 0;
};

// The root of everything; objects put here lie above the layers of the game and outlive a change of views.
Ref<Group> stage();

template <typename T>
bool alive(const Ref<T>& object) {
    return object && !object->ended();
}
// Removes the object, if there is one, and empties the reference.
template <typename T>
void del(Ref<T>& object) {
    if (auto gone = std::exchange(object, nullptr)) gone->remove();
}

class Image : public DisplayObject {
public:
    // Nothing when the file is missing or damaged.
    static Ref<Image> make(const Ref<Group>& parent, const std::string& file, double x = 0, double y = 0);

    void setWidth(double width) override { size_.x = width; }
    void setHeight(double height) override { size_.y = height; }
    // Shows another file at that file's size; false, and no change, when it can't be read.
    bool setFile(const std::string& file);
    // However wide it is made, the outer quarters of the picture keep their form: for buttons with round
    // ends.
    bool keepsEnds = false;
    const std::string& file() const { return file_; }
    Box box() const override { return {-size_.x / 2, -size_.y / 2, size_.x / 2, size_.y / 2}; }

protected:
    void paint(Painter& painter) override;

    std::shared_ptr<const Picture> picture_;
    Point size_;
    std::string file_;
};

// An image whose corners can be pulled away from their places.
class FreeImage final : public Image {
public:
    static Ref<FreeImage> make(const Ref<Group>& parent, const std::string& file, double x = 0, double y = 0);

    // x and y of top left, bottom left, bottom right, top right.
    std::array<double, 8> corners = {};

protected:
    void paint(Painter& painter) override;
};

class Rectangle final : public DisplayObject {
public:
    static Ref<Rectangle> make(const Ref<Group>& parent, double left, double top, double width, double height,
                               Color fill = white, double cornerRadius = 0);

    Color stroke;
    double strokeWidth = 0;
    double cornerRadius = 0;

    void setWidth(double width) override { size_.x = width; }
    void setHeight(double height) override { size_.y = height; }
    Box box() const override { return {-size_.x / 2, -size_.y / 2, size_.x / 2, size_.y / 2}; }

protected:
    void paint(Painter& painter) override;

private:
    Point size_;
};

class Circle final : public DisplayObject {
public:
    static Ref<Circle> make(const Ref<Group>& parent, double x, double y, double radius, Color fill = white);

    double radius = 0;
    Color stroke;
    double strokeWidth = 0;

    Box box() const override { return {-radius, -radius, radius, radius}; }

protected:
    void paint(Painter& painter) override;
    bool covers(Point local) const override { return std::hypot(local.x, local.y) <= radius; }
};

// A filled shape, or an open line, through points in the parent's coordinates. It stays there until moved;
// `x` and `y` are the centre of its box.
class Polygon final : public DisplayObject {
public:
    static Ref<Polygon> make(const Ref<Group>& parent, std::vector<Point> points, Color fill = white);
    static Ref<Polygon> line(const Ref<Group>& parent, std::vector<Point> points, Color color, double width);

    Box box() const override;

protected:
    void paint(Painter& painter) override;

private:
    std::vector<Point> points_;  // around the centre
    std::vector<int> triangles_;
    double lineWidth_ = 0;
};

// Text in the game's one font. Lines are left-aligned if not told otherwise; x and y are the centre of the
// whole.
class Text final : public DisplayObject {
public:
    struct Outline {
        Color color;
        double reach;  // in points
    };

    // A width above 0 wraps the lines, a height above 0 fixes the box, which is filled from its upper left.
    static Ref<Text> make(const Ref<Group>& parent, std::string text, double x, double y, double size,
                          Color fill = black, double boxWidth = 0, double boxHeight = 0);

    std::optional<Outline> outline;

    void setText(std::string text);
    void setSize(double size);
    void centreLines();  // now and after every change
    const std::string& text() const { return text_; }
    double fontSize() const { return fontSize_; }
    Box box() const override;

protected:
    void paint(Painter& painter) override;

private:
    struct Letter {
        char32_t sign;
        float x, y;  // of the baseline, from the upper left corner of the text
    };
    void layOut();
    double breakLine(std::size_t word, int line, double x);
    void moveLinesToMiddle();
    int letterPixels(double scale);

    std::string text_;
    double fontSize_ = 16;
    bool isCentred_ = false;
    Point wanted_, laidOut_;
    std::vector<Letter> letters_;
    int wantedPixels_ = 0, drawnPixels_ = 0;
};

// Particles from a flat table of parameters, as the descriptions in data/particle give it. Starts at once.
class Emitter final : public DisplayObject {
public:
    static Ref<Emitter> make(const Ref<Group>& parent, const Value& description, double x = 0, double y = 0);
    ~Emitter() override;

    void start();
    void pause();
    // Makes no more particles; the living ones finish.
    void stop();
    void setStartColor(Color color);
    bool isEmpty() const;
    Box box() const override { return {}; }

protected:
    void paint(Painter& painter) override;

private:
    struct Particles;
    std::unique_ptr<Particles> particles_;
};

// Moves the object so that its shown edge lies at the given place of its parent.
void placeLeft(const Ref<DisplayObject>& object, double edge);
void placeRight(const Ref<DisplayObject>& object, double edge);
void placeTop(const Ref<DisplayObject>& object, double edge);
void placeBottom(const Ref<DisplayObject>& object, double edge);

// Whether a picture of that name exists where Image::make would look for it.
bool pictureExists(const std::string& file);
// Writes what the group shows, cut to the logical screen and in its size, as a picture with transparent
// background into the documents folder; it can be loaded at once under the same name.
bool capture(const Ref<Group>& group, const std::string& name);
