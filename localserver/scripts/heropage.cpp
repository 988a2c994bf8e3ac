#include "localserver/crusade.h"
#include "localserver/scripts.h"
#include "localserver/sheets.h"
#include "localserver/stats.h"

namespace localserver {

namespace {

Value ownedSheet(Call& call, int owner, int no) {
    Own own(call.world, owner);
    Value hero = own.hero(no);
    return hero.isAbsent() ? Value() : heroSheet(call.world.content, hero, own.wornBy(hero));
}

// Level, colour or rank as the client names it, within what the game knows.
int levelIn(const Value& settings, const char* kind) { return std::clamp(settings[kind].whole(1), 1, 999); }

// The gear of a guest stands in the battle that brings him along.
Outfit outfitOf(Call& call, int no) {
    Outfit guest = readOutfit(call.player.notes["battle"]["guest"].text(""));
    return no == guest.no ? guest : Outfit{.no = no};
}

// Everything that a fight or a hero page needs to know about one fighter. Monsters and guests come as strong
// as the settings say.
Value parameters(Call& call) {
    int no = call.whole("cno");
    int owner = call.form.has("other") ? call.whole("other") : call.whole("mid");
    Value settings = Value::parse(call.text("epara"));
    Value sheet;
    if (no >= firstMonster || settings.isObject()) {
        Outfit outfit = outfitOf(call, no);
        outfit.lv = levelIn(settings, "lv");
        outfit.color = levelIn(settings, "color");
        outfit.rank = levelIn(settings, "rank");
        sheet = sheetOf(call.world.content, outfit);
    } else {
        sheet = ownedSheet(call, owner, no);
    }
    if (sheet.isAbsent()) return refuse("none");
    if (call.whole("crusadeMid") == call.player.id) addCrusadeCondition(call, owner, sheet);
    return ok({{"sum", sheet}});
}

// "57-10003*58-10001*": what these heroes of other players wear.
Value otherHeroes(Call& call) {
    constexpr std::size_t most = 50;
    std::vector<std::string> keys = split(call.text("data"), '*');
    if (keys.size() > most) keys.resize(most);
    Value reply = ok();
    for (const std::string& key : keys) {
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

Script heropage() { return {"heropage.php", {{"param", parameters, true}, {"otherHero", otherHeroes}}}; }

}  // namespace localserver
