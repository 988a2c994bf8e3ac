/*
 * Scales and shifts the stage so that the living fighters fill the width of the screen. Each step
 * of follow() goes a quarter of the way that is left, while rest() jumps straight back.
 */
#include "battle/view/camera.h"

void Camera::rest() {
    picture_->x = picture_->y = 0;
    picture_->xScale = picture_->yScale = 1;
}

void Camera::follow(int steps) {
    // Turned inside out, so that the first figure replaces them and an empty field is noticed
    // below.
    double left = 1e9, right = -1e9, top = 1e9, bottom = -1e9;
    std::set<Side> standing;
    for (const FigureView* figure : stage_.figures()) {
        const Actor& actor = figure->actor();
        if (!actor.aliveFlag) continue;
        standing.insert(actor.type);
        auto [x, y] = figure->place();
        left = std::min(left, x);
        right = std::max(right, x);
        // Who is done before the others still stands in the light.
        if (!isInSpecial(actor) && (actor.type == Side::enemy || figure->isHidden())) continue;
        top = std::min(top, y);
        bottom = std::max(bottom, y);
    }
    // When the last enemy has fallen it stays on him.
    if (standing.size() < 2 || right <= left || bottom < top) return;
    constexpr double margin = 40, easing = 0.25, middleY = 250;
    // The return above has ruled out a width of zero.
    double zoom = (screenWidth - 2 * margin) / (right - left);
    for (int i = 0; i < steps; i++) {
        // A zoom outside these bounds leaves the scale as it is.
        if (zoom > 0.75 && zoom < 1.25) picture_->xScale += easing * (zoom - picture_->xScale);
        picture_->yScale = picture_->xScale;
        double x = 160 - (left + right) / 2 + screenWidth * (1 - picture_->xScale) / 2;
        double y = middleY - (top + bottom) / 2 + screenHeight * (1 - picture_->yScale) / 2;
        picture_->x += easing * (x - picture_->x);
        picture_->y += easing * (y - picture_->y);
    }
}
