// SkillDuel: a duel in which only the skills act that a test calls, and which writes down what they do.
#pragma once

#include "battle/skills/skill_choice.h"
#include "tests/battle/duel.h"

#include <sstream>

class SkillDuel final : public Duel, BattleWatcher {
public:
    // atk 100, matk 50, no defence; powers 10, 20, 30, 40 and level 5 in every skill.
    static Fighter fighter(int no, std::string weaponType = "") {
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

    // Heroes stand 40 points apart to the left of the middle, enemies to the right of it.
    SkillDuel(std::vector<Fighter> party, std::vector<Fighter> enemies)
        : Duel(planOf(std::move(party), std::move(enemies))) {
        for (StageObject* object : battle.stage()) {
            auto& actor = static_cast<Actor&>(*object);
            actor.x = 160 + actor.d() * (20 - 40 * actor.index);
            actor.y = 240;
        }
        steps(1);
        battle.watch(*this);
    }

    // Calls the skill with each number, and goes on for so many steps after each. What has happened since,
    // one event a line: "P1 strikes E2 E1 for 38.5 p0".
    std::string cast(Actor& actor, const SkillScript& skill, const std::vector<int>& numbers, int after = 2) {
        told_.str("");
        events_ = 0;
        double x = actor.x;
        for (int number : numbers) {
            skill.run(scene, actor, actor.attackTarget, number);
            steps(after);
        }
        if (actor.x != x) events_++;
        return told_.str();
    }
    std::string cast(std::string_view module, const std::vector<int>& numbers, int after = 2) {
        return cast(hero(), findSkill(module), numbers, after);
    }
    // Whether anybody could see, hear or feel something of the last cast.
    bool hasHappened() const { return events_ > 0; }

private:
    static BattlePlan planOf(std::vector<Fighter> party, std::vector<Fighter> enemies) {
        BattlePlan plan = Duel::plan();
        for (const auto& side : {party, enemies})
            for (const Fighter& fighter : side)
                plan.motions[fighter.figure.kind.id] = plan.motions[fighter.figure.kind.weaponType] =
                    motions();
        plan.party = std::move(party);
        plan.waves = {std::move(enemies)};
        for (const char* key : {"attack", "uskill", "a.skill", "skill2", "skill3", "skill_attack",
                                "skill_heal", "skill_baff", "skill_baff_e"})
            plan.voices[""][key] = 1;
        return plan;
    }

    static std::string nameOf(const Actor& actor) {
        return (actor.type == Side::player ? "P" : "E") + std::to_string(actor.index);
    }
    std::ostream& tell(const Actor& actor) {
        events_++;
        return told_ << nameOf(actor) << " ";
    }

    void onAttack(Actor& by, const std::vector<Actor*>& targets, double power, BlowType type,
                  int atb) override {
        tell(by) << "strikes";
        for (const Actor* target : targets)
            told_ << " " << nameOf(*target);
        told_ << " for " << power << " " << type << atb << "\n";
    }
    void onStatus(Actor& who, const StatusEntry& status) override {
        tell(who) << ::nameOf(status);
        if (status.power) told_ << " " << status.power;
        told_ << " for " << status.time << "\n";
    }
    void onPush(Actor& who, double power) override { tell(who) << "pushed " << power << "\n"; }
    void onHp(Actor& who, double change) override {
        if (change > 0) tell(who) << "healed " << change << "\n";
    }
    void onDeath(Actor& who, bool) override { tell(who) << "dies\n"; }
    void onSound(std::string_view) override { events_++; }
    void onVoice(Actor&, std::string_view, int) override { events_++; }
    void onPicture(StagePicture&) override { events_++; }

    std::ostringstream told_;
    int events_ = 0;
};
