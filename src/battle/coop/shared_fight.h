// SharedFight: the side of a fight that several devices must agree on. All of them work it out from one seed,
// so what one says the others know already; where a machine counts otherwise, the host's word holds.
#pragma once

#include "battle/battle.h"
#include "engine/value.h"

class SharedFight {
public:
    explicit SharedFight(Battle& battle);
    ~SharedFight();
    SharedFight(const SharedFight&) = delete;
    SharedFight& operator=(const SharedFight&) = delete;

    // Who it is on every device: his place in the party or wave; clones have numbers of their own behind
    // their master's.
    static std::string nameOf(const Actor& actor);
    Actor* find(const std::string& name) const;

    // What the last step has done to health and gauges: [{"dataIndex": ..., "damage": ...}]; `add` for
    // gauges.
    Value takeHealthOfStep() { return std::exchange(health_, {}); }
    Value takeGaugesOfStep() { return std::exchange(gauges_, {}); }
    // What the next step shall do instead; absent: whatever comes of it here.
    void expect(Value health, Value gauges);
    // How often both differed.
    int differences() const { return differences_; }
    // Machines differ by little. Who would fell a hero in good health, or move somebody across the stage, is
    // not believed, and nothing of that step is taken from him.
    bool isHostDoubtful() const { return isHostDoubtful_; }

    // All draws of this wave, by range, and how many there were in the whole fight: {"rs": ..., "ri": ...}.
    // Empty when none has come since the last call.
    Value::Members takeDraws();
    void follow(const Value& draws);
    // Who has dealt how much: {"player": {"57_10001": 300}, "enemy": {...}}.
    Value damageStats() const;

    // The fallen hero at that place of the party comes back.
    void revive(std::size_t place);
    void fell(Actor& actor, bool isSilent);
    // Where everybody stands, and how: for the host's snapshots.
    Value snapshot() const;
    void place(const Value& snapshot);
    // Health and gauges that the party takes into the next wave, by place from 1.
    Value carried(bool isHealth) const;
    void carry(const Value& health, const Value& gauges);
    // Nobody of the party stands.
    bool isPartyDown() const;
    void lose();

private:
    friend struct Fight;
    bool isCredible(const Value& health) const;
    void agreeOnHealth();
    void agreeOnGauges();

    Fight& fight_;
    Value health_, gauges_, expectedHealth_, expectedGauges_;
    int differences_ = 0;
    std::uint64_t toldDraws_ = 0;
    bool isHostDoubtful_ = false;
};
