/*
 * Runs one drawn fight step by step and returns the first thing that went wrong as text. Before
 * each step a random player may answer an offer to continue, walk on or call specials. After it
 * the referee is asked for a fault, and a twin fight, if wanted, takes the same step so that the
 * checksums can be compared. Fight and player draw from the one seed, so the twins should never
 * part.
 */
#include "arena/contest.h"

#include "arena/drawn_fight.h"
#include "battle/stage.h"

namespace {

class Player final : public BattleWatcher {
public:
    Player(Battle& battle, std::uint64_t seed) : battle_(battle), random_(seed) { battle.watch(*this); }

    void play() {
        // The offer is answered once, on the next call, and that call does nothing else.
        if (std::exchange(isAsked_, false))
            return random_.between(1, 2) == 1 ? battle_.continueFight() : battle_.giveUp();
        if (random_.between(1, 60) > 1) return;
        battle_.moveOn();
        for (Actor* actor : battle_.party())
            if (actor->specialFlag && random_.between(1, 3) == 1) battle_.callSpecial(*actor);
    }

private:
    void onContinueOffer() override { isAsked_ = true; }

    Battle& battle_;
    Random random_;
    bool isAsked_ = false;
};

// The player keeps a reference to the battle beside him, so the battle is declared first and the
// twin is built in place, not moved.
struct Fought {
    Fought(const localserver::Content& content, std::uint64_t seed)
        : battle(drawFight(content, seed)), player(battle, seed) {}

    void step() {
        player.play();
        battle.step();
    }

    Battle battle;
    Player player;
};

// Far longer than the clock of all waves: what waits for a special or for the player does not count there.
constexpr std::uint64_t mostSteps = 30 * 60 * fps;

}  // namespace

std::string contest(const localserver::Content& content, std::uint64_t seed, Census* census, bool twice) {
    Fought fight(content, seed);
    std::optional<Fought> other;
    if (twice) other.emplace(content, seed);
    Referee referee(fight.battle);
    fight.battle.watch(referee);
    if (census) fight.battle.watch(*census);

    while (!fight.battle.isOver()) {
        fight.step();
        if (!referee.fault().empty()) return referee.fault();
        if (fight.battle.steps() > mostSteps) return "the fight never ends";
        if (!other) continue;
        other->step();
        if (fight.battle.checksum() != other->battle.checksum())
            return "the same fight differs from step " + std::to_string(fight.battle.steps()) + " on";
    }
    // A broken battle also ends the loop, so it is told apart before the census counts it.
    if (fight.battle.outcome().end == BattleEnd::broken) return fight.battle.outcome().message;
    if (census) census->count(fight.battle);
    return "";
}
