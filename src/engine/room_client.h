// RoomClient: the room service on a line. It asks the keeper for rooms and seats, passes on what members of
// its rooms say, and drops what comes from anybody else.
#pragma once

#include "engine/room_line.h"

#include <map>
#include <set>

class RoomClient final : public RoomService {
public:
    // `clock` counts milliseconds and never jumps.
    RoomClient(OpenRoomLine open, std::function<double()> clock);

    void initialise(const std::string& key, const std::string& secret) override { keys_ = {key, secret}; }
    void setRecoveryAllowance(int seconds) override { allowance_ = seconds * 1000.0; }
    void listen(Listener listener) override { listener_ = std::move(listener); }
    void step() override;
    void connect(const std::string& user) override;
    void recover() override { isRecovering_ = true; }
    void disconnect() override;
    void createRoom(const std::string& name, int maxUsers, RoomDone onDone) override;
    void joinRoom(const std::string& id, RoomDone onDone) override;
    void joinRoomInRange(int minUsers, int maxUsers, RoomDone onDone) override;
    void subscribe(const std::string& id, RoomDone onDone) override;
    void unsubscribe(const std::string& id) override;
    void leaveRoom(const std::string& id) override;
    void deleteRoom(const std::string& id) override;
    void roomInfo(const std::string& id, RoomDone onDone) override;
    void allRooms(RoomsDone onDone) override;
    void sendPeerUpdate(const std::string& bytes) override { say('u', bytes); }
    void sendChat(const std::string& text) override { say('c', text); }

private:
    struct Said {
        std::string sender, bytes;
    };
    struct Room {
        bool isKnown = false;         // who sits there
        std::set<std::string> seats;  // whose words count
        std::vector<Said> early;      // came before that was known
    };

    bool isConnected() const { return line_ && hasStood_; }
    // The call, unless the player has hung up since.
    template <typename Function>
    auto inThisSession(Function function) {
        return [this, session = session_, function = std::move(function)](const auto&... arguments) {
            if (session == session_) function(arguments...);
        };
    }
    void onState(RoomResult result);
    void giveUp(RoomResult result);
    void ask(const char* wish, Value::Members members, RoomDone onDone);
    void say(char kind, const std::string& bytes);
    void hear(const std::string& id, const std::string& sender, const std::string& bytes);
    void hearKeeper(const std::string& id, const Value& news);

    const OpenRoomLine open_;
    const std::function<double()> clock_;
    RoomKeys keys_;
    Listener listener_;
    std::shared_ptr<RoomLine> line_;
    std::map<std::string, Room> rooms_;
    std::vector<RoomResult> refusals_;  // of calls that made no sense; told in the next step
    int session_ = 0;
    bool hasStood_ = false, isRecovering_ = false;
    double allowance_ = 0, brokenSince_ = 0, lastSign_ = 0;  // 0: the line holds
};
