// RoomService: the realtime service through which the members of a co-op party talk. All results and
// notifications come from inside `step`, which the game calls once a frame.
#pragma once

#include <functional>
#include <string>
#include <vector>

enum class RoomResult {
    SUCCESS = 0,
    SUCCESS_RECOVERED,
    AUTH_ERROR,
    CONNECTION_ERROR,
    CONNECTION_ERROR_RECOVERABLE,
    RESOURCE_NOT_FOUND,
    RESOURCE_FULL,
    UNKNOWN_ERROR,
};

struct RoomInfo {
    std::string id, name, owner;
    int maxUsers = 0;
    std::vector<std::string> users;
};

class RoomService {
public:
    struct Listener {
        // Hears of every connect and recovery, and when a live connection breaks.
        std::function<void(RoomResult)> connection;
        // The sender is whom the service knows by that name, whatever the message says.
        std::function<void(const std::string&sender, const std::string&text)> chat, peerUpdate;
        std::function<void(const std::string&user, const std::string&room)> userJoined, userLeft;
    };
    using RoomDone = std::function<void(RoomResult, const RoomInfo&)>;
    using RoomsDone = std::function<void(RoomResult, const std::vector<RoomInfo>&)>;

    virtual ~RoomService() = default;

    // Both keys are 32 bytes, written as 64 hexadecimal digits.
    virtual void initialise(const std::string& key, const std::string& secret) = 0;
    // How long a broken connection can be recovered.
    virtual void setRecoveryAllowance(int seconds) = 0;
    virtual void listen(Listener listener) = 0;
    virtual void step() = 0;
    virtual void connect(const std::string& user) = 0;
    virtual void recover() = 0;
    virtual void disconnect() = 0;
    // Without a connection nothing is sent and no result follows.
    virtual void createRoom(const std::string& name, int maxUsers, RoomDone onDone) = 0;
    virtual void joinRoom(const std::string& id, RoomDone onDone) = 0;
    virtual void joinRoomInRange(int minUsers, int maxUsers, RoomDone onDone) = 0;
    virtual void subscribe(const std::string& id, RoomDone onDone) = 0;
    virtual void unsubscribe(const std::string& id) = 0;
    virtual void leaveRoom(const std::string& id) = 0;
    virtual void deleteRoom(const std::string& id) = 0;
    virtual void roomInfo(const std::string& id, RoomDone onDone) = 0;
    virtual void allRooms(RoomsDone onDone) = 0;
    // To everybody who has subscribed to the room, the sender included.
    virtual void sendPeerUpdate(const std::string& bytes) = 0;
    virtual void sendChat(const std::string& text) = 0;
};
