#include "localserver/scripts.h"
#include "localserver/stats.h"

namespace localserver {

namespace {

constexpr int firstMonster = 20000;

Value sheetOf(Call& call, int owner, int no) {
    Own own(call.world, owner);
    Value hero = own.hero(no);
    return hero.isAbsent() ? Value() : heroSheet(call.world.content, hero, own.wornBy(hero));
}

// A guest of a story battle: the hero as the stage describes him, in the gear that it names.
Value guestSheet(Call& call, int no, const Value& settings) {
    Value hero = Value::object({{"no", no}, {"lv", settings["lv"].whole(1)}, {"rank", 1}});
    Value weapon = Value::object({{"no", call.world.content.table("heroes")[no]["weapon"]},
                                  {"lv", settings["lv"].whole(1)},
                                  {"color", 1},
                                  {"skill1lv", 1}});
    workOutEquip(call.world.content, weapon);
    return heroSheet(call.world.content, hero, {weapon});
}

// Everything that a fight or a hero page needs to know about one fighter.
Value parameters(Call& call) {
    int no = call.whole("cno");
    int owner = call.form.has("other") ? call.whole("other") : call.whole("mid");
    Value settings = Value::parse(call.text("epara"));
    Value sheet;
    if (no >= firstMonster)
        sheet = monsterSheet(call.world.content, no, settings["lv"].whole(1), settings["color"].whole(1),
                             settings["rank"].whole(1));
    else
        sheet = sheetOf(call, owner, no);
    if (sheet.isAbsent() && settings.isObject() && !call.world.content.table("heroes")[no].isAbsent())
        sheet = guestSheet(call, no, settings);
    return sheet.isAbsent() ? refuse("none") : ok({{"sum", sheet}});
}

// "57-10003*58-10001*": what these heroes of other players wear.
Value otherHeroes(Call& call) {
    Value reply = ok();
    for (const std::string& key : split(call.text("data"), '*')) {
        std::vector<std::string> pair = split(key, '-');
        if (pair.size() != 2) continue;
        Value hero = Own(call.world, wholeNumber(pair[0])).hero(wholeNumber(pair[1]));
        if (hero.isAbsent()) continue;
        Value shown = Value::object();
        for (const char* column : {"equip1no", "equip2no", "equip3no", "maxhp", "power"})
            shown.set(column, hero[column]);
        reply.set(key, shown);
    }
    return reply;
}

}  // namespace

Script heropage() {
    return {"heropage.php", {{"param", parameters, readsOthers}, {"otherHero", otherHeroes}}};
}

}  // namespace localserver
