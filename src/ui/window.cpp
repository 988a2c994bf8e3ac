/*
 * Puts together the bordered window and the small label frame out of pictures and rectangles. A
 * window is a group whose origin is its centre: the body goes in first, then four edges, then four
 * corners, so that each lies over what came before. All positions are worked out from half the
 * width and height.
 */
#include "ui/window.h"

#include "shell/images.h"
#include "ui/notice.h"

namespace {

constexpr Color stemColor = {240, 240, 240};

// How far the centre of a corner picture lies inside both edges. A window 290 wide with frame "1"
// has its corners at 145 - 13 = 132 to either side of the centre.
double cornerInset(const std::string& frameKind) {
    for (const char* wide : {"1", "green", "blue", "purple", "orange"})
        if (frameKind == wide) return 13;
    return 9;
}

void addBody(const Ref<Group>& window, const WindowStyle& style) {
    // A fill that is at all opaque wins over the picture, and `style.image` is then not used.
    if (style.fill.a > 0) {
        Rectangle::make(window, -style.width / 2, -style.height / 2, style.width, style.height, style.fill);
        return;
    }
    auto body = setImage(window, style.image);
    body->setWidth(style.width);
    body->setHeight(style.height);
}

// The picture of an edge is one pixel long.
void addEdge(const Ref<Group>& window, const std::string& file, Point middle, double length, double turn) {
    auto edge = setImage(window, file, middle.x, middle.y);
    edge->xScale = length;
    edge->yScale = 0.5;
    edge->rotation = turn;
}

void addBorder(const Ref<Group>& window, const WindowStyle& style) {
    double right = style.width / 2, bottom = style.height / 2;
    std::string edge = "image/ui/window/line_" + style.frameKind + ".png";
    addEdge(window, edge, {0, -bottom}, style.width, 0);
    // The length is set along the picture's own x axis before the turn, so the upright edges take
    // the height.
    addEdge(window, edge, {right, 0}, style.height, 90);
    addEdge(window, edge, {0, bottom}, style.width, 180);
    addEdge(window, edge, {-right, 0}, style.height, 270);

    std::string corner = "image/ui/window/corner_" + style.frameKind + ".png";
    // Only the corners are drawn inwards. The edges above need the full half sizes, so this has to
    // come after them.
    right -= cornerInset(style.frameKind);
    bottom -= cornerInset(style.frameKind);
    double turn = 0;
    // Clockwise from the upper left, in step with `turn`: 0, 90, 180, 270.
    for (Point place : {Point{-right, -bottom}, {right, -bottom}, {right, bottom}, {-right, bottom}}) {
        setImage(window, corner, place.x, place.y, 0.5)->rotation = turn;
        turn += 90;
    }
}

}  // namespace

Ref<Group> makeGeneralWindow(const Ref<Group>& parent, double x, double y, WindowStyle style) {
    if (!style.keepsNotice) deleteNoticeWindow();
    auto window = Group::make(parent, x, y);
    addBody(window, style);
    addBorder(window, style);
    return window;
}

Ref<InfoWaku> makeInfoWaku(const Ref<Group>& parent, double x, double y, double width, InfoWakuStyle style) {
    auto waku = std::make_shared<InfoWaku>();
    waku->x = x;
    waku->y = y;
    for (double side : {-0.2, 0.2})
        if (style.stems) Rectangle::make(waku, side * width - 1, 3, 2, 10, stemColor);
    // The frame comes after the stems and covers their upper ends: at height 12 it reaches down to
    // 6, while the stems run from 3 to 13. It must exist before setStrokeColor, which writes to
    // it.
    waku->frame = Rectangle::make(waku, -width / 2, -style.height / 2, width, style.height, style.fill, 4);
    waku->setStrokeColor(stemColor);
    waku->frame->strokeWidth = 1;
    parent->insert(waku);
    return waku;
}
