/*
 * Stores the start reply of a fight as a row and completes that row with the outcome. The row's id
 * in the player's battle notes links the two, so addReplay has to come first.
 */
#include "localserver/replays.h"

namespace localserver {

void addReplay(Call& call, int opponent, Value& startReply) {
    constexpr int kept = 500;  // of all players together
    startReply.set("mid", call.player.id);
    startReply.set("eid", opponent);
    Database& state = *call.world.state;
    state.run("INSERT INTO replays (mid, data) VALUES (?, ?)", {call.player.id, startReply.dump()});
    // The id exists only after the insert, so the stored copy has no logID, only the reply.
    startReply.set("logID", state.lastId());
    call.player.notes.member("battle").set("replay", state.lastId());
    // With 1200 as the last id, rows up to 700 go and 701 to 1200 stay.
    state.run("DELETE FROM replays WHERE id <= ?", {state.lastId() - kept});
}

void finishReplay(Call& call, bool isWon) {
    Database& state = *call.world.state;
    int id = call.player.notes["battle"]["replay"].whole();
    auto rows = state.rows("SELECT data FROM replays WHERE id = ?", {id});
    // Newer fights may have pushed the row out already.
    if (rows.empty()) return;
    Value replay = Value::parse(rows[0]["data"].text(""));
    replay.set("winid", isWon ? replay["mid"] : replay["eid"]);
    replay.set("winlose", isWon ? 1 : 2);
    replay.set("randomDataB", decodePercent(call.text("newRandom")));  // encoded once more by its sender
    state.run("UPDATE replays SET data = ? WHERE id = ?", {replay.dump(), id});
}

}  // namespace localserver
