#include "localserver/battles.h"
#include "localserver/scripts.h"

namespace localserver {

namespace {

Value save(Call& call) {
    constexpr std::size_t places = 5;
    constexpr std::array types = {"campaign", "ordeal", "crusade"};
    const std::string& type = call.text("type");
    if (std::find(types.begin(), types.end(), type) == types.end()) return refuse("error");
    std::string party;
    std::vector<int> heroes = numbersIn(call.text("data"));
    for (std::size_t i = 0; i < std::min(heroes.size(), places); i++)
        if (!call.own.hero(heroes[i]).isAbsent())
            party += (party.empty() ? "" : ",") + std::to_string(heroes[i]);
    if (party.empty()) return refuse("error");
    call.player.notes.member("parties").set(type, party);
    return ok();
}

}  // namespace

Script party() { return {"party.php", {{"save", save}}}; }

}  // namespace localserver
