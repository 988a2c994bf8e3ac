#include "battle/fight.h"

Side Fight::opponents(const Actor& actor) {
    bool isReversed = checkAbn(actor, "confusion");
    return (actor.type == Side::player) == isReversed ? Side::player : Side::enemy;
}

// The edge of the candidate that is nearer to somebody who looks at him.
double Fight::aimX(const Actor& actor, const Actor& candidate) {
    return candidate.x - 0.3 * candidate.sizeWidth * actor.cd();
}

static Side sideOf(const Actor& actor, Whom whom) {
    Side opponents = Fight::opponents(actor);
    Side allies = opponents == Side::player ? Side::enemy : Side::player;
    bool isReversed = Fight::checkAbn(actor, "confusion");
    switch (whom) {
        case Whom::opponents:
            return opponents;
        case Whom::allies:
            return allies;
        case Whom::players:
            return isReversed ? Side::enemy : Side::player;
        case Whom::enemies:
            return isReversed ? Side::player : Side::enemy;
    }
    return opponents;
}

static bool isWithin(const Actor& actor, const Actor& candidate, Shape shape) {
    double dx = Fight::aimX(actor, candidate) - actor.x, dy = std::abs(candidate.y - actor.y);
    auto isInBox = [&](double across, double up) {
        return std::abs(dx) <= actor.range * across && dy <= actor.range * up && dx * actor.cd() >= 0;
    };
    switch (shape) {
        case Shape::all:
            return true;
        case Shape::range:
            return isInBox(actor.rangeAX, actor.rangeAY);
        case Shape::high:
            return isInBox(1, 1.5);
        case Shape::straightLine:
            return (candidate.x - actor.x) * actor.cd() >= 0 && dx * actor.cd() >= 0 &&
                   dy <= actor.range * 0.5;
        case Shape::around: {
            double edge = (actor.x <= candidate.x ? -0.3 : 0.3) * candidate.sizeWidth;
            return std::hypot(candidate.x + edge - actor.x, dy) <= actor.range;
        }
        case Shape::front:
            return candidate.sheet.line == Line::front;
        case Shape::middle:
            return candidate.sheet.line == Line::middle;
        case Shape::back:
            return candidate.sheet.line == Line::back;
        case Shape::males:
            return candidate.sheet.gender == 'm';
        case Shape::females:
            return candidate.sheet.gender == 'f';
        case Shape::flying:
            return candidate.sheet.fly;
        case Shape::walking:
            return !candidate.sheet.fly;
    }
    return false;
}

std::vector<Actor*> Fight::getInRangeTarget(const Actor& actor, Whom whom, Shape shape) const {
    std::vector<Actor*> found;
    if (!actor.isOnStage) return found;
    for (Actor* candidate : sideList(sideOf(actor, whom)))
        if (candidate->aliveFlag && isWithin(actor, *candidate, shape)) found.push_back(candidate);
    return found;
}

// Among equally near ones the rearmost.
Actor* Fight::nearestOpponent(const Actor& actor) const {
    Actor* nearest = nullptr;
    double best = 10000;
    for (Actor* candidate : sideList(opponents(actor))) {
        if (candidate == &actor || !candidate->aliveFlag) continue;
        double distance = std::hypot(candidate->x - actor.x, candidate->y - actor.y);
        if (distance > best) continue;
        best = distance;
        nearest = candidate;
    }
    return nearest;
}
