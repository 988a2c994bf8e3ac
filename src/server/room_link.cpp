#include "server/room_link.h"

#include "engine/broker_line.h"
#include "engine/room_client.h"
#include "server/reply.h"
#include "server/request.h"
#include "shell/game_state.h"
#include "shell/leaving.h"
#include "shell/setting.h"

namespace {

constexpr int TIMEOUT_SEC = 180;
constexpr int mostRetries = 3;
constexpr const char* retryMark = "authRetry";

std::string accountOf(const std::string& user) { return user.substr(0, user.find(retryMark)); }

void fetchTicket(const std::string& user, const std::string& key,
                 std::function<void(const RoomTicket&)> onTicket) {
    getDBdata(scriptURL("multi.php"), command("ticket", {{"name", user}, {"key", key}}),
              [onTicket = std::move(onTicket)](const ReplyEvent& event) {
                  const Value& reply = event.reply;
                  if (event.isDone()) return onTicket({reply["address"].text(""), reply["ticket"].text("")});
                  onTicket({.address = reply["info"].text("") == "close" ? "" : "refused", .text = ""});
              });
}

OpenRoomLine openLine = {};

std::unique_ptr<RoomLine> openBrokerLine(const std::string& user, const RoomKeys& keys,
                                         RoomLine::Events events) {
    return std::make_unique<BrokerLine>(
        user, keys, std::move(events),
        [key = keys.key](const std::string& name, std::function<void(const RoomTicket&)> onTicket) {
            fetchTicket(name, key, std::move(onTicket));
        });
}

// The keys of the master record, else the build's; they hold for the whole run.
RoomKeys keysOfThisRun() {
    const Value& record = game.APPMASTERS["roomlink"];
    if (!record.has("API_KEY") || !record.has("SEC_KEY")) return {setting().roomKey, setting().roomSecret};
    return {record["API_KEY"].text(""), record["SEC_KEY"].text("")};
}

struct Link {
    RoomClient client{openLine ? openLine : openBrokerLine, monotonicTime};
    RoomLink link{client, keysOfThisRun()};
};
std::unique_ptr<Link> running;

}  // namespace

RoomLink& getRoomLink() {
    if (!running) running = std::make_unique<Link>();
    return running->link;
}

void closeRoomLink() { running.reset(); }
void openRoomLinesBy(OpenRoomLine open) { openLine = std::move(open); }

RoomLink::RoomLink(RoomService& service, const RoomKeys& keys) : service_(service), keys_(keys) {
    service_.initialise(keys_.key, keys_.secret);
    service_.listen(
        {.connection = [this](RoomResult result) { onConnection(result); },
         .chat = [this](const std::string& sender, const std::string& text) { receive(sender, text, true); },
         .peerUpdate = [this](const std::string& sender,
                              const std::string& text) { receive(sender, text, false); },
         .userJoined =
             [this](const std::string& user, const std::string& room) {
                 if (auto hear = listeners_.enemyJoinFunc) hear(user, room);
             },
         .userLeft =
             [this](const std::string& user, const std::string& room) {
                 // Away for too long: the service has given the own seat to somebody else.
                 if (accountOf(user) == std::to_string(userID_)) return loseRoom();
                 if (auto hear = listeners_.enemyLeftFunc) hear(user, room);
             }});
    onSystemEvent([](SystemEvent event) {
        if (running) running->link.onSystem(event);
    });
}

RoomLink::~RoomLink() {
    stopEachFrame(pump_);
    exitRoom(true);
}

void RoomLink::setHostFlag(bool value) {
    isHost_ = value;
    hostedRoom_.clear();
}

// --- the connection --------------------------------------------------------------------------------------

bool RoomLink::access(int id, OnConnected onConnected) {
    if (isServer_) {
        if (onConnected) onConnected(RoomResult::SUCCESS);
        return false;
    }
    service_.setRecoveryAllowance(TIMEOUT_SEC);
    if (!pump_) pump_ = onEachFrame([this] { service_.step(); });
    userID_ = lastUser_ = id;
    authErrCnt_ = 0;
    if (onConnected) endFunc_ServerConnect_ = std::move(onConnected);
    connect(std::to_string(id));
    return true;
}

void RoomLink::connect(const std::string& name) {
    connectID_ = name;
    service_.connect(name);
}

void RoomLink::onConnection(RoomResult result) {
    using enum RoomResult;
    bool wasConnected = isServer_, isFailure = result == AUTH_ERROR || result == CONNECTION_ERROR;
    isServer_ = result == SUCCESS || result == SUCCESS_RECOVERED;
    if (!isServer_) {
        if (result == CONNECTION_ERROR_RECOVERABLE && wasConnected) {
            if (!std::exchange(sessionTimeOut_, false)) return service_.recover();
            return loseRoom();
        }
        if (isFailure && !nowRoomID_.empty()) return loseRoom();
        if ((isFailure || result == CONNECTION_ERROR_RECOVERABLE) && retry()) return;
        proccessed_ = false;
        alertJump("通信状況が良い所で再度お試し下さい", "mode_home");
    }
    if (auto onConnected = std::exchange(endFunc_ServerConnect_, {})) onConnected(result);
}

// Under another name, for the service may still hold the old one.
bool RoomLink::retry() {
    if (authErrCnt_ >= mostRetries) return false;
    int tries = authErrCnt_ + 1;
    leaveRoom(true);
    disconnect();
    authErrCnt_ = tries;
    userID_ = lastUser_;
    service_.initialise(keys_.key, keys_.secret);
    connect(std::to_string(userID_) + retryMark + std::to_string(tries));
    return true;
}

void RoomLink::loseRoom() {
    exitRoom(true);
    if (auto tell = listeners_.resumeDisconnectFunc) tell();
}

void RoomLink::disconnect() {
    service_.disconnect();
    isServer_ = false;
    userID_ = 0;
    connectID_.clear();
}

RoomLink::Listeners RoomLink::Listeners::none() {
    auto unseen = [](const std::string&, const std::string&) {};
    return {[](int, const Value&) {}, unseen, unseen, [] {}};
}

void RoomLink::setNotificationListner(Listeners listeners) {
    // On a new screen it counts no more how long the player was away before.
    if (listeners.resumeDisconnectFunc) sessionTimeOut_ = false;
    auto take = [](auto& old, auto& given) {
        if (given) old = std::move(given);
    };
    take(listeners_.receiveFunc, listeners.receiveFunc);
    take(listeners_.enemyJoinFunc, listeners.enemyJoinFunc);
    take(listeners_.enemyLeftFunc, listeners.enemyLeftFunc);
    take(listeners_.resumeDisconnectFunc, listeners.resumeDisconnectFunc);
}

// --- rooms -----------------------------------------------------------------------------------------------

void RoomLink::getRoomInfo(const std::string& room, OnInfo onInfo) {
    if (onInfo) onInfo_ = std::move(onInfo);
    service_.roomInfo(room.empty() ? nowRoomID_ : room, [this](RoomResult result, RoomInfo info) {
        info.owner = accountOf(info.owner);
        for (std::string& user : info.users)
            user = accountOf(user);
        if (auto hear = onInfo_) hear(result, info);
    });
}

bool RoomLink::getAllRooms(RoomService::RoomsDone onDone) {
    if (isServer_) service_.allRooms(std::move(onDone));
    return isServer_;
}

bool RoomLink::enterRoom(const Entry& entry, OnJoined onJoined) {
    if (proccessed_) return false;
    proccessed_ = true;
    auto go = [this, entry, onJoined = std::move(onJoined)](RoomResult) {
        proccessed_ = false;
        if (onJoined) endFunc_JoinRoom_ = onJoined;
        join(entry);
    };
    isServer_ ? go(RoomResult::SUCCESS) : void(access(entry.id, go));
    return true;
}

void RoomLink::join(const Entry& entry) {
    auto onDone = [this](RoomResult result, const RoomInfo& info) {
        if (result != RoomResult::SUCCESS) return onJoined(result, info.id);
        service_.subscribe(info.id, [this, id = info.id](RoomResult subscribed, const RoomInfo& room) {
            if (subscribed == RoomResult::SUCCESS) {
                nowRoomID_ = id;
                nowOwnerID_ = accountOf(room.owner);
            }
            onJoined(subscribed, id);
        });
    };
    if (entry.type.empty() || entry.type == "quick") service_.joinRoomInRange(0, 20, onDone);
    if (entry.type == "enter" && !entry.roomid.empty()) service_.joinRoom(entry.roomid, onDone);
}

void RoomLink::onJoined(RoomResult result, const std::string& room) {
    if (auto hear = std::exchange(endFunc_JoinRoom_, {})) hear(result, room);
}

void RoomLink::createRoom(const NewRoom& room, OnJoined onCreated) {
    auto go = [this, room, onCreated = std::move(onCreated)](RoomResult) {
        service_.createRoom(room.roomName, room.max, [onCreated](RoomResult result, const RoomInfo& info) {
            if (onCreated) onCreated(result, info.id);
        });
    };
    isServer_ ? go(RoomResult::SUCCESS) : void(access(room.id, go));
}

void RoomLink::createRoomToJoin(const NewRoom& room, OnJoined onJoined) {
    createRoom(room, [this, id = room.id, onJoined = std::move(onJoined)](RoomResult result,
                                                                          const std::string& made) {
        if (made.empty()) {
            // Nobody could go on without a room.
            if (onJoined) onJoined(result, made);
            return;
        }
        isHost_ = true;
        hostedRoom_ = made;
        enterRoom({.id = id, .type = "enter", .roomid = made}, onJoined);
    });
}

void RoomLink::exitRoom(bool disconnectToo, bool notify) {
    // Nobody waits for a room any more.
    proccessed_ = false;
    endFunc_ServerConnect_ = {};
    endFunc_JoinRoom_ = {};
    leaveRoom(notify);
    if (disconnectToo) disconnect();
}

void RoomLink::leaveRoom(bool notify) {
    if (!nowRoomID_.empty()) {
        if (isHost_ && notify) send(Value::object({{"mid", userID_}, {"roomDelete", 1}}), true);
        service_.unsubscribe(nowRoomID_);
        service_.leaveRoom(nowRoomID_);
    }
    if (!hostedRoom_.empty()) service_.deleteRoom(hostedRoom_);
    isHost_ = false;
    hostedRoom_.clear();
    nowRoomID_.clear();
    nowOwnerID_.clear();
}

// --- words -----------------------------------------------------------------------------------------------

void RoomLink::send(Value message, bool asChat) {
    message.set("roomlinkUserID", userID_);
    asChat ? service_.sendChat(message.dump()) : service_.sendPeerUpdate(message.dump());
}

void RoomLink::receive(const std::string& sender, const std::string& text, bool isChat) {
    Value message = Value::parse(text);
    int who = int(parseNumber(accountOf(sender)).value_or(0));
    // Nobody speaks in another's name.
    if (!message.isObject() || !who || message["roomlinkUserID"].whole() != who) return;
    if (!isChat && message.has("mid") && message["mid"].whole() == userID_) return;
    if (auto hear = listeners_.receiveFunc) hear(who, message);
}

// --- the application -------------------------------------------------------------------------------------

void RoomLink::onSystem(SystemEvent event) {
    if (event == SystemEvent::suspend && game.MULTI_MODE) suspend();
    if (event == SystemEvent::resume) resume();
    if (event == SystemEvent::exit) exitRoom(true);
}

// The party waits for its host; a guest's place goes to somebody else.
void RoomLink::suspend() {
    if (isHost_) {
        suspensionStart_ = deviceSeconds();
        sessionTimeOut_ = false;
        return;
    }
    exitRoom(true);
    game.MULTI_MODE = false;
    alertJump("接続が切れました。", "mode_adventure", Value::object({{"multi", true}}));
}

void RoomLink::resume() {
    std::int64_t start = std::exchange(suspensionStart_, 0);
    sessionTimeOut_ = start && deviceSeconds() - start >= TIMEOUT_SEC;
}
