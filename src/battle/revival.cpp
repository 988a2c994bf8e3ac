#include "battle/fight.h"
#include "chara/motion_names.h"

namespace {

constexpr double entryDistance = 100;    // he walks in from so far behind his place
constexpr double invincibleTime = 5000;  // ms
constexpr double rows[] = {240, 265, 215, 290, 190};

double placeOf(Line line) {
    return STAGE_MIN_X + (line == Line::front ? 50 : line == Line::middle ? 30 : 10);
}

}  // namespace

// A hero stands in the place of the fallen one, with all his strength.
void Fight::revive(std::size_t place) {
    Actor& fallen = *party[place];
    if (fallen.aliveFlag) return;
    fallen.alpha = 0;
    int nextIndex = playerIndex;
    Actor& actor = createChara(Side::player, plan.party[place]);
    playerIndex = nextIndex;
    actor.index = fallen.index;
    actor.hp = actor.sheet.maxhp;
    actor.energy = MAX_ENERGY;
    actor.startXpos = placeOf(actor.sheet.line);
    actor.x = actor.startXpos - entryDistance;
    actor.y = rows[place % std::size(rows)];
    party[place] = &actor;
    changeMotion(actor, MotionName::walk);
    setAbnormal(actor, Status::invincible, {.time = invincibleTime});
    tell([&](BattleWatcher& watcher) { watcher.onRevival(fallen, actor); });
    iconFlashCheck(actor);
}
