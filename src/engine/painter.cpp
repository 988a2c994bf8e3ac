#include "engine/painter.h"

#include "engine/font.h"
#include "engine/log.h"

#include <GLES3/gl3.h>

namespace {

constexpr std::size_t mostMasks = 8;  // within one another

constexpr const char* vertexShader = R"(
layout(location = 0) in vec4 place;
layout(location = 1) in vec4 tint;
layout(location = 2) in vec2 kind;
uniform vec2 target;
out vec3 at;
out vec4 color;
out vec2 pixel;
out float keep;
void main() {
    at = vec3(place.zw, kind.x);
    color = tint;
    keep = 1.0 - kind.y;
    pixel = place.xy;
    gl_Position = vec4(place.x * target.x - 1.0, 1.0 - place.y * target.y, 0.0, 1.0);
}
)";

constexpr const char* fragmentShader = R"(
precision highp float;
precision highp int;
precision mediump sampler2DArray;
uniform sampler2DArray pages;
in vec3 at;
in vec4 color;
in vec2 pixel;
in float keep;
out vec4 shown;

#ifdef FILTER
uniform int filterKind;
uniform float filterValue, aspect;
uniform vec4 dark, light;
uniform vec4 frame;

vec4 filtered(vec4 c) {
    vec3 plain = c.a > 0.0 ? c.rgb / c.a : vec3(0.0);
    float brightness = dot(plain, vec3(0.3, 0.59, 0.11));
    vec2 from = (at.xy - frame.xy) / (frame.zw - frame.xy) - 0.5;
    if (filterKind == 0) plain = vec3(brightness);
    else if (filterKind == 1) plain = mix(plain, brightness * dark.rgb, filterValue);
    else if (filterKind == 2) plain *= exp2(filterValue);
    else if (filterKind == 3) plain += filterValue;
    else if (filterKind == 4) plain = mix(plain, brightness * vec3(1.2, 1.0, 0.8), filterValue);
    else if (filterKind == 5) {
        vec4 both = mix(dark, light, brightness);
        plain = both.rgb;
        c.a *= both.a;
    } else if (filterKind == 6) {
        float turn = fract(atan(from.x, -from.y) / 6.2831853);
        c.a *= filterValue >= 1.0 ? 0.0 : 1.0 - smoothstep(1.0 - filterValue, 1.01 - filterValue, turn);
    } else if (filterKind == 7) {
        float reach = length(vec2(aspect * 0.5, 0.5));
        c.a *= step(filterValue * reach, length(from * vec2(aspect, 1.0)));
    }
    return vec4(clamp(plain, 0.0, 1.0) * c.a, c.a);
}
#endif

#ifdef MASK
uniform int maskCount;
uniform mat3x2 toMask[8];
uniform vec4 maskLimits[8];
uniform float maskPage[8];
#endif

void main() {
    vec4 c = texture(pages, at);
#ifdef FILTER
    c = filtered(c);
#endif
    c *= color;
#ifdef MASK
    for (int i = 0; i < maskCount; i++) {
        vec2 place = clamp(toMask[i] * vec3(pixel, 1.0), maskLimits[i].xy, maskLimits[i].zw);
        c *= textureLod(pages, vec3(place, maskPage[i]), 0.0).r;
    }
#endif
    shown = vec4(c.rgb, c.a * keep);
}
)";

GLuint compile(GLenum kind, const std::string& defines, const char* source) {
    GLuint shader = glCreateShader(kind);
    std::string whole = "#version 300 es\n" + defines + source;
    const char* text = whole.c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    GLint compiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    if (!compiled) {
        char fault[1000] = "";
        glGetShaderInfoLog(shader, sizeof fault, nullptr, fault);
        report(std::string("shader: ") + fault);
    }
    return shader;
}

Painter* living = nullptr;

std::uint8_t byte(double share) { return std::uint8_t(std::clamp(share, 0.0, 1.0) * 255 + 0.5); }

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
    glVertexAttribPointer(1, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Vertex), offset(offsetof(Vertex, color)));
    glVertexAttribPointer(2, 2, GL_UNSIGNED_BYTE, GL_FALSE, sizeof(Vertex), offset(offsetof(Vertex, page)));
    atlas::open();
    living = this;
}

Painter* Painter::current() { return living; }

Painter::~Painter() {
    living = nullptr;
    forgetPictures();
    atlas::close();
    for (const Program& each : programs_)
        glDeleteProgram(each.id);
    glDeleteBuffers(1, &vertexBuffer_);
    glDeleteBuffers(1, &indexBuffer_);
    glDeleteVertexArrays(1, &vertexArray_);
}

Painter::Program& Painter::program(bool filtered, bool masked) {
    Program& made = programs_[std::size_t(filtered) + 2 * std::size_t(masked)];
    if (made.id) return made;
    std::string defines;
    if (filtered) defines += "#define FILTER\n";
    if (masked) defines += "#define MASK\n";
    GLuint shaders[] = {compile(GL_VERTEX_SHADER, defines, vertexShader),
                        compile(GL_FRAGMENT_SHADER, defines, fragmentShader)};
    made.id = glCreateProgram();
    for (GLuint shader : shaders)
        glAttachShader(made.id, shader);
    glLinkProgram(made.id);
    for (GLuint shader : shaders)
        glDeleteShader(shader);
    auto find = [&](const char* name) { return glGetUniformLocation(made.id, name); };
    made.target = find("target");
    made.filterKind = find("filterKind");
    made.filterValue = find("filterValue");
    made.aspect = find("aspect");
    made.dark = find("dark");
    made.light = find("light");
    made.frame = find("frame");
    made.maskCount = find("maskCount");
    made.toMask = find("toMask");
    made.maskLimits = find("maskLimits");
    made.maskPage = find("maskPage");
    return made;
}

void Painter::begin(int width, int height, const Transform& screen, bool clearBackground) {
    font::tidy();
    width_ = width;
    height_ = height;
    place_ = screen;
    alpha_ = 1;
    drawCalls_ = 0;
    glViewport(0, 0, width, height);
    glClearColor(0, 0, 0, clearBackground ? 0 : 1);
    glClear(GL_COLOR_BUFFER_BIT);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glBindVertexArray(vertexArray_);
    glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer_);
}

void Painter::end() { flush(); }

void Painter::draw(DisplayObject& object) {
    if (!object.visible || object.alpha <= 0) return;
    auto before = std::tuple(place_, alpha_, additive_);
    place_ = place_ * object.placement();
    alpha_ *= object.alpha;
    additive_ = object.blend == Blend::additive;
    std::size_t masks = masks_.size();
    if (object.mask) pushMask(*object.mask);
    auto outerFilter = filter_;
    if (object.filter) useFilter(object.filter);
    object.paint(*this);
    if (object.filter) useFilter(outerFilter);
    if (masks_.size() != masks) {
        flush();
        masks_.resize(masks);
    }
    std::tie(place_, alpha_, additive_) = before;
}

void Painter::drawCut(DisplayObject& object, const Box& box) {
    flush();
    Point leftTop = place_({box.left, box.top}), rightBottom = place_({box.right, box.bottom});
    glEnable(GL_SCISSOR_TEST);
    glScissor(int(leftTop.x), height_ - int(rightBottom.y), std::max(int(rightBottom.x - leftTop.x), 0),
              std::max(int(rightBottom.y - leftTop.y), 0));
    draw(object);
    flush();
    glDisable(GL_SCISSOR_TEST);
}

void Painter::useFilter(const std::optional<Filter>& filter) {
    flush();
    filter_ = filter;
}

void Painter::pushMask(const Mask& mask) {
    if (!mask.picture || masks_.size() == mostMasks) return;
    flush();
    const Picture& picture = *mask.picture->picture;
    // From the picture's pixels, counted from its centre, to the target and back.
    Transform toTarget = place_ * mask.placement();
    Transform toTexture = {(picture.u1 - picture.u0) / picture.width,
                           0,
                           0,
                           (picture.v1 - picture.v0) / picture.height,
                           (picture.u0 + picture.u1) / 2,
                           (picture.v0 + picture.v1) / 2};
    Transform t = toTexture * toTarget.inverse();
    constexpr float half = 0.5f / atlas::pageSize;
    masks_.push_back({{float(t.a), float(t.b), float(t.c), float(t.d), float(t.x0), float(t.y0)},
                      {picture.u0 + half, picture.v0 + half, picture.u1 - half, picture.v1 - half},
                      float(picture.page)});
}

double Painter::scale() const { return std::sqrt(std::abs(place_.area())); }

std::uint32_t Painter::vertex(Point p, float u, float v, Color fill, double share, int page, bool additive) {
    double alpha = std::min(1.0, fill.a / 255 * alpha_) * share;
    std::uint8_t keepNothing = additive || additive_;
    vertices_.push_back(
        {float(p.x),
         float(p.y),
         u,
         v,
         {byte(fill.r / 255 * alpha), byte(fill.g / 255 * alpha), byte(fill.b / 255 * alpha), byte(alpha)},
         std::uint8_t(page),
         keepNothing,
         {}});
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
    std::array<Point, 4> at;
    for (std::size_t i = 0; i < 4; i++)
        at[i] = place_(corners[i]);
    auto [left, right] = std::minmax({at[0].x, at[1].x, at[2].x, at[3].x});
    auto [top, bottom] = std::minmax({at[0].y, at[1].y, at[2].y, at[3].y});
    if (right < 0 || bottom < 0 || left > width_ || top > height_) return;
    if (filter_) frame_ = {picture.u0, picture.v0, picture.u1, picture.v1};
    std::uint32_t first = vertex(at[0], picture.u0, picture.v0, fill, 1, picture.page, additive);
    vertex(at[1], picture.u0, picture.v1, fill, 1, picture.page, additive);
    vertex(at[2], picture.u1, picture.v1, fill, 1, picture.page, additive);
    vertex(at[3], picture.u1, picture.v0, fill, 1, picture.page, additive);
    for (std::uint32_t i : {0u, 1u, 2u, 0u, 2u, 3u})
        indices_.push_back(first + i);
}

void Painter::grid(const Picture& picture, int steps, Color fill,
                   const std::function<Point(double, double)>& placeOf) {
    if (filter_) frame_ = {picture.u0, picture.v0, picture.u1, picture.v1};
    std::uint32_t first = std::uint32_t(vertices_.size()), row = std::uint32_t(steps) + 1;
    for (int i = 0; i < int(row * row); i++) {
        double u = double(i % int(row)) / steps, v = double(i / int(row)) / steps;
        vertex(place_(placeOf(u, v)), picture.u0 + float(u) * (picture.u1 - picture.u0),
               picture.v0 + float(v) * (picture.v1 - picture.v0), fill, 1, picture.page, false);
    }
    for (std::uint32_t i = 0; i + row < row * row; i++)
        if (i % row + 1 < row)
            for (std::uint32_t corner : {i, i + row, i + row + 1, i, i + row + 1, i + 1})
                indices_.push_back(first + corner);
}

void Painter::letter(const Picture& picture, Point p, Color fill) {
    if (p.x + picture.width < 0 || p.y + picture.height < 0 || p.x > width_ || p.y > height_) return;
    double right = p.x + picture.width, bottom = p.y + picture.height;
    std::uint32_t first = vertex(p, picture.u0, picture.v0, fill, 1, picture.page, false);
    vertex({p.x, bottom}, picture.u0, picture.v1, fill, 1, picture.page, false);
    vertex({right, bottom}, picture.u1, picture.v1, fill, 1, picture.page, false);
    vertex({right, p.y}, picture.u1, picture.v0, fill, 1, picture.page, false);
    for (std::uint32_t i : {0u, 1u, 2u, 0u, 2u, 3u})
        indices_.push_back(first + i);
}

void Painter::shape(const std::vector<Point>& outline, const std::vector<int>& triangles, Color fill) {
    const Picture& dot = atlas::whitePixel();
    float u = (dot.u0 + dot.u1) / 2, v = (dot.v0 + dot.v1) / 2;
    std::size_t count = outline.size();
    std::vector<Point> at(count);
    double area = 0;
    for (std::size_t i = 0; i < count; i++)
        at[i] = place_(outline[i]);
    for (std::size_t i = 0; i < count; i++) {
        Point a = at[i], b = at[(i + 1) % count];
        area += a.x * b.y - b.x * a.y;
    }
    // Half a pixel inwards the shape is full, half a pixel outwards it is gone.
    double side = area > 0 ? 0.5 : -0.5;
    std::uint32_t first = std::uint32_t(vertices_.size());
    for (std::size_t i = 0; i < count; i++) {
        Point before = at[(i + count - 1) % count], here = at[i], next = at[(i + 1) % count];
        double inX = here.x - before.x, inY = here.y - before.y, outX = next.x - here.x,
               outY = next.y - here.y;
        double inLength = std::max(std::hypot(inX, inY), 1e-9),
               outLength = std::max(std::hypot(outX, outY), 1e-9);
        double nx = inY / inLength + outY / outLength, ny = -inX / inLength - outX / outLength;
        double sharpness = std::max(nx * nx + ny * ny, 0.5) / 2;
        nx *= side / sharpness;
        ny *= side / sharpness;
        vertex({here.x - nx, here.y - ny}, u, v, fill, 1, dot.page, false);
        vertex({here.x + nx, here.y + ny}, u, v, fill, 0, dot.page, false);
    }
    for (int corner : triangles)
        indices_.push_back(first + std::uint32_t(corner) * 2);
    for (std::uint32_t i = 0; i < count; i++) {
        std::uint32_t here = first + i * 2, next = first + (i + 1) % std::uint32_t(count) * 2;
        for (std::uint32_t corner : {here, here + 1, next + 1, here, next + 1, next})
            indices_.push_back(corner);
    }
}

void Painter::band(const std::vector<Point>& points, bool closed, double width, Color fill) {
    const Picture& dot = atlas::whitePixel();
    float u = (dot.u0 + dot.u1) / 2, v = (dot.v0 + dot.v1) / 2;
    std::size_t count = points.size();
    if (count < 2) return;
    double half = width * scale() / 2;
    std::uint32_t first = std::uint32_t(vertices_.size());
    for (std::size_t i = 0; i < count; i++) {
        Point here = place_(points[i]);
        Point before = i || closed ? place_(points[(i + count - 1) % count]) : here;
        Point next = i + 1 < count || closed ? place_(points[(i + 1) % count]) : here;
        double inX = here.x - before.x, inY = here.y - before.y, outX = next.x - here.x,
               outY = next.y - here.y;
        double inLength = std::hypot(inX, inY), outLength = std::hypot(outX, outY);
        double nx = 0, ny = 0;
        if (inLength > 0) nx += inY / inLength, ny -= inX / inLength;
        if (outLength > 0) nx += outY / outLength, ny -= outX / outLength;
        double length = std::max(nx * nx + ny * ny, 0.5) / (inLength > 0 && outLength > 0 ? 2 : 1);
        nx /= length;
        ny /= length;
        for (auto [reach, share] :
             {std::pair(half + 0.5, 0.0), {half - 0.5, 1.0}, {0.5 - half, 1.0}, {-half - 0.5, 0.0}})
            vertex({here.x + nx * reach, here.y + ny * reach}, u, v, fill, share, dot.page, false);
    }
    for (std::uint32_t i = 0; i + !closed < count; i++) {
        std::uint32_t here = first + i * 4, next = first + (i + 1) % std::uint32_t(count) * 4;
        for (std::uint32_t row = 0; row < 3; row++)
            for (std::uint32_t corner :
                 {here + row, here + row + 1, next + row + 1, here + row, next + row + 1, next + row})
                indices_.push_back(corner);
    }
}

void Painter::flush() {
    if (indices_.empty()) return;
    Program& now = program(filter_.has_value(), !masks_.empty());
    glUseProgram(now.id);
    atlas::bind();
    glUniform2f(now.target, 2.0f / float(width_), 2.0f / float(height_));
    if (filter_) {
        auto color = [](int place, Color c) {
            glUniform4f(place, float(c.r), float(c.g), float(c.b), float(c.a));
        };
        glUniform1i(now.filterKind, int(filter_->kind));
        glUniform1f(now.filterValue, float(filter_->value));
        glUniform1f(now.aspect, float(filter_->aspect));
        color(now.dark, filter_->dark);
        color(now.light, filter_->light);
        glUniform4fv(now.frame, 1, frame_.data());
    }
    if (!masks_.empty()) {
        glUniform1i(now.maskCount, GLint(masks_.size()));
        for (GLint i = 0; i < GLint(masks_.size()); i++) {
            const MaskUse& mask = masks_[std::size_t(i)];
            glUniformMatrix3x2fv(now.toMask + i, 1, GL_FALSE, mask.toMask.data());
            glUniform4fv(now.maskLimits + i, 1, mask.limits.data());
            glUniform1f(now.maskPage + i, mask.page);
        }
    }
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertices_.size() * sizeof(Vertex)), vertices_.data(),
                 GL_STREAM_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices_.size() * sizeof(std::uint32_t)),
                 indices_.data(), GL_STREAM_DRAW);
    glDrawElements(GL_TRIANGLES, GLsizei(indices_.size()), GL_UNSIGNED_INT, nullptr);
    drawCalls_++;
    vertices_.clear();
    indices_.clear();
}
