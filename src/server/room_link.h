// RoomLink: the one door of all screens to the room service. It connects under the player's
// account, brings him into a room and out again, keeps the line over short breaks, and hands on what the
// others say, each under his own name.
//
//     getRoomLink().enterRoom({.id = game.AID, .type = "enter", .roomid = room}, onJoined);
//     getRoomLink().send(Value::object({{"type", "stamp"}, {"mid", game.AID}, {"value", "yoro"}}));
#pragma once

#include "engine/clock.h"
#include "engine/room_line.h"
#include "engine/system.h"

class RoomLink {
public:
    // What is missing keeps the listener of the screen before.
    struct Listeners {
        std::function<void(int sender, const Value& message)> receiveFunc = {};
        // As the service names the user and the room.
        using Seen = std::function<void(const std::string& user, const std::string& room)>;
        Seen enemyJoinFunc = {}, enemyLeftFunc = {};
        // The room is lost, the line already closed.
        std::function<void()> resumeDisconnectFunc = {};

        // For a screen that is left: nobody listens.
        static Listeners none();
    };
    using OnConnected = std::function<void(RoomResult)>;
    using OnJoined = std::function<void(RoomResult, const std::string& room)>;
    using OnInfo = std::function<void(RoomResult, const RoomInfo&)>;
    struct Entry {
        int id;                 // the player's account
        std::string type = "";  // "enter" that room, or "quick": any
        std::string roomid = "";
    };
    struct NewRoom {
        int id;
        std::string roomName;
        int max = 20;
    };

    RoomLink(RoomService& service, const RoomKeys& keys);
    ~RoomLink();
    RoomLink(const RoomLink&) = delete;
    RoomLink& operator=(const RoomLink&) = delete;

    const std::string& getRoomID() const { return nowRoomID_; }  // "": none
    bool getHostFlag() const { return isHost_; }
    void setHostFlag(bool value);
    // Who is in a room, the present one when none is named. Owner and users go by their account numbers.
    void getRoomInfo(const std::string& room, OnInfo onInfo);
    // No screen lists them yet.
    bool getAllRooms(RoomService::RoomsDone onDone);
    const std::string& getOwnerID() const { return nowOwnerID_; }

    bool access(int id, OnConnected onConnected = {});
    void disconnect();
    void setNotificationListner(Listeners listeners);
    bool enterRoom(const Entry& entry, OnJoined onJoined);
    void createRoom(const NewRoom& room, OnJoined onCreated);
    void createRoomToJoin(const NewRoom& room, OnJoined onJoined);
    // A host who leaves says so to the others, unless told not to, and his room is gone.
    void exitRoom(bool disconnectToo = false, bool notify = true);
    void send(Value message, bool asChat = false);

private:
    void connect(const std::string& name);
    void onConnection(RoomResult result);
    bool retry();
    void leaveRoom(bool notify);
    void loseRoom();
    void join(const Entry& entry);
    void onJoined(RoomResult result, const std::string& room);
    void receive(const std::string& sender, const std::string& text, bool isChat);
    void onSystem(SystemEvent event);
    void suspend();
    void resume();

    RoomService& service_;
    const RoomKeys keys_;
    FrameListener pump_ = 0;
    Listeners listeners_;
    OnConnected endFunc_ServerConnect_;
    OnJoined endFunc_JoinRoom_;
    OnInfo onInfo_;  // hears every answer until another takes its place

    bool proccessed_ = false;  // a join waits for its connection
    bool isServer_ = false;    // connected
    bool isHost_ = false;
    std::string hostedRoom_;  // which this client has made
    std::string nowRoomID_, nowOwnerID_, connectID_;
    int userID_ = 0, lastUser_ = 0, authErrCnt_ = 0;
    bool sessionTimeOut_ = false;
    std::int64_t suspensionStart_ = 0;
};

// For a player whose seat the service still holds, since his last run of the game broke off.
inline constexpr const char* seatStillHeld =
    "アプリが正常に終了しなかったため再認証中です。\nしばらく時間をおいてアクセスをお願いします。";

// Made when the first screen asks for it.
RoomLink& getRoomLink();
// When the game ends.
void closeRoomLink();
// For tests: lines within the process, instead of those over the broker.
void openRoomLinesBy(OpenRoomLine open);
