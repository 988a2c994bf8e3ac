/*
 * Tells a player's own figures and changes a few of them: his name, his avatar and the gems that
 * he pays to go on in a battle. The reports read from the player and the content; loginData also
 * notes the time and has call.own work things out anew before it answers. Name changes and
 * recoveries keep their state in the player's notes, under "nameChanged" and "battle".
 */
#include "localserver/battles.h"
#include "localserver/scripts.h"
#include "localserver/stats.h"

namespace localserver {

namespace {

Value mainStatus(Call& call) {
    const Player& player = call.player;
    const Content& content = call.world.content;
    return ok({{"money", player.money},
               {"gem", player.gems()},
               {"crusadeCoin", player.crusadeCoin},
               {"lv", player.lv},
               {"exp", player.exp},
               {"teamlv", content.table("csv/lvexptable").rows.size()},
               {"stamina", player.stamina},
               {"staminaMax", staminaMax(content, player.lv)},
               {"staminaTime", player.staminaTime},
               {"equipMax", player.equipMax},
               {"story", player.story},
               {"flags", player.flags}});
}

Value loginData(Call& call) {
    Player& player = call.player;
    const Content& content = call.world.content;
    player.lastSeen = call.world.now();
    call.own.workOutAnew();
    return ok({{"name", player.name},
               {"lv", player.lv},
               {"teamlv", content.table("csv/lvexptable").rows.size()},
               {"unitlv", proficiencyCap(content, player.lv)},
               {"avatar", player.avatar},
               {"exp", player.exp},
               {"nextexp", partyExp(content, player.lv)},
               {"equipMax", player.equipMax},
               {"story", player.story},
               {"flags", player.flags},
               {"developer", player.developer},
               {"campState", player.campState}});
}

Value stamina(Call& call) {
    return ok({{"stamina", call.player.stamina},
               {"staminaTime", call.player.staminaTime},
               {"status", call.hasRested ? "recover" : ""}});
}

bool hasRefusedSign(const std::string& name) {
    // The test for sign >= 0 matters where char is signed: the bytes of Japanese letters are
    // negative there and would pass as control signs, which would refuse each such name.
    auto isRefused = [](char sign) {
        return (sign >= 0 && sign <= ' ') ||
               std::string_view("&@<>\"'\\%\x7f").find(sign) != std::string_view::npos;
    };
    // The name goes through JSON and back; if the text comes out changed, it counts as broken
    // UTF-8.
    bool isUtf8 = Value::parse(Value(name).dump()).text("") == name;
    // The wide space U+3000 takes three bytes, so it is searched for as a string and not among the
    // single signs.
    return !isUtf8 || name.find("\u3000") != std::string::npos ||
           std::any_of(name.begin(), name.end(), isRefused);
}

bool isNameTaken(Call& call, const std::string& name) {
    // Names from the content's own table of players are taken too. The query after it leaves out
    // the player's own row.
    for (const Value& neighbour : call.world.content.table("players").rows)
        if (neighbour["name"].text("") == name) return true;
    return !call.world.state
                ->rows("SELECT 1 FROM players WHERE id <> ? AND json_extract(data, '$.name') = ?",
                       {call.player.id, name})
                .empty();
}

Value changeName(Call& call) {
    constexpr std::size_t longest = 7;
    // The distance counts in both directions. If the clock went back an hour after the last
    // change, the difference is -3600, and its absolute value lets him pass at once instead of
    // after more than an hour.
    constexpr std::int64_t pause = 60;  // seconds between two changes
    const std::string& name = call.text("name");
    // A reference into the notes, so that setting it at the end stores the time. A refused name
    // leaves it as it was, and the pause doesn't start again.
    Value& changed = call.player.notes.member("nameChanged");
    if (name.empty()) return "none";
    if (name == call.player.name) return refuse("name");
    if (lettersIn(name) > longest) return refuse("long");
    if (hasRefusedSign(name)) return refuse("out");
    if (isNameTaken(call, name)) return refuse("same");
    // A clock can be set back.
    if (std::abs(call.world.now() - std::int64_t(changed.num(0))) < pause) return refuse("limit");
    changed = call.world.now();
    call.player.name = name;
    return ok({{"afterName", name}});
}

// A hero with the helmet that he wears: "10003-2010001".
Value saveAvatar(Call& call) {
    std::vector<std::string> parts = split(call.text("data"), '-');
    // Only the 10003 of the example is read. The avatar is made from the hero as the player has
    // him, so the helmet number in the request plays no part.
    Value hero = call.own.hero(wholeNumber(parts[0]));
    if (hero.isAbsent()) return refuse("error");
    call.player.avatar = avatarOf(hero);
    return ok({{"avatar", call.player.avatar}});
}

// Sends the two stocks of gems apart, where mainStatus sends the one number from gems().
Value gemInfo(Call& call) { return ok({{"gem", call.player.gem}, {"gemfree", call.player.gemfree}}); }

Value supportMail(Call& call) { return ok({{"href", call.world.content.page("appMasters")["supportMail"]}}); }

// Getting up again in a battle costs more each time.
Value recoverWithGems(Call& call) {
    constexpr int firstPrice = 30;
    Value& battle = call.player.notes.member("battle");
    // Without a battle in the notes there is nothing to get up in, and no gems are asked for.
    if (!battle.isObject()) return refuse("error");
    // Nobody shall pay for a fight that can't be won; any word but OK ends it at once.
    if (isMeantToBeLost(battle)) return Value::object({{"result", "none"}});
    // The first recovery costs 30 gems, the second 60, the third 90. The count stands in the
    // battle's own note.
    int price = firstPrice * (1 + battle["recoveries"].whole());
    // Read before payGems, since the client is told what he had before paying. The price and this
    // number go out with a refusal as well.
    int before = call.player.gems();
    battle.set("recoveries", battle["recoveries"].whole() + 1);
    Value reply = call.player.payGems(price) ? ok() : refuse("gem");
    reply.set("useGem", price);
    reply.set("beforeGem", before);
    return reply;
}

// The client tells these for the support's records; it only waits for an answer.
Value noted(Call&) { return "OK"; }

}  // namespace

Script playerdata() {
    return {"playerdata_proc.php",
            {
                {"mainStatus", mainStatus},
                {"pdata", loginData},
                {"stamina", stamina},
                {"changeName", changeName},
                {"avatarSave", saveAvatar},
                {"geminfo", gemInfo},
                {"getSupportMail", supportMail},
                {"recoverGem", recoverWithGems},
                {"firstLogin", noted},
                {"firstLoginError", noted},
                {"udidMiss", noted},
                {"inheritingLog", noted},
            }};
}

}  // namespace localserver
