#include "coop/lobby_members.h"

#include <algorithm>

LobbyMembers readMembers(const Value& list) {
    const Value entries = list.isText() ? Value::parse(list.text("")) : list;
    LobbyMembers members;
    for (const Value& entry : entries.items())
        if (members.size() < mostMembers)
            members.push_back(
                {std::max(0, entry["mid"].whole()), entry["chara"].whole(), entry["standby"].text("")});
    return members;
}

Value toValue(const LobbyMembers& members) {
    Value list = Value::list();
    for (const LobbyMember& member : members) {
        Value entry = Value::object({{"mid", member.mid}, {"chara", member.chara}});
        if (!member.standby.empty()) entry.set("standby", member.standby);
        list.push(entry);
    }
    return list;
}

LobbyMembers membersOfRoom(const Value& record) {
    LobbyMembers members;
    for (std::size_t place = 1; place <= mostMembers; place++)
        members.push_back({record["player" + std::to_string(place)].whole(),
                           record["chara" + std::to_string(place)].whole()});
    return members;
}

LobbyMember* memberOf(LobbyMembers& members, int mid) {
    auto found = std::ranges::find(members, mid, &LobbyMember::mid);
    return !mid || found == members.end() ? nullptr : &*found;
}

void takeHeroes(LobbyMembers& members, const LobbyMembers& chosen, int onlyOf) {
    for (std::size_t i = 0; i < std::min(members.size(), chosen.size()); i++) {
        int mid = members[i].mid;
        if (mid && mid == chosen[i].mid && (!onlyOf || onlyOf == mid)) members[i].chara = chosen[i].chara;
    }
}

Departure checkDeparture(const LobbyMembers& members, int least, bool isLocked) {
    int ready = int(std::ranges::count_if(members, &LobbyMember::hasHero));
    if (isLocked) return ready < least ? Departure::mustFill : Departure::askToGo;
    int present = int(std::ranges::count_if(members, [](const LobbyMember& member) { return member.mid; }));
    if (present < least) return Departure::tooFew;
    for (const LobbyMember& member : members) {
        if (!member.mid) continue;
        bool isLeader = &member == &members.front();
        if (isLeader && !member.hasHero()) return Departure::leaderUndecided;
        if (!isLeader && (member.standby != "ok" || !member.hasHero())) return Departure::notReady;
    }
    return present < int(mostMembers) ? Departure::askToLock : Departure::askToGo;
}
