/*
 * Compares this device's fight with what the host tells and takes over his version where the two
 * differ. Lockstep hands over the changes of a step through expect(); agreeOnHealth and
 * agreeOnGauges write down the local queues, then replace them if the text differs. Deaths,
 * positions and values carried into the next wave are corrected by separate calls. Actors are
 * matched by nameOf, so names have to come out the same on all devices. A word too far from the
 * local fight is refused and sets isHostDoubtful_, upon which a guest's Lockstep goes on alone.
 */
#include "battle/coop/shared_fight.h"

#include "battle/fight.h"

namespace {

// The queue as the others can read it.
template <typename Entry>
Value written(const std::vector<Entry>& queue, const char* field, double Entry::*amount) {
    // Actors are written by name, as pointers have no meaning on another device.
    Value list = Value::list();
    for (const Entry& entry : queue)
        list.push(Value::object({{"dataIndex", SharedFight::nameOf(*entry.chara)}, {field, entry.*amount}}));
    return list;
}

// Entries whose actor is not alive here, or whose amount is missing or not finite, are dropped.
template <typename Entry>
std::vector<Entry> readQueue(const SharedFight& fight, const Value& list, const char* field) {
    std::vector<Entry> queue;
    for (const Value& entry : list.items())
        if (Actor* actor = fight.find(entry["dataIndex"].text("")))
            if (auto amount = entry[field].num(); amount && std::isfinite(*amount)) {
                Entry change = {};
                change.chara = actor;
                // Health changes have a field damage and gauge changes a field add; the choice is
                // made when the template is compiled.
                if constexpr (requires { change.damage; })
                    change.damage = *amount;
                else
                    change.add = *amount;
                queue.push_back(change);
            }
    return queue;
}

// Strictly more than 30 percent: of 1000 points, 301 are healthy and 300 are not.
bool isHealthy(const Actor& actor, double hp) { return hp > 0.3 * actor.sheet.maxhp; }

}  // namespace

// The fight keeps a bare pointer to this object until the destructor clears it, so the fight must
// live longer.
SharedFight::SharedFight(Battle& battle) : fight_(*battle.fight_) { fight_.shared = this; }
SharedFight::~SharedFight() { fight_.shared = nullptr; }

std::string SharedFight::nameOf(const Actor& actor) {
    if (!actor.master) return actor.sheet.dataIndex;
    // Adds the serial to the master's name: the actor with serial 2 of "a" is "a+2", and one with
    // serial 1 that belongs to it is "a+2+1".
    return nameOf(*actor.master) + "+" + std::to_string(actor.serial);
}

Actor* SharedFight::find(const std::string& name) const {
    // The fallen are skipped, so corrections by name cannot touch them.
    for (StageObject* object : fight_.mainGroup)
        if (Actor* actor = asActor(object); actor && actor->aliveFlag && nameOf(*actor) == name) return actor;
    return nullptr;
}

void SharedFight::expect(Value health, Value gauges) {
    expectedHealth_ = std::move(health);
    expectedGauges_ = std::move(gauges);
}

bool SharedFight::isCredible(const Value& health) const {
    // Summed per actor, because one step can hold several changes for the same one and only the
    // total decides.
    std::map<const Actor*, double> told, counted;
    for (const Value& entry : health.items())
        if (Actor* actor = find(entry["dataIndex"].text(""))) told[actor] += entry["damage"].num(0);
    for (const Fight::HpChange& change : fight_.hpQueue)
        counted[change.chara] += change.damage;
    return std::ranges::none_of(told, [&](const auto& entry) {
        const Actor& actor = *entry.first;
        bool wouldFall = actor.type == Side::player && !actor.clon && actor.hp + entry.second <= 0;
        // Amounts are added to hp, so damage is negative. Example with 500 of 1000 points: the
        // host tells -520, which would kill. If -40 was counted here, 460 remain, which is
        // healthy, and the word is refused. With -250 counted, 250 remain and it is believed.
        return wouldFall && isHealthy(actor, actor.hp + counted[&actor]);
    });
}

void SharedFight::agreeOnHealth() {
    // Written before any replacement, so it holds what this device has counted itself.
    health_ = written(fight_.hpQueue, "damage", &Fight::HpChange::damage);
    // Taken out, so that an expectation serves for one step and cannot be applied to a later one.
    Value expected = std::exchange(expectedHealth_, {});
    // Comparing the text also notices another order of the entries. An absent value means that no
    // word came, while an empty list says that nothing happened.
    if (expected.isAbsent() || expected.dump() == health_.dump()) return;
    if (!isCredible(expected)) {
        isHostDoubtful_ = true;
        return;
    }
    differences_++;
    fight_.hpQueue = readQueue<Fight::HpChange>(*this, expected, "damage");
}

void SharedFight::agreeOnGauges() {
    gauges_ = written(fight_.enQueue, "add", &Fight::EnergyChange::add);
    Value expected = std::exchange(expectedGauges_, {});
    // Unlike health, gauges are taken over without a test of credibility.
    if (expected.isAbsent() || expected.dump() == gauges_.dump()) return;
    differences_++;
    fight_.enQueue = readQueue<Fight::EnergyChange>(*this, expected, "add");
}

Value::Members SharedFight::takeDraws() {
    // Stores the present count and compares it with the former one. If nothing was drawn since the
    // last call there is nothing to tell.
    if (std::exchange(toldDraws_, fight_.random.count()) == fight_.random.count()) return {};
    Value draws = Value::object(), counts = Value::object();
    for (const auto& [range, drawn] : fight_.random.ofWave())
        draws.set(range, Value::list({drawn.begin(), drawn.end()}));
    for (const auto& [range, count] : fight_.random.counts())
        counts.set(range, count);
    return {{"rs", draws.dump()}, {"ri", counts.dump()}};
}

void SharedFight::follow(const Value& draws) {
    RecordedRandom::Draws told;
    for (const auto& [range, drawn] : draws.members())
        for (const Value& value : drawn.items())
            told[range].push_back(value.whole());
    fight_.random.follow(std::move(told));
}

Value SharedFight::damageStats() const {
    auto written = [](const std::map<std::string, double>& dealt) {
        Value all = Value::object();
        for (const auto& [name, damage] : dealt)
            all.set(name, damage);
        return all;
    };
    return Value::object(
        {{"player", written(fight_.outcome.damagePlayer)}, {"enemy", written(fight_.outcome.damageEnemy)}});
}

void SharedFight::revive(std::size_t place) {
    // The place is a position in the party counted from 0, not the actor's index. Places outside
    // the party are ignored.
    if (fight_.isRunning() && place < fight_.party.size()) fight_.revive(place);
}

void SharedFight::fell(Actor& actor, bool isSilent) {
    // A hero of the party who is healthy here is not felled on the host's word. Enemies and clones
    // fall regardless of their health.
    if (actor.type == Side::player && !actor.clon && isHealthy(actor, actor.hp)) {
        isHostDoubtful_ = true;
        return;
    }
    differences_++;
    fight_.deadFunc(actor, isSilent ? Fight::Death::silent : Fight::Death::loud);
}

Value SharedFight::snapshot() const {
    Value all = Value::object();
    // Fallen actors are included with their flag, though place() finds only the living and reads
    // nothing but x and y.
    for (const StageObject* object : fight_.mainGroup)
        if (object->objtype == StageObject::Kind::actor) {
            const auto& actor = static_cast<const Actor&>(*object);
            all.set(nameOf(actor), Value::object({{"aliveFlag", actor.aliveFlag},
                                                  {"hp", actor.hp},
                                                  {"energy", actor.energy},
                                                  {"x", actor.x},
                                                  {"y", actor.y},
                                                  {"motionFrame", actor.motionFrame},
                                                  {"nowAnim", actor.motion->name()},
                                                  {"frame", actor.motion->frame()}}));
        }
    return all;
}

// Numbers lose their last digits on the way; what differs by less is the same place.
void SharedFight::place(const Value& snapshot) {
    constexpr double tiny = 1e-6, far = 100;
    for (const auto& [name, state] : snapshot.members()) {
        Actor* actor = find(name);
        if (!actor) continue;
        for (auto [value, told] : {std::pair(&actor->x, state["x"].num()), {&actor->y, state["y"].num()}}) {
            if (!told || std::abs(*told - *value) < tiny) continue;
            // Written as a negation so that a value that is not a number counts as too far as
            // well. From x = 200, a told 250 is taken over, while 300 or more raises doubt and
            // leaves the actor where he is.
            if (!(std::abs(*told - *value) < far)) {
                isHostDoubtful_ = true;
                continue;
            }
            differences_++;
            *value = *told;
        }
    }
}

Value SharedFight::carried(bool isHealth) const {
    Value all = Value::object();
    if (fight_.carriedPlayers)
        for (const auto& [index, left] : *fight_.carriedPlayers)
            all.set(std::to_string(index), isHealth ? left.hp : left.energy);
    return all;
}

void SharedFight::carry(const Value& health, const Value& gauges) {
    // Without carried values here, or without an object from the host, the local state stays.
    if (!fight_.carriedPlayers || !health.isObject()) return;
    if (health.dump() == carried(true).dump() && gauges.dump() == carried(false).dump()) return;
    for (const auto& [index, left] : *fight_.carriedPlayers)
        if (left.hp > 0 && health[std::to_string(index)].num(0) <= 0) isHostDoubtful_ = true;
    if (isHostDoubtful_) return;
    differences_++;
    // Starts from an empty map, so only the heroes the host names are carried on.
    fight_.carriedPlayers.emplace();
    for (const auto& [place, hp] : health.members()) {
        int index = int(parseNumber(place).value_or(0));
        if (index < 1 || index > int(fight_.plan.party.size())) continue;
        double most = fight_.plan.party[std::size_t(index - 1)].maxhp;
        (*fight_.carriedPlayers)[index] = {std::clamp(hp.num(0), 0.0, most),
                                           std::clamp(gauges[place].num(0), 0.0, MAX_ENERGY)};
    }
}

// Once the fight no longer runs this is false, even with all heroes down, and the countdown stops.
bool SharedFight::isPartyDown() const { return fight_.isPartyDown && fight_.isRunning(); }
void SharedFight::lose() { fight_.lose(false); }
