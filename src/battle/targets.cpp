/*
 * Finds the fighters whom an actor's blow or skill can reach. The wish for a side is first turned
 * into a real side, with confusion taken into account; then that side's list is filtered by a
 * shape measured from the actor. The lists come from rebuildSideLists and are as fresh as its last
 * run, which is why life is checked again here.
 */
#include "battle/fight.h"

// A confused actor stands in the list of his own opponents.
Side Fight::opponents(const Actor& actor) {
    return checkAbn(actor, Status::confusion) ? actor.type : otherSide(actor.type);
}

// The edge of the candidate that is nearer to somebody who looks at him.
double Fight::aimX(const Actor& actor, const Actor& candidate) {
    return candidate.x - 0.3 * candidate.sizeWidth * actor.cd();
}

// The confused take one side for the other.
Side Fight::resolveSide(const Actor& actor, Whom whom) {
    bool isReversed = checkAbn(actor, Status::confusion);
    switch (whom) {
        case Whom::opponents:
            return opponents(actor);
        case Whom::allies:
            return otherSide(opponents(actor));
        case Whom::players:
            return isReversed ? Side::enemy : Side::player;
        case Whom::enemies:
        case Whom::target:  // when nobody is given
            return isReversed ? Side::player : Side::enemy;
    }
    return actor.type;
}

static bool isWithin(const Actor& actor, const Actor& candidate, Shape shape) {
    double dx = Fight::aimX(actor, candidate) - actor.x, dy = std::abs(candidate.y - actor.y);
    // With range 100, Shape::high reaches 100 points across, to the candidate's edge, and 150 up
    // or down, to his feet.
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
            // No limit across, but both his feet and his edge must lie on the side that cd()
            // gives.
            return (candidate.x - actor.x) * actor.cd() >= 0 && dx * actor.cd() >= 0 &&
                   dy <= actor.range * 0.5;
        case Shape::around: {
            // Here the nearer edge depends on where the two stand, not on cd(): from x = 100 to a
            // candidate at 160 with a width of 100 it is 130, so 30 points away.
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

std::vector<Actor*> Fight::getInRangeTarget(const Actor& actor, Whom whom, Shape shape, Actor* pointa) const {
    std::vector<Actor*> found;
    if (!actor.isOnStage) return found;
    // A named vector, so that the reference below can bind to it or to a side's list without a
    // copy. A given target is taken whatever his side, even by the confused.
    const std::vector<Actor*> given(pointa ? 1 : 0, pointa);
    const auto& candidates = whom == Whom::target && pointa ? given : sideList(resolveSide(actor, whom));
    for (Actor* candidate : candidates)
        if (candidate->aliveFlag && isWithin(actor, *candidate, shape)) found.push_back(candidate);
    return found;
}

Actor* Fight::nearestOpponent(const Actor& actor) const {
    return nearestOf(sideList(opponents(actor)), [&](const Actor& candidate) {
        // Confused, he would find himself at distance 0 and be his own nearest opponent.
        return &candidate == &actor ? farAway : std::hypot(candidate.x - actor.x, candidate.y - actor.y);
    });
}
