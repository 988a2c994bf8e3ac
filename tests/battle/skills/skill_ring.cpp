/*
 * Runs single skills in a battle that is otherwise at rest and writes down what they cause. The
 * constructor lets the battle begin, puts everybody in place and forbids them to act; cast then
 * runs a script once per number and steps the battle. Meanwhile the battle calls the on...
 * methods, which add lines to told_ through tell. events_ also counts what has no line, such as
 * sounds and pictures.
 */
#include "tests/battle/skills/skill_ring.h"

#include <sstream>

namespace {

// None of these motions has actions, so no skill is set off by a motion; skills come from cast
// alone.
std::shared_ptr<const MotionSet> restingMotions() {
    auto set = std::make_shared<MotionSet>();
    for (const char* name : {"idle", "walk"})
        set->add({.name = name, .loop = true, .lastFrame = 30, .keys = 2});
    for (const char* name : {"attack", "skill1", "skill2", "a.skill", "damage", "die"})
        set->add({.name = name, .lastFrame = 30, .keys = 2});
    return set;
}

BattlePlan planOf(std::vector<Fighter> party, std::vector<Fighter> enemies) {
    BattlePlan plan;
    static const auto motions = restingMotions();
    // The braces copy both lists, so they are still whole when they are moved into the plan below.
    for (const auto& side : {party, enemies})
        for (const Fighter& fighter : side)
            plan.motions[fighter.figure.kind.id] = plan.motions[fighter.figure.kind.weaponType] = motions;
    plan.party = std::move(party);
    plan.waves = {std::move(enemies)};
    // No blow is critical, none is dodged, and every chance fails that a level does not decide.
    plan.draws["1.100"].assign(10000, 100);
    for (const char* key : {"attack", "uskill", "a.skill", "skill2", "skill3", "skill_attack", "skill_heal",
                            "skill_baff", "skill_baff_e"})
        plan.voices[""][key] = 1;
    return plan;
}

std::string shortly(double number) {
    std::ostringstream text;
    text << number;
    return text.str();
}

std::string nameOf(const Actor& actor) {
    return (actor.type == Side::player ? "P" : "E") + std::to_string(actor.index);
}

}  // namespace

Fighter ringFighter(int no, std::string weaponType) {
    Fighter fighter;
    fighter.no = fighter.masterNo = no;
    fighter.figure.kind = {.id = std::to_string(no), .weaponType = std::move(weaponType)};
    fighter.maxhp = fighter.hp = 10000;
    fighter.atk = 100;
    fighter.matk = 50;
    fighter.lv = 50;
    for (auto& skill : fighter.skills)
        skill = {.power = {10, 20, 30, 40}, .lv = 5, .type = 'p'};
    return fighter;
}

SkillRing::SkillRing(std::vector<Fighter> party, std::vector<Fighter> enemies)
    : battle(planOf(std::move(party), std::move(enemies))), scene_(battle) {
    battle.watch(*this);
    // Places are given only after this, so that the entrance cannot shift them.
    while (battle.mode() != 1)
        battle.step();
    // Holds as long as only actors are on the stage, which is why it comes before any skill has
    // added a picture.
    for (StageObject* object : battle.stage())
        actors_.push_back(static_cast<Actor*>(object));
    for (Actor* actor : actors_) {
        // P1 stands at 140, P2 at 100, E1 at 180 and E2 at 220.
        actor->x = 160 + (actor->type == Side::player ? -1 : 1) * (40 * actor->index - 20);
        actor->y = 240;
        actor->startXpos = 0;
        actor->noAction = true;
    }
    steps(1);
    told_.clear();
}

std::string SkillRing::cast(Actor& actor, const SkillScript& skill, const std::vector<int>& numbers,
                            int after) {
    told_.clear();
    events_ = 0;
    double x = actor.x;
    for (int number : numbers) {
        // The target is read anew for each number, since the steps in between may have changed it.
        skill.run(scene_, actor, actor.attackTarget, number);
        steps(after);
    }
    // A move has no line of its own. Whoever ends where he began does not count as moved.
    if (actor.x != x) events_++;
    return std::exchange(told_, {});
}

void SkillRing::steps(int count) {
    while (count-- > 0)
        battle.step();
}

Actor& SkillRing::at(std::string_view name) {
    // The name must be that of somebody who was there at the start, because the result is used
    // unchecked.
    return **std::ranges::find_if(actors_, [&](Actor* actor) { return nameOf(*actor) == name; });
}

void SkillRing::tell(const std::string& line) {
    told_ += line + "\n";
    events_++;
}

void SkillRing::onAttack(Actor& by, const std::vector<Actor*>& targets, double power, BlowType type,
                         int atb) {
    std::string names;
    for (const Actor* target : targets)
        names += " " + nameOf(*target);
    tell(nameOf(by) + " strikes" + names + " for " + shortly(power) + " " + type + std::to_string(atb));
}

void SkillRing::onStatus(Actor& who, const StatusEntry& status) {
    // A status without power is told without a number, as in "P1 magicAbsorption for 180".
    std::string value = status.power ? " " + shortly(status.power) : "";
    tell(nameOf(who) + " " + status.key + value + " for " + shortly(status.time));
}

void SkillRing::onPush(Actor& who, double power) { tell(nameOf(who) + " pushed " + shortly(power)); }

void SkillRing::onHp(Actor& who, double change) {
    // Losses are left out, as the blow behind them has its own line.
    if (change > 0) tell(nameOf(who) + " healed " + shortly(change));
}

void SkillRing::onDeath(Actor& who, bool) { tell(nameOf(who) + " dies"); }
