/*
 * Fights a planned battle step by step and turns what the battle reports into one line of JSON per
 * event. writeLog owns the loop: it counts the step, carries out the taps that are due, then lets
 * the battle step. The battle reports to FightLog, whose handlers gather the members of an event
 * and pass them to its write, which puts wave, step and event in front and hands the finished text
 * to the caller. An offer to continue is only noted by the log and answered by the loop.
 */
#include "arena/fight_log.h"

#include "battle/battle.h"

namespace {

// JSON knows neither infinity nor NaN, so both become null. Other numbers keep three decimals:
// 12.34567 becomes 12346 / 1000, written as 12.346. That keeps tiny differences in arithmetic out
// of a comparison of two logs.
Value rounded(double number) {
    if (!std::isfinite(number)) return nullptr;
    // -0.0004 becomes -0.4, which rounds to -0.0; adding 0.0 turns that into plain 0.
    return std::round(number * 1000) / 1000 + 0.0;  // never "-0"
}

std::string nameOf(const Actor& actor) {
    return (actor.type == Side::player ? "P" : "E") + std::to_string(actor.index);
}

Value nameOrNothing(const Actor* actor) { return actor ? Value(nameOf(*actor)) : Value(nullptr); }
Value textOrNothing(std::string_view text) { return text.empty() ? Value(nullptr) : Value(text); }
// A blow type is a single character, seen here as a text of length 1. Type 0 gives length 0 and so
// null.
Value typeOf(BlowType type) { return textOrNothing({&type, type ? 1u : 0u}); }

// Names in JSON are texts, so the number that is the key is written out: {20025: 3} becomes
// {"20025": 3}. The map hands its keys over in ascending order.
template <typename Key>
Value tally(const std::map<Key, int>& counts) {
    Value list = Value::object();
    for (const auto& [key, count] : counts)
        list.set(std::to_string(key), count);
    return list;
}

Value damageOf(const std::map<std::string, double>& dealt) {
    Value list = Value::object();
    for (const auto& [who, damage] : dealt)
        list.set(who, rounded(damage));
    return list;
}

// JSON with spaces, for people.
std::string spaced(const Value& value) {
    // Whatever is neither object nor list ends the recursion here. An absent value is written as
    // null, so that the line stays valid JSON.
    if (!value.isObject() && !value.isList()) return value.isAbsent() ? "null" : value.dump();
    std::string text;
    // This loop serves lists, the next one objects. For an object items() has to give nothing, or
    // its values would stand among the members without a name. {"a":[1,2]} comes out as {"a": [1,
    // 2]}.
    for (const Value& item : value.items())
        text += (text.empty() ? "" : ", ") + spaced(item);
    if (value.isList()) return "[" + text + "]";
    // The name goes through dump() as well, which puts it in quotes and escapes what needs it.
    for (const auto& [name, member] : value.members())
        text += (text.empty() ? "" : ", ") + Value(name).dump() + ": " + spaced(member);
    return "{" + text + "}";
}

class FightLog final : public BattleWatcher {
public:
    FightLog(const Battle& battle, const std::function<void(const std::string&)>& write)
        : battle_(battle), write_(write) {}

    int step() const { return step_; }
    void countStep() { step_++; }
    bool isContinueOffered() const { return isContinueOffered_; }
    // Taking the flag down is what ends the offer. Left up, it would make writeLog answer the same
    // offer again after the next step.
    void writeContinue() {
        isContinueOffered_ = false;
        write("continue", {});
    }

private:
    // The members are taken by value because they are moved into the line. An event with nothing
    // to add passes {} and gets the three common members alone.
    void write(const char* event, Value::Members members) {
        Value line = Value::object({{"wave", battle_.wave()}, {"step", step_}, {"event", event}});
        for (auto& [name, value] : members)
            line.set(name, std::move(value));
        write_(spaced(line));
    }

    // Players first, by their places.
    std::vector<const Actor*> living() const {
        std::vector<const Actor*> actors;
        for (StageObject* object : battle_.stage())
            if (const Actor* actor = asActor(object); actor && actor->aliveFlag) actors.push_back(actor);
        // The negated d() puts the side with the larger d() in front, and the index decides within
        // a side. The order in which the stage happens to keep its objects therefore never shows
        // in the log.
        std::ranges::sort(actors, {},
                          [](const Actor* actor) { return std::pair(-actor->d(), actor->index); });
        return actors;
    }

    void onWave(int) override {
        // Must come before write, so that the line of a new wave bears step 0 and not the last
        // step of the wave before.
        step_ = 0;
        Value actors = Value::list();
        for (const Actor* actor : living())
            actors.push(Value::object({{"who", nameOf(*actor)},
                                       {"no", actor->sheet.no},
                                       {"x", rounded(actor->x)},
                                       {"y", rounded(actor->y)},
                                       {"goal", rounded(actor->startXpos)},
                                       {"hp", rounded(actor->hp)},
                                       {"en", rounded(actor->energy)},
                                       {"interval", rounded(actor->atkInterval)}}));
        write("wave", {{"rules", battle_.plan().stageRule}, {"actors", actors}});
    }

    void onStep() override {
        // A state is written at steps 60, 120, 180 and so on. Step 0 needs a test of its own
        // because 0 % 60 is 0 too. The count stands still while the battle isn't running, so
        // without the first test a pause at step 60 would write the same state again at every
        // step.
        if (!battle_.isRunning() || !step_ || step_ % 60) return;
        Value actors = Value::list();
        for (const Actor* actor : living())
            actors.push(Value::object({{"who", nameOf(*actor)},
                                       {"x", rounded(actor->x)},
                                       {"y", rounded(actor->y)},
                                       {"hp", rounded(actor->hp)},
                                       {"en", rounded(actor->energy)},
                                       {"motion", actor->motion->name()},
                                       {"target", nameOrNothing(actor->attackTarget)}}));
        write("state", {{"timeLeft", battle_.timeLeft()}, {"actors", actors}});
    }

    void onAction(Actor& actor, std::string_view motion) override {
        write("action",
              {{"who", nameOf(actor)}, {"motion", motion}, {"target", nameOrNothing(actor.attackTarget)}});
    }

    void onAttack(Actor& by, const std::vector<Actor*>& targets, double power, BlowType type,
                  int atb) override {
        Value names = Value::list();
        for (const Actor* target : targets)
            names.push(nameOf(*target));
        write("attack", {{"by", nameOf(by)},
                         {"power", rounded(power)},
                         {"type", typeOf(type)},
                         {"atb", atb},
                         {"targets", names}});
    }

    void onHit(const Hit& hit) override {
        // The number of the kind is the index, so this order must follow that of the enum. The
        // empty first text becomes null through textOrNothing.
        constexpr std::string_view kinds[] = {"", "strong", "weak"};
        write("hit", {{"by", nameOf(hit.by)},
                      {"who", nameOf(hit.who)},
                      {"damage", rounded(hit.damage)},
                      {"critical", hit.critical},
                      {"kind", textOrNothing(kinds[int(hit.kind)])},
                      {"killed", hit.killed}});
    }

    void onMiss(Actor& by, Actor& who, bool isDodged) override {
        write("miss", {{"by", nameOf(by)}, {"who", nameOf(who)}, {"why", isDodged ? "dodge" : "zero"}});
    }

    void onBarrier(Actor& by, Actor& who, double absorbed) override {
        write("barrier", {{"by", nameOf(by)},
                          {"who", nameOf(who)},
                          {"absorbed", rounded(absorbed)},
                          {"left", rounded(who.barrier)}});
    }

    void onPush(Actor& actor, double power) override {
        write("push", {{"who", nameOf(actor)}, {"power", rounded(power)}});
    }

    void onFlinch(Actor& actor, bool light) override {
        write("flinch", {{"who", nameOf(actor)}, {"light", light}});
    }

    // Given a StatusEntry, nameOf is another overload than the one above, which names actors.
    void onStatus(Actor& actor, const StatusEntry& entry) override {
        write("status", {{"who", nameOf(actor)},
                         {"key", nameOf(entry)},
                         {"steps", rounded(entry.time)},
                         {"power", rounded(entry.power)}});
    }

    void onStatusEnd(Actor& actor, const StatusEntry& entry) override {
        write("statusEnd", {{"who", nameOf(actor)}, {"key", nameOf(entry)}});
    }

    void onHp(Actor& actor, double change) override {
        write("hp", {{"who", nameOf(actor)}, {"change", rounded(change)}, {"hp", rounded(actor.hp)}});
    }

    void onGauge(Actor& actor, double change) override {
        write("gauge", {{"who", nameOf(actor)}, {"change", rounded(change)}, {"en", rounded(actor.energy)}});
    }

    void onReady(Actor& actor) override { write("ready", {{"who", nameOf(actor)}}); }
    void onSpecial(Actor& actor) override { write("special", {{"who", nameOf(actor)}}); }
    void onSpecialEnd(Actor& actor) override { write("specialEnd", {{"who", nameOf(actor)}}); }
    void onDeath(Actor& actor, bool) override { write("death", {{"who", nameOf(actor)}}); }
    void onArrow() override { write("arrow", {}); }
    // Only a note. The answer waits for writeLog, so that continueFight and giveUp are called
    // between two steps and not from inside the battle's own report.
    void onContinueOffer() override { isContinueOffered_ = true; }

    Value damage() const {
        return Value::object({{"player", damageOf(battle_.outcome().damagePlayer)},
                              {"enemy", damageOf(battle_.outcome().damageEnemy)}});
    }

    void onWaveWon() override { write("waveWon", {{"timeLeft", battle_.timeLeft()}, {"damage", damage()}}); }

    void onEnd() override {
        const BattleOutcome& outcome = battle_.outcome();
        // Every end but won and broken is called lost here, so running out of time and giving up
        // can't be told apart by this member.
        const char* result = outcome.end == BattleEnd::won      ? "won"
                             : outcome.end == BattleEnd::broken ? "broken"
                                                                : "lost";
        Value::Members members = {{"result", result},
                                  {"stars", outcome.survivorStars},
                                  {"kills", tally(outcome.killTally)},
                                  {"drops", tally(outcome.dropTally)},
                                  {"gold", rounded(outcome.goldEarned)},
                                  {"damage", damage()},
                                  {"timeLeft", outcome.timeLeft}};
        // The member is there only when the battle left a message; readers of the log can't count
        // on it.
        if (!outcome.message.empty()) members.emplace_back("message", outcome.message);
        write("end", std::move(members));
    }

    const Battle& battle_;
    // A reference, like battle_: the log owns neither, and both must outlive it. In writeLog they
    // do.
    const std::function<void(const std::string&)>& write_;
    int step_ = 0;
    bool isContinueOffered_ = false;
};

void carryOut(Battle& battle, const std::string& tap) {
    if (tap == "arrow") battle.moveOn();
    // A tap that fits no dataIndex in the party does nothing. One that fits several heroes calls
    // the special of each.
    for (Actor* actor : battle.party())
        if (actor->sheet.dataIndex == tap) battle.callSpecial(*actor);
}

}  // namespace

void writeLog(const PlannedFight& fight, const std::function<void(const std::string& line)>& write) {
    Battle battle(fight.plan);
    FightLog log(battle, write);
    battle.watch(log);
    while (battle.outcome().end == BattleEnd::none) {
        // Counted before the taps and before the step itself, so a wave's first running step is
        // number 1 and a tap for step 300 comes just before the 300th is fought.
        if (battle.isRunning()) log.countStep();
        // Wave, step and isRunning are tested anew for each tap, because an earlier tap of the
        // same step can change the state of the battle. Taps of one step are carried out in the
        // order of the list.
        for (const auto& [wave, step, tap] : fight.taps)
            if (battle.isRunning() && wave == battle.wave() && step == log.step()) carryOut(battle, tap);
        battle.step();
        if (!log.isContinueOffered()) continue;
        // With two continues bought, offers are accepted while the outcome counts 0 or 1 and
        // refused at 2.
        if (battle.outcome().continues < fight.continues) {
            // Written first, so that the line stands before anything that continueFight reports.
            log.writeContinue();
            battle.continueFight();
        } else {
            battle.giveUp();
        }
    }
}
