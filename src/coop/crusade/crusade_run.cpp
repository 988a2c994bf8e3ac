/*
 * Turns the server's reply into a CrusadeRun: the numbers of the state, one node for each member
 * of "map", and the heroes' record as it came. Missing numbers and texts get fallbacks.
 */
#include "coop/crusade/crusade_run.h"

CrusadeState CrusadeState::of(const Value& state) {
    return {.map = state["map"].whole(),
            .no = state["no"].whole(1),
            .lastNo = state["no_max"].whole(),
            .bestMap = state["bestmap"].whole(1),
            .lastMap = state["map_max"].whole(5),
            .chance = state["chance"].whole(),
            .gem = state["gem"].num(0)};
}

CrusadeRun CrusadeRun::of(const Value& reply) {
    CrusadeRun run;
    run.state = CrusadeState::of(reply["state"]);
    for (const auto& [key, node] : reply["map"].members())
        run.nodes.push_back({.place = int(parseNumber(key).value_or(0)),
                             .type = node["type"].text(""),
                             .picture = node["img"].text(""),
                             .isOpen = node["state"].text("") == "yet",
                             .data = node["data"]});
    run.heroes = reply["hero"];
    run.clearText = reply["clearMesse"].text("");
    return run;
}

// Points into nodes, so the result is good only while this run lives unchanged. With no 6 and
// lastNo 5 there is none.
const CrusadeNode* CrusadeRun::current() const {
    auto found = std::ranges::find(nodes, state.no, &CrusadeNode::place);
    return found == nodes.end() || state.isCleared() ? nullptr : &*found;
}
