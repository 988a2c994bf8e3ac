// What a fighter decides by himself, once a step: whom he fights, whether he walks or acts, and what comes
// next in his cycle.
#include "battle/fight.h"
#include "chara/motion_names.h"

namespace {

constexpr double crowding = CHARA_WIDTH / 4;  // mates who stand nearer step aside
constexpr double stageMinXdAdj = 100;         // nobody fights with his back so near to the far end

std::string skillMotion(int number) { return "skill" + std::to_string(number - 1); }

}  // namespace

void Fight::behave(Actor& actor, bool wasSpecialRunning) {
    bool isStopped = checkAbn(actor, Status::stop);
    // An action whose end was lost, since its motion was broken off.
    if (actor.actionMotion && !isStopped && actor.motion->name() == MotionName::idle &&
        actor.motion->frame() > 0)
        actor.actionMotion = false;
    if (walkOut) return walkOffStage(actor);
    if (isStopped || actor.noAction) return;
    if (actor.actionMotion || wasSpecialRunning || isSpecialRunning()) return;

    actor.atkInterval = std::max(0.0, actor.atkInterval - getCharaParams(actor, Stat::animSpeed));
    Actor* target = isContinueOffered ? nullptr : chooseTarget(actor);
    if (!target) {
        if (mode != FightMode::victoryPose) changeMotion(actor, MotionName::idle);
        return;
    }
    actor.direction = (target->x - actor.x) * actor.d() > 0 ? 1 : -1;
    if (mode < FightMode::victoryPose) followDecision(actor, *target);
    actor.imgXScale = std::copysign(actor.imgXScale, actor.cd());
}

// Who fights in front takes the nearest ahead of him; others, and the confused, simply the nearest. Distances
// are those to the near edge, as he faces now.
Actor* Fight::chooseTarget(const Actor& actor) const {
    auto nearest = [&](bool onlyAhead) {
        return nearestOf(sideList(opponents(actor)), [&](const Actor& candidate) {
            double dx = aimX(actor, candidate) - actor.x, dy = candidate.y - actor.y;
            if (&candidate == &actor || (onlyAhead && dx * actor.d() < 0)) return farAway;
            return std::sqrt(dx * dx + dy * dy);
        });
    };
    bool looksAhead = actor.sheet.line == Line::front && !checkAbn(actor, Status::confusion);
    Actor* ahead = looksAhead ? nearest(true) : nullptr;
    return ahead ? ahead : nearest(false);
}

// The nearest mate, when he stands too near.
Actor* Fight::crowdingMate(const Actor& actor) const {
    if (actor.clon) return nullptr;
    return nearestOf(sideList(actor.type), [&](const Actor& mate) {
        double dx = mate.x - actor.x, dy = mate.y - actor.y, distance = dx * dx + dy * dy;
        bool isCrowding = mate.index != actor.index && !mate.clon && distance <= crowding * crowding;
        return isCrowding ? distance : farAway;
    });
}

Fight::Decision Fight::decide(const Actor& actor, const Actor& target) const {
    double dx = aimX(actor, target) - actor.x, dy = target.y - actor.y;
    bool isOffStage = actor.x < STAGE_MIN_X || actor.x > STAGE_MAX_X || actor.startXpos != 0;
    bool isInRange =
        std::abs(dx) <= actor.range * actor.rangeAX && std::abs(dy) <= actor.range * actor.rangeAY;
    if (isOffStage || !isInRange) return Decision::approach;
    if (checkAbn(actor, Status::confusion)) return Decision::act;
    double margin = std::min(stageMinXdAdj, actor.range);
    bool isAtFarEdge = actor.type == Side::player ? actor.x >= STAGE_MAX_X - margin  //
                                                  : actor.x <= STAGE_MIN_X + margin;
    if (isAtFarEdge) return Decision::leaveFarEdge;
    if (crowdingMate(actor)) return Decision::spread;
    if (actor.sheet.line == Line::back || dx * actor.cd() >= 0) return Decision::act;
    return Decision::backAway;
}

void Fight::followDecision(Actor& actor, Actor& target) {
    actor.attackTarget = &target;
    if (actor.isInStartCycle && actor.openSkill) return beginOpeningSkill(actor);
    Decision decision = decide(actor, target);
    if (decision == Decision::act || losesPatience(actor, decision)) return act(actor);
    move(actor, target, decision);
}

// What sends him elsewhere (the far edge, a mate, a target at his back) can undo itself at every step. Who
// has been ready for a second without ever getting away strikes from where he stands.
bool Fight::losesPatience(Actor& actor, Decision decision) {
    constexpr int patience = 60, onHisWay = 10;  // steps
    actor.stepsOutOfReach = decision == Decision::approach ? actor.stepsOutOfReach + 1 : 0;
    bool isReady = actor.atkInterval <= 0 && actor.startXpos == 0 && actor.stepsOutOfReach < onHisWay;
    actor.stepsReady = isReady ? actor.stepsReady + 1 : 0;
    if (actor.stepsReady < patience || decision == Decision::approach) return false;
    actor.stepsReady = 0;
    return true;
}

// He slides to his place with a flourish and begins with a skill.
void Fight::beginOpeningSkill(Actor& actor) {
    std::string skill = skillMotion(std::exchange(actor.openSkill, 0));
    const Motion* open = actor.motion->motions().find("open");
    double place = std::exchange(actor.startXpos, 0);
    if (place && open)
        tweens.ownTransSet(actor,
                           {.time = open->lastFrame * 1000 / 30.0, .x = place, .holdsInSpecials = true});
    else if (place)
        actor.x = place;
    actor.actionMotion = true;
    changeMotion(actor, "open", [this, &actor, skill] {
        announceAction(actor, skill);
        changeMotion(actor, skill, [this, &actor] {
            actor.actionMotion = false;
            changeMotion(actor, MotionName::idle);
            actor.atkInterval = 0;
        });
    });
}

void Fight::act(Actor& actor) {
    iconFlashCheck(actor);
    if (wantsSpecial(actor)) {
        activateSpecial(actor);
    } else if (actor.atkInterval <= 0) {
        playCycle(actor);
    } else {
        changeMotion(actor, MotionName::idle);
    }
}

bool Fight::wantsSpecial(const Actor& actor) const {
    if (plan.isShared || !actor.special || !actor.specialFlag || actor.energy < MAX_ENERGY) return false;
    if (!canCast(actor, 1)) return false;
    return actor.type == Side::enemy || autoFlag || actor.sheet.dataIndex == "guest" ||
           checkAbn(actor, Status::confusion);
}

void Fight::playCycle(Actor& actor) {
    const Fighter& sheet = actor.sheet;
    if (sheet.startCycle.empty()) actor.isInStartCycle = false;
    const auto& cycle = actor.isInStartCycle ? sheet.startCycle : sheet.loopCycle;
    int entry = cycle[std::size_t(actor.cycleIndex)];
    if (++actor.cycleIndex == int(cycle.size())) {
        actor.cycleIndex = 0;
        actor.isInStartCycle = false;
    }

    if (entry < 0) {
        actor.atkInterval = getCharaParams(actor, Stat::maxatkInterval);
        return;
    }
    bool isSkill = entry > 0 && !checkAbn(actor, Status::skillIntercept) &&
                   !isIntercepted(actor, sheet.skills[std::size_t(entry - 1)].type);
    if (!isSkill && isIntercepted(actor, sheet.attackType)) return changeMotion(actor, MotionName::idle);
    beginAction(actor, isSkill ? skillMotion(entry) : MotionName::attack);
}

void Fight::beginAction(Actor& actor, std::string_view motion) {
    actor.atkInterval = getCharaParams(actor, Stat::maxatkInterval);
    actor.actionMotion = true;
    announceAction(actor, motion);
    constexpr bool again = true;  // his body may still hold the last pose of the same motion
    auto end = [&actor] { actor.actionMotion = false; };
    changeMotion(actor, motion, end, again);
}

void Fight::announceAction(Actor& actor, std::string_view motion) {
    addEN(actor, MAX_ENERGY * 0.1);
    tell([&](BattleWatcher& watcher) {
        watcher.onAction(actor, motion);
        if (motion != MotionName::attack) watcher.onEffect(actor, EffectKind::skill);
    });
}
