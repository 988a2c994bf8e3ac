/*
 * Sets small square marks flush into an upper corner of a thumbnail whose origin is its middle.
 */
#include "ui/thumb_marks.h"

#include "shell/images.h"

void addCornerMark(const Ref<Group>& thumb, const std::string& file, double side, double bottom) {
    constexpr double size = 15;
    // Half the mark's size towards the middle: a side of -30 puts its centre at -22.5 and its edge
    // on the corner.
    double inwards = side < 0 ? size / 2 : -size / 2;
    auto mark = setImage(thumb, file, side + inwards, size / 2 - bottom);
    scaleToWidth(mark, size);
    mark->visible = !nonImg(mark);
}

void addAttributeMark(const Ref<Group>& thumb, int attribute, double right, double bottom) {
    if (attribute <= 0) return;
    addCornerMark(thumb, "image/ui/general/attribute/" + std::to_string(attribute) + ".png", right, bottom);
}
