#include "localserver/battles.h"
#include "localserver/campaign.h"
#include "localserver/growth.h"
#include "localserver/scripts.h"
#include "localserver/sheets.h"
#include "localserver/shops.h"

namespace localserver {

namespace {

constexpr const char* mode = "campaign";

// Stages that stop to explain something. Who has won one knows it.
bool isLesson(int rules) { return rules >= 95 && rules <= 98; }

Value start(Call& call) {
    const Value& stage = call.world.content.table("stages")[call.whole("cid")];
    if (stage.isAbsent() || !isOpen(call.world.content, call.player, stage) || isSpent(call, stage))
        return refuseSaying("まだいけません");
    call.player.notes.set("node", stage["mapno"]);
    Battle battle = stageBattle(call.world.content, stage);
    if (isLesson(battle.rules) && isCleared(call.player, stage["no"].whole())) battle.rules = 0;
    // A guest who has joined since comes with the party or not at all.
    if (!call.own.hero(readOutfit(battle.guest).no).isAbsent()) battle.guest.clear();
    return startBattle(call, battle);
}

// Heroes whom the player meets on the way join after the stage where the story brings them in, in their own
// gear and as far as the party is by then.
void bringHeroes(Call& call, const Value& stage, Value& reply) {
    Value joined = Value::list(), equips = Value::list();
    for (const Value& hero : call.world.content.table("heroes").rows) {
        int no = hero["no"].whole();
        if (hero["stage"].whole() != stage["no"].whole() || !call.own.hero(no).isAbsent()) continue;
        for (const Value& piece : call.own.wornBy(call.own.welcome(hero)))
            equips.push(Value::object({{"equip", piece}}));
        joined.push(Value::object({{"no", no}}));
    }
    if (joined.empty()) return;
    reply.set("Hero", joined);
    reply.set("equips", equips);
}

// Who has been beaten remembers, and leaves memories beside the usual, in bonus chests on the result screen.
void addTreasure(Call& call, const Value& stage, Value& reply) {
    const Value& treasure = call.world.content.table("treasures")[stage["no"].whole()];
    if (treasure.isAbsent()) return;
    int qty = treasure["qty"].whole();
    Value items = reply["luckDrop"], chests = reply["luckDropView"];
    for (int item : numbersIn(treasure["items"].text(""))) {
        std::string no = std::to_string(item);
        call.own.add(item, qty);
        items.set(no, items[no].whole() + qty);
        chests.push(Value::object({{no, qty}}));
    }
    reply.set("luckDrop", items);
    reply.set("luckDropView", chests);
    reply.set("luckDropCnt", chests.size());
}

bool hasMerchantCome(Call& call) {
    constexpr double chance = 6;
    bool mayCome = !call.player.isInTutorial() && !isMerchantHere(call);
    if (!mayCome || !call.world.draws.percent(chance)) return false;
    call.player.notes.set("merchantUntil", call.world.now() + merchantStay);
    return true;
}

Value clear(Call& call) {
    const Value& stage = call.world.content.table("stages")[call.whole("cid")];
    if (stage.isAbsent() || !isCredible(call, mode)) return refuse("error");
    auto begun = std::int64_t(call.player.notes["battle"]["time"].num(0));
    Value reply = rewardBattle(call);
    if (call.form.has("merno")) call.player.notes.set("hadHelper", 1);
    if (clearStage(call, stage, call.whole("clear"), begun)) {
        // The map then opens where the story goes on; from any other fight he comes back to where he was.
        if (stage["type"].whole() == normalStage) reply.set("firstClear", 1);
        bringHeroes(call, stage, reply);
        addTreasure(call, stage, reply);
        const Value& next = call.world.content.table("stages")[stage["no"].whole() + 1];
        if (next["type"].whole() == subQuest)
            reply.set("newQuest", Value::list({Value::object(
                                      {{"type", 6}, {"chapter", next["chapter"]}, {"no", next["no"]}})}));
    }
    if (hasMerchantCome(call)) reply.set("rareShop", 1);
    return reply;
}

// A battle that is meant to be lost counts as played, so that the story goes on.
Value loseForStory(Call& call) {
    const Value& stage = call.world.content.table("stages")[call.whole("cid")];
    if (!isLostForStory(call, mode)) return refuse("error");
    clearStage(call, stage, 1);
    return ok();
}

}  // namespace

Script campaignBattle() {
    return {"proc_campaign.php", {{"start", start}, {"clear", clear}, {"loseEV", loseForStory}}};
}

}  // namespace localserver
