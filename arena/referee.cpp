/*
 * Checks a fight against rules that must hold at every step, and sums up many fights in figures.
 * Referee looks at each actor on the stage after a step, remembers in a Seen when he last did
 * something, and keeps the first fault. Census gathers skills, scripts and damage during the
 * fights; count must be called once per finished battle to add its end, fighters and length, and
 * print divides by these.
 */
#include "arena/referee.h"

#include "battle/skills/skill_choice.h"
#include "battle/stage.h"
#include "chara/motion_names.h"

namespace {

std::string nameOf(const Actor& actor) {
    return (actor.type == Side::player ? "P" : "E") + std::to_string(actor.index) + " (" +
           std::to_string(actor.sheet.no) + ")";
}

// Times are counted in steps, so seconds are multiplied by fps.
constexpr std::uint64_t longestRest = 20 * fps;
constexpr int longestWalkOnTheSpot = 5 * fps;
constexpr double onTheSpot = 20;  // points
// Pushes and leaps end within these; the last rows of a crowded line stand a little higher than anybody
// walks.
constexpr double left = 5, right = 315, top = STAGE_MIN_Y - 20, bottom = STAGE_MAX_Y;

bool isHindered(const Actor& actor) {
    return std::ranges::any_of(actor.abn, [](const StatusEntry& status) {
        using enum Status;
        return status.key.status == stop || status.key.status == physicsIntercept ||
               status.key.status == magicIntercept || status.key.status == skillIntercept;
    });
}

}  // namespace

void Referee::blame(const Actor& actor, const std::string& what) {
    // Later faults are dropped, since they may only follow from the first.
    if (!fault_.empty()) return;
    fault_ = "wave " + std::to_string(battle_.wave()) + ", step " +
             std::to_string(battle_.steps() - firstStep_) + ": " + nameOf(actor) + " " + what;
}

void Referee::onWave(int) {
    firstStep_ = battle_.steps();
    // Everybody has to arrive anew in each wave. With an old hasArrived, somebody who starts the
    // wave outside the edges would be blamed for leaving.
    seen_.clear();
    isWon_ = false;
}

void Referee::onStep() {
    for (StageObject* object : battle_.stage())
        if (const Actor* actor = asActor(object)) check(*actor);
}

void Referee::check(const Actor& actor) {
    // This comes first and ends the check, because comparisons with NaN are false and the tests
    // below would let it pass.
    for (double number : {actor.x, actor.y, actor.hp, actor.energy, actor.atkInterval, actor.barrier,
                          actor.ac, actor.range, actor.motionFrame, actor.imgXScale, actor.imgY})
        if (!std::isfinite(number)) return blame(actor, "has a number that is none");
    if (actor.hp < 0 || actor.hp > actor.sheet.maxhp)
        blame(actor, "has " + std::to_string(actor.hp) + " of " + std::to_string(actor.sheet.maxhp) + " HP");
    if (actor.energy < 0 || actor.energy > MAX_ENERGY)
        blame(actor, "has a gauge of " + std::to_string(actor.energy));
    if (actor.aliveFlag && actor.hp <= 0) blame(actor, "lives without health");
    if (actor.aliveFlag && battle_.isRunning()) checkPlace(actor, seen_[actor.serial]);
}

void Referee::checkPlace(const Actor& actor, Seen& seen) {
    bool isInside = actor.x >= left && actor.x <= right && actor.y >= top && actor.y <= bottom;
    seen.hasArrived |= isInside;
    // Being outside is a fault only after he has once been inside, so walking in is allowed.
    // Actors with noDamage are exempt.
    if (!isInside && seen.hasArrived && !actor.noDamage)
        blame(actor, "has left the stage for " + std::to_string(actor.x) + ", " + std::to_string(actor.y));

    // While one of these holds, the clock is set anew at each step, so the time allowed for rest
    // begins when the reason ends.
    bool mayRest = battle_.isSpecialRunning() || isHindered(actor) || isWon_;
    bool isAway = std::hypot(actor.x - seen.x, actor.y - seen.y) > onTheSpot;
    // This also sets stepsOnTheSpot back to 0. A new Seen has its place at 0, 0 and its last deed
    // at step 0; the first check finds the actor more than 20 points from there and starts his
    // clock at the present step.
    if (isAway || mayRest) seen = {seen.hasArrived, actor.x, actor.y, battle_.steps()};
    if (actor.motion->name() == MotionName::walk) seen.stepsOnTheSpot++;
    if (battle_.steps() - seen.lastDeed > longestRest || seen.stepsOnTheSpot > longestWalkOnTheSpot)
        blame(actor, "is in \"" + std::string(actor.motion->name()) + "\" and does nothing");
}

void Referee::onAction(Actor& actor, std::string_view motion) {
    Seen& seen = seen_[actor.serial];
    // An action counts as a deed even when he stays where he is.
    seen = {seen.hasArrived, actor.x, actor.y, battle_.steps()};
    if (!actor.aliveFlag) blame(actor, "is dead and begins " + std::string(motion));
}

void Referee::onSpecial(Actor& actor) {
    if (!actor.aliveFlag) blame(actor, "is dead and begins a special");
}

void Referee::onScript(Actor& actor, std::string_view script, int number) {
    // The script with this number is the one that a dead actor may cast.
    constexpr int deathSkill = 99;
    if (!actor.aliveFlag && number != deathSkill) blame(actor, "is dead and casts " + std::string(script));
}

void Census::onAction(Actor& actor, std::string_view motion) {
    const FigureKind& kind = actor.sheet.figure.kind;
    skills_[kind.id + " " + kind.weaponType + " " + std::string(motion)]++;
}

void Census::onSpecial(Actor& actor) { onAction(actor, MotionName::special); }

void Census::onScript(Actor&, std::string_view script, int) {
    // The set compares with std::less<>, so the lookup needs no std::string; one is made only for
    // a new name.
    if (!scripts_.contains(script)) scripts_.emplace(script);
}

void Census::onHit(const Hit& hit) { damage_[hit.by.sheet.no] += hit.damage; }

void Census::count(const Battle& battle) {
    // Indexed by the number of the end, so the order must be that of BattleEnd.
    constexpr const char* names[] = {"none", "won", "lost", "time up", "gave up", "broken"};
    ends_[names[int(battle.outcome().end)]]++;
    for (const Fighter& fighter : battle.plan().party)
        entries_[fighter.no]++;
    // Counts every place in the plan, even in waves that the party never reached. Three foes with
    // the same number make three entries.
    for (const auto& wave : battle.plan().waves)
        for (const Fighter& fighter : wave)
            entries_[fighter.no]++;
    fights_++;
    steps_ += battle.steps();
    longest_ = std::max(longest_, battle.steps());
}

void Census::print() const {
    std::printf("%llu fights, %.1f s each, the longest %.1f s\n", (unsigned long long)fights_,
                double(steps_) / fps / double(fights_), double(longest_) / fps);
    for (const auto& [end, count] : ends_)
        std::printf("  %-8s %d\n", end.c_str(), count);
    std::puts("damage dealt, on average, when he was there");
    for (const auto& [no, count] : entries_) {
        auto dealt = damage_.find(no);
        // An average per entry: 300 damage by three entries gives 100. Who never hit anybody has
        // no damage and shows 0.
        std::printf("  %d  %8.0f  (%d)\n", no, dealt == damage_.end() ? 0 : dealt->second / count, count);
    }
    std::puts("skills, and how often they were used");
    for (const auto& [skill, count] : skills_)
        std::printf("  %-28s %d\n", skill.c_str(), count);
    std::puts("scripts never called");
    for (const SkillScript* script : allSkills())
        if (!scripts_.contains(script->name)) std::printf("  %s\n", script->name.c_str());
}
