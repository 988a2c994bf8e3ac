#include "localserver/growth.h"

#include "localserver/stats.h"

namespace localserver {

namespace {

constexpr int secondsOfStaminaPoint = 360;

// However much a reward brings.
void fill(int& purse, int qty) { purse = int(std::min<std::int64_t>(fullPurse, std::int64_t(purse) + qty)); }

}  // namespace

bool recoverStamina(Call& call) {
    Player& player = call.player;
    std::int64_t now = call.world.now();
    int most = staminaMax(call.world.content, player.lv);
    player.staminaTime = std::min(player.staminaTime, now);  // a clock can be set back
    std::int64_t points = (now - player.staminaTime) / secondsOfStaminaPoint;
    if (player.stamina >= most) {
        player.staminaTime = now;
        return false;
    }
    player.stamina = int(std::min<std::int64_t>(most, player.stamina + points));
    player.staminaTime += points * secondsOfStaminaPoint;
    if (player.stamina >= most) player.staminaTime = now;
    return points > 0;
}

bool spendStamina(Call& call, int points) {
    if (points < 0 || call.player.stamina < points) return false;
    call.player.stamina -= points;
    return true;
}

Value addPartyExp(Call& call, int exp) {
    Player& player = call.player;
    const Content& content = call.world.content;
    int level = player.lv, stamina = player.stamina;
    fill(player.exp, exp);
    for (int need; (need = partyExp(content, player.lv)) > 0 && player.exp >= need;) {
        player.exp -= need;
        player.lv++;
        player.stamina += staminaRefill(content, player.lv);
    }
    if (partyExp(content, player.lv) == 0) player.exp = 0;
    if (player.lv == level) return {};
    return Value::object({{"bLv", level},
                          {"aLv", player.lv},
                          {"bStamina", stamina},
                          {"aStamina", player.stamina},
                          {"bStaminaMax", staminaMax(content, level)},
                          {"aStaminaMax", staminaMax(content, player.lv)},
                          {"bUnitLv", proficiencyCap(content, level)},
                          {"aUnitLv", proficiencyCap(content, player.lv)}});
}

void addLevels(Call& call, Value& row, int exp) {
    const Content& content = call.world.content;
    int level = row["lv"].whole(1), gathered = row["exp"].whole() + exp;
    int cap = proficiencyCap(content, call.player.lv);
    for (int need; level < cap && (need = proficiencyExp(content, level)) > 0 && gathered >= need; level++)
        gathered -= need;
    row.set("lv", level);
    row.set("exp", level < cap ? gathered : 0);
}

Value addProficiency(Call& call, Value equip, int exp) {
    addLevels(call, equip, exp);
    return call.own.save(equip);
}

Value giveItem(Call& call, int no, int qty) {
    if (!isEquipment(no)) {
        call.own.add(no, qty);
        return Value::object({{"t", "item"}, {"no", no}, {"qty", qty}});
    }
    Value equip = call.own.addEquip(no);
    return Value::object({{"t", "equip"}, {"no", no}, {"qty", 1}, {"equip", equip}});
}

Value give(Call& call, const Value& reward) {
    std::string kind = reward["t"].text("");
    int qty = reward["qty"].whole(1);
    Value given = reward;
    if (kind == "money") fill(call.player.money, qty);
    if (kind == "gem") fill(call.player.gem, qty);
    if (kind == "gemfree") fill(call.player.gemfree, qty);
    if (kind == "stamina") fill(call.player.stamina, qty);
    if (kind == "exp")
        if (Value levelup = addPartyExp(call, qty); !levelup.isAbsent()) given.set("levelup", levelup);
    if (kind == "item" || kind == "equip") given = giveItem(call, reward["no"].whole(), qty);
    return given;
}

void sendPresent(World& world, int player, const Value& reward, const std::string& text) {
    Value present = reward;
    present.set("text", text);
    present.set("time", world.now());
    world.state->run("INSERT INTO presents (mid, data) VALUES (?, ?)", {player, present.dump()});
}

}  // namespace localserver
