#include "battle/skills/skill_scene.h"

#include "battle/battle.h"

void SkillScene::se(std::string_view) {}
void SkillScene::voice(Actor&, std::string_view) {}

double SkillScene::getCharaParams(const Actor&, Stat) const {
    return 0;
}

std::vector<Actor*> SkillScene::getInRangeTarget(Actor&, Whom, Shape) const {
    return {};
}

Actor* SkillScene::getNearTarget(Actor& actor) {
    return actor.attackTarget;
}

void SkillScene::specialRange(Actor& actor, bool wider) {
    actor.range += wider ? 40 : -40;
}

void SkillScene::attackFunc(Actor&, std::vector<Actor*>, double, BlowType, int, std::function<void(Actor&)>) {}

bool SkillScene::hpUpdateFunc(Actor&, double) {
    return false;
}

void SkillScene::numEffFunc(Actor&, double) {}
void SkillScene::healEffect(Actor&) {}
void SkillScene::deadFunc(Actor&) {}
void SkillScene::setAbnormal(Actor&, std::string_view, const Abnormal&) {}
void SkillScene::removeAbnormal(Actor&, bool) {}

bool SkillScene::checkAbn(const Actor& actor, std::string_view key) const {
    return std::ranges::any_of(actor.abn, [&](const StatusEntry& entry) { return entry.key == key; });
}

bool SkillScene::checkLvPar(double, double, Actor&, BlowType) {
    return false;
}

StagePicture& SkillScene::add(StagePicture) {
    static StagePicture nothing;
    return nothing;
}

void SkillScene::moveFunc(Actor&, StagePicture&, Shot) {}
void SkillScene::ownTransSet(StageObject&, FrameTween) {}
void SkillScene::remove(StageObject&) {}

bool SkillScene::hasPicture(std::string_view) const {
    return false;
}

std::vector<StagePicture*> SkillScene::opponentsShots(Actor&) const {
    return {};
}

int SkillScene::random(int min, int) {
    return min;
}

void SkillScene::changeMotion(Actor&, std::string_view, std::function<void()>) {}
void SkillScene::specialEndFunc(Actor&) {}
void SkillScene::changeBody(Actor&, bool) {}
