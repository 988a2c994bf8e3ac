// What the members of a party tell each other in its lobby.
#include "coop/room_lobby.h"
#include "server/room_link.h"
#include "shell/game_master.h"
#include "shell/now_loading.h"
#include "shell/setting.h"
#include "ui/message.h"
#include "ui/push.h"
#include "ui/stamps.h"
#include "ui/waiting_plate.h"
#include "windows/party_slots.h"

namespace {

constexpr double longestWait = 60'000;  // ms behind a plate, until a guest may leave

}  // namespace

void RoomLobby::listen() {
    getRoomLink().setNotificationListner(
        {.receiveFunc = [this](int sender, const Value& message) { receive(sender, message); },
         .enemyJoinFunc = [](const std::string&, const std::string&) {},
         .enemyLeftFunc = [this](const std::string& user,
                                 const std::string&) { onUserLeft(int(parseNumber(user).value_or(0))); },
         .resumeDisconnectFunc = [this] { end("接続が切れました\n\nマルチトップに戻ります"); }});
}

void RoomLobby::send(const char* type, Pairs fields) {
    fields.insert(fields.begin(), {"type", type});
    getRoomLink().send(Value::object(std::move(fields)));
}

void RoomLobby::sendMembers(bool withNames) {
    Pairs fields = {{"mid", self_}, {"players", toValue(setHeros_)}};
    if (withNames) fields.emplace_back("name", names().dump());
    send("updateRoomMaster", std::move(fields));
}

void RoomLobby::receive(int sender, const Value& message) {
    if (hasEnded_ || battleStartFlag_) return;
    std::string type = message["type"].text("");
    if (isHost_ && type == "join") return onJoin(sender, message);
    if (isHost_ && type == "standby") return onReady(sender, message);
    if (type == "change") return onHeroes(sender, message);
    if (type == "nameList") return mergeNames(sender, message["name"]);
    if (type == "stamp") return drawStampOver(sender, message["value"].text(""));
    if (sender != hostId_) return;

    if (type == "changeSub") {
        setHeros_ = readMembers(message["value"]);
        for (LobbyMember& member : setHeros_)
            if (member.mid) member.standby = "ok";
        return updatePartyMember();
    }
    if (isHost_) return;
    if (message.has("roomDelete")) return end("パーティが解散されました");
    if (type == "kick" && message["to"].whole() == self_)
        return end(message["value"].text("") == "ver" ? "リーダーとアプリのバージョンが違います"
                                                      : "パーティが解散されました");
    if (type == "updateRoomMaster") return onMembers(message);
    if (type == "QuestStartStay") return waitForLeader("リーダーが残りのキャラを選択中です...");
    if (type == "QuestStartWait") return waitForLeader("出発準備中です...");
    bool amIn = memberOf(setHeros_, self_);
    if (type == "QuestStart" && message["start"].isGiven() && amIn) enterBattle(message, false);
}

void RoomLobby::onJoin(int sender, const Value& message) {
    if (message["mid"].whole() != sender) return;
    if (!memberOf(setHeros_, sender)) {
        bool isOther = message["ver"].text(setting().AppVersion) != setting().AppVersion;
        if (isOther) return send("kick", {{"to", sender}, {"value", "ver"}});
        if (isLocked_ || setHeros_.size() >= mostMembers) return send("kick", {{"to", sender}});
        setHeros_.push_back({sender, 0});
    }
    nameList_[sender] = message["name"].text("");
    sendMembers(true);
    updatePartyMember();
    registerMembers();
}

void RoomLobby::onMembers(const Value& message) {
    cancel(joining_);
    setHeros_ = readMembers(message["players"]);
    // The host's list may be older than the own choice.
    if (LobbyMember* me = memberOf(setHeros_, self_); me && ownHero_) me->chara = ownHero_;
    mergeNames(hostId_, message["name"]);
    updatePartyMember();
}

void RoomLobby::onHeroes(int sender, const Value& message) {
    takeHeroes(setHeros_, readMembers(message["value"]), sender == hostId_ ? 0 : sender);
    mergeNames(sender, message["name"]);
    send("nameList", {{"name", names().dump()}});
    updatePartyMember();
}

void RoomLobby::onReady(int sender, const Value& message) {
    LobbyMember* member = memberOf(setHeros_, sender);
    if (!member || message["mid"].whole() != sender) return;
    member->standby = message["value"].text("") == "ok" ? "ok" : "ng";
    sendMembers();
    updatePartyMember();
}

void RoomLobby::onUserLeft(int mid) {
    if (hasEnded_ || battleStartFlag_) return;
    if (!isHost_) {
        if (mid == hostId_) end("パーティが解散されました");
        return;
    }
    if (!std::erase_if(setHeros_, [=](const LobbyMember& member) { return member.mid == mid; })) return;
    sendMembers();
    updatePartyMember();
    registerMembers();
}

void RoomLobby::waitForLeader(const std::string& words) {
    isWaiting_ = true;
    screen_.gm.nowLoading->stopFunc();
    setInfomation(words);
    after(longestWait, screen_.visit, [this] {
        if (hasEnded_ || battleStartFlag_) return;
        auto shield = Rectangle::make(screen_.gm.front_ui, 0, 0, screenWidth, screenHeight, {0, 0, 0, 1});
        Push(shield, [this](PressEvent&) { askToLeave(); });
    });
}

// Everybody names himself; the host also names the others.
void RoomLobby::mergeNames(int sender, const Value& names) {
    const Value list = Value::parse(names.text(""));
    for (const auto& [mid, name] : list.members()) {
        int who = int(parseNumber(mid).value_or(0));
        bool isKnown = nameList_.size() < 50 && who && who != self_;
        if (isKnown && (sender == hostId_ || who == sender)) nameList_[who] = name.text("");
    }
}

Value RoomLobby::names() const {
    Value names = Value::object();
    for (const auto& [mid, name] : nameList_)
        names.set(std::to_string(mid), name);
    return names;
}

void RoomLobby::sendStamp(const std::string& name) {
    drawStampOver(self_, name);
    send("stamp", {{"mid", self_}, {"value", name}});
}

void RoomLobby::drawStampOver(int mid, const std::string& name) {
    for (std::size_t i = 0; i < setHeros_.size(); i++)
        if (setHeros_[i].mid == mid) {
            drawStamp(stamps_, PartyPlace::x(int(i) + 1), PartyPlace::middleY - 70, name);
            return;
        }
}
