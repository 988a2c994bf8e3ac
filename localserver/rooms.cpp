/*
 * Keeps the party's record: who holds which place with which hero, and the host's fight. The
 * record is stored whole, as text, in the table of rooms, and the player's notes hold only the
 * room's id. Every change therefore reads the record, alters the copy and writes it back with
 * saveRoom(). A record counts only as long as the keeper still knows the room.
 */
#include "localserver/rooms.h"

namespace localserver {

namespace {

constexpr int places = 5;

// The heroes that the player has brought into the room, each once. The host may have written down others.
std::string heroesIn(const Call& call, const Value& room) {
    std::vector<std::string> heroes;
    for (int i = 1; i <= places; i++) {
        const Value& hero = room["chara" + std::to_string(i)];
        // The hero must also be among the player's own, since the record alone proves nothing. If
        // he holds places 1, 2 and 3 with heroes 12, 12 and 7, the result is "12,7".
        bool isHis = room["player" + std::to_string(i)].whole() == call.player.id &&
                     !call.own.hero(hero.whole()).isAbsent();
        if (isHis && std::ranges::find(heroes, hero.text("")) == heroes.end())
            heroes.push_back(hero.text(""));
    }
    return joined(heroes, ",");
}

}  // namespace

Value roomOf(Call& call) { return findRoom(call.world, call.player.notes["room"].text("")); }

Value findRoom(World& world, const std::string& id) {
    constexpr int longestLife = 24 * 3600;
    // Asked first, so that a row left behind by a closed room is not found again.
    if (!world.rooms.ownerOf(id)) return {};  // its last member has left
    auto rows = world.state->rows("SELECT data FROM rooms WHERE id = ? AND made > ?",
                                  {id, world.now() - longestLife});
    return rows.empty() ? Value() : Value::parse(rows[0]["data"].text(""));
}

void saveRoom(World& world, const Value& room) {
    world.state->run("INSERT OR REPLACE INTO rooms (id, open, made, data) VALUES (?, ?, ?, ?)",
                     {room["id"], room["open"], room["made"], room.dump()});
}

void leaveRoom(Call& call) {
    Value room = roomOf(call);
    // Removed before anything else, so the note goes even when the room no longer exists.
    call.player.notes.remove("room");
    if (room.isAbsent()) return;
    if (room["host"].whole() == call.player.id) {
        call.world.state->run("DELETE FROM rooms WHERE id = ?", {room["id"]});
        return;
    }
    // Frees each place that he holds, together with its hero.
    for (int i = 1; i <= places; i++) {
        if (room["player" + std::to_string(i)].whole() != call.player.id) continue;
        room.set("player" + std::to_string(i), 0);
        room.set("chara" + std::to_string(i), 0);
    }
    saveRoom(call.world, room);
}

Value startTogether(Call& call, const Battle& battle) {
    Value room = roomOf(call);
    bool isHost = room["host"].whole() == call.player.id;
    // A guest is paid for what he has fought, not for a harder battle that he names.
    const Value& shared = room["battle"]["start"];
    if (room.isAbsent() || (!isHost && room["battle"]["id"].text("") != battle.id)) return refuse("error");
    // The guest's own start runs with the host's wave. It has to succeed, but its reply is
    // dropped: he gets the host's instead.
    Value reply =
        isHost ? startBattle(call, battle) : startBattle(call, battle, Value::parse(shared["wave"].text("")));
    if (reply["result"].text("") != "OK") return reply;
    Value& own = call.player.notes.member("battle");
    own.set("party", heroesIn(call, room));
    own.set("isShared", 1);
    // `shared` points into the room's record, so it is read before that record changes below.
    if (!isHost) return shared;
    // From now on guests who name this battle's id get this same reply.
    room.set("battle", Value::object({{"id", battle.id}, {"start", reply}}));
    saveRoom(call.world, room);
    return reply;
}

}  // namespace localserver
