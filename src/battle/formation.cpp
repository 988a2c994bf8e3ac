#include "battle/fight.h"

namespace {

constexpr double rowSpacing = 40, baseRow = 240;
constexpr int rowSteps[] = {0, 1, 1, 2, 2, 3, 3};
constexpr double sideOffset = 180, entryDistance = 10;
constexpr double stagger = 40;  // steps: the first of a line is ready sooner, the others later

constexpr double depths[] = {30, 85, 120};  // of the lines, from the middle of the stage
// Lines with nobody before them move up.
constexpr double backMovesUp = 60, middleMovesUp = 42.5;
constexpr double apart = 10;  // in which the middle line comes in then

}  // namespace

void Fight::formUp(Side side) {
    auto actors = sideList(side);
    std::ranges::sort(actors, {}, [](const Actor* actor) { return std::pair(actor->range, actor->index); });
    std::array<int, 3> counts = {};
    double s = int(side);
    for (Actor* actor : actors) {
        int k = counts[std::size_t(actor->sheet.line)]++;
        double depth = depths[int(actor->sheet.line)] + 0.2 * actor->range;
        double row = rowSteps[k % 7] * rowSpacing;
        actor->x = STAGE_CENTRE_X - (sideOffset + depth + entryDistance) * s;
        actor->startXpos = std::clamp(STAGE_CENTRE_X - depth * s, STAGE_MIN_X, STAGE_MAX_X);
        actor->y = std::clamp(k % 2 == 0 ? baseRow - row : baseRow + row, STAGE_MIN_Y, STAGE_MAX_Y);
        actor->atkInterval += (k - 1) * stagger;
    }

    auto [front, middle, back] = counts;
    for (std::size_t i = 0; i < actors.size(); i++) {
        Actor& actor = *actors[i];
        if (counts[std::size_t(actor.sheet.line)] % 2 == 0) actor.y -= rowSpacing / 2;
        if (actor.sheet.line == Line::back && !front && !middle) {
            actor.x += backMovesUp * s;
            actor.startXpos += backMovesUp * s;
        }
        if (actor.sheet.line == Line::middle && !front) {
            actor.x += (middleMovesUp - apart * double(i + 1)) * s;
            actor.startXpos += middleMovesUp * s;
        }
    }
}
