/*
 * Sells stamina and gold for gems. Both commands read `p`: "check" answers with the offer, another
 * word buys. Stamina has a fixed price, while gold keeps its day and count in the note
 * goldExchange, from which the price and the remaining chances are worked out.
 */
#include "localserver/growth.h"
#include "localserver/missions.h"
#include "localserver/scripts.h"

namespace localserver {

namespace {

constexpr int staminaPrice = 50, staminaGained = 60;

Value stamina(Call& call) {
    if (call.text("p") == "check") return ok({{"useGem", staminaPrice}, {"getStamina", staminaGained}});
    if (call.text("p") != "buy") return "error";
    if (!call.player.payGems(staminaPrice)) return refuse("gem");
    call.player.stamina += staminaGained;
    return ok({{"nowStamina", call.player.stamina}, {"gem", call.player.gems()}});
}

constexpr int goldExchanges = 10;  // a day

int exchangesToday(Call& call) {
    const Value& record = call.player.notes["goldExchange"];
    // A record from another day counts as 0, so nothing has to reset it when the day changes.
    return record["day"].whole() == dayOf(call.world.now()) ? record["count"].whole() : 0;
}

// The first exchange of a day costs 10 gems, the tenth 10 + 5 * 9 = 55.
int exchangePrice(int count) { return 10 + 5 * count; }
int exchangeGold(const Player& player) { return 1000 + 200 * player.lv; }

Value exchangeOffer(Call& call) {
    int count = exchangesToday(call);
    return ok({{"chanceMax", goldExchanges},
               {"useLast", goldExchanges - count},
               {"onceGem", exchangePrice(count)},
               {"getGold", exchangeGold(call.player)}});
}

// Gems for gold, with some luck.
Value gold(Call& call) {
    int count = exchangesToday(call), price = exchangePrice(count);
    if (count >= goldExchanges) return "noData";
    if (call.text("p") == "check") return exchangeOffer(call);
    if (call.text("p") != "once") return "error";
    if (!call.player.payGems(price)) return refuse("gem");
    // The second draw happens only if the first fails, so the chances are 5% for five times the
    // gold, 95% * 20% = 19% for double and 76% for the plain amount.
    int luck = call.world.draws.percent(5) ? 5 : call.world.draws.percent(20) ? 2 : 1;
    int gained = exchangeGold(call.player) * luck;
    call.player.money += gained;
    call.player.notes.set("goldExchange",
                          Value::object({{"day", dayOf(call.world.now())}, {"count", count + 1}}));
    // Built after the note is saved, so it offers the next exchange at its higher price; `price`
    // still holds what was paid.
    Value reply = exchangeOffer(call);
    reply.set("result", Value::list({Value::object({{"onceGem", price}, {"gold", gained}, {"per", luck}})}));
    reply.set("afterGem", call.player.gems());
    return reply;
}

}  // namespace

Script recovery() { return {"recovery_proc.php", {{"stamina", stamina}, {"gold", gold}}}; }

}  // namespace localserver
