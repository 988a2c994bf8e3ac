// Member: another player of a party, beside the one whom the harness plays. He has an account of his own,
// sits in the same rooms and says what a test lets him say.
#pragma once

#include "coop/lobby_party.h"
#include "engine/clock.h"
#include "engine/room_client.h"
#include "localserver/room_exchange.h"
#include "tests/harness.h"
#include "tests/localserver/device.h"

class Member {
public:
    Member(Harness& game, int number)
        : device([&game]() -> LocalServer& { return game.server(); },
                 std::to_string(900000000000 + number) + "-1700000000"),
          service([&game](const std::string& user, const RoomKeys&,
                          RoomLine::Events events) { return game.rooms().open(user, std::move(events)); },
                  monotonicTime) {
        device.login();
        game.server().order(
            Value::object({{"order", "player"},
                           {"mid", device.account},
                           {"set", Value::object({{"name", "友" + std::to_string(number)}})}}));
        service.listen(
            {.connection = [](RoomResult) {},
             .chat = [this](const std::string&, const std::string& text) { hear(text); },
             .peerUpdate = [this](const std::string&, const std::string& text) { hear(text); },
             .userJoined = [](const std::string&, const std::string&) {},
             .userLeft = [this](const std::string& user, const std::string&) { left.push_back(user); }});
        pump_ = onEachFrame([this] { service.step(); });
        service.connect(std::to_string(device.account));
        game.frames(3);
    }
    ~Member() { stopEachFrame(pump_); }

    int account() const { return device.account; }
    void say(Value message) {
        message.set("roomlinkUserID", device.account);
        service.sendPeerUpdate(message.dump());
    }
    void enter(const std::string& id) {
        room = id;
        service.joinRoom(id, [this, id](RoomResult, const RoomInfo&) {
            service.subscribe(id, [this](RoomResult, const RoomInfo& info) {
                party.emplace(account(), Value(info.owner).whole(), "友");
            });
        });
    }
    // As a lobby does it: a guest comes in, picks a hero, says that he is ready.
    void join() {
        say(Value::object({{"type", "join"}, {"to", "host"}, {"mid", account()}, {"name", "友"}}));
    }
    void choose(int hero) {
        ask("t@setChara&mid@MID&chara@" + std::to_string(hero));
        party->choose(hero);
        say(party->tellChoice());
    }
    void getReady() {
        party->setReady(true);
        say(party->tellReady());
    }
    void makeRoom() {
        service.createRoom("timeRift", 5, [this](RoomResult, const RoomInfo& info) { enter(info.id); });
    }
    // Answers the number by which others find the party that he founds in his room.
    std::string foundParty() {
        return ask("t@createRoom&mid@MID&stageType@1&campno@3&diff@1&open@1")["open"].text("");
    }
    // The last message of that type, since it was asked for.
    Value last(const std::string& type) const {
        auto found = std::find_if(heard.rbegin(), heard.rend(),
                                  [&](const Value& message) { return message["type"].text("") == type; });
        return found == heard.rend() ? Value() : *found;
    }
    Value ask(const std::string& request) { return device.ask("multi.php", request + "&roomid@" + room); }

    RemoteDevice device;
    RoomClient service;
    std::string room;
    std::optional<LobbyParty> party;  // as he knows it
    std::vector<Value> heard;
    std::vector<std::string> left;
    std::function<void(const Value&)> onMessage;

private:
    void hear(const std::string& text) {
        heard.push_back(Value::parse(text));
        if (party) party->hear(heard.back()["roomlinkUserID"].whole(), heard.back());
        if (onMessage) onMessage(heard.back());
    }

    FrameListener pump_;
};

// As the harness's player does it, by touch.
inline void enterParty(Harness& game, const std::string& number) {
    ASSERT_TRUE(game.open("mode_multi"));
    game.frames(30);
    for (char digit : number)
        ASSERT_TRUE(game.tap(std::string(1, digit)));
    game.tap("entryto");
    ASSERT_TRUE(game.untilView("mode_set_party"));
}
