// What developers may do to their own account, on a server that an order has opened for tests.
#include "localserver/growth.h"
#include "localserver/scripts.h"

namespace localserver {

namespace {

Value takePack(Call& call) {
    for (const Value& pack : call.world.content.page("gemshop")["packs"].items()) {
        if (!call.world.isForTests || pack["id"].whole() != call.whole("id")) continue;
        int gems = pack["defGem"].whole() + pack["bonus"].whole();
        call.player.gem += gems;
        return ok({{"gem", gems}});
    }
    return refuse("error");
}

Value emptyPresentBox(Call& call) {
    if (!call.world.isForTests) return refuse("error");
    call.world.state->run("DELETE FROM presents WHERE mid = ? AND received = 0", {call.player.id});
    return "削除しました";
}

// The numbers asked for belong to nothing here; the first swords stand in for them.
Value giveWeapon(Call& call) {
    constexpr int firstAsked = 10100, firstSword = 10001, swords = 3;
    int sword = call.whole("no") - firstAsked;
    if (!call.world.isForTests || call.text("type") != "equipget" || sword < 0 || sword >= swords)
        return refuse("error");
    return ok({{"equip", giveItem(call, firstSword + sword, 1)["equip"]}});
}

}  // namespace

Script debugTools() {
    return {"debugVexPHP.php", {{"debugGemBuy", takePack}, {"presentDel", emptyPresentBox}}};
}

// The request names no command.
Script weaponForTests() { return {"ranking/testVexPHP.php", {{"", giveWeapon}}}; }

}  // namespace localserver
