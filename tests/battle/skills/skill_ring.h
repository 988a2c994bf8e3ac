// SkillRing: a fight in which nobody moves but by the skills that a test calls. It writes down what they do.
#pragma once

#include "battle/battle.h"
#include "battle/skills/skill_choice.h"

// Somebody with round values: atk 100, matk 50, no defence; powers 10, 20, 30, 40 and level 5 in every skill.
Fighter ringFighter(int no, std::string weaponType = "");

class SkillRing final : BattleWatcher {
public:
    // P1, P2 ... stand 40 points apart to the left of the middle, E1, E2 ... to the right of it.
    SkillRing(std::vector<Fighter> party, std::vector<Fighter> enemies);

    // Calls the skill with each number, and goes on for so many steps after each. What has happened since,
    // one event a line: "P1 strikes E1 E2 for 38 p0".
    std::string cast(Actor& actor, const SkillScript& skill, const std::vector<int>& numbers, int steps = 2);
    std::string cast(Actor& actor, std::string_view module, const std::vector<int>& numbers, int steps = 2) {
        return cast(actor, findSkill(module), numbers, steps);
    }
    // Whether anybody could see, hear or feel something of the last cast.
    bool hasHappened() const { return events_ > 0; }
    void steps(int count);
    // "P1", "E2"
    Actor& at(std::string_view name);

    Battle battle;

private:
    void onAttack(Actor& by, const std::vector<Actor*>& targets, double power, BlowType type,
                  int atb) override;
    void onStatus(Actor& who, const StatusEntry& status) override;
    void onPush(Actor& who, double power) override;
    void onHp(Actor& who, double change) override;
    void onDeath(Actor& who, bool isSilent) override;
    void onSound(std::string_view) override { events_++; }
    void onVoice(Actor&, std::string_view, int) override { events_++; }
    void onPicture(StagePicture&) override { events_++; }
    void tell(const std::string& line);

    SkillScene scene_;
    std::vector<Actor*> actors_;
    std::string told_;
    int events_ = 0;
};
