// RoomLobby: where the members of a party meet before a special quest. Everybody picks a hero and says that
// he is ready; the host, who has made the room, fills free places and sets out. What the members tell each
// other of it changes a LobbyParty, and the screen draws that; the room's record on the game server is what
// the fight is made of.
#pragma once

#include "coop/lobby_party.h"
#include "coop/lobby_slots.h"
#include "engine/clock.h"
#include "ui/main_screen.h"
#include "windows/hero_popup.h"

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
    void settle();
    void registerMembers();
    void updatePartyMember();
    void draw();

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
    void send(Value message);
    void sayAgain();
    void receive(int sender, const Value& message);
    void obey(const std::string& type, const Value& message);
    void onJoin(int sender, const Value& message);
    void onUserLeft(int mid);
    void onNewList();
    void waitForLeader(const std::string& words);
    void stopWaiting();
    void drawStampOver(int mid, const std::string& name);
    void end(const std::string& reason);

    MainScreen& screen_;
    const int self_;
    const bool isHost_;
    const int least_;  // members without whom nobody sets out
    const int hostId_;
    const std::string roomId_;
    Value record_, quest_;
    LobbyParty party_;
    Value sheets_;  // of all heroes that were chosen, by "account-hero"
    bool isLocked_ = false, isWaiting_ = false, hasEnded_ = false, battleStartFlag_ = false;
    bool isAnswerDue_ = false;  // the host has not yet heard whether the player is ready
    int asked_ = 0;             // requests about the room without an answer
    bool mustRegister_ = false;
    Ref<Group> page_, power_, stamps_;
    Ref<Group> wayOut_;  // for a guest who has waited too long for the leader
    std::unique_ptr<LobbySlots> slots_;
    HeroPopup heroPopup_{screen_};
    Ref<DisplayObject> startButton_, startCancelButton_;
};

// On that screen, for as long as the returned thing is held.
std::shared_ptr<void> openRoomLobby(View& view);
