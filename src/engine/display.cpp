/*
 * Keeps the tree of what stands on the screen and works out where each object lies. An object's
 * position, scale and rotation lead from its own coordinates to its parent's; going up the parents
 * leads to the screen. A group owns its children, while a child has a bare pointer to its group
 * and its place in the list, which insertAt(), take() and closeGaps() keep in step. An object
 * taken from one group into another lives on; one that is removed, or whose group is, ends for
 * good.
 */
#include "engine/display.h"

#include "engine/layers.h"
#include "engine/painter.h"

#include <numbers>

namespace {

// The upright box that holds all four corners once they are placed. A box 10 wide and 4 high,
// turned by 90 degrees, gives one 4 wide and 10 high. The start is inside out, so that the first
// corner sets all sides.
Box around(const Box& box, const Transform& place) {
    Box out = {1e300, 1e300, -1e300, -1e300};
    for (Point corner :
         {Point{box.left, box.top}, {box.right, box.top}, {box.left, box.bottom}, {box.right, box.bottom}}) {
        Point p = place(corner);
        out = {std::min(out.left, p.x), std::min(out.top, p.y), std::max(out.right, p.x),
               std::max(out.bottom, p.y)};
    }
    return out;
}

Box joined(const Box& a, const Box& b) {
    return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right),
            std::max(a.bottom, b.bottom)};
}

constexpr std::size_t onTop = std::numeric_limits<std::size_t>::max();

}  // namespace

DisplayObject::~DisplayObject() = default;

// Scales first, then turns, then moves; the rotation is in degrees.
Transform DisplayObject::placement() const {
    if (rotation == 0) return {xScale, 0, 0, yScale, x, y};
    double angle = rotation * std::numbers::pi / 180, cosine = std::cos(angle), sine = std::sin(angle);
    return {cosine * xScale, sine * xScale, -sine * yScale, cosine * yScale, x, y};
}

Point DisplayObject::toScreen(Point p) const {
    for (const DisplayObject* each = this; each; each = each->parent_)
        p = each->placement()(p);
    return p;
}

// Joins all steps up to the root, the outer ones on the left, and inverts the whole once.
Point DisplayObject::fromScreen(Point p) const {
    Transform whole = placement();
    for (const Group* each = parent_; each; each = each->parent())
        whole = each->placement() * whole;
    return whole.inverse()(p);
}

// Without a parent the object is ended at once, so a make() without one returns an object that is
// no longer alive.
void DisplayObject::settle(const Ref<Group>& parent, double atX, double atY) {
    x = atX;
    y = atY;
    if (parent)
        parent->insert(shared_from_this());
    else
        dropAll();
}

// Inserting into the same group takes the object out and appends it, and what is last is painted
// last.
void DisplayObject::toFront() {
    if (parent_) parent_->insert(shared_from_this());
}

void DisplayObject::toBack() {
    if (parent_) parent_->insertAt(0, shared_from_this());
}

void DisplayObject::remove() {
    if (ended()) return;
    // Keeps the object alive to the end of this method, as the group may have held the last
    // reference.
    Ref<DisplayObject> self = parent_ ? parent_->take(this) : shared_from_this();
    dropAll();
}

// The listeners are moved out and destroyed at the end, when the object has already ended and left
// its parent, so whatever their destruction sets off finds it in that state.
void DisplayObject::dropAll() {
    endLife();
    parent_ = nullptr;
    // Whatever the listeners hold goes with them, so that no circle of references stays.
    auto touch = std::exchange(onTouch, nullptr);
    auto tap = std::exchange(onTap, nullptr);
    auto press = std::exchange(pressState, nullptr);
}

void DisplayObject::setMask(const std::string& file, double maskXScale, double maskYScale) {
    mask = Mask{loadMask(file), 0, 0, maskXScale, maskYScale};
}

namespace layers {

namespace {
Ref<Group> whole, game, native;
}

void reset() {
    if (whole) whole->remove();
    // Not by Group::make(), which would end a group without a parent. `native` is made after
    // `game` and so lies above it.
    whole = std::make_shared<Group>();
    game = Group::make(whole);
    native = Group::make(whole);
}

// Makes the tree at the first use, and again when it has been removed. stage() and dialogs() call
// this before they read their own group.
Ref<Group> root() {
    if (!alive(whole)) reset();
    return whole;
}

Ref<Group> dialogs() { return root() ? native : nullptr; }

// One hiding mask on the way up is enough. Each is asked in the coordinates of the object that
// bears it.
bool isMasked(const DisplayObject& object, Point screen) {
    for (const DisplayObject* each = &object; each; each = each->parent())
        if (each->mask && !each->mask->shows(each->fromScreen(screen))) return true;
    return false;
}

}  // namespace layers

Ref<Group> stage() { return layers::root() ? layers::game : nullptr; }

Ref<Group> Group::make(const Ref<Group>& parent, double x, double y) {
    auto group = std::make_shared<Group>();
    group->settle(parent, x, y);
    return group;
}

void Group::insert(const Ref<DisplayObject>& child) { insertAt(onTop, child); }

void Group::insertAt(std::size_t place, const Ref<DisplayObject>& child) {
    if (!child || child->ended()) return;
    // A group can't go into itself or into anything below it, which would close a circle.
    for (const DisplayObject* each = this; each; each = each->parent_)
        if (each == child.get()) return;
    // `child` may refer to the very slot that take() empties, so a reference of its own is needed.
    Ref<DisplayObject> kept = child;
    if (child->parent_) child->parent_->take(child.get());
    if (ended()) {  // whoever is put into a removed group goes with it
        kept->dropAll();
        return;
    }
    assert(!kept->parent_);
    kept->parent_ = this;
    kept->place_ = children_.size();
    children_.push_back(kept);
    if (place == onTop) return;
    // `place` counts real children, so the gaps have to go first. The new child then moves down
    // from the end: d put at 1 into a, b, c gives a, d, b, c. A place past the end leaves it last.
    closeGaps();
    for (std::size_t i = children_.size() - 1; i > place; i--) {
        std::swap(children_[i], children_[i - 1]);
        std::swap(children_[i]->place_, children_[i - 1]->place_);
    }
}

// Readers never meet an empty slot, as gaps are closed before the list is given out.
const std::vector<Ref<DisplayObject>>& Group::children() const {
    if (gaps_ > 0) closeGaps();
    return children_;
}

void Group::closeGaps() const {
    std::erase(children_, nullptr);
    for (std::size_t i = 0; i < children_.size(); i++)
        children_[i]->place_ = i;
    gaps_ = 0;
}

// Leaves an empty slot, so the places of the others stay right and removing many is cheap. Of four
// children, the third one taken closes the gaps. Nothing is returned when the child no longer
// stands in the list, as while clear() drops those it took out.
Ref<DisplayObject> Group::take(DisplayObject* child) {
    if (child->place_ >= children_.size() || children_[child->place_].get() != child) return nullptr;
    Ref<DisplayObject> taken = std::move(children_[child->place_]);
    taken->parent_ = nullptr;
    if (++gaps_ > children_.size() / 2) closeGaps();
    return taken;
}

void Group::clear() {
    closeGaps();
    // The list is empty before the first child is dropped, so a listener destroyed on the way
    // can't change what is being walked.
    auto gone = std::exchange(children_, {});
    for (auto each = gone.rbegin(); each != gone.rend(); ++each)
        (*each)->dropAll();
}

// The group ends before its children do; whatever is inserted in between is dropped as well.
void Group::dropAll() {
    DisplayObject::dropAll();
    clear();
}

Box Group::box() const {
    std::optional<Box> whole;
    for (const auto& child : children()) {
        Box box = child->box();
        // A group without extent would otherwise stretch the box to wherever it stands.
        if (box.width() == 0 && box.height() == 0 && dynamic_cast<const Group*>(child.get())) continue;
        Box placed = around(box, child->placement());
        whole = whole ? joined(*whole, placed) : placed;
    }
    return whole.value_or(Box{});
}

void Group::paint(Painter& painter) {
    for (const auto& child : children())
        painter.draw(*child);
}

Ref<Image> Image::make(const Ref<Group>& parent, const std::string& file, double x, double y) {
    auto image = std::make_shared<Image>();
    if (!image->setFile(file)) return nullptr;
    image->settle(parent, x, y);
    return image;
}

// When the file can't be loaded, the old picture, size and name stay.
bool Image::setFile(const std::string& file) {
    auto picture = loadPicture(file);
    if (!picture) return false;
    picture_ = std::move(picture);
    size_ = {double(picture_->width), double(picture_->height)};
    file_ = file;
    return true;
}

void Image::paint(Painter& painter) {
    if (!keepsEnds) return painter.picture(*picture_, box(), fill);
    Box all = box();
    // The outer quarters of the picture keep their proportions and the middle half is stretched. A
    // picture of 200 by 50 drawn 400 wide and 50 high has ends of 50, and its middle fills the 300
    // between. In a narrow image each end gets at most half the width.
    double end = std::min(size_.y * picture_->width / picture_->height / 4, size_.x / 2);
    painter.grid(*picture_, 4, fill, [=, this](double across, double down) {
        double x = across <= 0.25   ? all.left + end * across * 4
                   : across >= 0.75 ? all.right - end * (1 - across) * 4
                                    : all.left + end + (size_.x - 2 * end) * (across - 0.25) * 2;
        return Point{x, all.top + size_.y * down};
    });
}

Ref<FreeImage> FreeImage::make(const Ref<Group>& parent, const std::string& file, double x, double y) {
    auto image = std::make_shared<FreeImage>();
    if (!image->setFile(file)) return nullptr;
    image->settle(parent, x, y);
    return image;
}

namespace {

// Places a square picture in a quadrilateral as if it lay there in space. `a` to `d` go around it; (u, v) are
// (0, 0) at a, (1, 0) at b, (1, 1) at c.
struct Perspective {
    Point a, b, c, d;
    double g = 0, h = 0;  // how fast it recedes along u and v

    // For a parallelogram `sum` is zero, and so are g and h. The corners (0, 0), (4, 0), (3, 2),
    // (1, 2) give g = 0 and h = 1: the middle of the picture lands at (2, 1.33), where the
    // diagonals cross, not at half the height.
    Perspective(Point first, Point second, Point third, Point fourth)
        : a(first), b(second), c(third), d(fourth) {
        Point bc = {b.x - c.x, b.y - c.y}, dc = {d.x - c.x, d.y - c.y};
        Point sum = {a.x - b.x + c.x - d.x, a.y - b.y + c.y - d.y};
        double area = bc.x * dc.y - dc.x * bc.y;
        // b, c and d lie on one line; g and h stay 0, and the picture is placed without
        // perspective.
        if (area == 0) return;
        g = (sum.x * dc.y - dc.x * sum.y) / area;
        h = (bc.x * sum.y - sum.x * bc.y) / area;
        // Folded corners lie in no perspective.
        if (g <= -1 || h <= -1 || g + h <= -1) g = h = 0;
    }

    Point operator()(double u, double v) const {
        // It is 1 at a, 1 + g at b, 1 + h at d and 1 + g + h at c. The constructor keeps all four
        // above 0, so nothing inside the picture divides by 0.
        double depth = g * u + h * v + 1;
        auto along = [&](double p, double q, double s) {
            return (p + (q - p + g * q) * u + (s - p + h * s) * v) / depth;
        };
        return {along(a.x, b.x, d.x), along(a.y, b.y, d.y)};
    }
};

}  // namespace

void FreeImage::paint(Painter& painter) {
    Box rest = box();
    // Many small quadrilaterals keep the picture from bending along the diagonal.
    constexpr int strips = 12;
    // The offsets stand in pairs of x and y in the order left top, left bottom, right bottom,
    // right top; Perspective wants the corners the other way round.
    Point leftTop = {rest.left + corners[0], rest.top + corners[1]},
          leftBottom = {rest.left + corners[2], rest.bottom + corners[3]};
    Point rightBottom = {rest.right + corners[4], rest.bottom + corners[5]},
          rightTop = {rest.right + corners[6], rest.top + corners[7]};
    painter.grid(*picture_, strips, fill, Perspective(leftTop, rightTop, rightBottom, leftBottom));
}

// Measures the box as scaled and turned, in the parent's coordinates, and shifts by the
// difference: a left side at 30 and an edge of 10 move x by -20. Later changes of size, scale or
// rotation move the side away again.
void placeLeft(const Ref<DisplayObject>& object, double edge) {
    object->x += edge - around(object->box(), object->placement()).left;
}

void placeRight(const Ref<DisplayObject>& object, double edge) {
    object->x += edge - around(object->box(), object->placement()).right;
}

void placeTop(const Ref<DisplayObject>& object, double edge) {
    object->y += edge - around(object->box(), object->placement()).top;
}

void placeBottom(const Ref<DisplayObject>& object, double edge) {
    object->y += edge - around(object->box(), object->placement()).bottom;
}
