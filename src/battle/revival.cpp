#include "battle/fight.h"

namespace {

constexpr double entry = 100;            // he walks in from so far behind his place
constexpr double invincibleTime = 5000;  // ms
constexpr double rows[] = {240, 265, 215, 290, 190};

double depthOf(Line line) { return line == Line::front ? 0.5 : line == Line::middle ? 0.3 : 0.1; }

}  // namespace

// A hero stands in the place of the fallen one, with all his strength.
void Fight::revive(std::size_t place) {
    constexpr double adjustment = 100;
    Actor& fallen = *party[place];
    if (fallen.aliveFlag) return;
    fallen.alpha = 0;
    int nextIndex = playerIndex;
    Actor& actor = createChara(Side::player, plan.party[place]);
    playerIndex = nextIndex;
    actor.index = fallen.index;
    actor.hp = actor.sheet.maxhp;
    actor.energy = MAX_ENERGY;
    actor.startXpos = STAGE_MIN_X + adjustment * depthOf(actor.sheet.line);
    actor.x = actor.startXpos - entry;
    actor.y = rows[place % std::size(rows)];
    party[place] = &actor;
    changeMotion(actor, "walk");
    setAbnormal(actor, "invincible", {.time = invincibleTime});
    tell([&](BattleWatcher& watcher) { watcher.onRevival(fallen, actor); });
    iconFlashCheck(actor);
}
