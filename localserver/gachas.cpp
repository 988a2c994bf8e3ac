/*
 * Runs the gachas described on the content page "gacha". A roll finds the entry, uses a free draw
 * or takes the price, draws the items from pools by grade, and hands them out. The player's notes
 * remember the free draws of the day and the items already seen. Payment comes before drawing, so
 * a refused roll gives nothing.
 */
#include "localserver/gachas.h"

#include "localserver/growth.h"
#include "localserver/missions.h"

namespace localserver {

namespace {

constexpr int ticket = 29020001;
constexpr std::string_view tickets = "99999";  // what a price names them

// Kinds are pairs: from 1 to 9, from 101 to 103 ...
bool holds(const Value& gacha, int kind) {
    const Value::Items& kinds = gacha["kinds"].items();
    // Kind 5 or 102 fits the list 1, 9, 101, 103; both ends of a range belong to it. An odd last
    // number is ignored.
    for (std::size_t i = 0; i + 1 < kinds.size(); i += 2)
        if (kind >= kinds[i].whole() && kind <= kinds[i + 1].whole()) return true;
    return false;
}

// Free draws of today: how many are left, and when the next one may be.
struct Free {
    int left = 0;
    std::int64_t wait = 0;
    bool isReady() const { return left > 0 && wait <= 0; }
};

// With freeMax 3, freePause 600 and one draw 200 seconds ago, 2 are left and the wait is 400. The
// pause does not reach into a new day: without a draw today, the wait is 0. When none are left,
// the wait runs until the next day begins.
Free freeDraws(Call& call, const Value& gacha) {
    const Value& used = call.player.notes["gacha"][gacha["id"].text("")];
    std::int64_t now = call.world.now();
    int today = used["day"].whole() == dayOf(now) ? used["count"].whole() : 0;
    std::int64_t next = std::int64_t(used["time"].num(0)) + gacha["freePause"].whole();
    int left = gacha["freeMax"].whole() - today;
    return {left, left > 0 ? std::max<std::int64_t>(0, today ? next - now : 0) : dayAfter(now) - now};
}

void useFreeDraw(Call& call, const Value& gacha) {
    // Gives today's count back, which is 0 on a new day even if the notes still hold yesterday's.
    // With freeMax 3 and 2 left, 1 is used and 2 is written.
    int used = gacha["freeMax"].whole() - freeDraws(call, gacha).left;
    call.player.notes.member("gacha").set(
        gacha["id"].text(""),
        Value::object({{"day", dayOf(call.world.now())}, {"count", used + 1}, {"time", call.world.now()}}));
}

// The word that says what is missing, "" when it is paid.
std::string pay(Call& call, const Value& gacha, const Value& price) {
    int qty = price["qty"].whole();
    // Tickets are checked first, so a price in tickets is never charged in gems or money, whatever
    // the gacha's type.
    if (price["no"].text("") == tickets) return call.own.take(ticket, qty) ? "" : "ticket";
    if (gacha["gachatype"].text("") == "1") return call.player.payGems(qty) ? "" : "gem";
    return call.player.payMoney(qty) ? "" : "money";
}

Value describe(Call& call, const Value& gacha) {
    Free free = freeDraws(call, gacha);
    Value provide = Value::list(), content = Value::list();
    for (const Pool& pool : poolsOf(call.world.content, gacha)) {
        provide.push(
            Value::object({{"name", "★" + std::to_string(pool.grade)}, {"par", std::to_string(pool.rate)}}));
        Value items = Value::list();
        for (int item : pool.items)
            items.push(item);
        content.push(items);
    }
    // price, img and pickup go out as JSON text within the JSON, not as objects. freeTime is 0 for
    // a gacha without free draws, which would otherwise count down to the next day.
    return Value::object({{"id", gacha["id"]},
                          {"title", gacha["title"]},
                          {"gachatype", gacha["gachatype"]},
                          {"price", gacha["price"].dump()},
                          {"free", free.isReady() ? 1 : 0},
                          {"freeMax", gacha["freeMax"]},
                          {"freeCnt", std::max(0, free.left)},
                          {"freeTime", gacha["freeMax"].whole() ? free.wait : 0},
                          {"img", gacha["img"].dump()},
                          {"limit", gacha["limit"].text("")},
                          {"pickup", gacha.has("pickup") ? gacha["pickup"].dump() : ""},
                          {"provide", provide},
                          {"content", content}});
}

// Asking also marks the item as seen, so of two equal items in one roll only the first can be new.
// It must be asked before the item is given, or the player would own it already.
bool isNewTo(Call& call, int item) {
    Value& seen = call.player.notes.member("seen");
    std::string no = std::to_string(item);
    if (seen.has(no)) return false;
    seen.set(no, 1);
    // The player may own things that the notes have not recorded; these are not new either.
    for (const Value& equip : call.own.equips())
        if (equip["no"].whole() == item) return false;
    return call.own.qty(item) == 0;
}

}  // namespace

// One pool for each grade in the rates, in their order, filled in the order of the item table.
std::vector<Pool> poolsOf(const Content& content, const Value& gacha) {
    std::vector<Pool> pools;
    for (const auto& [grade, rate] : gacha["rates"].members())
        pools.push_back({.grade = wholeNumber(grade), .rate = rate.whole(), .items = {}});
    for (const Value& item : content.table("masters/itemMasters").rows) {
        int no = item["no"].whole();
        bool isSoul = item["type"].whole() > 0;
        auto pool = std::ranges::find(pools, item["grade"].whole(), &Pool::grade);
        // The kind is the number without its last four digits: 1020007 has kind 102. Souls, grades
        // without a rate and kinds outside the ranges are left out.
        if (!isSoul && pool != pools.end() && holds(gacha, no / 10000)) pool->items.push_back(no);
    }
    return pools;
}

// Each rate takes its share of the roll. With rates 5, 25 and 70, a roll of 20 becomes 15, then
// -10, and lands in the second pool. The rates have to add up to 100, since a roll above their sum
// falls through to 0.
int drawFrom(const std::vector<Pool>& pools, Draws& draws) {
    int chance = draws.between(1, 100);
    for (const Pool& pool : pools) {
        chance -= pool.rate;
        if (chance <= 0) return pool.items[std::size_t(draws.between(0, int(pool.items.size()) - 1))];
    }
    return 0;
}

bool isFreeDrawReady(Call& call) {
    return std::ranges::any_of(call.world.content.page("gacha").items(),
                               [&](const Value& gacha) { return freeDraws(call, gacha).isReady(); });
}

Value gachaList(Call& call) {
    Value list = Value::list();
    for (const Value& gacha : call.world.content.page("gacha").items())
        list.push(describe(call, gacha));
    return ok({{"data", list}});
}

Value rollGacha(Call& call, int id, int draws, bool mustBeFree) {
    for (const Value& gacha : call.world.content.page("gacha").items()) {
        const Value& price = gacha["price"][std::to_string(draws)];
        if (gacha["id"].whole() != id || price.isAbsent()) continue;
        // Only a single draw can be free; a larger roll is paid for even while a free one is
        // ready.
        bool isFree = draws == 1 && freeDraws(call, gacha).isReady();
        if (isFree)
            useFreeDraw(call, gacha);
        else if (mustBeFree)
            return refuse("free");
        else if (std::string missing = pay(call, gacha, price); !missing.empty())
            return refuse(missing);
        std::vector<Pool> pools = poolsOf(call.world.content, gacha);
        std::vector<int> items;
        for (int i = 0; i < draws; i++)
            items.push_back(drawFrom(pools, call.world.draws));
        // Counts the draws and not the rolls, so a roll of ten adds ten.
        countTask(call, Task::gacha, draws);
        Value reply = handOut(call, items);
        // handOut reports only what came in, so the tickets spent are added here as a negative
        // quantity. pay has already taken them; this only tells the client.
        if (!isFree && price["no"].text("") == tickets)
            reply.member("item").push(Value::object({{"no", ticket}, {"qty", -price["qty"].whole()}}));
        return reply;
    }
    // Reached when no entry has both this id and a price for this number of draws.
    return refuseSaying("このガチャは終了しました");
}

// "get" has one entry for each item in the order drawn, while "equips" and "item" hold only what
// went straight to the player.
Value handOut(Call& call, const std::vector<int>& items) {
    Value get = Value::list(), equips = Value::list(), goods = Value::list();
    for (int no : items) {
        bool isNew = isNewTo(call, no);
        // Checked anew for each item, as an earlier one of the same roll can take the last place.
        // Items other than equipment are never held back.
        bool isFull = isEquipment(no) && call.own.equipCount() >= call.player.equipMax;
        get.push(Value::object({{"no", no}, {"new", isNew ? 1 : 0}, {"present", isFull ? 1 : 0}}));
        // Sent as a present instead of being lost. It stays in "get" with present 1, but must not
        // appear among the equips, since the player does not hold it yet.
        if (isFull) {
            sendPresent(call.world, call.player.id, Value::object({{"t", "equip"}, {"no", no}, {"qty", 1}}),
                        "ガチャの品（装備がいっぱいでした）");
            continue;
        }
        Value given = giveItem(call, no, 1);
        if (given.has("equip"))
            equips.push(Value::object({{"equip", given["equip"]}}));
        else
            goods.push(Value::object({{"no", no}, {"qty", 1}}));
    }
    return ok({{"get", get}, {"equips", equips}, {"item", goods}});
}

}  // namespace localserver
