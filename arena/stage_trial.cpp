/*
 * Measures campaign stages by fighting each one over and over on AUTO with a party in plain gear.
 * tryStages takes the enemies from stagePlan, adds the heroes from partyFor, and runs one Battle
 * for each seed before it prints a row. Heroes are dressed on the way: heroFor turns the level
 * into a grade and asks gearFor for a piece for each slot. Everything is read from the content
 * tables, and no result of one stage reaches the next.
 */
#include "arena/stage_trial.h"

#include "arena/drawn_fight.h"
#include "battle/battle.h"
#include "battle/battle_records.h"
#include "battle/stage.h"
#include "localserver/own.h"
#include "localserver/sheets.h"

using localserver::Content;

namespace {

// The best plain piece for that place of his body that players have at such a level. Kind 0 is any.
int gearFor(const Content& content, int hero, int slot, int grade, int kind = 0) {
    const Value* best = nullptr;
    for (const Value& item : content.table("masters/itemMasters").rows) {
        int no = item["no"].whole();
        // The ten-thousands of a piece's number are its kind: 50012 / 10000 is 5. A kind of 0
        // skips this test.
        if (localserver::slotOf(no) != slot || (kind && no / 10000 != kind)) continue;
        if (!item["onlyEquip"].text("").empty()) continue;
        if (item["grade"].whole() > grade || !canWear(content, hero, no)) continue;
        // Of several pieces with the same grade the first in the table stays, since only a higher
        // one replaces it. With no match at all the result is 0.
        if (!best || item["grade"].whole() > (*best)["grade"].whole()) best = &item;
    }
    return best ? (*best)["no"].whole() : 0;
}

// The five who joined last.
std::vector<Fighter> partyFor(const Content& content, int stage, int level) {
    std::vector<Fighter> party;
    const auto& heroes = content.table("heroes").rows;
    // The table is read backwards, so its order decides who joined last. Early stages may find
    // fewer than five.
    for (auto hero = heroes.rbegin(); hero != heroes.rend() && party.size() < 5; ++hero)
        if ((*hero)["stage"].whole() < stage) party.push_back(heroFor(content, (*hero)["no"].whole(), level));
    return party;
}

}  // namespace

Fighter heroFor(const Content& content, int no, int level, int weaponKind) {
    constexpr int levelsOfGrade = 12;
    // Levels 1 to 11 give grade 1, level 12 gives 2, and level 30 gives 1 + 30 / 12 = 3, with two
    // promotions.
    int grade = 1 + level / levelsOfGrade;
    auto gear = [&](int slot, int kind = 0) { return gearFor(content, no, slot, grade, kind); };
    return fighterOf(content, sheetOf(content, {.no = no,
                                                .lv = level,
                                                .weapon = gear(1, weaponKind),
                                                .armour = gear(2),
                                                .helmet = gear(3),
                                                .accessory = gear(4),
                                                .promotions = grade - 1}));
}

BattlePlan stagePlan(const Content& content, const Value& stage, int level) {
    BattlePlan plan;
    plan.isAuto = true;
    plan.stageRule = stage["rules"].whole();
    for (const Value& wave : wavesOf(content, stage["no"].whole()).sequence()) {
        auto& enemies = plan.waves.emplace_back();
        for (const Value& entry : wave.sequence()) {
            Value sheet = sheetOf(content, {.no = entry["no"].whole(),
                                            .lv = level ? level : entry["lv"].whole(),
                                            .color = entry["color"].whole(),
                                            .rank = entry["rank"].whole()});
            // Taken before the enemy is added, so places count from 1. The wave being filled is
            // already in plan.waves, so its number starts at 1 too.
            int place = int(enemies.size()) + 1;
            enemies.push_back(
                fighterOf(content, withWaveEntry(std::move(sheet), entry, int(plan.waves.size()), place)));
        }
    }
    return plan;
}

void tryStages(const Content& content, int times) {
    std::puts("stage  level  heroes     won  stars  seconds");
    for (const Value& stage : content.table("stages").rows) {
        BattlePlan plan = stagePlan(content, stage);
        plan.party = partyFor(content, stage["no"].whole(), stage["lv"].whole());
        int won = 0, stars = 0;
        std::uint64_t steps = 0;
        // The plan's own seed is the counter, so every stage meets the same seeds, 1 to times.
        for (plan.seed = 1; plan.seed <= std::uint64_t(times); plan.seed++) {
            Battle battle(plan);
            while (!battle.isOver())
                battle.step();
            steps += battle.steps();
            if (battle.outcome().end != BattleEnd::won) continue;
            won++;
            stars += std::max(0, battle.outcome().survivorStars);
        }
        // Stars are averaged over the victories, seconds over all fights: 40 victories in 100
        // fights with 100 stars print 40% and 2.5.
        std::printf("%5d  %5d  %6zu  %5.0f%%  %5.1f  %7.0f\n", stage["no"].whole(), stage["lv"].whole(),
                    plan.party.size(), 100.0 * won / times, won ? double(stars) / won : 0,
                    double(steps) / fps / times);
    }
}
