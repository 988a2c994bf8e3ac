/*
 * Draws pictures, letters and shapes through OpenGL ES in as few calls as it can. Between begin()
 * and end(), draw() applies an object's placement, alpha, blend and filter, and the painting
 * methods turn positions into target pixels and gather triangles in vertices_ and indices_.
 * flush() sends them in one call. A batch shares shader, filter, masks, texture and cut, so
 * whoever changes one of these must flush before the change; colour, light and blending go with
 * each vertex and need no flush.
 */
#include "engine/painter.h"

#include "engine/font.h"

#include <GLES3/gl3.h>

namespace {

constexpr std::size_t mostIndices = 4000;  // of a call: beyond them some drivers take a slow road

Painter* living = nullptr;

std::uint8_t byte(double share) { return std::uint8_t(std::clamp(share, 0.0, 1.0) * 255 + 0.5); }

// At right angles to an edge, one pixel long.
Point beside(Point from, Point to) {
    // With y downwards, an edge to the right yields (0, -1), which points up; an edge without
    // length yields (0, 0).
    double x = to.x - from.x, y = to.y - from.y, length = std::hypot(x, y);
    return length > 0 ? Point{y / length, -x / length} : Point{};
}

// From a corner to where two lines meet that run one pixel beside its edges.
Point besideCorner(Point before, Point here, Point next) {
    Point in = beside(before, here), out = beside(here, next);
    // An end of a line, or a doubled point, has one edge only: its direction serves for both.
    if (in.x == 0 && in.y == 0) in = out;
    if (out.x == 0 && out.y == 0) out = in;
    Point both = {in.x + out.x, in.y + out.y};
    // For a square corner, (0, -1) and (1, 0) add up to (1, -1); 2 / 2 = 1 leaves it so, one pixel
    // from both edges. The lower bound of 0.5 keeps sharp corners within about 2.8 pixels.
    double length = std::max(both.x * both.x + both.y * both.y, 0.5) / 2;  // needles are cut off
    return {both.x / length, both.y / length};
}

}  // namespace

Painter::Painter() {
    glGenVertexArrays(1, &vertexArray_);
    glGenBuffers(1, &vertexBuffer_);
    glGenBuffers(1, &indexBuffer_);
    glBindVertexArray(vertexArray_);
    glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer_);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer_);
    for (GLuint i = 0; i < 3; i++)
        glEnableVertexAttribArray(i);
    auto offset = [](std::size_t bytes) { return reinterpret_cast<const void*>(bytes); };
    glVertexAttribPointer(0, 4, GL_FLOAT, GL_FALSE, sizeof(Vertex), offset(offsetof(Vertex, x)));
    // Colour bytes reach the shader as 0 to 1, the whole numbers of the next line as they are.
    glVertexAttribPointer(1, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Vertex), offset(offsetof(Vertex, color)));
    glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_FALSE, sizeof(Vertex), offset(offsetof(Vertex, page)));
    atlas::open();
    white_ = std::make_unique<const Picture>(Pixels{1, 1, {255, 255, 255, 255}}, atlas::Edge::repeated);
    living = this;
}

Painter* Painter::current() { return living; }

Painter::~Painter() {
    living = nullptr;
    // Pictures have places in the atlas, so they go before it closes.
    white_.reset();
    forgetPictures();
    atlas::close();
    glDeleteBuffers(1, &vertexBuffer_);
    glDeleteBuffers(1, &indexBuffer_);
    glDeleteVertexArrays(1, &vertexArray_);
}

void Painter::begin(int width, int height, const Transform& screen, bool clearBackground) {
    font::tidy();
    if (++frames_ % 60 == 0) tidyPictures();
    width_ = width;
    height_ = height;
    place_ = screen;
    alpha_ = 1;
    drawCalls_ = 0;
    cut_ = {0, 0, double(width), double(height)};
    glDisable(GL_SCISSOR_TEST);
    glViewport(0, 0, width, height);
    // Both ways wipe the target: to transparent with the flag, to opaque black without it.
    glClearColor(0, 0, 0, clearBackground ? 0 : 1);
    glClear(GL_COLOR_BUFFER_BIT);
    glEnable(GL_BLEND);
    // Colours come multiplied by their alpha from tint(), hence GL_ONE for the source.
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glBindVertexArray(vertexArray_);
    glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer_);
}

void Painter::end() { flush(); }

void Painter::prepareShader() {
    // Makes at most one shader a call, so the work can be spread over several frames.
    auto missing = std::ranges::find_if(shaders_, [](const auto& shader) { return !shader; });
    if (missing == shaders_.end()) return;
    // The same number that flush() computes: form 3 is filtered (3 % 2) with one mask (3 / 2).
    auto form = std::size_t(missing - shaders_.begin());
    Filter filter = Filter::greyscale();
    if (form % 2) filter_ = &filter;
    masks_.resize(form / 2);
    rectangle({0, 0, 1, 1}, {0, 0, 0, 0});  // some drivers finish a shader only when it draws
    flush();
    masks_.clear();
    filter_ = nullptr;
}

void Painter::draw(DisplayObject& object) {
    if (!object.visible || object.alpha <= 0) return;
    // Put back at the end, so that one object's settings don't reach the next.
    auto before = std::tuple(place_, alpha_, additive_, filter_);
    place_ = place_ * object.placement();
    // Alpha multiplies on the way down, 0.5 within 0.5 gives 0.25, while blending is each object's
    // own and a filter holds for what is drawn inside until that brings its own.
    alpha_ *= object.alpha;
    additive_ = object.blend == Blend::additive;
    if (object.filter) filter_ = &*object.filter;
    std::size_t masks = masks_.size();
    Box outerCut = cut_;
    if (object.mask) useMask(*object.mask);
    object.paint(*this);
    if (masks_.size() != masks) {
        // The gathered triangles still need these masks.
        flush();
        masks_.resize(masks);
    }
    useCut(outerCut);
    std::tie(place_, alpha_, additive_, filter_) = before;
}

void Painter::drawCut(DisplayObject& object, const Box& box) {
    Box outerCut = cut_;
    cut(box);
    draw(object);
    useCut(outerCut);
}

void Painter::cut(const Box& box) {
    Point from = place_({box.left, box.top}), to = place_({box.right, box.bottom});
    auto [left, right] = std::minmax(from.x, to.x);
    auto [top, bottom] = std::minmax(from.y, to.y);
    Box next = {std::round(bounded(left, cut_.left, cut_.right)),
                std::round(bounded(top, cut_.top, cut_.bottom))};
    // Bounded from next.left on, so that the width never falls below 0: a box wholly outside
    // becomes an empty cut.
    next.right = std::round(bounded(right, next.left, cut_.right));
    next.bottom = std::round(bounded(bottom, next.top, cut_.bottom));
    useCut(next);
}

void Painter::useCut(const Box& pixels) {
    if (pixels == cut_) return;
    flush();
    cut_ = pixels;
    glEnable(GL_SCISSOR_TEST);
    // OpenGL counts from the bottom: in a target 600 high, a cut ending at 500 starts at 100.
    glScissor(int(cut_.left), int(height_ - cut_.bottom), int(cut_.width()), int(cut_.height()));
}

// Ends the batch when the next triangles need another filter: the parts of a figure often share one. Light
// goes with the triangles, as blows make figures flash all the time.
void Painter::useFilter(const atlas::Place& from) {
    // Asked before new triangles are added, so a batch may pass the mark by one figure.
    if (indices_.size() > mostIndices) flush();
    const Filter* filter = filter_;
    light_ = fullLight;
    glow_ = 0;
    if (filter && filter->isLight()) {
        // Each step of 1 doubles the light: a value of 1 gives twice fullLight, -1 half of it, up
        // to what 16 bits can hold.
        if (filter->kind == Filter::Kind::exposure)
            light_ = std::uint16_t(std::min(fullLight * std::exp2(filter->value), 65535.0));
        else
            glow_ = byte(filter->value);
        filter = nullptr;
    }
    if (!filter && !usedFilter_) return;
    Box frame;
    // Such a filter also needs to know where the picture lies on its page, so pictures at other
    // places can't share the batch.
    if (filter && filter->dependsOnPlace()) frame = from.whole;
    bool isUsed = filter ? usedFilter_ == *filter : !usedFilter_;
    if (isUsed && frame == usedFrame_) return;
    flush();
    usedFilter_ = filter ? std::optional(*filter) : std::nullopt;
    usedFrame_ = frame;
}

void Painter::useMask(const Mask& mask) {
    if (!mask.picture || masks_.size() == Shader::mostMasks) return;
    // A mask that is a plain window, not turned, becomes a cut: that takes no mask in the shader,
    // and the batch goes on if the cut stays the same.
    if (mask.picture->window && isUpright()) {
        const Box& window = *mask.picture->window;
        Transform place = mask.placement();
        Point from = place({window.left, window.top}), to = place({window.right, window.bottom});
        return cut({from.x, from.y, to.x, to.y});
    }
    flush();
    const Picture& picture = *mask.picture->picture;
    const atlas::Place& from = picture.place();
    // From the picture's pixels, counted from its centre, to the target and back.
    Transform toTarget = place_ * mask.placement();
    Transform toTexture = {from.whole.width() / picture.width,
                           0,
                           0,
                           from.whole.height() / picture.height,
                           (from.whole.left + from.whole.right) / 2,
                           (from.whole.top + from.whole.bottom) / 2};
    // Read from the right: a target pixel goes back to the mask's own pixels, then to the page. In
    // a mask 100 wide, -50 lands on from.whole.left and 0 in the middle.
    Transform t = toTexture * toTarget.inverse();
    // Half a texel inwards, or linear filtering would mix in the neighbours on the page.
    constexpr double half = 0.5 / atlas::pageSize;
    Point first = from.at({from.shown.left, from.shown.top}),
          last = from.at({from.shown.right, from.shown.bottom});
    masks_.push_back(
        {{float(t.a), float(t.b), float(t.c), float(t.d), float(t.x0), float(t.y0)},
         {float(first.x + half), float(first.y + half), float(last.x - half), float(last.y - half)},
         float(from.page)});
}

double Painter::scale() const { return std::sqrt(std::abs(place_.area())); }

Painter::Tint Painter::tint(Color fill, double share) const {
    double alpha = std::min(1.0, fill.a / 255 * alpha_) * share;
    // Multiplies by alpha beforehand: red 200 at an alpha of 0.5 becomes 100, the alpha byte 128.
    auto part = [&](double color) { return std::uint8_t(std::clamp(color * alpha, 0.0, 255.0) + 0.5); };
    return {part(fill.r), part(fill.g), part(fill.b), part(255)};
}

inline std::uint32_t Painter::vertex(Point pixel, const atlas::Place& from, Point spot, Tint color,
                                     bool additive) {
    Point at = from.at(spot);
    if (additive || additive_) color[3] = 0;  // covers nothing of what lies beneath
    vertices_.push_back({float(pixel.x), float(pixel.y), float(at.x), float(at.y), color,
                         std::uint8_t(from.page), glow_, light_});
    return std::uint32_t(vertices_.size() - 1);
}

void Painter::picture(const Picture& picture, const Box& box, Color fill) {
    pictureAt(
        picture,
        {Point{box.left, box.top}, {box.left, box.bottom}, {box.right, box.bottom}, {box.right, box.top}},
        fill);
}

void Painter::pictureAt(const Picture& picture, const std::array<Point, 4>& corners, Color fill,
                        bool additive) {
    pictureOn(picture, {place_(corners[0]), place_(corners[1]), place_(corners[2]), place_(corners[3])}, fill,
              additive);
}

void Painter::letter(const Picture& picture, Point p, Color fill) {
    // p is a pixel of the target already, so place_ isn't applied and the picture keeps its own
    // size.
    double right = p.x + picture.width, bottom = p.y + picture.height;
    pictureOn(picture, {p, {p.x, bottom}, {right, bottom}, {right, p.y}}, fill, false);
}

void Painter::live(const LivePicture& picture, const Box& box) {
    // This picture has a texture of its own, so the batch ends here, and the quad below starts at
    // vertex 0.
    flush();
    // Set aside, so that flush() takes the plain shader; put back afterwards.
    auto filter = std::exchange(usedFilter_, std::nullopt);
    auto masks = std::exchange(masks_, {});
    for (Point spot : {Point{0, 0}, {0, 1}, {1, 1}, {1, 0}}) {
        Point pixel = place_({box.left + box.width() * spot.x, box.top + box.height() * spot.y});
        vertices_.push_back(
            {float(pixel.x), float(pixel.y), float(spot.x), float(spot.y), tint(white), 0, 0, fullLight});
    }
    addQuad(0, 1, 2, 3);
    flush(&picture);
    usedFilter_ = filter;
    masks_ = std::move(masks);
}

// Corners are pixels of the target, from the left top downwards and around.
void Painter::pictureOn(const Picture& picture, const std::array<Point, 4>& at, Color fill, bool additive) {
    auto [left, right] = std::minmax({at[0].x, at[1].x, at[2].x, at[3].x});
    auto [top, bottom] = std::minmax({at[0].y, at[1].y, at[2].y, at[3].y});
    if (right <= cut_.left || bottom <= cut_.top || left >= cut_.right || top >= cut_.bottom) return;
    const atlas::Place& from = picture.place();
    useFilter(from);
    Tint color = tint(fill);
    auto corner = [&](double across, double down) {
        // Follows the edges from corner 0 to 3 and from 0 to 1. Corner 2 counts only for the
        // bounds above, so the four must form a parallelogram.
        Point pixel = {at[0].x + (at[3].x - at[0].x) * across + (at[1].x - at[0].x) * down,
                       at[0].y + (at[3].y - at[0].y) * across + (at[1].y - at[0].y) * down};
        return vertex(pixel, from, {across, down}, color, additive);
    };
    bool isCut = left < cut_.left || top < cut_.top || right > cut_.right || bottom > cut_.bottom;
    auto add = [&](const Box& part) {
        std::uint32_t first = corner(part.left, part.top);
        corner(part.left, part.bottom);
        corner(part.right, part.bottom);
        corner(part.right, part.top);
        if (isCut) trim(first);
        // Always pairs of triangles, the last one empty if need be: drivers look for rectangles in them.
        auto count = std::uint32_t(vertices_.size()) - first;
        // A fan around the first corner. Five corners after trimming give the quads 0 1 2 3 and 0
        // 3 4 4, whose last triangle is empty; no corners give nothing.
        for (std::uint32_t i = 1; i + 1 < count; i += 2)
            addQuad(first, first + i, first + i + 1, first + std::min(i + 2, count - 1));
    };
    const Box &all = from.shown, &hole = from.hole;
    // The hole is left out, and the rest drawn as four strips.
    if (hole == Box{}) return add(all);
    // Above, beside and below it.
    add({all.left, all.top, all.right, hole.top});
    add({all.left, hole.top, hole.left, hole.bottom});
    add({hole.right, hole.top, all.right, hole.bottom});
    add({all.left, hole.bottom, all.right, all.bottom});
}

// With a single corner beyond the target, some drivers take a slow road for the whole batch.
void Painter::trim(std::uint32_t first) {
    std::vector<Vertex> outline(vertices_.begin() + first, vertices_.end());
    // Trims the outline at one side of the cut. `side` is 1 where larger values are inside, -1
    // where smaller ones are, so that a depth of 0 or more means inside.
    auto keep = [&](float Vertex::*axis, double limit, float side) {
        auto depthOf = [&](const Vertex& corner) { return (corner.*axis - float(limit)) * side; };
        if (std::ranges::all_of(outline, [&](const Vertex& corner) { return depthOf(corner) >= 0; })) return;
        std::vector<Vertex> all = std::exchange(outline, {});
        for (std::size_t i = 0; i < all.size(); i++) {
            const Vertex &here = all[i], &next = all[(i + 1) % all.size()];
            float depth = depthOf(here), nextDepth = depthOf(next);
            if (depth >= 0) outline.push_back(here);
            if ((depth >= 0) == (nextDepth >= 0)) continue;
            Vertex between = here;
            // From x = -2 to 6 with the limit at 0 the share is -2 / (-2 - 6) = 0.25, and the
            // corner comes to 0. Texture coordinates move along; colour and page stay those of
            // `here`, as a picture has the same at all corners.
            for (auto part : {&Vertex::x, &Vertex::y, &Vertex::u, &Vertex::v})
                between.*part += (next.*part - here.*part) * depth / (depth - nextDepth);
            between.*axis = float(limit);
            outline.push_back(between);
        }
    };
    keep(&Vertex::x, cut_.left, 1);
    keep(&Vertex::x, cut_.right, -1);
    keep(&Vertex::y, cut_.top, 1);
    keep(&Vertex::y, cut_.bottom, -1);
    // Works only because the corners of this part are the last in the list.
    vertices_.resize(first);
    vertices_.insert(vertices_.end(), outline.begin(), outline.end());
}

void Painter::addQuad(std::uint32_t a, std::uint32_t b, std::uint32_t c, std::uint32_t d) {
    auto corner = [](std::uint32_t number) { return std::uint16_t(number); };
    indices_.insert(indices_.end(), {corner(a), corner(b), corner(c), corner(a), corner(c), corner(d)});
}

void Painter::grid(const Picture& picture, int steps, Color fill,
                   const std::function<Point(double, double)>& placeOf) {
    const atlas::Place& from = picture.place();
    useFilter(from);
    Tint color = tint(fill);
    // With 2 steps there are 3 points in a row, so 9 vertices for 4 quads.
    auto first = std::uint32_t(vertices_.size()), row = std::uint32_t(steps) + 1;
    for (int y = 0; y <= steps; y++)
        for (int x = 0; x <= steps; x++) {
            Point spot = {from.shown.left + from.shown.width() * x / steps,
                          from.shown.top + from.shown.height() * y / steps};
            vertex(place_(placeOf(spot.x, spot.y)), from, spot, color);
        }
    for (std::uint32_t y = 0; y + 1 < row; y++)
        for (std::uint32_t x = 0; x + 1 < row; x++) {
            std::uint32_t corner = first + y * row + x;
            addQuad(corner, corner + row, corner + row + 1, corner + 1);
        }
}

// A corner of a shape or line, half transparent pixels included: `share` tells how much of the colour is
// left.
void Painter::dot(Point pixel, Color fill, double share) {
    // The middle of the white picture leaves only the tint, and shapes can share a batch with
    // pictures.
    vertex(pixel, white_->place(), {0.5, 0.5}, tint(fill, share));
}

void Painter::shape(const std::vector<Point>& outline, const std::vector<int>& triangles, Color fill) {
    useFilter(white_->place());
    std::vector<Point> at;
    for (Point each : outline)
        at.push_back(place_(each));
    std::size_t count = at.size();
    // The sign tells which way the outline runs, and so on which side besideCorner() points.
    double area = 0;
    for (std::size_t i = 0; i < count; i++)
        area += at[i].x * at[(i + 1) % count].y - at[(i + 1) % count].x * at[i].y;
    // Half a pixel inwards the shape is full, half a pixel outwards it is gone.
    double half = area > 0 ? 0.5 : -0.5;
    auto first = std::uint32_t(vertices_.size());
    for (std::size_t i = 0; i < count; i++) {
        Point here = at[i], aside = besideCorner(at[(i + count - 1) % count], here, at[(i + 1) % count]);
        dot({here.x - aside.x * half, here.y - aside.y * half}, fill, 1);
        dot({here.x + aside.x * half, here.y + aside.y * half}, fill, 0);
    }
    // Each corner has two vertices, the full one first: corner 3 is first + 6.
    for (int corner : triangles)
        indices_.push_back(std::uint16_t(first + std::uint32_t(corner) * 2));
    while (indices_.size() % 6 != 0)  // pairs of triangles, as for pictures
        indices_.push_back(std::uint16_t(first));
    for (std::uint32_t i = 0; i < count; i++) {
        std::uint32_t here = first + i * 2, next = first + (i + 1) % std::uint32_t(count) * 2;
        // The rim between the full and the vanished vertices of an edge smooths the outline.
        addQuad(here, here + 1, next + 1, next);
    }
}

void Painter::band(const std::vector<Point>& points, bool closed, double width, Color fill) {
    std::size_t count = points.size();
    if (count < 2) return;
    useFilter(white_->place());
    double half = width * scale() / 2;
    auto first = std::uint32_t(vertices_.size());
    for (std::size_t i = 0; i < count; i++) {
        Point here = place_(points[i]);
        // An open line has no edge before its first point and none after its last; the point
        // itself stands in.
        Point before = i || closed ? place_(points[(i + count - 1) % count]) : here;
        Point next = i + 1 < count || closed ? place_(points[(i + 1) % count]) : here;
        Point aside = besideCorner(before, here, next);
        for (auto [reach, share] :
             {std::pair(half + 0.5, 0.0), {half - 0.5, 1.0}, {0.5 - half, 1.0}, {-half - 0.5, 0.0}})
            dot({here.x + aside.x * reach, here.y + aside.y * reach}, fill, share);
    }
    for (std::uint32_t i = 0; i + !closed < count; i++) {
        std::uint32_t here = first + i * 4, next = first + (i + 1) % std::uint32_t(count) * 4;
        for (std::uint32_t row = 0; row < 3; row++)
            addQuad(here + row, here + row + 1, next + row + 1, next + row);
    }
}

// On whole pixels, so that all sides are equally wide and sharp.
void Painter::frame(const Box& box, double width, Color fill) {
    Point from = place_({box.left, box.top}), to = place_({box.right, box.bottom});
    auto [left, right] = std::minmax(from.x, to.x);
    auto [top, bottom] = std::minmax(from.y, to.y);
    // At least one pixel, or thin frames would vanish when scaled down.
    double line = std::max(1.0, std::round(width * scale()));
    Box outer = {std::round(left - line / 2), std::round(top - line / 2), std::round(right + line / 2),
                 std::round(bottom + line / 2)};
    Box inner = {outer.left + line, outer.top + line, outer.right - line, outer.bottom - line};
    auto side = [&](const Box& at) {
        pictureOn(*white_,
                  {Point{at.left, at.top}, {at.left, at.bottom}, {at.right, at.bottom}, {at.right, at.top}},
                  fill, false);
    };
    // The strips meet without overlapping, or a half transparent colour would be stronger at the
    // corners.
    side({outer.left, outer.top, outer.right, inner.top});
    side({outer.left, inner.top, inner.left, inner.bottom});
    side({inner.right, inner.top, outer.right, inner.bottom});
    side({outer.left, inner.bottom, outer.right, outer.bottom});
}

void Painter::flush(const LivePicture* live) {
    if (indices_.empty()) return;
    bool isFiltered = usedFilter_.has_value();
    // Even numbers are without a filter: 0 to 2 masks give 0, 2, 4, and with one 1, 3, 5.
    auto& shader = shaders_[std::size_t(isFiltered) + 2 * std::min<std::size_t>(masks_.size(), 2)];
    if (!shader) shader.emplace(isFiltered, masks_.size());
    shader->use(width_, height_);
    if (isFiltered) shader->setFilter(*usedFilter_, usedFrame_);
    if (!masks_.empty()) shader->setMasks(masks_);
    live ? live->bind() : atlas::bind();
    // Taken before the spare index is added, which is never drawn.
    auto count = GLsizei(indices_.size());
    indices_.push_back(0);  // some drivers cut in pieces what ends with its buffer
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertices_.size() * sizeof(Vertex)), vertices_.data(),
                 GL_STREAM_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices_.size() * sizeof(std::uint16_t)),
                 indices_.data(), GL_STREAM_DRAW);
    glDrawRangeElements(GL_TRIANGLES, 0, GLuint(vertices_.size() - 1), count, GL_UNSIGNED_SHORT, nullptr);
    drawCalls_++;
    vertices_.clear();
    indices_.clear();
}
