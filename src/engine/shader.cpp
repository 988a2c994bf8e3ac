/*
 * Builds the program that colours pixels from two source texts, with parts switched on by defines
 * according to filter and masks. The constructor compiles, links and looks up the uniforms; `use`
 * then makes the program current, and `setFilter` and `setMasks` must follow it, because OpenGL
 * sets uniforms on the current program. Colours stay multiplied by alpha from the page to the
 * target, and the filter alone undoes that for a while.
 */
#include "engine/shader.h"

#include "engine/log.h"

#include <GLES3/gl3.h>

namespace {

// `target` holds 2 / width and 2 / height. On a target 640 wide, x = 0 lands at -1 and x = 640 at
// 1; y is turned over, as pixels count downwards and OpenGL upwards. Light is a whole part in
// `kind.w` plus 256ths in `kind.z`: 1 and 128 make 1.5.
constexpr const char* vertexShader = R"(
layout(location = 0) in vec4 place;
layout(location = 1) in vec4 tint;
layout(location = 2) in vec4 kind;
uniform vec2 target;
out vec4 at;  // on the page, its number, and how much light the picture gets
out float glow;
out vec4 color;
out vec2 pixel;
void main() {
    at = vec4(place.zw, kind.x, kind.z / 256.0 + kind.w);
    glow = kind.y / 255.0;
    color = tint;
    pixel = place.xy;
    gl_Position = vec4(place.x * target.x - 1.0, 1.0 - place.y * target.y, 0.0, 1.0);
}
)";

constexpr const char* fragmentShader = R"(
precision highp float;
precision highp int;
precision mediump sampler2DArray;
uniform sampler2DArray pages;
in vec4 at;
in float glow;
in vec4 color;
in vec2 pixel;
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

#ifdef MASKS
uniform int maskCount;
uniform mat3x2 toMask[8];
uniform vec4 maskLimits[8];
uniform float maskPage[8];
#endif

void main() {
    vec4 c = texture(pages, at.xyz);
#ifdef FILTER
    c = filtered(c);
#endif
    c.rgb = min(c.rgb * at.w + c.a * glow, c.a);
    c *= color;
#ifdef MASKS
    for (int i = 0; i < MASKS; i++) {
        vec2 place = clamp(toMask[i] * vec3(pixel, 1.0), maskLimits[i].xy, maskLimits[i].zw);
        c *= textureLod(pages, vec3(place, maskPage[i]), 0.0).r;
    }
#endif
    shown = c;
}
)";

GLuint compile(GLenum kind, const std::string& defines, const char* source) {
    GLuint shader = glCreateShader(kind);
    // The version has to be the very first line, so the defines go between it and the source.
    std::string whole = "#version 300 es\n" + defines + source;
    const char* text = whole.c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    GLint compiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    // A fault is reported, and the shader is returned all the same, so that the constructor can
    // attach and delete it like any other.
    if (!compiled) {
        char fault[1000] = "";
        glGetShaderInfoLog(shader, sizeof fault, nullptr, fault);
        report(std::string("shader: ") + fault);
    }
    return shader;
}

}  // namespace

Shader::Shader(bool filtered, std::size_t masks) : id_(glCreateProgram()) {
    std::string defines;
    if (filtered) defines += "#define FILTER\n";
    // With one mask the loop has a fixed end. With several its end is the uniform, so one program
    // serves any number from 2 to `mostMasks`.
    if (masks > 0) defines += masks == 1 ? "#define MASKS 1\n" : "#define MASKS maskCount\n";
    GLuint parts[] = {compile(GL_VERTEX_SHADER, defines, vertexShader),
                      compile(GL_FRAGMENT_SHADER, defines, fragmentShader)};
    for (GLuint part : parts)
        glAttachShader(id_, part);
    glLinkProgram(id_);
    // Attached shaders are only marked here; they go when the program does.
    for (GLuint part : parts)
        glDeleteShader(part);
    // Locations exist only after linking. A uniform that this form doesn't use gets -1, and OpenGL
    // silently ignores values set there, so the setters need not know the form.
    target_ = find("target");
    filterKind_ = find("filterKind");
    filterValue_ = find("filterValue");
    aspect_ = find("aspect");
    dark_ = find("dark");
    light_ = find("light");
    frame_ = find("frame");
    maskCount_ = find("maskCount");
    toMask_ = find("toMask");
    maskLimits_ = find("maskLimits");
    maskPage_ = find("maskPage");
}

Shader::~Shader() { glDeleteProgram(id_); }

int Shader::find(const char* name) const { return glGetUniformLocation(id_, name); }

void Shader::use(int width, int height) const {
    glUseProgram(id_);
    glUniform2f(target_, 2.0f / float(width), 2.0f / float(height));
}

void Shader::setFilter(const Filter& filter, const Box& frame) const {
    auto setColor = [](int place, Color c) {
        glUniform4f(place, float(c.r), float(c.g), float(c.b), float(c.a));
    };
    // The shader compares this with plain numbers, so the values of the enumeration have to agree
    // with those in `filtered`.
    glUniform1i(filterKind_, int(filter.kind));
    glUniform1f(filterValue_, float(filter.value));
    glUniform1f(aspect_, float(filter.aspect));
    setColor(dark_, filter.dark);
    setColor(light_, filter.light);
    glUniform4f(frame_, float(frame.left), float(frame.top), float(frame.right), float(frame.bottom));
}

void Shader::setMasks(const std::vector<MaskUse>& masks) const {
    // More than `mostMasks` would run past the arrays in the shader.
    glUniform1i(maskCount_, GLint(masks.size()));
    for (GLint i = 0; i < GLint(masks.size()); i++) {
        const MaskUse& mask = masks[std::size_t(i)];
        // Three columns of two: texture x is m[0] * x + m[2] * y + m[4], and y takes the odd ones.
        glUniformMatrix3x2fv(toMask_ + i, 1, GL_FALSE, mask.toMask.data());
        glUniform4fv(maskLimits_ + i, 1, mask.limits.data());
        glUniform1f(maskPage_ + i, mask.page);
    }
}
