// What skills do in a fight: each form that data/skills can take, and the programs.
#include "battle/battle_records.h"
#include "chara/character_data.h"
#include "engine/files.h"
#include "localserver/own.h"
#include "localserver/sheets.h"
#include "tests/battle/skills/skill_duel.h"
#include "tools/folders.h"

#include <gtest/gtest.h>

namespace {

// One cast and the whole text it must give, so the order of events and the absence of further ones
// are checked too.
struct Case {
    std::string_view module;
    std::vector<int> numbers;
    std::string_view told;
    int steps = 60;  // after each number
};

class Skills : public testing::Test {
protected:
    // The folders must be set before a test looks for a script. The novice is built before this
    // body runs, so here only his level is lowered from 50 to 1.
    Skills() {
        auto application = outputFolder() / "app";
        setFolders({{}, application, {}});
        novice.lv = 1;  // every status takes hold of him
    }

    void expectOf(const Fighter& fighter, const std::vector<Case>& cases) {
        // Every case gets a fresh duel, so neither statuses nor lost health pass from one to the
        // next. P1 is the fighter under test, E1 has level 50 and E2 is the novice; a status told
        // only of E2 is one that depends on the level.
        for (const Case& each : cases) {
            SkillDuel duel({fighter, SkillDuel::fighter(10009, "sword")},
                           {SkillDuel::fighter(20001), novice});
            EXPECT_EQ(duel.cast(each.module, each.numbers, each.steps), each.told) << each.module;
        }
    }

    Fighter novice = SkillDuel::fighter(20001);
};

TEST_F(Skills, StrikeWithWhatTheFighterIsMadeOf) {
    // Numbers need not all strike: {1, 2} of the blade's attack gives one blow, and {1, 2, 3} of
    // 10001.20401 gives two. In the last case E2 dies with 10000 health from a blow of 110, so it
    // is not the damage that kills him, and the blow of the next number leaves him out.
    expectOf(SkillDuel::fighter(10001, "blade"),
             {{"common.blade.func_attack", {1, 2}, "P1 strikes E2 E1 for 100 p0\n"},
              {"common.blade.func_askill",
               {1, 2, 3},
               "P1 strikes E2 E1 for 38.5 p0\n"
               "P1 strikes E2 E1 for 38.5 p0\n"
               "P1 strikes E2 E1 for 38.5 p0\n"
               "P1 evaplus 20 for 1200\n"},
              // On death once more, without the rest.
              {"common.blade.func_askill", {99}, "P1 strikes E2 E1 for 38.5 p0\n"},
              {"common.blade.24.func_askill", {1}, "P1 strikes E2 E1 for 38.5 p2\n"},
              {"common.axe.func_askill", {1, 99}, "P1 strikes E2 E1 for 110 p0\n"},
              {"common.spear.func_askill",
               {3},
               "P1 strikes E2 E1 for 55 p0\n"
               "E2 pushed 70\n"
               "E1 pushed 70\n"},
              {"common.dagger.func_askill",
               {1},
               "P1 strikes E2 E1 for 110 p0\n"
               "E2 continuedDamagepoison for 600\n"},
              {"10001.20401.func_askill",
               {1, 2, 3},
               "P1 strikes E2 E1 for 33 p0\n"
               "P1 strikes E2 E1 for 33 p0\n"},
              {"10004.20402.func_askill",
               {2, 3},
               "P1 strikes E2 E1 for 110 p0\n"
               "E2 dies\n"
               "P1 strikes E1 for 110 p0\n"}});
}

TEST_F(Skills, OfMonstersAndBosses) {
    // The scripts are called by name, so fighter 20503 can also perform those of 20001 and 20021.
    // A repeated number runs its row again: four times 1 gives four blows.
    expectOf(SkillDuel::fighter(20503), {{"20001.func_skill2",
                                          {1, 1, 1, 1},
                                          "P1 strikes E1 for 25 p0\nP1 strikes E1 for 25 p0\n"
                                          "P1 strikes E1 for 25 p0\nP1 strikes E1 for 25 p0\n"},
                                         {"20503.func_skill2",
                                          {6, 20, 99},
                                          "P1 strikes E2 E1 for 10 p0\n"
                                          "P1 strikes E2 E1 for 120 p0\n"
                                          "P1 strikes E2 E1 for 10 p0\n"},
                                         // Whoever is hurt gives what the robber takes.
                                         {"20021.func_skill2",
                                          {1},
                                          "P1 strikes E1 for 100 p0\n"
                                          "E1 atkminus -50 for 750\n"
                                          "P1 atkplus 50 for 600\n"},
                                         {"20501.func_skill3", {1}, "P1 magicAbsorption for 180\n"}});
}

TEST_F(Skills, ShootWhoStandsInTheWay) {
    // A shot tells each hit on a line of its own, the nearer enemy first: E1 at 180, then E2 at
    // 220. Strikes at a range name all their targets in one line. The last case waits 120 steps
    // instead of 60, or its end would be missed.
    expectOf(SkillDuel::fighter(10002, "bow"),
             {{"common.bow.func_attack", {1}, "P1 strikes E1 for 75 p0\n"},
              {"common.bow.31.func_askill", {1}, "P1 strikes E1 for 110 p0\nP1 strikes E2 for 110 p0\n"},
              {"common.bow.10008.func_skill2",
               {1, 2},
               "P1 atkCriticalplus 10 for 1200\n"
               "P1 strikes E1 for 110 p5\n"
               "P1 strikes E2 for 110 p5\n"},
              {"common.whip.func_skill3", {1}, "P1 strikes E1 for 110 p0\nP1 strikes E2 for 110 p0\n"},
              // They hang in the air for a second.
              {"20505.func_skill3",
               {1},
               "P1 strikes E1 for 25 p0\nP1 strikes E2 for 25 p0\nE2 stop for 120\n",
               120}});
}

TEST_F(Skills, ThatAreMoreThanRows) {
    Fighter wounded = SkillDuel::fighter(10009, "sword");
    wounded.hp = 9000;
    SkillDuel duel({SkillDuel::fighter(10001, "sword"), wounded}, {SkillDuel::fighter(20001), novice});
    Actor &caster = duel.hero(), &enemy = duel.enemy();

    // He gives 15 of his own health, and the weakest gets it twice over; but never his last.
    EXPECT_EQ(duel.cast("common.sword.func_skill3", {1}), "P2 healed 30\n");
    // 10000 less 15, while the other gets twice 15.
    EXPECT_EQ(caster.hp, 9985);
    caster.hp = 10;
    // He has to stay below the caster's 10 to be the weakest still.
    duel.hero(2).hp = 5;
    EXPECT_EQ(duel.cast("common.sword.func_skill3", {1}), "P2 healed 30\n");
    // Of his 10 he can give only 9, yet the other is healed by the full 30.
    EXPECT_EQ(caster.hp, 1);

    // Nothing touches him while he steps back, and he stays on the stage.
    caster.x = 40;
    duel.cast("common.spear.10003.func_skill3", {2}, 10);
    // Ten steps after the call he is still on his way; after twenty he has arrived and can be hurt
    // again. From 40 he gets no further than 10, where the stage holds him.
    EXPECT_TRUE(caster.noDamage);
    duel.steps(10);
    EXPECT_FALSE(caster.noDamage);
    EXPECT_EQ(caster.x, 10);

    // The hundredth arrow passes all defence by, for as long as it flies.
    enemy.sheet.def = enemy.def = 5000;
    double before = enemy.hp;
    caster.x = 140;
    duel.cast("10008.40402.func_askill", {2}, 1);
    EXPECT_GE(before - enemy.hp, 111);
    // After one step the arrow has struck but still flies, so the bonus is still on him. It must
    // be gone with the arrow, or his later blows would pass defence by as well.
    EXPECT_EQ(caster.passAtk, 110);
    duel.steps(10);
    EXPECT_EQ(caster.passAtk, 0);
}

TEST_F(Skills, SureShotsLeaveTheArchersAimAsItWas) {
    SkillDuel duel({SkillDuel::fighter(10002, "bow")}, {SkillDuel::fighter(20001), novice});
    Actor& archer = duel.hero();
    // An odd value, so that putting it back can be told from setting it to 0.
    archer.hit = 7;
    duel.cast("common.bow.56.func_skill2", {2}, 3);
    EXPECT_EQ(archer.hit, 99999);
    duel.steps(30);  // a second one is hit meanwhile
    // If the second hit took the raised 99999 for his own aim, that would stay with him for good.
    EXPECT_EQ(archer.hit, 7);
}

TEST_F(Skills, NobodyDodgesASureShotHoweverCloseTheyStand) {
    Fighter nimble = SkillDuel::fighter(20001);
    nimble.eva = 500;
    // The second enemy stands 75, 85 or 95 points behind the first, so the shot reaches him at
    // different moments after the first hit. The raised aim has to last until then, which the
    // evasion of 500 puts to the test.
    for (double second : {215, 225, 235}) {
        SkillDuel duel({SkillDuel::fighter(10002, "bow")}, {nimble, nimble});
        duel.hero().x = 40;
        duel.enemy(1).x = 140;
        duel.enemy(2).x = second;
        duel.cast("common.bow.56.func_skill2", {2}, 40);
        for (int i : {1, 2})
            EXPECT_LT(duel.enemy(i).hp, nimble.maxhp) << i << " at " << second;
    }
}

// Hero 10011 turns into the beast of his book for as long as its special lasts.
class Beast : public Skills {
protected:
    Beast() : duel({librarian()}, {novice}) {
        // A copy, because the set is shared: the special added here must not turn up in other
        // duels.
        auto motions = std::make_shared<MotionSet>(*SkillDuel::motions());
        motions->add({.name = "a.skill", .lastFrame = 10, .keys = 2, .actions = {{5, 2}}});
        // Both are set before the motion is changed, so that the special is looked up in the
        // beast's own set. Each test then begins with him in the midst of it.
        hero.subMotion = motions;
        hero.actionMotion = true;
        duel.scene.changeMotion(hero, "a.skill");
        duel.steps(10);
    }

    static Fighter librarian() {
        Fighter fighter = SkillDuel::fighter(10011, "knuckle");
        // The unique weapon is what leads to the scripts of "10011.70402", as with 20401 in the
        // tests of the skill book.
        fighter.figure.kind.weapon = 70402;
        fighter.figure.kind.hasUniqueWeapon = true;
        return fighter;
    }

    SkillDuel duel;
    // Refers into duel, which therefore has to be declared first.
    Actor& hero = duel.hero();
};

TEST_F(Beast, StrikesInHisPlace) {
    EXPECT_EQ(duel.cast("10011.70402.func_askill", {1}, 20),
              "P1 atkplus 20 for 1200\n"
              "P1 hpAbsorptionplus 30 for 1200\n"
              "P1 strikes E1 for 130 p0\n"
              "E1 stop for 120.96\n"
              "P1 healed 16\n");
    // 10000 less 3000, and 16 back from the blow through the absorption he has just gained.
    EXPECT_EQ(hero.hp, 7016) << "the change costs 3000 of his health";
    EXPECT_TRUE(hero.isChanged);
    duel.steps(20);
    // The end of the motion must undo all three: the change, the use of the other set and the
    // pose.
    EXPECT_FALSE(hero.isChanged);
    EXPECT_FALSE(hero.actionMotion);
    EXPECT_EQ(hero.motion->name(), "idle");
}

TEST_F(Beast, IsGoneWhenItIsStunned) {
    // Only 4 steps, so that the stun finds him still changed.
    duel.cast("10011.70402.func_askill", {1}, 4);
    duel.scene.setAbnormal(hero, Status::stop, {.time = 500, .type = StatusType::stun});
    duel.steps(3);
    EXPECT_FALSE(hero.isChanged);
    EXPECT_EQ(hero.motion->name(), "damage");
    // A time of 500 is half a second or 30 frames, so 60 steps outlast the stun.
    duel.steps(60);
    EXPECT_EQ(hero.motion->name(), "idle") << "he comes to himself again";
}

TEST_F(Skills, ANoteBreaksShots) {
    SkillDuel duel({SkillDuel::fighter(10010)}, {novice});
    duel.enemy().x = 300;
    duel.cast("10010.func_skill2", {2});
    // The two steps of a plain cast leave the arrow in the air, where it can be counted before it
    // meets the note.
    duel.cast(duel.enemy(), findSkill("20008.func_attack"), {1});
    EXPECT_EQ(duel.battle.stage().size(), 4u) << "two fighters, a note and an arrow";
    duel.steps(60);
    // Only the arrow is gone; the note outlives it, and the hero behind it is unhurt.
    EXPECT_EQ(duel.battle.stage().size(), 3u);
    EXPECT_EQ(duel.hero().hp, 10000);
}

TEST_F(Skills, WideRangeEndsWithTheBlow) {
    SkillDuel duel({SkillDuel::fighter(10001, "sword")}, {SkillDuel::fighter(20001)});
    Actor& boss = duel.enemy();
    boss.x = 290;
    double range = boss.range;
    // From 290 to the hero at 140 are 150 points, too far for the basic attack. This makes sure
    // that the next blow lands by its wider range alone.
    EXPECT_EQ(duel.cast(boss, findSkill("20503.func_attack"), {1}), "");
    EXPECT_EQ(duel.cast(boss, findSkill("20503.func_askill"), {1}), "E1 strikes P1 for 200 p0\n");
    // A range left wide would let the basic attack reach across the stage from then on.
    EXPECT_EQ(boss.range, range);
}

// Everybody who can stand in a fight: a hero with each weapon of the game, heroes without one, all enemies.
std::vector<Fighter> roster() {
    const localserver::Content content(contentFolder());
    std::vector<Fighter> all;
    for (const Value& item : content.table("masters/itemMasters").rows) {
        int no = item["no"].whole();
        if (localserver::slotOf(no) != 1) continue;  // no weapon
        std::string owner = item["onlyEquip"].text("");
        // The number is read from the second character on: "[10004]" would give 10004. Weapons
        // that anybody may carry go to hero 10001.
        int hero = owner.empty() ? 10001 : Value(owner.substr(1, 5)).whole();
        Value weapon = item;
        // The first digit of the five is the type: 20401 gives 2, 40001 gives 4.
        weapon.set("type", no / 10000);
        all.push_back(*toBattleParams(sheetOf(content, {.no = hero, .lv = 10, .weapon = no}), weapon));
    }
    // These have no weapon type, and that is how speciesOf tells them from the armed ones above.
    for (const Value& hero : content.table("masters/heroMasters").rows)
        if (hero["no"].whole() != 10031)
            all.push_back(SkillDuel::fighter(hero["no"].whole()));  // he never fights
    return all;
}

// Who moves alike: with the same weapon, or as monsters of one kind.
std::string speciesOf(const Fighter& fighter) {
    const FigureKind& kind = fighter.figure.kind;
    // The weapon decides first, so armed heroes are grouped by it whatever their number.
    if (!kind.weaponType.empty()) return kind.weaponType;
    if (fighter.no < 20000) return "bare hands";
    std::string folder = pictureFolder(kind.id);
    // A folder "wolf_2" would give "wolf". Without an underscore the whole name stays.
    return folder.substr(0, folder.rfind('_'));
}

// "20031" of "20031.func_attack".
std::string ownerOf(const SkillScript& skill) { return skill.name.substr(0, skill.name.rfind('.')); }

TEST_F(Skills, AnswerEveryNumberOfEveryMotion) {
    // One member for whom a number does something is enough, as others of the species may have no
    // use for it.
    std::map<std::string, bool> answered;       // by somebody of the species
    std::set<std::string> owners = {"100111"};  // which Garom becomes within a fight
    for (const Fighter& fighter : roster()) {
        FighterSkills skills = skillsOf(fighter);
        // These are names of motions: "skill1" leads to func_skill2 and "skill2" to func_skill3.
        for (const char* name : {"attack", "a.skill", "skill1", "skill2"}) {
            const SkillScript& skill = *skills.of(name);
            // Stands before the search for the motion, so that an owner counts even if the fighter
            // has no such motion.
            owners.insert(ownerOf(skill));
            const Motion* motion = motionsOf(fighter.figure.kind)->find(name);
            if (!motion) continue;
            // One duel serves all numbers of a motion, in their order, because later ones may
            // build on what earlier ones began.
            SkillDuel duel({fighter, SkillDuel::fighter(10009, "sword")}, {novice});
            for (auto [frame, number] : motion->actions) {
                duel.cast(duel.hero(), skill, {number});
                answered[speciesOf(fighter) + ", " + name + " " + std::to_string(number)] |=
                    duel.hasHappened();
            }
        }
    }
    for (const auto& [number, isAnswered] : answered)
        EXPECT_TRUE(isAnswered) << number;
    // The other way round: every script must belong to somebody of the roster. Owners are
    // compared, not single functions.
    for (const SkillScript* skill : allSkills())
        EXPECT_TRUE(owners.contains(ownerOf(*skill))) << "nobody calls " << skill->name;
}

}  // namespace
