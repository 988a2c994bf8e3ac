// The stage as it is seen leans: each row stands a little to the right of the one behind it, so that fighters
// whom the rules place in one column don't hide each other. The rules know nothing of it.
#pragma once

#include "battle/stage.h"

#include <algorithm>

// The rules let archers stand half outside at the right. They are drawn inside; whoever comes from there
// passes the edge the faster for it.
inline double inSight(double x) {
    constexpr double still = 260, edge = screenWidth, drawnEdge = 300, outside = 380;
    if (x <= still || x >= outside) return x;
    return x < edge ? still + (x - still) * (drawnEdge - still) / (edge - still)
                    : outside - (outside - x) * (outside - drawnEdge) / (outside - edge);
}

// Where something at `x` is drawn whose body has its middle at that height. At the left the far row stays in
// its place, at the right the near one, so that nobody leans out of the picture.
inline double leant(double x, double height) {
    constexpr double lean = 0.4, farRow = 152, nearRow = 232, left = 24, right = 302;
    double still = farRow + (nearRow - farRow) * x / screenWidth;
    return inSight(x +
                   std::clamp(lean * (height - still), -std::max(0.0, x - left), std::max(0.0, right - x)));
}

// And the rows are drawn further apart than the rules place them: the ground below them is free.
inline double spread(double feet) { return 254 + 1.6 * (feet - 240); }

inline double seenY(const Actor& actor) { return spread(actor.y); }

inline double seenX(const Actor& actor) { return leant(actor.x, actor.y - CHARA_HEIGHT / 2); }

// Shots, and whatever shines over somebody's head, have the depth of his body. Rocks lie before everybody.
inline double seenX(const StagePicture& picture) {
    if (picture.ground) return leant(picture.x, *picture.ground - CHARA_HEIGHT / 2);
    bool isAtBody = picture.depth > STAGE_MIN_Y - CHARA_HEIGHT && picture.depth < STAGE_MAX_Y;
    return leant(picture.x, isAtBody ? picture.depth : picture.y);
}

// Shots fly at the height of a body's middle. What stands at somebody keeps its height over his feet.
inline double seenY(const StagePicture& picture) {
    if (picture.ground) return spread(*picture.ground) + picture.y - *picture.ground;
    return spread(picture.y + CHARA_HEIGHT / 2) - CHARA_HEIGHT / 2;
}
