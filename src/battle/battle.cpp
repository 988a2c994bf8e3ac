/*
 * Gives the outside a narrow way into Fight, which holds the whole state; most calls go straight
 * through. A hold is kept apart from the fight's mode: mode() shows it as paused, but release()
 * ends it, while resume() ends only a real pause. The two can therefore overlap without one
 * undoing the other.
 */
#include "battle/battle.h"

#include "battle/fight.h"

Battle::Battle(BattlePlan plan) : fight_(std::make_unique<Fight>(*this, std::move(plan))) {}
// Defined here because the unique_ptr needs the complete Fight to delete it.
Battle::~Battle() = default;

// Only the address is kept, so a watcher must be taken out before it dies.
void Battle::watch(BattleWatcher& watcher) { fight_->watchers.push_back(&watcher); }
void Battle::unwatch(BattleWatcher& watcher) { std::erase(fight_->watchers, &watcher); }

void Battle::step() { fight_->step(); }
void Battle::setSpeed(double speed) { fight_->masterSpeed = speed; }
bool Battle::skip() const { return fight_->skip(); }
// Relies on the order of FightMode: `won` and whatever follows it count as over.
bool Battle::isOver() const { return fight_->mode >= FightMode::won; }
const BattleOutcome& Battle::outcome() const { return fight_->outcome; }

FightMode Battle::mode() const {
    return fight_->mode == FightMode::running && fight_->isHeld ? FightMode::paused : fight_->mode;
}
bool Battle::isRunning() const { return fight_->isRunning() && !fight_->isHeld; }
int Battle::wave() const { return fight_->wave; }
int Battle::waveCount() const { return int(fight_->plan.waves.size()); }
int Battle::timeLeft() const { return fight_->timeLeft; }
std::uint64_t Battle::steps() const { return fight_->steps; }
std::uint64_t Battle::checksum() const { return fight_->checksum(); }

// The release comes first, so the call that ends the lesson's hold can fire the special itself.
bool Battle::callSpecial(Actor& actor) {
    // The lesson on specials holds the fight until the player calls one.
    if (fight_->plan.stageRule == StageRule::lessonOnSpecials && fight_->wave == 2) release();
    return !fight_->isHeld && fight_->activateSpecial(actor);
}

bool Battle::moveOn() {
    // Takes the arrow away while asking for it, so a second tap gets false.
    if (!std::exchange(fight_->isArrowShown, false)) return false;
    fight_->walkOut = true;
    return true;
}

void Battle::fillGauge(Actor& actor) { fight_->addENResultFunc(actor, MAX_ENERGY); }
void Battle::setAuto(bool on) { fight_->autoFlag = on; }
bool Battle::isAuto() const { return fight_->autoFlag; }

// Does nothing during a special or outside a running fight.
void Battle::pause() {
    if (fight_->isRunning() && !fight_->isSpecialRunning()) fight_->mode = FightMode::paused;
}

void Battle::resume() {
    // The check keeps a late call from setting a finished fight running again.
    if (fight_->mode == FightMode::paused) fight_->mode = FightMode::running;
}

void Battle::giveUp() { fight_->giveUp(); }
void Battle::continueFight() { fight_->continueFight(); }

// A flag, not a count: one release ends several holds.
void Battle::hold() { fight_->isHeld = true; }
void Battle::release() { fight_->isHeld = false; }

const std::vector<StageObject*>& Battle::stage() const { return fight_->mainGroup; }
const std::vector<Actor*>& Battle::party() const { return fight_->party; }
bool Battle::isSpecialRunning() const { return fight_->isSpecialRunning(); }
// Turns false again once the special is over, even though the fight stays decided.
bool Battle::isDecided() const { return fight_->isDecided && fight_->isSpecialRunning(); }
const BattlePlan& Battle::plan() const { return fight_->plan; }
