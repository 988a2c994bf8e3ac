#include "localserver/crusade.h"
#include "localserver/gachas.h"
#include "localserver/missions.h"
#include "localserver/scripts.h"

namespace localserver {

namespace {

Value flagged(bool isSet) { return Value::object({{"flag", isSet ? 1 : 0}}); }

int presentsWaiting(Call& call) {
    return call.world.state
        ->rows("SELECT count(*) AS n FROM presents WHERE mid = ? AND received = 0", {call.player.id})[0]["n"]
        .whole();
}

bool isMerchantHere(Call& call) {
    return call.player.notes["merchantUntil"].num(0) > double(call.world.now());
}

// Header and footer: badges on the tabs, and which of them are open. Until the tutorial's last draw the
// client opens its tabs itself.
Value makeMenu(Call& call) {
    constexpr int lastDraw = 7777;
    bool isOpen = call.player.story >= lastDraw;
    Value reply = ok(), open = Value::object();
    for (const char* tab : {"home", "camp", "multi", "party", "gacha", "kingdom"}) {
        reply.set(tab, flagged(false));
        open.set(tab, flagged(isOpen));
    }
    reply.set("home", flagged(presentsWaiting(call) > 0));
    reply.set("gacha", flagged(isFreeDrawReady(call)));
    reply.set("kingdom", flagged(isMerchantHere(call)));
    reply.set("open", open);
    return reply;
}

Value home(Call& call) {
    countVisit(call);
    const Value& page = call.world.content.page("home");
    Value open = Value::object();
    for (const char* icon : {"news", "setting", "mission", "present"})
        open.set(icon, flagged(true));
    Value reply =
        ok({{"master", Value::object({{"lv", call.player.lv}})},
            {"player", Value::object({{"exp", call.player.exp}})},
            {"open", open},
            {"presentMax", 99},
            {"banner", page["banner"]},
            {"tips", page["tips"]},
            {"news", Value::object({{"id", call.world.content.page("news")["list"][0]["id"].whole()}})}});
    // A badge says how many wait, and 0 would be one too.
    if (int waiting = presentsWaiting(call)) reply.set("present", waiting);
    return reply;
}

Value town(Call& call) {
    leaveClearedCrusade(call);
    Value open = Value::object();
    int level = call.player.lv;
    for (const Value& place : call.world.content.page("home")["town"].items()) {
        int needed = place["level"].whole();
        open.set(place["name"].text(""),
                 Value::object({{"flag", level >= needed ? 1 : 0},
                                {"messe", level >= needed ? "" : "パーティLv" + std::to_string(needed) + "で開放"}}));
    }
    open.set("rareShop",
             Value::object({{"flag", isMerchantHere(call) ? 1 : 0}, {"messe", "旅商人は留守のようです"}}));
    return ok({{"open", open}, {"rareShop", flagged(isMerchantHere(call))}});
}

// Who stands on the home screen: the last party of the campaign.
Value party(Call& call) {
    constexpr std::size_t places = 5;
    std::string last = call.player.notes["parties"]["campaign"].text("");
    std::vector<Value> heroes;
    for (const std::string& no : split(last, ','))
        if (Value hero = call.own.hero(wholeNumber(no)); !hero.isAbsent()) heroes.push_back(hero);
    if (heroes.empty()) heroes = call.own.heroes();
    Value chara = Value::list();
    for (const Value& hero : heroes)
        if (chara.size() < places && hero["equip1no"].whole())
            chara.push(Value::object({{"no", hero["no"]},
                                      {"equip1no", hero["equip1no"]},
                                      {"equip2no", hero["equip2no"]},
                                      {"equip3no", hero["equip3no"]}}));
    return ok({{"chara", chara}});
}

}  // namespace

Script homeMain() {
    return {"home_main.php", {{"makeMenu", makeMenu}, {"check", home}, {"kingdom", town}, {"party", party}}};
}

}  // namespace localserver
