// How fighters come to the stage, and how their bodies move and speak.
#include "battle/fight.h"
#include "chara/character_data.h"
#include "chara/motion_names.h"

namespace {

// How far and from where one fights with it.
struct WeaponReach {
    std::string_view type;
    double range;
    Line line;
    double rangeAX, rangeAY;
};

constexpr WeaponReach reaches[] = {
    {"sword", 80, Line::middle, 1, 0.66},  {"blade", 75, Line::front, 1, 1},
    {"spear", 100, Line::middle, 1, 0.25}, {"bow", 140, Line::back, 1, 0.5},
    {"rod", 160, Line::back, 1, 0.5},      {"whip", 120, Line::back, 1, 0.2},
    {"knuckle", 65, Line::front, 1, 0.33}, {"dagger", 70, Line::front, 1, 0.5},
    {"axe", 85, Line::middle, 1, 0.66},
};

// Overwrites the range that takeValues has copied from the sheet, and the line in the actor's own
// copy of the sheet. A weapon type that the table does not have leaves both as they were.
void takeWeapon(Actor& actor) {
    for (const WeaponReach& reach : reaches) {
        if (reach.type != actor.sheet.figure.kind.weaponType) continue;
        actor.range = reach.range;
        actor.sheet.line = reach.line;
        actor.rangeAX = reach.rangeAX;
        actor.rangeAY = reach.rangeAY;
    }
}

// Double width holds for both sides, scale and reach for enemies alone. An enemy of size "b" with
// a sword gets scale 1.15 and a range of 80 + 3 = 83; a word other than "b" and "h" makes him
// small, with 80 - 3 = 77.
void takeSize(Actor& actor) {
    const std::string& size = actor.sheet.size;
    if (actor.sheet.bigUnit) actor.sizeWidth = 2 * CHARA_WIDTH;
    if (actor.type == Side::player) return;
    auto [scale, reach] = size.empty()  ? std::pair(1.0, 0)
                          : size == "b" ? std::pair(1.15, 3)
                          : size == "h" ? std::pair(1.5, 0)
                                        : std::pair(0.85, -3);
    // The minus mirrors the enemy's picture.
    actor.imgXScale = -scale;
    actor.imgYScale = scale;
    // Adds to the weapon's range, so takeWeapon must have run before.
    actor.range += reach;
}

void takeValues(Actor& actor) {
    const Fighter& sheet = actor.sheet;
    actor.hp = sheet.hp;
    actor.energy = sheet.energy;
    actor.atk = sheet.atk;
    actor.matk = sheet.matk;
    actor.def = sheet.def;
    actor.mr = sheet.mr;
    actor.hit = sheet.hit;
    actor.passAtk = sheet.passAtk;
    actor.range = sheet.range;
    actor.ac = actor.maxac = sheet.ac + 5;
    // Without the four values, the one attribute serves for the blows and the first place of
    // defence: 3 becomes {3, 3, 0, 0}.
    actor.atbs = sheet.atbs.value_or(std::array{sheet.atb, sheet.atb, 0, 0});
    actor.atkInterval = actor.maxatkInterval = sheet.atkInterval;
    actor.openSkill = sheet.openSkill;
    actor.deadSkill = sheet.deadSkill;
}

}  // namespace

// Motions in the plan go before the game's own. They are looked up by weapon type, or by body
// number where there is no weapon type.
std::shared_ptr<const MotionSet> Fight::motionsFor(const FigureKind& kind) const {
    auto given = plan.motions.find(kind.weaponType.empty() ? kind.id : kind.weaponType);
    return given == plan.motions.end() ? motionsOf(kind) : given->second;
}

// Values, weapon and size must follow in this order, as each changes what the one before has set.
// The actor is held by a unique_ptr, so the returned reference stays good when more fighters join.
FightingActor& Fight::createChara(Side side, const Fighter& fighter) {
    auto& actor = *actors.emplace_back(std::make_unique<FightingActor>(*this, fighter));
    const FigureKind& kind = fighter.figure.kind;
    actor.type = side;
    actor.index = side == Side::player ? playerIndex++ : enemyIndex++;
    actor.x = side == Side::player ? -200 : 520;
    actor.y = 280;
    takeValues(actor);
    takeWeapon(actor);
    takeSize(actor);
    raiseWhoCannotFall(actor);

    actor.motion = std::make_unique<MotionClock>(actor, motionsFor(kind));
    const Motion* special = actor.motion->motions().find(MotionName::special);
    // A missing motion, one with a single key or one that loops leaves him without a special.
    actor.special = special && special->keys > 1 && !special->loop;
    // If there are several bodies to change into, the last one stays.
    for (const std::string& body : changesInto(kind.id))
        actor.subMotion = motionsFor({.id = body});

    insert(actor);
    rebuildSideLists();
    return actor;
}

// Unless `again` is set, a motion of the same name runs on, and the new `onEnd` is dropped. Living
// shadows get the motion through the short form below, so they return to idle by themselves.
void Fight::changeMotion(Actor& actor, std::string_view name, std::function<void()> onEnd, bool again) {
    if (again || actor.motion->name() != name) {
        actor.motionPlayFlag = true;
        actor.motion->restart(name, std::move(onEnd));
    }
    for (Actor* clone : actor.clonPointa)
        if (clone->isShadow && clone->aliveFlag) changeMotion(*clone, name);
}

// Plays a motion and then goes back to idle. Whoever has clones does not leave early, so that his
// shadows get the motion even if he is already in it.
void Fight::changeMotion(Actor& actor, std::string_view name) {
    if (actor.motion->name() == name && actor.clonPointa.empty()) return;
    changeMotion(actor, name, [this, &actor] { changeMotion(actor, MotionName::idle, {}); });
}

void Fight::changeBody(Actor& actor, bool second) {
    if (!actor.subMotion || actor.isChanged == second) return;
    actor.isChanged = second;
    // The way back asks motionsFor again, so motions from the plan hold here too.
    actor.motion->setMotions(second ? actor.subMotion : motionsFor(actor.sheet.figure.kind));
}

// Which clip is a matter of chance even when nobody listens.
void Fight::voice(Actor& actor, std::string_view key) {
    // Leaves before the draw: a clone uses up no random number.
    if (actor.clon) return;
    int clips = 0;
    // A folder that the plan lists is settled by the plan alone: a key missing there means no
    // clips, and the game's files are not asked.
    if (auto given = plan.voices.find(actor.sheet.voiceFolder); given != plan.voices.end()) {
        auto count = given->second.find(std::string(key));
        clips = count == given->second.end() ? 0 : count->second;
    } else {
        clips = int(voiceClips(actor.sheet.voiceFolder, key).size());
    }
    if (clips <= 0) return;
    // Drawn from 1 but told from 0: with three clips the watchers get 0, 1 or 2.
    int clip = battleRandom(1, clips) - 1;
    tell([&](BattleWatcher& watcher) { watcher.onVoice(actor, key, clip); });
}

void FightingActor::beginBlend(MotionClock& clock, std::uint32_t start) {
    // The clock is held by reference and must outlive the wait.
    fight->tweens.wait(blendTime, [&clock, start] { clock.endBlend(start); });
}

// Numbered frames of a motion are where a skill does something.
void FightingActor::onAction(MotionClock&, const Motion& played, int number) {
    if (!fight->isRunning()) return;
    // A shadow shows these two motions without running their scripts, so the skill does not take
    // effect a second time.
    if (isShadow && (played.name == MotionName::second || played.name == MotionName::third)) return;
    if (const SkillScript* script = skills.of(played.name)) run(*script, number);
}

// Watchers hear of the number before the script changes anything. The target is passed on as it
// is, so a script must expect nullptr or a dead fighter.
void FightingActor::run(const SkillScript& script, int number) {
    fight->tell([&](BattleWatcher& watcher) { watcher.onScript(*this, script.name, number); });
    script.run(fight->scene, *this, attackTarget, number);
}
