/*
 * Stores the party as a JSON list in a small system file and reads it back place by place; an
 * entry whose `mid` is not the present player's counts as empty.
 */
#include "server/last_party.h"

#include "shell/game_state.h"
#include "shell/small_files.h"

namespace {

constexpr const char* file = "lastPartyMember";

}  // namespace

PartyPlaces lastParty() {
    PartyPlaces heroes = {};
    Value members = Value::parse(dataLoadSys(file));
    for (std::size_t i = 0; i < heroes.size(); i++)
        if (members[i]["mid"].whole() == game.AID) heroes[i] = std::max(0, members[i]["chara"].whole());
    return heroes;
}

void keepLastParty(const PartyPlaces& heroes) {
    Value members = Value::list();
    // Empty places are written as null, so that the others keep their index.
    for (int hero : heroes)
        members.push(hero ? Value::object({{"mid", game.AID}, {"chara", hero}}) : Value(nullptr));
    dataSaveSys(file, members.dump());
}
