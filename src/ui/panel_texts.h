// What the dense windows about heroes and equipment share: texts by their role, and colours by their meaning.
#pragma once

#include "ui/label.h"

namespace tone {
constexpr Color ink{73, 24, 0}, faint{134, 94, 58};   // on paper: values, and the names of values
constexpr Color power{255, 228, 70};                  // the total power, always outlined
constexpr Color total{112, 70, 40};                   // the strip behind it
constexpr Color who{62, 33, 18}, what{146, 104, 66};  // bars behind white names: the hero's, the weapon's
constexpr Color better{190, 210, 255, 170}, worse{255, 214, 204, 150};  // strips behind values that change
constexpr Color sunk{18, 8, 3, 120};                                    // lists and values within a window
constexpr Color dim{206, 178, 148};                                     // on it: whatever matters less
constexpr Color heading{255, 204, 112};                                 // over the parts of a window
constexpr Color open{40, 90, 190, 230}, shut{190, 40, 40, 230};         // labels that tell how long
}  // namespace tone

// Plain texts for paper, outlined labels for dark ground. Their edge stands at the given place; with `most`
// they are squeezed to that many points.
Ref<Text> leftText(const Ref<Group>& parent, const std::string& text, double left, double y, double size,
                   Color color = tone::ink, double most = 0);
Ref<Text> rightText(const Ref<Group>& parent, const std::string& text, double right, double y, double size,
                    Color color = tone::ink);
Ref<Text> leftLabel(const Ref<Group>& parent, const std::string& text, double left, double y, double size,
                    Color color = white, double most = 0);

// "衛兵の剣+2": a piece's name with its step of promotion.
std::string promotedName(const std::string& name, int color);
