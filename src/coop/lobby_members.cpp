/*
 * Turns the members in a message into a list and back, and tells from such a list what keeps the
 * party from setting out or what its host is to be asked next.
 */
#include "coop/lobby_members.h"

#include <algorithm>

LobbyMembers readMembers(const Value& list) {
    const Value entries = list.isText() ? Value::parse(list.text("")) : list;
    LobbyMembers members;
    for (const Value& entry : entries.items())
        if (members.size() < mostMembers)
            members.push_back({std::max(0, entry["mid"].whole()), entry["chara"].whole(),
                               entry["standby"].text(""), entry["word"].whole()});
    return members;
}

Value toValue(const LobbyMembers& members) {
    Value list = Value::list();
    for (const LobbyMember& member : members) {
        Value entry = Value::object({{"mid", member.mid}, {"chara", member.chara}});
        if (!member.standby.empty()) entry.set("standby", member.standby);
        if (member.word) entry.set("word", member.word);
        list.push(entry);
    }
    return list;
}

Departure checkDeparture(const LobbyMembers& members, int least, bool isLocked) {
    int ready = int(std::ranges::count_if(members, &LobbyMember::hasHero));
    // Once locked, only heroes count and nobody's "ok" is looked at: with least 4, three heroes
    // give mustFill and four give askToGo.
    if (isLocked) return ready < least ? Departure::mustFill : Departure::askToGo;
    int present = int(std::ranges::count_if(members, [](const LobbyMember& member) { return member.mid; }));
    if (present < least) return Departure::tooFew;
    for (const LobbyMember& member : members) {
        // The first obstacle in order of places decides. The leader needs a hero but no "ok", the
        // others need both. If all pass, three present lead to askToLock, five to askToGo.
        if (!member.mid) continue;
        bool isLeader = &member == &members.front();
        if (isLeader && !member.hasHero()) return Departure::leaderUndecided;
        if (!isLeader && (member.standby != "ok" || !member.hasHero())) return Departure::notReady;
    }
    return present < int(mostMembers) ? Departure::askToLock : Departure::askToGo;
}
