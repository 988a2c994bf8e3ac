// Shader: the program that colours each pixel. It comes in six forms: with or without a filter, and with no
// mask, with one, which is much quicker than a loop, or with several.
// Only Painter includes this.
#pragma once

#include "engine/filter.h"

#include <array>
#include <vector>

// A mask as the shader needs it.
struct MaskUse {
    std::array<float, 6> toMask;  // from pixels of the target to texture coordinates
    std::array<float, 4> limits;  // the mask's picture on its page
    float page;
};

class Shader {
public:
    static constexpr std::size_t mostMasks = 8;  // within one another

    Shader(bool filtered, std::size_t masks);
    ~Shader();
    Shader(const Shader&) = delete;
    Shader& operator=(const Shader&) = delete;

    // From now on triangles are drawn by this one, on a target of that size.
    void use(int width, int height) const;
    // `frame` is the place of the filtered picture, in texture coordinates.
    void setFilter(const Filter& filter, const Box& frame) const;
    void setMasks(const std::vector<MaskUse>& masks) const;

private:
    int find(const char* name) const;

    unsigned id_;
    int target_, filterKind_, filterValue_, aspect_, dark_, light_, frame_, maskCount_, toMask_, maskLimits_,
        maskPage_;
};
