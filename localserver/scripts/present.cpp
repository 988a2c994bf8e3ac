/*
 * Shows a player's presents and hands them over. Listing goes from presentsOf through describe to
 * box, for the waiting presents or for the history. Taking one present or all of them ends in
 * receiveAll, which shares out the free equipment room and calls receive for each row that fits.
 * The column `received` moves a present from one list to the other.
 */
#include "localserver/growth.h"
#include "localserver/scripts.h"

#include <ctime>
#include <map>

namespace localserver {

namespace {

constexpr int badgeCap = 99;

constexpr int remembered = 100;  // of the presents received

std::vector<Value> presentsOf(Call& call, bool isReceived) {
    constexpr const char* query = R"(SELECT id, data FROM presents WHERE mid = ? AND received = ?
                                     ORDER BY id DESC LIMIT ?)";
    // SQLite reads a negative LIMIT as no limit, so the waiting presents all come, while the
    // history stops at 100.
    constexpr int all = -1;
    return call.world.state->rows(query, {call.player.id, isReceived ? 1 : 0, isReceived ? remembered : all});
}

std::string timeText(std::int64_t time) {
    constexpr std::int64_t japan = 9 * 3600;
    // Shifting the time first and then reading it as UTC gives Japanese time whatever zone the
    // host is in: 0 becomes "1970/01/01 09:00".
    std::time_t moment = std::time_t(time + japan);
    std::tm parts{};
    gmtime_r(&moment, &parts);
    char text[32];
    std::strftime(text, sizeof text, "%Y/%m/%d %H:%M", &parts);
    return text;
}

Value describe(const Value& row) {
    Value present = Value::parse(row["data"].text(""));
    return Value::object({{"id", row["id"]},
                          {"type", present["t"]},
                          {"no", present["no"].whole()},
                          {"qty", present["qty"]},
                          {"addname", ""},
                          {"text", present["text"]},
                          {"viewlimit", ""},
                          {"getTime", timeText(std::int64_t(present["time"].num(0)))}});
}

Value box(Call& call, bool isReceived) {
    Value presents = Value::list();
    for (const Value& row : presentsOf(call, isReceived))
        presents.push(describe(row));
    Value reply = ok({{"present", presents}, {"presentMax", badgeCap}});
    if (presents.empty()) reply.set("none", 1);
    reply.set("pretext", presents.empty() ? "届いているプレゼントはありません" : "");
    reply.set("histext", isReceived ? "新しいものから100件まで表示します" : "");
    return reply;
}

Value check(Call& call) { return box(call, false); }
Value history(Call& call) { return box(call, true); }

// Adds what one present gave to the reply of all.
void receive(Call& call, const Value& row, Value& player, std::map<int, int>& items, Value& equips) {
    // give hands the thing over; what follows marks the row and builds the reply.
    Value present = Value::parse(row["data"].text("")), given = give(call, present);
    call.world.state->run("UPDATE presents SET received = 1 WHERE id = ?", {row["id"]});
    std::string kind = present["t"].text("");
    // Free gems are told under the same key as other gems, so the two add up in the reply.
    if (kind == "gemfree") kind = "gem";
    if (kind == "stamina" || kind == "money" || kind == "gem" || kind == "exp")
        player.set(kind, player[kind].num(0) + present["qty"].num(0));
    else if (given.has("equip"))
        equips.push(Value::object({{"id", given["equip"]["id"]}, {"equip", given["equip"]}}));
    else
        items[present["no"].whole()] += present["qty"].whole();
}

bool isEquip(const Value& row) { return isEquipment(Value::parse(row["data"].text(""))["no"].whole()); }

Value receiveAll(Call& call, const std::vector<Value>& rows) {
    Value player = Value::object(), items = Value::list(), equips = Value::list();
    std::map<int, int> counts;  // the same thing from several presents is told once
    int room = call.player.equipMax - call.own.equipCount();
    bool isLeftOver = false;
    for (const Value& row : rows) {
        // Room is counted down for equipment alone. With room 1 and the rows sword, sword, potion,
        // the first sword and the potion are taken, and the second sword stays unreceived for a
        // later try.
        bool hasRoom = !isEquip(row) || room-- > 0;
        if (hasRoom) receive(call, row, player, counts, equips);
        isLeftOver |= !hasRoom;
    }
    for (auto [no, qty] : counts)
        items.push(Value::object({{"no", no}, {"qty", qty}}));
    // Refuses when nothing at all could be taken; if some of it fitted, the answer is ok and the
    // rest simply stays in the box.
    if (player.empty() && items.empty() && equips.empty() && isLeftOver)
        return refuseSaying("装備がいっぱいです。\n売却か拡張を行って下さい。");
    return ok({{"player", player}, {"items", items}, {"equips", equips}});
}

Value get(Call& call) {
    // Asking for the owner too keeps a player from opening another's present by its id.
    auto rows = call.world.state->rows("SELECT id, data, received FROM presents WHERE id = ? AND mid = ?",
                                       {call.whole("pid"), call.player.id});
    if (rows.empty()) return refuse("none");
    return rows[0]["received"].whole() ? refuse("open") : receiveAll(call, rows);
}

Value getAll(Call& call) {
    std::vector<Value> rows = presentsOf(call, false);
    return rows.empty() ? refuse("none") : receiveAll(call, rows);
}

}  // namespace

Script present() {
    return {"present.php", {{"check", check}, {"history", history}, {"get", get}, {"allget", getAll}}};
}

}  // namespace localserver
