/*
 * Skips battles on a stage and pays out as if they had been fought. skipStage checks the request,
 * charges for it and calls run for each battle; run deals the waves and books gold and items at
 * once. Experience is merely reported per run, and skipStage gives the sum to the party at the
 * end.
 */
#include "localserver/battles.h"
#include "localserver/campaign.h"
#include "localserver/growth.h"
#include "localserver/missions.h"
#include "localserver/scripts.h"
#include "localserver/stats.h"
#include "localserver/waves.h"

namespace localserver {

namespace {

constexpr int mostRuns = 10;

// What one skipped run brings, without the fight.
Value run(Call& call, const Value& stage) {
    std::vector<int> items = numbersIn(stage["drops"].text(""));
    int level = stage["lv"].whole(), gold = 0;
    Value drop = Value::object();
    Value waves = dealWaves(call.world.draws, stage["waves"].text(""), level, items);
    for (const Value& wave : waves.sequence())
        for (const Value& enemy : wave.sequence()) {
            gold += enemy["gold"].whole();
            for (const Value& item : enemy["drop"].items()) {
                call.own.add(item.whole(), 1);
                // The keys are item numbers as text: drops 7, 7 and 9 in one run give
                // {"7":2,"9":1}.
                drop.set(item.text(""), drop[item.text("")].whole() + 1);
            }
        }
    call.player.money += gold;
    Value result = Value::object({{"exp", victoryExp(call.world.content, level)}, {"gold", gold}});
    if (!drop.empty()) result.set("drop", drop);
    return result;
}

// A stage of type singleStage allows one run, and none once it is spent; others allow ten per
// request.
int runsLeft(Call& call, const Value& stage) {
    if (stage["type"].whole() != singleStage) return mostRuns;
    return isSpent(call, stage) ? 0 : 1;
}

// Stages that were won with three stars can be skipped for a ticket each.
Value skipStage(Call& call) {
    const Value& stage = call.world.content.table("stages")[call.whole("cid")];
    int runs = call.whole("ctime");
    if (starsOf(call.player, stage["no"].whole()) < 3) return refuse("star");
    // The count comes from the client, and bounding it here keeps zero and negative numbers out of
    // the price below.
    if (runs < 1 || runs > runsLeft(call, stage)) return refuse("cnt");
    if (!spendStamina(call, stage["stamina"].whole() * runs)) return refuse("stamina");
    if (!call.own.take(skipTicket, runs)) return refuse("ticket");
    Value list = Value::list();
    int exp = 0;
    for (int i = 0; i < runs; i++) {
        list.push(run(call, stage));
        exp += list[std::size_t(i)]["exp"].whole();
    }
    clearStage(call, stage, 3);  // a place that offers one fight a day has had it
    countTask(call, Task::battle, runs);
    Value reply = ok({{"list", list}});
    // One call with the sum, so the reply holds a single levelup for all runs.
    if (Value levelup = addPartyExp(call, exp); !levelup.isAbsent()) reply.set("levelup", levelup);
    return reply;
}

}  // namespace

// The request names no command.
Script campaignSkip() { return {"proc_campaign_raid.php", {{"", skipStage}}}; }

}  // namespace localserver
