/*
 * Runs rooms of five places in which a host gathers players for an ordeal. He makes the room,
 * others come in by its number or by a quick search, he writes them into the places, heroes are
 * picked, and locking or setting out shuts the room to newcomers. Guests are let in once the room
 * holds a battle. The shared state is the room record, written back with saveRoom, and the
 * player's note "room". Commands that name an existing room by its id go through roomNamed, so
 * that it has to be the player's own.
 */
#include "engine/encoding.h"
#include "localserver/ordeals.h"
#include "localserver/rooms.h"
#include "localserver/scripts.h"

namespace localserver {

namespace {

constexpr int places = 5;

std::string player(int place) { return "player" + std::to_string(place); }
std::string chara(int place) { return "chara" + std::to_string(place); }

// As all members see it.
Value shown(const Value& room) {
    // Only these columns and the places go out. The host, the lock, the battle and the members'
    // choices stay in the record.
    Value record = Value::object();
    for (const char* column : {"stageType", "campno", "difficulty", "open"})
        record.set(column, room[column]);
    for (int i = 1; i <= places; i++) {
        record.set(player(i), room[player(i)]);
        record.set(chara(i), room[chara(i)]);
    }
    return record;
}

Value told(Value record) { return Value::object({{"result", "ok"}, {"get", std::move(record)}}); }

// The room that the request names, which is the player's own.
Value roomNamed(Call& call) {
    Value room = roomOf(call);
    return room["id"].text("") == call.text("roomid") ? room : Value();
}

bool isHost(Call& call, const Value& room) { return room["host"].whole() == call.player.id; }

// Four digits that no other room has. There are always some: the room service holds fewer rooms.
std::string freeNumber(World& world) {
    while (true) {
        // The leading 1 keeps the zeros and is then cut off: a draw of 42 makes 10042 and so
        // "0042".
        std::string number = std::to_string(10000 + world.draws.between(0, 9999)).substr(1);
        auto rows = world.state->rows("SELECT id FROM rooms WHERE open = ?", {number});
        // A row alone doesn't make a number taken; findRoom must find its room too.
        if (rows.empty() || findRoom(world, rows[0]["id"].text("")).isAbsent()) return number;
    }
}

const Value& stageOf(Call& call, const Value& room) {
    int quest = ordealNo(room["stageType"].whole(), room["campno"].whole());
    return ordealStage(call.world.content, quest, room["difficulty"].whole());
}

Value createRoom(Call& call) {
    constexpr int longestLife = 24 * 3600;
    const std::string& id = call.text("roomid");
    // The room service must name this player as the owner of the id, and no room may be recorded
    // under it yet.
    bool isHis = call.world.rooms.ownerOf(id) == call.player.id;
    if (!isHis || !findRoom(call.world, id).isAbsent()) return refuse("error");
    leaveRoom(call);
    // Rooms made 24 hours ago or earlier go before freeNumber searches, so that their numbers can
    // be given again.
    call.world.state->run("DELETE FROM rooms WHERE made <= ?", {call.world.now() - longestLife});
    Value room = Value::object({{"id", id},
                                {"open", freeNumber(call.world)},
                                {"host", call.player.id},
                                {"made", call.world.now()},
                                {"stageType", call.whole("stageType")},
                                {"campno", call.whole("campno")},
                                {"difficulty", call.whole("diff")}});
    // Nothing is saved yet, so an unknown stage leaves no room behind.
    if (stageOf(call, room).isAbsent()) return refuse("error");
    for (int i = 1; i <= places; i++) {
        room.set(player(i), i == 1 ? call.player.id : 0);
        // The host sits at place 1, with -1 for his hero until one is set. The other places start
        // with 0 for both.
        room.set(chara(i), i == 1 ? -1 : 0);
    }
    saveRoom(call.world, room);
    call.player.notes.set("room", id);
    return ok({{"open", room["open"]}});
}

// --- coming in -------------------------------------------------------------------------------------------

int placeOf(const Value& room, int member) {
    // Places count from 1, so 0 can mean "not found". Asked for member 0, it gives the first free
    // place, which closedBy uses.
    for (int i = 1; i <= places; i++)
        if (room[player(i)].whole() == member) return i;
    return 0;
}

// The word that says why the player can't come in, "" when he can. Whoever was cut off still has his place.
std::string closedBy(const Value& room, int member) {
    if (room.isAbsent()) return "none";
    if (room.has("battle")) return "start";
    // Its host was cut off and would wait for himself.
    if (room["host"].whole() == member) return "none";
    // A locked room counts as full even with free places. Whoever has a place still gets "", while
    // a stranger gets "max".
    bool isFull = room.has("locked") || !placeOf(room, 0);
    return isFull && !placeOf(room, member) ? "max" : "";
}

// Whom somebody has chosen for himself. It stands by his account, for the host's list may be older, or not
// name him yet.
std::string choiceOf(int member) { return "choice" + std::to_string(member); }

Value enterByNumber(Call& call) {
    bool isQuick = call.form.has("quick");
    // The quick search binds "any", which makes its condition true for all rows, so that both
    // statements take one value. It tries the oldest rooms first.
    auto rows = call.world.state->rows(
        isQuick ? "SELECT id FROM rooms WHERE ? <> '' ORDER BY made" : "SELECT id FROM rooms WHERE open = ?",
        {isQuick ? "any" : call.text("open")});
    // Stays "none" if there is no row. After several closed rooms, the client gets the word for
    // the last one.
    std::string refusal = "none";
    for (const Value& row : rows) {
        Value room = findRoom(call.world, row["id"].text(""));
        refusal = closedBy(room, call.player.id);
        if (!refusal.empty()) continue;
        // The first room that would let him in decides: too little stamina ends a quick search as
        // well.
        if (call.player.stamina < stageOf(call, room)["stamina"].whole())
            return ok({{"shutOut", "close"}, {"errorMsg", "スタミナが足りません"}});
        // Whoever has both his place and his note comes back as he was. Going on would run
        // leaveRoom and wipe his choice.
        bool isBack = placeOf(room, call.player.id) && call.player.notes["room"] == room["id"];
        if (isBack) return ok({{"roomid", room["id"]}});
        leaveRoom(call);
        // An old choice must go, or setMembers would bring in a hero from his last visit. He has
        // no place by this step alone; the host's list gives him one.
        room.remove(choiceOf(call.player.id));
        saveRoom(call.world, room);
        call.player.notes.set("room", room["id"]);
        return ok({{"roomid", room["id"]}});
    }
    return ok({{"shutOut", refusal}});
}

// The host names everybody who is there; whom they bring, they say themselves.
Value setMembers(Call& call) {
    Value room = roomNamed(call);
    if (!isHost(call, room)) return refuse("error");
    for (int i = 1; i <= places; i++) {
        int member = std::max(0, call.whole(player(i))), hero = Value(call.text(chara(i))).whole();
        // The request's hero counts only at the host's own place and if it is positive. For the
        // others the choice kept by pickOwn is taken, for member 7 the one under "choice7".
        bool isHis = member == call.player.id && hero > 0;
        room.set(player(i), member);
        room.set(chara(i), isHis ? hero : room[choiceOf(member)].whole());
    }
    saveRoom(call.world, room);
    return told(shown(room));
}

// --- heroes ----------------------------------------------------------------------------------------------

Value pick(Call& call, Value& room, int place) {
    int hero = call.whole("chara");
    if (call.own.hero(hero).isAbsent()) return refuse("error");
    // Without a place the room is saved with the choice alone, and setMembers puts the hero in
    // later.
    if (place) {
        room.set(player(place), call.player.id);
        room.set(chara(place), hero);
    }
    saveRoom(call.world, room);
    Value record = shown(room);
    record.set("name", call.player.name);
    return told(record);
}

Value pickOwn(Call& call) {
    Value room = roomNamed(call);
    if (room.isAbsent()) return refuse("error");
    // Written back only by pick, and only after it has found the hero among the player's own.
    room.set(choiceOf(call.player.id), call.whole("chara"));
    return pick(call, room, placeOf(room, call.player.id));
}

Value pickForFreePlace(Call& call) {
    Value room = roomNamed(call);
    int place = call.whole("index"), there = room[player(place)].whole();
    // A place that the host holds already counts as free, so he can change the hero there and fill
    // several places himself.
    bool isFree = place >= 1 && place <= places && (!there || there == call.player.id);
    return isHost(call, room) && isFree ? pick(call, room, place) : refuse("error");
}

// --- setting out -----------------------------------------------------------------------------------------

Value look(Call& call) {
    Value room = roomNamed(call);
    return room.isAbsent() ? refuse("error") : told(shown(room));
}

Value lock(Call& call) {
    Value room = roomNamed(call);
    if (!isHost(call, room)) return refuse("error");
    // From now on closedBy answers "max" to newcomers, while members can still return.
    room.set("locked", 1);
    saveRoom(call.world, room);
    return ok({{"roomid", room["id"]}});
}

Value setOut(Call& call) {
    Value room = roomNamed(call);
    if (!isHost(call, room)) return refuse("error");
    room.set("locked", 1);
    // A battle left from an earlier round has to go, or letGuestsIn would report it as ready and
    // closedBy would answer "start" before the new one exists.
    room.remove("battle");
    saveRoom(call.world, room);
    return ok(
        {{"stageType", room["stageType"]}, {"campno", room["campno"]}, {"difficulty", room["difficulty"]}});
}

// The host's fight stands ready for his guests.
Value letGuestsIn(Call& call) {
    Value room = roomNamed(call);
    bool isReady = isHost(call, room) && room.has("battle");
    return isReady ? Value::object({{"result", "tmpDatasOK"}}) : refuse("error");
}

// Lets a player in at the broker of the rooms, under his own account alone.
Value ticket(Call& call) {
    constexpr std::size_t longestName = 48;
    const std::string& name = call.text("name");
    std::string key = fromHex(call.text("key"));
    // What stands before "authRetry" must be the player's id: for player 12 both "12" and
    // "12authRetry1" pass. Without that word find gives npos and the whole name is compared.
    bool isHis = name.substr(0, name.find("authRetry")) == std::to_string(call.player.id);
    // The key is measured after decoding: 32 bytes, which are 64 hex digits in the request.
    if (!isHis || name.size() > longestName || key.size() != 32) return refuse("error");
    if (!call.world.roomTicket) return refuse("close");
    Value given = call.world.roomTicket(call.player.id, key);
    if (given.isAbsent()) return refuse("close");
    return ok({{"address", given["address"]}, {"ticket", given["ticket"]}});
}

Value leave(Call& call) {
    leaveRoom(call);
    return ok();
}

}  // namespace

// Mind the names: "getRoomNo" is how a player comes in, and "enter" is the host's list of members.
Script multi() {
    return {"multi.php",
            {
                {"ticket", ticket},
                {"createRoom", createRoom},
                {"getRoomNo", enterByNumber},
                {"get", look},
                {"enter", setMembers},
                {"setChara", pickOwn},
                {"setSubChara", pickForFreePlace},
                {"lockRoom", lock},
                {"queststart", setOut},
                {"battlestart", letGuestsIn},
                {"roomOutDelete", leave},
            }};
}

}  // namespace localserver
