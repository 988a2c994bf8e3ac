/*
 * Answers the requests with which the client fills its own tables. A registry maps action names to
 * handlers, which build their replies from the player's belongings and saved notes or from the
 * content tables.
 */
#include "localserver/ordeals.h"
#include "localserver/scripts.h"

namespace localserver {

namespace {

// The client replaces its tables by these, so they are bare lists of rows.
Value items(Call& call) { return call.own.items(); }
Value heroes(Call& call) { return Value::list(call.own.heroes()); }
Value equips(Call& call) { return Value::list(call.own.equips()); }

Value party(Call& call) {
    const Value& saved = call.player.notes["parties"]["campaign"];
    // A party that is missing or empty is replaced by the heroes the player owns, in their stored
    // order and joined by commas: 10001 and 10002 become "10001,10002".
    std::string heroes = saved.text("");
    if (heroes.empty())
        for (const Value& hero : call.own.heroes())
            heroes += (heroes.empty() ? "" : ",") + hero["no"].text("");
    return ok({{"campaign", heroes}});
}

Value ordeals(Call& call) {
    // The rows keep the order of the content table, one described entry for each ordeal.
    Value rows = Value::list();
    for (const Value& quest : call.world.content.table("ordeals").rows)
        rows.push(describeOrdeal(call, quest));
    return rows;
}

Value analyticsTest(Call&) {
    return ok({{"data", Value::object({{"eventType", "event"},
                                       {"category", "テスト"},
                                       {"name", "ローカルサーバー"},
                                       {"value", 1}})}});
}

}  // namespace

Script localdb() {
    return {"localdbgetfunc.php",
            {
                {"getItems", items},
                {"getHeros", heroes},
                {"getEquips", equips},
                {"getPartie", party},
                {"getordealMasters", ordeals},
                {"testSovrel", analyticsTest},
            }};
}

}  // namespace localserver
