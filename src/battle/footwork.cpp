#include "battle/fight.h"
#include "chara/motion_names.h"

namespace {

constexpr double MOVE_FACTOR = 0.048;  // points a step for each unit of speed
constexpr double entryHaste = 1.7;
constexpr double walkOutStep = 2.925;           // off the stage after a won wave
constexpr double leftEnd = 20, rightEnd = 300;  // whoever backs away heads for one of them

// To the right when there is no way to go.
Point towards(double dx, double dy) {
    double length = std::sqrt(dx * dx + dy * dy);
    return length > 0 ? Point{dx / length, dy / length} : Point{1, 0};
}

// By line: those who fight from behind come up more slowly, but sidle faster.
constexpr Point paces[] = {{1, 1}, {0.875, 1.25}, {0.75, 1.5}};

}  // namespace

void Fight::walkOffStage(Actor& actor) {
    endStatuses(actor);
    changeMotion(actor, MotionName::walk);
    actor.x += walkOutStep * getCharaParams(actor, Stat::animSpeed);
    actor.imgXScale = std::abs(actor.imgXScale);
}

void Fight::move(Actor& actor, Actor& target, Decision decision) {
    double speed = getCharaParams(actor, Stat::speed) * MOVE_FACTOR * getCharaParams(actor, Stat::animSpeed);
    if (decision != Decision::spread) changeMotion(actor, MotionName::walk);

    if (actor.startXpos != 0) {
        actor.x += towards(STAGE_CENTRE_X - actor.x, 0).x * speed * entryHaste;
        if ((actor.x - actor.startXpos) * actor.d() >= 0) actor.startXpos = 0;
        return;
    }
    Point way = {1, 0}, pace = {1, 1};
    if (decision == Decision::approach) {
        way = towards(aimX(actor, target) - actor.x, target.y - actor.y);
        pace = paces[int(actor.sheet.line)];
    } else if (decision == Decision::leaveFarEdge) {
        way = towards(STAGE_CENTRE_X - actor.x, 0);
    } else if (decision == Decision::backAway) {
        way = towards((actor.x <= target.x ? leftEnd : rightEnd) - actor.x, actor.y - target.y);
    } else if (const Actor* mate = crowdingMate(actor)) {
        double dx = actor.x - mate->x, dy = actor.y - mate->y;
        // Two on the very same spot go different ways, or they would never part.
        way = dx || dy ? towards(dx, dy) : Point{0, actor.index < mate->index ? -1.0 : 1.0};
    }
    actor.x = std::clamp(actor.x + way.x * speed * pace.x, STAGE_MIN_X, STAGE_MAX_X);
    actor.y = std::clamp(actor.y + way.y * speed * pace.y, STAGE_MIN_Y, STAGE_MAX_Y);
}
