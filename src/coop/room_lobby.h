// RoomLobby: where the members of a party meet before a special quest. Everybody picks a hero and says that
// he is ready; the host, who has made the room, fills free places and sets out. Who is there, and with whom,
// stands in the room's record on the game server; what happens meanwhile the members tell each other.
#pragma once

#include "coop/lobby_members.h"
#include "coop/lobby_slots.h"
#include "engine/clock.h"
#include "ui/main_screen.h"

#include <map>

class RoomLobby {
public:
    explicit RoomLobby(MainScreen& screen);
    // Leaves the party, unless its fight has begun.
    ~RoomLobby();

private:
    using Pairs = Value::Members;

    void load();
    void showPage();
    void addButtons();

    // Requests about the room; a failure ends in the network notice.
    void askRoom(const std::string& wish, Pairs pairs, Asking::Take show);
    void registerMembers();
    void updatePartyMember();
    void draw(const Value& sheets);

    // What a player does.
    void choose(int place);
    void pick(int place, int hero);
    void toggleReady();
    void start();
    void lock();
    void setOut();
    void enterBattle(const Value& quest, bool isHost);
    void askToLeave();
    void leaveParty();
    void sendStamp(const std::string& name);

    // What the others say.
    void listen();
    void send(const char* type, Pairs fields = {});
    void sendMembers(bool withNames = false);
    void receive(int sender, const Value& message);
    void onJoin(int sender, const Value& message);
    void onMembers(const Value& message);
    void onHeroes(int sender, const Value& message);
    void onReady(int sender, const Value& message);
    void onUserLeft(int mid);
    void waitForLeader(const std::string& words);
    void mergeNames(int sender, const Value& names);
    Value names() const;
    void drawStampOver(int mid, const std::string& name);
    void end(const std::string& reason);

    MainScreen& screen_;
    const int self_;
    const bool isHost_;
    const int least_;  // members without whom nobody sets out
    int hostId_ = 0;
    std::string roomId_;
    Value record_, quest_;
    LobbyMembers setHeros_;
    std::map<int, std::string> nameList_;
    int ownHero_ = 0;
    bool isLocked_ = false, isWaiting_ = false, hasEnded_ = false, battleStartFlag_ = false;
    Ref<Group> page_, power_, stamps_;
    std::unique_ptr<LobbySlots> slots_;
    Ref<DisplayObject> startButton_, startCancelButton_;
    TimerId joining_ = 0;
};

// On that screen, for as long as the returned thing is held.
std::shared_ptr<void> openRoomLobby(View& view);
