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

}  // namespace

Script debugTools() {
    return {"debugVexPHP.php", {{"debugGemBuy", takePack}, {"presentDel", emptyPresentBox}}};
}

}  // namespace localserver
