/*
 * Turns the game's calls into wishes to the keeper, and what comes back on the line into calls of
 * the listener. Requests and words go out only once the line has reported that it stands. A
 * subscribed room holds back what it hears until its seats are known; from then on members' words
 * pass only if they sit there. Each connection has a session number that `disconnect` moves on, so
 * that callbacks of an old one fall silent. A listener may hang up or leave a room while it is
 * being told something, so line and rooms are checked again afterwards.
 */
#include "engine/room_client.h"

#include "engine/log.h"

namespace {

constexpr double signOfLife = 5000;                // the keeper frees the seats of whoever is silent for long
constexpr std::size_t longestMessage = 256 << 10;  // of any honest fight a small part

RoomInfo readRoom(const Value& record) {
    RoomInfo info = {.id = record["id"].text(""),
                     .name = record["name"].text(""),
                     .owner = record["owner"].text(""),
                     .maxUsers = record["most"].whole(),
                     .users = {}};
    for (const Value& user : record["users"].items())
        info.users.push_back(user.text(""));
    return info;
}

// The number is the place in the enumeration: 0 is SUCCESS, 6 RESOURCE_FULL. A reply without one
// must not pass for a success.
RoomResult resultOf(const Value& reply) {
    return reply.has("result") ? RoomResult(reply["result"].whole()) : RoomResult::UNKNOWN_ERROR;
}

}  // namespace

RoomClient::RoomClient(OpenRoomLine open, std::function<double()> clock)
    : open_(std::move(open)), clock_(std::move(clock)) {}

void RoomClient::step() {
    // The list is emptied first: a listener that calls `connect` again here may add a refusal,
    // which then waits for the next step.
    for (RoomResult refusal : std::exchange(refusals_, {}))
        listener_.connection(refusal);
    // Whoever hears something may hang up at once.
    std::shared_ptr<RoomLine> line = line_;
    if (!line) return;
    line->step();
    // Hung up, or connected anew, during the step: what follows would concern the wrong line.
    if (line != line_) return;
    double now = clock_();
    // The time counts from the break, not from the call of `recover`, but without that call the
    // line is never given up here. With an allowance of 60 seconds it ends 60000 ms after the
    // break.
    if (brokenSince_ && isRecovering_ && now - brokenSince_ >= allowance_)
        return giveUp(RoomResult::CONNECTION_ERROR);
    if (!isConnected() || now - lastSign_ < signOfLife) return;
    lastSign_ = now;
    line->ask(Value::object({{"do", "alive"}}), {});
}

// --- the connection --------------------------------------------------------------------------------------

void RoomClient::connect(const std::string& user) {
    // Also refused while the first attempt is still under way. The listener hears of it in the
    // next step, since results come only from there.
    if (line_) return refusals_.push_back(RoomResult::UNKNOWN_ERROR);
    hasStood_ = isRecovering_ = false;
    brokenSince_ = 0;
    lastSign_ = clock_();
    // Must precede `inThisSession` below, which keeps the number as it is at that moment.
    session_++;
    line_ = open_(user, keys_,
                  {.state = inThisSession([this](RoomResult result) { onState(result); }),
                   .heard = inThisSession([this](const std::string& room, const std::string& sender,
                                                 const std::string& bytes) { hear(room, sender, bytes); })});
}

// A recoverable break leaves `hasStood_` as it is, so requests still go to the line, which keeps
// them. Any result that is neither this nor a success ends the connection.
void RoomClient::onState(RoomResult result) {
    if (result == RoomResult::CONNECTION_ERROR_RECOVERABLE)
        brokenSince_ = clock_();
    else if (result == RoomResult::SUCCESS || result == RoomResult::SUCCESS_RECOVERED) {
        hasStood_ = true;
        isRecovering_ = false;
        brokenSince_ = 0;
    } else {
        return giveUp(result);
    }
    listener_.connection(result);
}

// Hangs up before telling, so that the listener finds a free client and may connect again from
// inside the call.
void RoomClient::giveUp(RoomResult result) {
    disconnect();
    listener_.connection(result);
}

void RoomClient::disconnect() {
    // The farewell needs the line and `hasStood_`, both of which are cleared below. When called
    // from a listener, the line itself lives on until `step` lets go of its copy.
    if (isConnected()) line_->ask(Value::object({{"do", "bye"}}), {});
    line_.reset();
    session_++;
    rooms_.clear();
    brokenSince_ = 0;
    hasStood_ = isRecovering_ = false;
}

// --- rooms -----------------------------------------------------------------------------------------------

void RoomClient::ask(const char* wish, Value::Members members, RoomDone onDone) {
    if (!isConnected()) return;
    members.insert(members.begin(), {"do", wish});
    line_->ask(Value::object(std::move(members)),
               inThisSession([onDone = std::move(onDone)](const Value& reply) {
                   // Leaving and deleting pass no callback.
                   if (onDone) onDone(resultOf(reply), readRoom(reply["room"]));
               }));
}

void RoomClient::createRoom(const std::string& name, int maxUsers, RoomDone onDone) {
    ask("create", {{"name", name}, {"most", maxUsers}}, std::move(onDone));
}

void RoomClient::joinRoom(const std::string& id, RoomDone onDone) {
    ask("join", {{"id", id}}, std::move(onDone));
}

void RoomClient::joinRoomInRange(int minUsers, int maxUsers, RoomDone onDone) {
    ask("any", {{"least", minUsers}, {"most", maxUsers}}, std::move(onDone));
}

void RoomClient::subscribe(const std::string& id, RoomDone onDone) {
    if (!isConnected()) return;
    // The entry must exist before the line listens, as `hear` drops words for unknown rooms.
    // Subscribing again starts afresh with unknown seats.
    rooms_[id] = {};
    // Seats are asked for only once the line is listening. Whoever joins between the keeper's
    // answer and its arrival is then not missed: the news waits in `early` and is applied on top
    // of the list.
    line_->hear(id, inThisSession([=, this] {
                    ask("info", {{"id", id}}, [=, this](RoomResult result, const RoomInfo& info) {
                        auto found = rooms_.find(id);
                        if (found != rooms_.end()) {
                            found->second.isKnown = true;
                            found->second.seats = {info.users.begin(), info.users.end()};
                        }
                        if (onDone) onDone(result, info);
                        // The listener may have left the room, and words may make him leave it.
                        if (found = rooms_.find(id); found == rooms_.end()) return;
                        // The waiting words are taken out of the room first, so the loop stays
                        // valid even if a listener erases the room; `hear` then drops the rest.
                        for (const Said& said : std::exchange(found->second.early, {}))
                            hear(id, said.sender, said.bytes);
                    });
                }));
}

void RoomClient::unsubscribe(const std::string& id) {
    rooms_.erase(id);
    if (isConnected()) line_->stopHearing(id);
}

// These only tell the keeper. The room is still heard, and `say` still reaches it, until
// `unsubscribe`.
void RoomClient::leaveRoom(const std::string& id) { ask("leave", {{"id", id}}, {}); }
void RoomClient::deleteRoom(const std::string& id) { ask("delete", {{"id", id}}, {}); }

void RoomClient::roomInfo(const std::string& id, RoomDone onDone) {
    ask("info", {{"id", id}}, std::move(onDone));
}

void RoomClient::allRooms(RoomsDone onDone) {
    if (!isConnected()) return;
    line_->ask(Value::object({{"do", "all"}}),
               inThisSession([onDone = std::move(onDone)](const Value& reply) {
                   std::vector<RoomInfo> rooms;
                   for (const Value& room : reply["rooms"].items())
                       rooms.push_back(readRoom(room));
                   onDone(resultOf(reply), rooms);
               }));
}

// --- words -----------------------------------------------------------------------------------------------

void RoomClient::say(char kind, const std::string& bytes) {
    if (!isConnected()) return;
    // The limit leaves out the letter for the kind, which is why `hear` accepts one byte more:
    // 262144 here, 262145 there.
    if (bytes.size() > longestMessage) return report("a room message is too long and was not sent");
    for (const auto& [id, room] : rooms_)
        line_->say(id, kind + bytes);
}

// The order of the checks matters. The keeper's news has to wait as well while the seats are
// unknown, and the keeper holds no seat, so he is recognised before seats are compared. A message
// of an unknown kind is dropped.
void RoomClient::hear(const std::string& id, const std::string& sender, const std::string& bytes) {
    auto found = rooms_.find(id);
    if (found == rooms_.end() || bytes.size() > longestMessage + 1) return;
    Room& room = found->second;
    if (!room.isKnown) return room.early.push_back({sender, bytes});
    if (sender == roomKeeperName) return hearKeeper(id, Value::parse(bytes));
    if (!room.seats.contains(sender) || bytes.empty()) return;
    if (bytes[0] == 'u') listener_.peerUpdate(sender, bytes.substr(1));
    if (bytes[0] == 'c') listener_.chat(sender, bytes.substr(1));
}

// Called only for a room that `hear` has found, so the lookup adds none. Seats change before the
// listener is told, and the room isn't touched afterwards, because the listener may have erased
// it.
void RoomClient::hearKeeper(const std::string& id, const Value& news) {
    Room& room = rooms_[id];
    if (std::string user = news["joined"].text(""); !user.empty()) {
        room.seats.insert(user);
        return listener_.userJoined(user, id);
    }
    if (std::string user = news["left"].text(""); !user.empty()) {
        room.seats.erase(user);
        listener_.userLeft(user, id);
    }
}
