/*
 * Gives skills their way into the running fight: nearly every method passes its call on to the
 * fight that the battle holds at that moment, so there must be one. A few do more, such as keeping
 * the usual range, joining a sound to an effect or putting side lists in order after a removal.
 * Pictures are taken over by add, and what it returns is the object that moveFunc, ownTransSet and
 * remove work on.
 */
#include "battle/skills/skill_scene.h"

#include "battle/battle.h"
#include "battle/fight.h"
#include "chara/character_data.h"

void SkillScene::se(std::string_view sound) { battle_.fight_->se(sound); }
void SkillScene::voice(Actor& actor, std::string_view key) { battle_.fight_->voice(actor, key); }

double SkillScene::getCharaParams(const Actor& actor, Stat stat) const {
    return battle_.fight_->getCharaParams(actor, stat);
}

Side SkillScene::opponents(const Actor& actor) { return Fight::opponents(actor); }

std::vector<Actor*> SkillScene::getInRangeTarget(Actor& actor, Whom whom, Shape shape, Actor* pointa) const {
    return battle_.fight_->getInRangeTarget(actor, whom, shape, pointa);
}

// `whose` is seen from the actor: it is first turned into a side, and the shots of that side are
// returned.
std::vector<StagePicture*> SkillScene::getInRangeShots(Actor& actor, Whom whose) const {
    return battle_.fight_->shotsOf(Fight::resolveSide(actor, whose));
}

// Also makes the one it finds his target, so asking changes whom he fights.
Actor* SkillScene::getNearTarget(Actor& actor) {
    return actor.attackTarget = battle_.fight_->nearestOpponent(actor);
}

// The usual range is noted at the first call and stays noted. Each wider call adds 40 to the
// present range: 100 becomes 140, then 180, and a call without `wider` brings back 100. The actor
// must really be a FightingActor, as the cast doesn't check it.
void SkillScene::specialRange(Actor& actor, bool wider) {
    auto& usual = static_cast<FightingActor&>(actor).defRange;
    if (!usual) usual = actor.range;
    actor.range = wider ? actor.range + 40 : *usual;
}

void SkillScene::attackFunc(Actor& attacker, std::vector<Actor*> targets, std::optional<double> power,
                            BlowType type, int atb, std::function<void(Actor&)> onHit) {
    battle_.fight_->attackFunc({&attacker, std::move(targets), power, type, atb, std::move(onHit)});
}

bool SkillScene::hpUpdateFunc(Actor& actor, double change) {
    return battle_.fight_->hpUpdateFunc(actor, change);
}

void SkillScene::numEffFunc(Actor& actor, double amount) { battle_.fight_->numEffFunc(actor, amount); }

// Only the effect and its sound; hpUpdateFunc is not called here, so a healing skill needs both.
void SkillScene::healEffect(Actor& actor) {
    battle_.fight_->effectFunc(actor, EffectKind::heal);
    se("common/heal");
}

// A clone goes silently, everybody else loudly.
void SkillScene::deadFunc(Actor& actor) {
    battle_.fight_->deadFunc(actor, actor.clon ? Fight::Death::silent : Fight::Death::loud);
}

void SkillScene::setAbnormal(Actor& target, const StatusKey& status, const Abnormal& values) {
    battle_.fight_->setAbnormal(target, status, values);
}

void SkillScene::removeAbnormal(Actor& actor, StatusGroup group) {
    battle_.fight_->removeAbnormal(actor, group);
}

bool SkillScene::checkAbn(const Actor& actor, const StatusKey& status) const {
    return Fight::checkAbn(actor, status);
}

bool SkillScene::checkLvPar(double percent, double lv, Actor& target, BlowType type) {
    return battle_.fight_->checkLvPar(percent, lv, target, type);
}

StagePicture& SkillScene::add(StagePicture picture) { return battle_.fight_->add(std::move(picture)); }

void SkillScene::moveFunc(Actor& owner, StagePicture& picture, Shot shot) {
    battle_.fight_->moveFunc(owner, picture, std::move(shot));
}

void SkillScene::ownTransSet(StageObject& object, FrameTween tween) {
    battle_.fight_->tweens.ownTransSet(object, std::move(tween));
}

// The side lists are built anew at once, so that whatever reads them next sees the stage without
// this object.
void SkillScene::remove(StageObject& object) {
    battle_.fight_->remove(object);
    battle_.fight_->rebuildSideLists();
}

// Goes by the width: a picture of width 0 counts as missing.
bool SkillScene::hasPicture(std::string_view file) const { return pictureSize(file).x > 0; }

// Only puts the clone in a queue, so it isn't there yet when the call returns. The queue holds a
// pointer to the actor, not a copy.
void SkillScene::createClon(Actor& actor, Clone clone) {
    battle_.fight_->cloneQueue.push_back({&actor, std::move(clone)});
}

int SkillScene::random(int min, int max) { return battle_.fight_->battleRandom(min, max); }

// An empty function is not passed on; the fight is then called without one and uses its own
// default.
void SkillScene::changeMotion(Actor& actor, std::string_view name, std::function<void()> onEnd) {
    if (onEnd)
        battle_.fight_->changeMotion(actor, name, std::move(onEnd));
    else
        battle_.fight_->changeMotion(actor, name);
}

void SkillScene::specialEndFunc(Actor& actor) { battle_.fight_->specialEndFunc(actor); }
void SkillScene::changeBody(Actor& actor, bool second) { battle_.fight_->changeBody(actor, second); }
