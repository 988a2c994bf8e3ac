// The gradients of one picture: templates ask for them by function, ramp(gold), and get "url(#paint-1)".
#pragma once

#include "art/palette.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

namespace art {

class Paints {
public:
    explicit Paints(const Palette& palette) : palette_(palette) {}

    // The plain colour that a name of the palette stands for; anything else as it is.
    std::string plain(const std::string& colour) const;
    // ramp, orb, fade, glow; absent for any other function.
    std::optional<std::string> call(const std::string& function, const std::vector<std::string>& arguments);
    // The same paint laid on a circle or ellipse by its own measures. The renderer takes the box round a
    // turned one too large, and lights would end in a hard line.
    std::string onEllipse(const std::string& paint, double x, double y, double width, double height);
    // What stands between <defs> and </defs>.
    const std::string& definitions() const { return definitions_; }

private:
    std::string gradient(const std::string& element, const std::string& geometry, const std::string& stops);

    const Palette& palette_;
    std::string definitions_;
    std::map<std::string, std::string> names_;  // definition → name
};

}  // namespace art
