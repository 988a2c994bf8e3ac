/*
 * Changes the running world on a tester's word. carryOut looks up the order's name in a table of
 * functions that share one signature, and each of them reads its own members from the same order.
 * Those that concern one player find him through accountFor, then work on his Player record,
 * through Own, or by sending presents. Others set members of World directly, such as its clock or
 * its draws.
 */
#include "localserver/orders.h"

#include "localserver/growth.h"
#include "localserver/own.h"
#include "localserver/sheets.h"
#include "localserver/shops.h"
#include "localserver/storefront.h"

namespace localserver {

namespace {

// The newest account is the one with the highest id in world.state; neighbours lie in another
// database and are not considered.
int accountFor(World& world, const Value& order) {
    if (order.has("mid")) return order["mid"].whole();
    auto newest = world.state->rows("SELECT max(id) AS id FROM players");
    return newest.empty() ? 0 : newest[0]["id"].whole();
}

Value setPlayer(World& world, const Value& order) {
    auto player = Player::load(*world.state, accountFor(world, order));
    if (!player) return refuse("none");
    // Changes only the loaded copy; the save after it makes them last.
    player->set(order["set"]);
    player->save(*world.state);
    return ok();
}

Value giveItems(World& world, const Value& order) {
    int player = accountFor(world, order), no = order["no"].whole(), qty = order["qty"].whole(1);
    if (world.content.item(no).isAbsent()) return refuse("item");
    Own own(world, player);
    // Equipment comes as a single piece whatever `qty` says, because each piece is a row of its
    // own. For counted items a negative `qty` takes away, down to 0 at the lowest.
    if (isEquipment(no)) return ok({{"equip", own.addEquip(no)}});
    own.add(no, qty);
    return ok();
}

// With `wears` he comes as strong as a tester needs him, in place of the one who is there.
Value addHero(World& world, const Value& order) {
    Own own(world, accountFor(world, order));
    if (!order.has("wears")) return ok({{"hero", own.addHero(order["no"].whole())}});
    Outfit outfit = readOutfit(order["wears"].text(""));
    outfit.lv = order["lv"].whole(1);
    outfit.promotions = order["promotions"].whole();
    outfit.evolutions = order["evolutions"].whole();
    // Frees what he wears before bring overwrites his row. Otherwise the old pieces would go on
    // naming him as their wearer while none of his slots held them.
    if (!own.hero(outfit.no).isAbsent())
        for (int slot = 1; slot <= 4; slot++)
            own.wear(outfit.no, slot, {});
    return ok({{"hero", own.bring(outfit.no, outfit.lv, piecesOf(world.content, outfit))}});
}

Value fillPresentBox(World& world, const Value& order) {
    Value reward = Value::object(
        {{"t", order["type"].text("money")}, {"no", order["no"]}, {"qty", order["qty"].whole(1)}});
    // `count` is the number of separate presents, `qty` the amount in each: 3 and 100 make three
    // presents of 100. A count of 0 sends nothing.
    for (int i = 0; i < order["count"].whole(1); i++)
        sendPresent(world, accountFor(world, order), reward, order["text"].text("運営からの贈り物"));
    return ok();
}

// The travelling merchant comes to town.
Value callMerchant(World& world, const Value& order) {
    auto player = Player::load(*world.state, accountFor(world, order));
    if (!player) return refuse("none");
    // A longer stay is cut to merchantStay, which is also what an order without `for` gets.
    auto stay = std::min<std::int64_t>(order["for"].whole(merchantStay), merchantStay);
    player->notes.set("merchantUntil", world.now() + stay);
    player->save(*world.state);
    return ok();
}

// The newest room of players who want to fight together.
Value tellRoom(World& world, const Value&) {
    // The rowid settles the order between rooms with the same `made`.
    auto rows = world.state->rows("SELECT id, open FROM rooms ORDER BY made DESC, rowid DESC LIMIT 1");
    return rows.empty() ? refuse("none") : ok({{"roomid", rows[0]["id"]}, {"open", rows[0]["open"]}});
}

Value moveClock(World& world, const Value& order) {
    // Orders add up: two of 86400 put the clock two days ahead, and a negative one takes it back.
    world.clockAhead += std::int64_t(order["ahead"].num(0));
    return ok({{"now", world.now()}});
}

Value changeNewcomers(World& world, const Value& order) {
    world.newcomers = order["set"];
    return ok();
}

Value openForTests(World& world, const Value&) {
    world.isForTests = true;
    return ok();
}

Value repeatDraws(World& world, const Value& order) {
    // Starts the sequence over, so the same seed followed by the same actions draws the same
    // again.
    world.draws.seed(unsigned(order["seed"].whole()));
    return ok();
}

}  // namespace

Value carryOut(World& world, const Value& order) {
    static const std::map<std::string, Value (*)(World&, const Value&)> orders = {
        {"player", setPlayer},
        {"give", giveItems},
        {"hero", addHero},
        {"present", fillPresentBox},
        {"merchant", callMerchant},
        {"tests", openForTests},
        {"clock", moveClock},
        {"seed", repeatDraws},
        {"store", orderStore},
        {"room", tellRoom},
        {"newcomers", changeNewcomers},
    };
    // An order without a name is looked up as empty text and refused like an unknown one.
    auto found = orders.find(order["order"].text(""));
    return found == orders.end() ? refuse("error") : found->second(world, order);
}

}  // namespace localserver
