// What the members of a party tell each other in its lobby.
#include "coop/room_lobby.h"
#include "server/room_link.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/now_loading.h"
#include "shell/setting.h"
#include "ui/message.h"
#include "ui/push.h"
#include "ui/stamps.h"
#include "ui/waiting_plate.h"
#include "windows/party_slots.h"

#include <algorithm>

namespace {

constexpr double longestWait = 60'000;  // ms behind a plate, until a guest may leave

}  // namespace

void RoomLobby::listen() {
    // A newcomer on the link changes nothing yet: he gets his place only through his "join"
    // message, which brings his name and version. Leaving needs no message, the link reports it.
    getRoomLink().setNotificationListner(
        {.receiveFunc = [this](int sender, const Value& message) { receive(sender, message); },
         .enemyJoinFunc = [](const std::string&, const std::string&) {},
         .enemyLeftFunc = [this](const std::string& user,
                                 const std::string&) { onUserLeft(int(parseNumber(user).value_or(0))); },
         .resumeDisconnectFunc = [this] { end("接続が切れました\n\nマルチトップに戻ります"); }});
}

void RoomLobby::send(const char* type, Pairs fields) {
    fields.insert(fields.begin(), {"type", type});
    send(Value::object(std::move(fields)));
}

void RoomLobby::send(Value message) { getRoomLink().send(std::move(message)); }

// For whoever was not heard, or missed something.
void RoomLobby::sayAgain() {
    // A repeated call is harmless: the host's list keeps its number when nothing has changed, and
    // a guest asks to join only until he finds himself in a list.
    if (hasEnded_ || battleStartFlag_) return;
    if (isHost_ && mustRegister_) registerMembers();
    if (isHost_) {
        Value message = party_.tellMembers();
        // He could neither fix the party nor set out: nobody waits for him any more.
        if (!isLocked_ && !asked_) message.set("isOpen", true);
        return send(std::move(message));
    }
    if (party_.isIn(self_)) return;
    send("join",
         {{"to", "host"}, {"mid", self_}, {"chara", 0}, {"name", game.NAME}, {"ver", setting().AppVersion}});
}

void RoomLobby::receive(int sender, const Value& message) {
    if (hasEnded_ || battleStartFlag_) return;
    std::string type = message["type"].text("");
    // What is meant for the host, such as "standby", ends here for guests; they learn of it from
    // his next list.
    if (!isHost_ && message["to"].text("") == "host") return;
    if (type == "join") return onJoin(sender, message);
    if (type == "stamp") return drawStampOver(sender, message["value"].text(""));
    // Orders come before the party's state, and the flags are tested again afterwards, because an
    // order may have ended the lobby or begun the battle.
    if (sender == hostId_ && !isHost_) obey(type, message);
    if (hasEnded_ || battleStartFlag_) return;

    bool isNews = party_.hear(sender, message);
    // The new list tells everybody who is ready, and shows the sender that his word was heard.
    if (isHost_ && type == "standby") send(party_.tellMembers());
    // The names travel as "nameList", which calls for no further answer, so the exchange stops
    // here.
    if (type == "change") send(party_.tellNames());
    // Each list from the host is a chance to repeat an own word that it lacks: with own word 6 and
    // heard_ at 5, the choice is sent again. Otherwise a pending isAnswerDue_ forces one update,
    // even if the list brought nothing new.
    if (type == "updateRoomMaster" && !isHost_) {
        // A word of his that got lost.
        if (party_.isUnheard())
            send(party_.tellChoice());
        else if (std::exchange(isAnswerDue_, false))
            isNews = true;
    }
    if (isNews) updatePartyMember();
}

void RoomLobby::obey(const std::string& type, const Value& message) {
    // This field counts in a host's message of whatever type, so it is looked at before the type.
    if (message.has("roomDelete")) return end("パーティが解散されました");
    if (type == "kick" && message["to"].whole() == self_)
        return end(message["value"].text("") == "ver" ? "リーダーとアプリのバージョンが違います"
                                                      : "パーティが解散されました");
    if (type == "updateRoomMaster" && message["isOpen"].isGiven()) stopWaiting();
    if (type == "QuestStartStay") return waitForLeader("リーダーが残りのキャラを選択中です...");
    if (type == "QuestStartWait") return waitForLeader("出発準備中です...");
    if (type == "QuestStart" && message["start"].isGiven() && party_.isIn(self_)) enterBattle(message, false);
}

void RoomLobby::onJoin(int sender, const Value& message) {
    // Nobody can join in another's name.
    if (message["mid"].whole() != sender) return;
    bool isNew = !party_.isIn(sender);
    // Version and lock are checked only for newcomers. A member who repeats his "join" because he
    // missed the list passes admit() without a second place and gets the list again.
    if (isNew && message["ver"].text(setting().AppVersion) != setting().AppVersion)
        return send("kick", {{"to", sender}, {"value", "ver"}});
    if ((isNew && isLocked_) || !party_.admit(sender, message["name"].text("")))
        return send("kick", {{"to", sender}});
    onNewList();
}

void RoomLobby::onUserLeft(int mid) {
    if (hasEnded_ || battleStartFlag_) return;
    if (!isHost_ && mid == hostId_) return end("パーティが解散されました");
    // Guests don't strike anyone off themselves; they wait for the host's new list.
    if (isHost_ && party_.remove(mid)) onNewList();
}

void RoomLobby::onNewList() {
    send(party_.tellMembers());
    updatePartyMember();
    registerMembers();
}

void RoomLobby::waitForLeader(const std::string& words) {
    isWaiting_ = true;
    screen_.gm.nowLoading->stopFunc();
    setInfomation(words);
    del(wayOut_);  // it would lie behind the new plate
    // Each new plate starts with an empty wayOut_ and a fresh wait of 60 seconds. Only then does a
    // nearly invisible shield cover the screen, and a press on it asks whether to leave.
    wayOut_ = Group::make(screen_.gm.front_ui);
    after(longestWait, wayOut_, [this] {
        if (hasEnded_ || battleStartFlag_) return;
        auto shield = Rectangle::make(wayOut_, 0, 0, screenWidth, screenHeight, {0, 0, 0, 1});
        Push(shield, [this](PressEvent&) { askToLeave(); });
    });
}

void RoomLobby::stopWaiting() {
    // The host's lists may bring "isOpen" again and again; only the first one after a wait has a
    // plate to take away.
    if (!std::exchange(isWaiting_, false)) return;
    setInfomation("del");
    del(wayOut_);
}

void RoomLobby::sendStamp(const std::string& name) {
    drawStampOver(self_, name);
    send("stamp", {{"mid", self_}, {"value", name}});
}

void RoomLobby::drawStampOver(int mid, const std::string& name) {
    const LobbyMembers members = party_.members();
    // Fillers share the host's mid, and find() stops at the first match, so his stamp appears over
    // place 1. A stamp from someone who is not in the list is not drawn.
    auto found = std::ranges::find(members, mid, &LobbyMember::mid);
    if (found != members.end())
        drawStamp(stamps_, PartyPlace::x(int(found - members.begin()) + 1), PartyPlace::middleY - 70, name);
}
