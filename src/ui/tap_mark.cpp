/*
 * Draws two signs from the same "▼" glyph, flattened a little and kept moving and fading by a
 * repeated motion.
 */
#include "ui/tap_mark.h"

#include "shell/motions.h"
#include "ui/label.h"

void addTapMark(const Ref<Group>& parent, double x, double y) {
    auto mark =
        newText(parent, "▼", x, y,
                {.size = 11, .color = Color{255, 214, 120}, .outline = Outline::Kind::dark, .height = 1});
    mark->yScale = 0.8;
    // The mark lies directly in the parent, so the motion's goal is counted from y.
    repeatMotionB(mark, 600, {.y = y + 3, .alpha = 0.5});
}

void addTapArrow(const Ref<Group>& parent, double x, double y) {
    // Its box ends far above its tip, which hangs over small buttons.
    constexpr double top = 14;
    // A group of its own carries the position, so the motion's y of 5 counts from there.
    auto arrow =
        newText(Group::make(parent, x, y - top), "▼", 0, 0,
                {.size = 25, .color = Color{255, 50, 50}, .outline = Outline::Kind::white, .height = 1});
    arrow->yScale = 0.8;
    repeatMotionB(arrow, 1500, {.y = 5, .alpha = 0.3});
}
