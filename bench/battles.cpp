// Fights without a window: how much faster than real time they go, and what they keep.
#include "arena/drawn_fight.h"
#include "battle/battle.h"
#include "battle/stage.h"
#include "bench/measure.h"
#include "bench/scenes.h"
#include "engine/files.h"
#include "localserver/sheets.h"
#include "tools/folders.h"

#include <malloc.h>

namespace {

// Five heroes with five kinds of weapons against five kinds of monsters, all of whom outlast the clock.
BattlePlan longFight() {
    localserver::Content content(contentFolder());
    BattlePlan plan;
    plan.timeLimit = 1000;
    plan.isAuto = true;
    plan.waves.resize(1);
    auto enter = [&](std::vector<Fighter>& side, localserver::Outfit outfit) {
        outfit.lv = 30;
        side.push_back(fighterOf(content, sheetOf(content, outfit)));
        side.back().hp = side.back().maxhp = 1e9;
    };
    for (auto [no, weapon] :
         {std::pair(10001, 20401), {10002, 40401}, {10003, 30401}, {10005, 50401}, {10009, 10002}})
        enter(plan.party, {.no = no, .weapon = weapon});
    for (int no : {20004, 20010, 20012, 20027, 20501})
        enter(plan.waves[0], {.no = no});
    return plan;
}

void minutes(Battle& battle, int count) {
    for (int step = 0; step < count * 60 * fps; step++)
        battle.step();
}

}  // namespace

void battles() {
    setFolders({{}, outputFolder() / "app", {}});
    Battle battle(longFight());
    minutes(battle, 1);
    auto before = mallinfo2().uordblks;
    double ms = typical(9, [&] { minutes(battle, 1); });
    print("battle-speed", 60000 / ms, "times");
    print("battle-growth", (double(mallinfo2().uordblks) - double(before)) / 1024, "KB in 9 minutes");
}
