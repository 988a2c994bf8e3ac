/*
 * Builds SVG gradient definitions and hands back the url(#...) by which a shape refers to them.
 * Both call and onEllipse end in gradient, which writes a definition once and gives equal ones the
 * same name. The definitions gather in one string, so it is complete after the last request. The
 * palette is held by reference and must outlive the object.
 */
#include "art/paints.h"

#include "art/expression.h"
#include "art/markup.h"

#include <cmath>

namespace art {

namespace {

std::string stop(double offset, const std::string& colour, double opacity = 1) {
    return "<stop" + attribute("offset", text(offset)) + attribute("stop-color", colour) +
           (opacity < 1 ? attribute("stop-opacity", text(opacity)) : "") + "/>";
}

// From the top down at 0 degrees, from the left to the right at 90.
std::string direction(double degrees) {
    // Half the sine and cosine go to either side of the centre, so the line is 1 long at any
    // angle: 45 degrees runs from about (0.15, 0.15) to (0.85, 0.85).
    double x = std::sin(degrees * M_PI / 180) / 2, y = std::cos(degrees * M_PI / 180) / 2;
    return attribute("x1", text(0.5 - x)) + attribute("y1", text(0.5 - y)) + attribute("x2", text(0.5 + x)) +
           attribute("y2", text(0.5 + y));
}

}  // namespace

std::string Paints::plain(const std::string& colour) const {
    return palette_.knows(colour) ? palette_.tone(colour, "base") : colour;
}

std::optional<std::string> Paints::call(const std::string& function,
                                        const std::vector<std::string>& arguments) {
    if (function != "ramp" && function != "orb" && function != "fade" && function != "glow")
        return std::nullopt;
    // Throws std::out_of_range when a known function comes without a colour.
    const std::string& colour = arguments.at(0);
    auto tone = [&](const char* name) { return palette_.tone(colour, name); };
    double degrees = arguments.size() > 1 ? number(arguments[1]) : 0;
    if (function == "ramp") {
        return gradient("linearGradient", direction(degrees),
                        stop(0, tone("light")) + stop(0.5, tone("base")) + stop(1, tone("shade")));
    }
    if (function == "orb") {
        return gradient("radialGradient",
                        attribute("cx", "0.36") + attribute("cy", "0.3") + attribute("r", "0.75"),
                        stop(0, tone("shine")) + stop(0.25, tone("light")) + stop(0.6, tone("base")) +
                            stop(1, tone("shade")));
    }
    // Fade and glow pass on a colour the palette lacks as it stands, while the tones of ramp and
    // orb need a material or a colour like #4ba6ea.
    std::string shade = plain(colour);
    if (function == "fade")
        return gradient("linearGradient", direction(degrees), stop(0, shade) + stop(1, shade, 0));
    return gradient("radialGradient", attribute("cx", "0.5") + attribute("cy", "0.5") + attribute("r", "0.5"),
                    stop(0, shade) + stop(0.25, shade, 0.85) + stop(0.5, shade, 0.5) +
                        stop(0.75, shade, 0.16) + stop(1, shade, 0));
}

std::string Paints::onEllipse(const std::string& paint, double x, double y, double width, double height) {
    // Cuts off the wrapping and leaves "#paint-1", so the paint must be a result of this class and
    // not a plain colour.
    std::string original = paint.substr(4, paint.size() - 5);  // url(#paint-1)
    // A gradient inherits its geometry through href from one of the same kind, so the new element
    // has to match the old.
    bool isLinear =
        definitions_.find("<linearGradient" + attribute("id", original.substr(1))) != std::string::npos;
    // Maps the unit square onto the ellipse's box: centre (100, 50), 40 by 20 gives translate(80
    // 40)scale(40 20).
    std::string place = "translate(" + text(x - width / 2) + " " + text(y - height / 2) + ")scale(" +
                        text(width) + " " + text(height) + ")";
    return gradient(isLinear ? "linearGradient" : "radialGradient",
                    attribute("href", original) + attribute("gradientUnits", "userSpaceOnUse") +
                        attribute("gradientTransform", place),
                    "");
}

std::string Paints::gradient(const std::string& element, const std::string& geometry,
                             const std::string& stops) {
    // The id stays out of the key, or no two gradients would be equal; the closing tag keeps
    // linear and radial ones apart.
    std::string definition = geometry + ">" + stops + "</" + element + ">";
    auto [found, isNew] = names_.try_emplace(definition, "paint-" + std::to_string(names_.size() + 1));
    if (isNew) definitions_ += "<" + element + attribute("id", found->second) + definition;
    return "url(#" + found->second + ")";
}

}  // namespace art
