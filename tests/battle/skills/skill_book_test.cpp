/*
 * Checks how skill scripts are read and which of them a fighter gets. Two tests send text through
 * readSkills, which hands faults to a callback and returns the skills that are good; the third
 * compares the four names that skillsOf picks with a table. The fixture first points the folders
 * at the built application, because the real pages and the choice both depend on data/skills
 * there.
 */
#include "battle/skills/skill_choice.h"
#include "battle/skills/skill_reader.h"
#include "engine/files.h"
#include "tests/faults.h"
#include "tools/folders.h"

#include <gtest/gtest.h>

namespace {

using Names = std::vector<std::string>;

// Keeps the faults in the order of their report and drops the skills. An empty list means that the
// page can be read whole.
Names faultsOf(std::string_view text, const std::string& file = "test.skill") {
    Names faults;
    readSkills(text, file, [&](const std::string& fault) { faults.push_back(fault); });
    return faults;
}

class SkillBook : public testing::Test {
protected:
    SkillBook() {
        auto application = outputFolder() / "app";
        setFolders({{}, application, {}});
    }
};

TEST_F(SkillBook, EveryPageOfTheGameCanBeRead) {
    auto skills = folders().application / "data/skills";
    for (const std::string& page : listFolder(skills))
        EXPECT_EQ(faultsOf(readFile(skills / page).value(), page), Names());
}

TEST_F(SkillBook, TellsWhereAFaultIsAndKeepsTheOtherSkills) {
    constexpr std::string_view text = R"(# fists
common.fist.func_attack
    1     strike range, atk * 2 +
common.fist.func_skill2
    1     self: luck + 20 for 20
common.fist.func_skill3
    1     strike range, atk, sound blow, wet
20001.func_attack
    1     strike range, power1
20002.func_attack
          strike range, atk
20003.func_attack
    1     hurt: stun for 2
20004.func_attack
    1     strike range, atk sound blow
20005.func_attack
    1     all chance 20 or level: stun for 2
20006.func_attack  # a good one
    1     strike range, atk
20007.func_skill1
    1     strike range, atk
20008.func_attack
    1     self: atbKiller_7 for 5
)";
    EXPECT_EQ(faultsOf(text), (Names{
                                  "test.skill:3: a value is missing",
                                  "test.skill:5: \"luck\" is no deed",
                                  "test.skill:7: no blow is \"wet\"",
                                  "test.skill:9: nobody knows \"power1\"",
                                  "test.skill:11: the first row has no numbers",
                                  "test.skill:13: nobody was hit",
                                  "test.skill:15: what is \"sound\"?",
                                  "test.skill:17: basic attacks have no level",
                                  "test.skill:20: no motion calls \"20007.func_skill1\": func_attack, "
                                  "func_askill (of the motion a.skill), func_skill2 (skill1) and func_skill3 "
                                  "(skill2)",
                                  "test.skill:23: \"atbKiller_7\" is no deed",
                              }));
    // Eleven skills are written and ten are faulty, so only 20006 is left: a fault costs its own
    // skill and no other.
    EXPECT_EQ(readSkills(text, "test.skill", [](auto&) {}).size(), 1u);
}

// Sets only what the choice of skills is tested with. Those who leave the set at 0 get no script
// of a set.
Fighter with(std::string id, std::string type, int weapon = 0, int set = 0, bool isUnique = false) {
    Fighter fighter;
    fighter.figure.kind = {
        .id = std::move(id), .weaponType = std::move(type), .weapon = weapon, .hasUniqueWeapon = isUnique};
    fighter.weaponSkillID = set;
    return fighter;
}

TEST_F(SkillBook, WeaponSkillSetAndHeroDecideWhatAFighterCanDo) {
    mayReport("data/skills has no script of");
    struct Case {
        Fighter fighter;
        Names skills;  // attack, special, second, third
    };
    // Each of the four skills is looked up for itself, and the narrower script wins. Hero 10001
    // with his unique weapon 20401 and set 10001 takes the special from "10001.20401", the second
    // and third from the set, and the attack from "common.blade", as neither has one. With the
    // plain blade 20001 the same set gives the special too.
    const Case cases[] = {
        {with("10001", "bow", 40001),
         {"common.bow.func_attack", "common.bow.func_askill", "common.bow.func_skill2",
          "common.bow.func_skill3"}},
        {with("10010", "rod", 50001),
         {"10010.rod.func_attack", "common.rod.func_askill", "common.rod.func_skill2",
          "common.rod.func_skill3"}},
        // A set replaces only what it has.
        {with("10001", "blade", 20010, 52),
         {"common.blade.func_attack", "common.blade.52.func_askill", "common.blade.52.func_skill2",
          "common.blade.func_skill3"}},
        {with("10001", "blade", 20401, 10001, true),
         {"common.blade.func_attack", "10001.20401.func_askill", "common.blade.10001.func_skill2",
          "common.blade.10001.func_skill3"}},
        {with("10001", "blade", 20001, 10001),
         {"common.blade.func_attack", "common.blade.10001.func_askill", "common.blade.10001.func_skill2",
          "common.blade.10001.func_skill3"}},
        // A set of another weapon, and a hero nobody has heard of.
        {with("10031", "rod", 50001, 13),
         {"common.rod.func_attack", "common.rod.func_askill", "common.rod.func_skill2",
          "common.rod.func_skill3"}},
        {with("20015", ""), {"20015.func_attack", "nothing", "20015.func_skill2", "20015.func_skill3"}},
        {with("20099", ""), {"plain strike", "plain strike", "plain strike", "plain strike"}},
    };
    for (const Case& each : cases) {
        // A fighter with some scripts, like 20015, gets "nothing" for the one he lacks, while
        // 20099, who has none at all, gets a plain strike for all four.
        FighterSkills skills = skillsOf(each.fighter);
        EXPECT_EQ((Names{skills.attack->name, skills.special->name, skills.second->name, skills.third->name}),
                  each.skills)
            << each.fighter.figure.kind.id;
    }
}

}  // namespace
