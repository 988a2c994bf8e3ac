/*
 * Keeps the player's party for each of three kinds of battle, as hero numbers joined by commas in
 * his note "parties".
 */
#include "localserver/battles.h"
#include "localserver/scripts.h"

namespace localserver {

namespace {

Value save(Call& call) {
    constexpr std::size_t places = 5;
    constexpr std::array types = {"campaign", "ordeal", "crusade"};
    const std::string& type = call.text("type");
    if (std::find(types.begin(), types.end(), type) == types.end()) return refuse("error");
    std::vector<int> party;
    // Doubles, heroes he doesn't have and those after the fifth are passed over without a refusal:
    // "7,7,9" becomes "7,9" if he has both.
    for (int hero : numbersIn(call.text("data"))) {
        bool isNew = std::find(party.begin(), party.end(), hero) == party.end();
        if (isNew && party.size() < places && !call.own.hero(hero).isAbsent()) party.push_back(hero);
    }
    if (party.empty()) return refuse("error");
    std::string heroes;
    for (int hero : party)
        heroes += (heroes.empty() ? "" : ",") + std::to_string(hero);
    call.player.notes.member("parties").set(type, heroes);
    return ok();
}

}  // namespace

Script party() { return {"party.php", {{"save", save}}}; }

}  // namespace localserver
