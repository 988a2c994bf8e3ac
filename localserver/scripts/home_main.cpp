#include "localserver/battles.h"
#include "localserver/campaign.h"
#include "localserver/crusade.h"
#include "localserver/gachas.h"
#include "localserver/missions.h"
#include "localserver/notices.h"
#include "localserver/scripts.h"
#include "localserver/shops.h"

namespace localserver {

namespace {

Value flagged(bool isSet) { return Value::object({{"flag", isSet ? 1 : 0}}); }

int presentsWaiting(Call& call) {
    return call.world.state
        ->row("SELECT count(*) AS n FROM presents WHERE mid = ? AND received = 0", {call.player.id})["n"]
        .whole();
}

// Header and footer: badges on the tabs, and which of them are open. Until the tutorial's last draw the
// client opens its tabs itself.
Value makeMenu(Call& call) {
    bool isOpen = call.player.story >= storyLastDraw;
    Value reply = ok(), open = Value::object();
    for (const char* tab : {"home", "camp", "multi", "party", "gacha", "kingdom"}) {
        reply.set(tab, flagged(false));
        open.set(tab, flagged(isOpen));
    }
    reply.set("home", flagged(presentsWaiting(call) > 0 || areMissionsWaiting(call)));
    reply.set("gacha", flagged(isFreeDrawReady(call)));
    reply.set("kingdom", flagged(isMerchantHere(call)));
    reply.set("open", open);
    return reply;
}

// Between these two the queen has Pellyn's "の".
constexpr int lostWordStage = 523, foundWordStage = 553;

// The bubble shows them one after the other, so each minute another one comes first. What is of use at once
// stands first on the list, and nobody hears of people and places long before he meets them.
Value tipsOfNow(const Call& call) {
    const Value& page = call.world.content.page("home");
    bool isWordLost = isCleared(call.player, lostWordStage) && !isCleared(call.player, foundWordStage);
    if (isWordLost) return page["tipsWithoutNo"];
    const Value& all = page["tips"];
    std::size_t known = std::min(all.size(), std::size_t(7 + call.player.lv));
    Value tips = Value::list();
    std::size_t first = std::size_t(call.world.now() / 60);
    for (std::size_t i = 0; i < known; i++)
        tips.push(all[(first + i) % known]);
    return tips;
}

Value home(Call& call) {
    countVisit(call);
    const Value& page = call.world.content.page("home");
    Value open = Value::object();
    for (const char* icon : {"news", "setting", "mission", "present"})
        open.set(icon, flagged(true));
    Value reply = ok({{"master", Value::object({{"lv", call.player.lv}})},
                      {"player", Value::object({{"exp", call.player.exp}})},
                      {"open", open},
                      {"presentMax", 99},
                      {"banner", page["banner"]},
                      {"tips", tipsOfNow(call)},
                      {"news", Value::object({{"id", noticesFor(call)[0]["id"].whole()}})}});
    // A badge says how many wait, and 0 would be one too.
    if (int waiting = presentsWaiting(call)) reply.set("present", waiting);
    return reply;
}

Value town(Call& call) {
    leaveCrusade(call);
    Value open = Value::object();
    int level = call.player.lv;
    for (const Value& place : call.world.content.page("home")["town"].items()) {
        int needed = place["level"].whole();
        open.set(place["name"].text(""),
                 Value::object(
                     {{"flag", level >= needed ? 1 : 0},
                      {"messe", level >= needed ? "" : "パーティLv" + std::to_string(needed) + "で開放"}}));
    }
    open.set("rareShop",
             Value::object({{"flag", isMerchantHere(call) ? 1 : 0}, {"messe", "旅商人は留守のようです"}}));
    return ok({{"open", open}, {"rareShop", flagged(isMerchantHere(call))}});
}

// Who stands on the home screen: the last party of the campaign.
Value party(Call& call) {
    Value heroes = Value::list();
    for (const Value& hero : partyOf(call.player, call.own, "campaign"))
        if (hero["equip1no"].whole()) heroes.push(lookOf(hero));
    return ok({{"chara", heroes}});
}

}  // namespace

Script homeMain() {
    return {"home_main.php", {{"makeMenu", makeMenu}, {"check", home}, {"kingdom", town}, {"party", party}}};
}

}  // namespace localserver
