// Duel: a small fight for tests. Everybody stands still until a test lets him act, all draws say 50 (or as
// much as their range allows), and motions have round numbers.
#pragma once

#include "battle/battle.h"
#include "battle/skills/skill_scene.h"
#include "battle/stage.h"
#include "tests/faults.h"

#include <gtest/gtest.h>

struct Duel {
    // Made at the first call and shared by all plans after it. It is const, so no test can change
    // it for the next one.
    static std::shared_ptr<const MotionSet> motions() {
        static const auto set = [] {
            auto made = std::make_shared<MotionSet>();
            for (const char* loop : {"idle", "walk"})
                made->add({.name = loop, .loop = true, .lastFrame = 20, .keys = 2});
            for (const char* once : {"attack", "a.skill", "skill1", "skill2", "damage", "die", "victory"})
                made->add({.name = once, .lastFrame = 10, .keys = 2});
            return made;
        }();
        return set;
    }

    static Fighter fighter(std::string dataIndex = "1") {
        Fighter man;
        // Heroes and enemies have the same number, so a tally of kills has the key 20001 whoever
        // falls.
        man.no = man.masterNo = 20001;
        man.dataIndex = std::move(dataIndex);
        man.hp = man.maxhp = 1000;
        man.atk = man.matk = 100;
        man.def = man.mr = 10;
        man.figure.kind.id = "dummy";
        for (auto& skill : man.skills)
            skill.type = 'p';
        return man;
    }

    static BattlePlan plan(int heroes = 1, int enemies = 1, int waves = 1) {
        // The figure dummy has no script, so this report is expected.
        mayReport("data/skills has no script of dummy");
        BattlePlan plan;
        for (int i = 1; i <= heroes; i++)
            plan.party.push_back(fighter(std::to_string(i)));
        for (int wave = 1; wave <= waves; wave++) {
            plan.waves.emplace_back();
            for (int i = 1; i <= enemies; i++)
                plan.waves.back().push_back(fighter(std::to_string(wave) + "_" + std::to_string(i)));
        }
        plan.motions["dummy"] = motions();
        plan.voices[""];
        // The key is the range and the list holds the values in the order they are drawn. A test
        // replaces a whole list to decide how its blows go.
        plan.draws = {{"1.100", std::vector(10000, 50)}, {"1.3", std::vector(10000, 1)}};
        return plan;
    }

    explicit Duel(BattlePlan plan, bool standsStill = true) : battle(std::move(plan)), scene(battle) {
        begin(standsStill);
    }

    // Goes on until the wave runs and everybody stands at his place.
    void begin(bool standsStill = true) {
        // Without isOver this would never end for a battle that is over before it runs.
        while (!battle.isRunning() && !battle.isOver())
            battle.step();
        if (!standsStill) return;
        for (StageObject* object : battle.stage()) {
            auto& actor = static_cast<Actor&>(*object);
            // Reaches only those on the stage now, so begin has to be called again after a new
            // wave has come.
            actor.noAction = true;
            actor.x = std::exchange(actor.startXpos, 0);
        }
    }

    Actor& hero(int index = 1) { return *battle.party()[std::size_t(index - 1)]; }
    // Searches the present stage, so the index counts from 1 within the wave, and an enemy who has
    // left it makes this throw.
    Actor& enemy(int index = 1) {
        for (StageObject* object : battle.stage()) {
            Actor* actor = asActor(object);
            if (actor && actor->type == Side::enemy && actor->index == index) return *actor;
        }
        throw std::out_of_range("no such enemy");
    }
    void steps(int count) {
        while (count-- > 0)
            battle.step();
    }
    void strike(Actor& by, Actor& whom, double power, BlowType type = 'p', int atb = 0) {
        // This only hands the blow over. The step carries it out, so the health is up to date on
        // return.
        scene.attackFunc(by, {&whom}, power, type, atb);
        steps(1);
    }

    // Must stay before scene, which is built from it: members are made in this order.
    Battle battle;
    SkillScene scene;
};
