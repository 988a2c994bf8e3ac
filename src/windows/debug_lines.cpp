/*
 * Stacks lines of text on the stage in sandbox builds, in a group made on first use and again
 * after a deletion.
 */
#include "windows/debug_lines.h"

#include "shell/setting.h"
#include "ui/label.h"

namespace {

Ref<Group> lines;

}  // namespace

void tamu_drawText(const std::string& text) {
    if (!setting().sandbox) return;
    if (!alive(lines)) lines = Group::make(stage());
    // The number of lines present gives the place: the first is at 10, the third at 30.
    double y = 10 + 10 * double(lines->children().size());
    placeLeft(newText(lines, text, 0, y, {.size = 8, .outline = Outline::Kind::dark}), 10);
}

void tamu_deleteText() { del(lines); }
