// The room service: who sits where, one order of words for all, and what a bad line may cost.
#include "engine/broker_line.h"
#include "engine/encoding.h"
#include "engine/files.h"
#include "engine/nats_keys.h"
#include "engine/room_client.h"
#include "localserver/room_broker.h"
#include "localserver/room_exchange.h"
#include "tests/faults.h"
#include "tests/localserver/device.h"

#include <chrono>
#include <csignal>
#include <nats/nats.h>
#include <thread>

using namespace localserver;

namespace {

// Tests the room service twice with the same client, RoomClient: first over a RoomExchange in
// memory, whose time is counted by hand, then over a real NATS broker, with this function as the
// clock in milliseconds. A Talker wraps the client and notes its results and what it hears, so
// tests can compare whole lists. Nothing moves unless the clients are stepped, which pass() does
// in counted time and until() in real time. Before a player hears a room he must connect, join and
// subscribe, in that order. PlainLine goes round the client and speaks to the broker directly.
double steadyTime() {
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now().time_since_epoch())
        .count();
}

// One who notes down what he hears.
struct Talker {
    // The callbacks hold this, so a Talker must stay where it was built; the fixtures keep each
    // behind a unique_ptr. A recoverable error is answered with recover() at once, within the
    // allowance of 180 seconds.
    Talker(OpenRoomLine open, std::function<double()> clock) : service(std::move(open), std::move(clock)) {
        service.setRecoveryAllowance(180);
        service.listen(
            {.connection =
                 [this](RoomResult result) {
                     results.push_back(result);
                     if (result == RoomResult::CONNECTION_ERROR_RECOVERABLE) service.recover();
                 },
             .chat = [this](const std::string& who,
                            const std::string& text) { heard.push_back(who + "!" + text); },
             .peerUpdate = [this](const std::string& who,
                                  const std::string& text) { heard.push_back(who + ":" + text); },
             .userJoined = [this](const std::string& who, const std::string&) { heard.push_back("+" + who); },
             .userLeft = [this](const std::string& who, const std::string&) { heard.push_back("-" + who); }});
    }

    RoomClient service;
    std::vector<RoomResult> results;
    // One text for each event, in order of arrival: 12!hi is chat, 12:hi a peer update, +12 a
    // member who came and -12 one who left.
    std::vector<std::string> heard;
    RoomResult last = RoomResult::UNKNOWN_ERROR;
    std::string room;

    // Serves createRoom and subscribe alike. It overwrites the room on failure too, so isIn() asks
    // for success as well as for an id.
    RoomService::RoomDone keep() {
        return [this](RoomResult result, const RoomInfo& info) {
            last = result;
            room = info.id;
        };
    }
    bool isIn() const { return last == RoomResult::SUCCESS && !room.empty(); }
};

class Rooms : public testing::Test {
protected:
    double now = 0;
    RoomKeeper keeper;
    RoomExchange exchange{keeper, [this] { return now; }};
    // Declared last so that the talkers are destroyed first, before the exchange that opened their
    // lines and the clock they read.
    std::vector<std::unique_ptr<Talker>> all;

    // The reference stays valid when more talkers are added, since the vector moves only the
    // pointers. Calling this twice for one account gives two clients under the same name, as after
    // a restart of the game.
    Talker& talker(int account) {
        auto open = [this](const std::string& user, const RoomKeys&, RoomLine::Events events) {
            return exchange.open(user, std::move(events));
        };
        all.push_back(std::make_unique<Talker>(open, [this] { return now; }));
        all.back()->service.connect(std::to_string(account));
        pass(100);
        return *all.back();
    }
    // Time goes in whole frames of 16.7 ms and may run past the end: pass(10) steps everybody once
    // and moves the clock by 16.7, not 10.
    void pass(double ms) {
        for (double end = now + ms; now < end; now += 1000.0 / 60)
            for (auto& each : all)
                each->service.step();
    }
    // Joining takes the seat, subscribing makes the room heard. A refused join stays in last;
    // after a successful one keep() replaces it with the result of subscribing.
    void enter(Talker& who, const std::string& room) {
        who.service.joinRoom(room, [&](RoomResult result, const RoomInfo& info) {
            who.last = result;
            if (result == RoomResult::SUCCESS) who.service.subscribe(info.id, who.keep());
        });
        pass(500);
    }
    // Creating a room doesn't subscribe to it, so the host enters like anybody else. That costs
    // him one seat, not two: in a room for two a guest still fits.
    std::string makeRoom(Talker& host, int seats = 5) {
        host.service.createRoom("timeRift", seats, host.keep());
        pass(500);
        enter(host, host.room);
        return host.room;
    }
};

}  // namespace

TEST_F(Rooms, AllHearOneOrderWhateverTheirLinesAreLike) {
    Talker& host = talker(12);
    std::string room = makeRoom(host);
    std::vector<Talker*> members = {&host};
    for (int account : {57, 58, 59}) {
        // Delays of 70, 80 and 90 with a jitter of 100, while words go out every 16.7 ms: far more
        // than the gap between two words, so the order would break if it rested on arrival.
        exchange.weather(account) = {.delay = 10.0 * (account - 50), .jitter = 100};
        enter(*members.emplace_back(&talker(account)), room);
    }
    // Those who came earlier have noted the later arrivals. Without clearing, the lists could not
    // be equal.
    for (auto* member : members)
        member->heard.clear();
    for (int i = 0; i < 300; i++) {
        // Cut off from round 100 until after the last one, member 58 goes on sending up to round
        // 279. Those words must arrive too, which is why the total is 4 times 280.
        if (i == 100) exchange.weather(58).isCut = true;
        for (auto* member : members)
            if (i < 280) member->service.sendPeerUpdate(std::to_string(i));
        pass(10);
    }
    // In the first 100 rounds four members send 400 words at most, so anything below 500 shows
    // that the cut took hold.
    EXPECT_LT(members[2]->heard.size(), 500u) << "he is cut off";
    exchange.weather(58).isCut = false;
    pass(2000);
    EXPECT_EQ(host.heard.size(), 4u * 280)
        << "nothing is lost over a broken line, and everybody hears himself";
    // Whole lists are compared, so this checks the order and not just the number.
    for (auto* member : members)
        EXPECT_EQ(member->heard, host.heard);
    EXPECT_EQ(members[2]->results.back(), RoomResult::SUCCESS_RECOVERED);
}

TEST_F(Rooms, SeatsOwnersAndNumbersThatNobodyHas) {
    Talker &host = talker(12), &guest = talker(57), &late = talker(58);
    std::string room = makeRoom(host, 2);
    enter(guest, room);
    EXPECT_EQ(host.heard.back(), "+57");
    enter(late, room);
    EXPECT_EQ(late.last, RoomResult::RESOURCE_FULL);
    enter(late, "NOSUCHROOM");
    EXPECT_EQ(late.last, RoomResult::RESOURCE_NOT_FOUND);
    // Asked by the guest, who isn't the owner, so the room must still be there afterwards.
    guest.service.deleteRoom(room);
    pass(100);
    EXPECT_EQ(keeper.ownerOf(room), 12) << "only its owner ends a room";

    // Whoever has no seat is not heard.
    late.service.subscribe(room, late.keep());
    pass(100);
    late.service.sendChat("boo");
    pass(100);
    // The list is empty for three reasons: he isn't told of his own arrival, nor of the host who
    // sat there before him, and the chat of somebody without a seat doesn't reach him.
    EXPECT_EQ(guest.heard, std::vector<std::string>{}) << "he himself and strangers";

    // Leaving on purpose frees the seat at once, unlike a cut line, whose seat is kept for three
    // minutes.
    guest.service.disconnect();
    pass(100);
    EXPECT_EQ(host.heard.back(), "-57");
    host.service.deleteRoom(room);
    pass(100);
    EXPECT_EQ(keeper.ownerOf(room), 0);
}

TEST_F(Rooms, NobodySitsInTwoRooms) {
    Talker &host = talker(12), &guest = talker(57);
    std::string old = makeRoom(host);
    enter(guest, old);
    guest.heard.clear();
    // His game was killed, and he opens another party.
    std::string room = makeRoom(talker(12));
    // The new room took the host's account out of the old one, and the guest who stayed behind is
    // told so.
    EXPECT_EQ(guest.heard, std::vector<std::string>{"-12"});
    enter(guest, room);
    EXPECT_EQ(keeper.ownerOf(old), 0) << "gone with its last member";

    // Asks the keeper directly, without a line. Each new room of 66 replaces his last, so after
    // 6000 there are two in all: his latest and the one that 12 and 57 share.
    for (int i = 0; i < 6000; i++)
        keeper.answer(66, Value::parse(R"({"do":"create"})"));
    EXPECT_EQ(keeper.answer(66, Value::parse(R"({"do":"all"})"))["rooms"].size(), 2u)
        << "one keeps no others";
}

TEST_F(Rooms, ASilentMemberKeepsHisSeatForThreeMinutes) {
    Talker &host = talker(12), &guest = talker(57);
    std::string room = makeRoom(host);
    enter(guest, room);
    exchange.weather(57).isCut = true;
    // 170 seconds lie within the three minutes: the seat is kept and the client still hopes.
    // Twenty more make 190, and then both ends give up, the keeper by freeing the seat and the
    // client with an error that can't be recovered.
    pass(170'000);
    EXPECT_EQ(host.heard.back(), "+57");
    EXPECT_EQ(guest.results.back(), RoomResult::CONNECTION_ERROR_RECOVERABLE);
    pass(20'000);
    EXPECT_EQ(host.heard.back(), "-57");
    EXPECT_EQ(guest.results.back(), RoomResult::CONNECTION_ERROR);
}

// --- the same over the real broker -------------------------------------------------------------------------

TEST(NatsKeys, AreWrittenAsTheBrokerReadsThem) {
    std::string bytes = fromHex("000102030405060708090a0b0c0d0e0f101112131415161718191a1b1c1d1e1f");
    EXPECT_EQ(toHex(bytes).substr(0, 8), "00010203");
    // One byte of prefix, 32 of key and two of checksum are 35 bytes or 280 bits, which make 56
    // letters of five bits each.
    EXPECT_EQ(publicKeyText(KeyKind::user, bytes).size(), 56u);
    EXPECT_EQ(publicKeyText(KeyKind::user, bytes)[0], 'U');
    EXPECT_EQ(publicKeyText(KeyKind::account, bytes)[0], 'A');
    EXPECT_EQ(seedText(KeyKind::user, bytes).substr(0, 2), "SU");
    // One bad digit spoils the whole text; nothing of it is returned.
    EXPECT_EQ(fromHex("0g"), "");
}

// A changed program speaks to the broker itself, with a ticket like everybody's.
struct PlainLine {
    // The address is made from the account, so the account must be declared before it.
    std::string account, address = "_INBOX." + account + ".";
    natsConnection* connection = nullptr;
    natsSubscription* inbox = nullptr;

    PlainLine(int number, const std::string& broker, const std::string& credentials)
        : account(std::to_string(number)) {
        natsOptions* options = nullptr;
        natsOptions_Create(&options);
        natsOptions_SetURL(options, broker.c_str());
        natsOptions_SetUserCredentialsFromFiles(options, credentials.c_str(), nullptr);
        // See BrokerLine: one signature in 256 is refused.
        for (int tries = 0; !connection && tries < 3; tries++)
            natsConnection_Connect(&connection, options);
        natsOptions_Destroy(options);
        // Takes in whatever is sent below this player's own address. If no connection came about,
        // inbox stays null, which is what the tests assert on before they use the line.
        natsConnection_SubscribeSync(&inbox, connection, (address + ">").c_str());
    }
    ~PlainLine() {
        natsSubscription_Destroy(inbox);
        natsConnection_Destroy(connection);
    }
    // The caller chooses where the answer shall go, which the real client doesn't offer its user.
    // It may be somebody else's address.
    void ask(const std::string& answerTo) const {
        natsConnection_PublishRequestString(connection, ("ask." + account).c_str(), answerTo.c_str(),
                                            R"({"do":"alive"})");
    }
    // Waits up to half a second for one message and takes it off the queue, so a second call asks
    // for another one.
    bool hears() const {
        natsMsg* message = nullptr;
        natsStatus status = natsSubscription_NextMsg(&message, inbox, 500);
        natsMsg_Destroy(message);
        return status == NATS_OK;
    }
};

class BrokerRooms : public ServerTest {
protected:
    // Blanks, quotes and a backslash are there on purpose: the broker has to run with such a path
    // in each of these tests.
    const std::filesystem::path rooms = folder / R"(a "home" of \rooms)";
    RoomBroker broker{*server, rooms};
    // The column roomlink holds JSON as text inside the row, hence the two parses.
    Value keys = Value::parse(Value::parse(player.read("appMasters", "`id`=1"))["roomlink"].text(""));
    std::vector<std::unique_ptr<Talker>> all;

    // The ticket is asked for by the device, but under the name given as user. The two may differ,
    // which is how a test tries to come in under another's name.
    Talker& talker(RemoteDevice& device, const std::string& user) {
        auto fetch = [this, &device](const std::string& name,
                                     const std::function<void(const RoomTicket&)>& take) {
            Value ticket =
                device.ask("multi.php", "t@ticket&mid@MID&name@" + name + "&key@" + keys["API_KEY"].text(""));
            take({ticket["address"].text("refused"), ticket["ticket"].text("")});
        };
        auto open = [fetch](const std::string& name, const RoomKeys& itsKeys, RoomLine::Events events) {
            return std::make_unique<BrokerLine>(name, itsKeys, std::move(events), fetch);
        };
        all.push_back(std::make_unique<Talker>(open, steadyTime));
        all.back()->service.initialise(keys["API_KEY"].text(""), keys["SEC_KEY"].text(""));
        all.back()->service.connect(user);
        // Returns after five seconds even without a result, so callers check results themselves.
        until([&] { return !all.back()->results.empty(); });
        return *all.back();
    }
    PlainLine plainLine(RemoteDevice& device) {
        Value ticket = device.ask("multi.php", "t@ticket&mid@MID&name@" + std::to_string(device.account) +
                                                   "&key@" + keys["API_KEY"].text(""));
        std::string credentials = folder / (std::to_string(device.account) + ".creds");
        // Ticket and seed go into one file in the layout of NATS credentials, which is why the
        // constructor passes no separate seed file.
        writeFile(credentials, "-----BEGIN NATS USER JWT-----\n" + ticket["ticket"].text("") +
                                   "\n------END NATS USER JWT------\n-----BEGIN USER NKEY SEED-----\n" +
                                   seedText(KeyKind::user, fromHex(keys["SEC_KEY"].text(""))) +
                                   "\n------END USER NKEY SEED------\n");
        // The braces build the line directly in the caller's variable. A copy would destroy the
        // same two handles twice.
        return {device.account, ticket["address"].text(""), credentials};
    }
    // Steps all talkers in real time for five seconds at most. The condition is called many times
    // and once more at the end, so it must not change anything.
    bool until(const std::function<bool()>& condition) {
        for (double end = steadyTime() + 5000; !condition() && steadyTime() < end;) {
            for (auto& each : all)
                each->service.step();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return condition();
    }
    void enter(Talker& who, const std::string& room) {
        // After createRoom the host already counts as being in. Without this reset the wait below
        // would end before he has subscribed.
        who.last = RoomResult::UNKNOWN_ERROR;
        who.service.joinRoom(room,
                             [&](RoomResult, const RoomInfo&) { who.service.subscribe(room, who.keep()); });
        EXPECT_TRUE(until([&] { return who.isIn(); }));
    }
};

TEST_F(BrokerRooms, CarryTheWordsOfTwoPlayers) {
    ASSERT_TRUE(broker.isRunning());
    RemoteDevice other(server, "000000000002-1700000000");
    other.login();
    std::string one = std::to_string(player.account), two = std::to_string(other.account);
    // The guest connects with a suffix behind his number, yet the others must hear him under the
    // number alone.
    Talker &host = talker(player, one), &guest = talker(other, two + "authRetry1");
    ASSERT_EQ(host.results.back(), RoomResult::SUCCESS);
    ASSERT_EQ(guest.results.back(), RoomResult::SUCCESS);
    host.service.createRoom("timeRift", 5, host.keep());
    ASSERT_TRUE(until([&] { return host.isIn(); }));
    std::string room = host.room;
    enter(host, room);
    enter(guest, room);
    for (int i = 0; i < 200; i++) {
        host.service.sendPeerUpdate(std::to_string(i));
        guest.service.sendPeerUpdate(std::to_string(i));
    }
    guest.service.sendChat("end");
    // Two times 200 updates and one chat make 401 for the guest. The host has one more, the
    // guest's arrival, which is taken out before the lists are compared.
    ASSERT_TRUE(until([&] { return host.heard.size() >= 402 && guest.heard.size() >= 401; }));
    EXPECT_EQ(host.heard.front(), "+" + two);
    host.heard.erase(host.heard.begin());
    EXPECT_EQ(host.heard, guest.heard);

    guest.service.disconnect();
    EXPECT_TRUE(until([&] { return host.heard.back() == "-" + two; }));
    EXPECT_EQ(talker(player, two).results.back(), RoomResult::AUTH_ERROR) << "in another's name";
}

TEST_F(BrokerRooms, AnswerNobodyButWhoeverAsks) {
    RemoteDevice other(server, "000000000002-1700000000");
    other.login();
    PlainLine cheat = plainLine(player), victim = plainLine(other);
    ASSERT_TRUE(cheat.inbox && victim.inbox);
    cheat.ask(victim.address + "answer.1");
    // The same question with the asker's own address shows that asking works at all; otherwise the
    // victim's silence would prove nothing.
    cheat.ask(cheat.address + "answer.1");
    EXPECT_TRUE(cheat.hears());
    EXPECT_FALSE(victim.hears()) << "the keeper's voice in a stranger's hand";
}

TEST_F(BrokerRooms, AreFoundedWhateverStrangersSend) {
    RemoteDevice other(server, "000000000002-1700000000");
    other.login();
    Talker& host = talker(other, std::to_string(other.account));
    PlainLine cheat = plainLine(player);
    ASSERT_TRUE(cheat.inbox);
    // The broker answers each request for its streams wherever that says. The keeper's own answer comes
    // later.
    server->rooms().setClock([&] {
        // The keeper asks for the time while it works on the host's request, so this runs between
        // question and answer. Eight strange replies are aimed at the addresses on which the host
        // may be waiting.
        for (int question = 1; question < 9; question++)
            natsConnection_PublishRequestString(
                cheat.connection, "$JS.API.CONSUMER.CREATE.ROOMS",
                ("_INBOX." + std::to_string(other.account) + ".answer." + std::to_string(question)).c_str(),
                "");
        // Gives the strange replies time to arrive before the keeper's own.
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
        return 0.0;
    });
    host.service.createRoom("timeRift", 5, host.keep());
    EXPECT_TRUE(until([&] { return host.isIn(); }));
    // The clock refers to variables of this test and must be gone before they are.
    server->rooms().setClock({});
}

TEST_F(BrokerRooms, EndWithTheirLastAnswer) {
    // Atomic because the clock may be asked on another thread than the one that runs the test.
    std::atomic<bool> isAnswering = false;
    server->rooms().setClock([&] {
        isAnswering = true;
        std::this_thread::sleep_for(std::chrono::milliseconds(60));
        isAnswering = false;
        return 0.0;
    });
    {
        RoomBroker other(*server, folder / "other rooms");
        Talker& host = talker(player, std::to_string(player.account));
        // At 60 ms each, 400 answers would take 24 seconds, so most are still waiting when the
        // block ends and the broker is destroyed. Its destructor must not return in the middle of
        // one.
        for (int i = 0; i < 400; i++)
            host.service.allRooms([](RoomResult, const std::vector<RoomInfo>&) {});
    }
    EXPECT_FALSE(isAnswering) << "for a server that may be gone";
    server->rooms().setClock({});
}

TEST_F(BrokerRooms, ComeBackWhenTheBrokerWasKilled) {
    mayReport("started again");
    Talker& host = talker(player, std::to_string(player.account));
    ASSERT_EQ(host.results.back(), RoomResult::SUCCESS);
    int process = 0;
    // The broker leaves a file with its process number in the name, and that number is read from
    // there.
    for (const auto& file : std::filesystem::directory_iterator(rooms))
        if (std::sscanf(file.path().filename().c_str(), "nats-server_%d.ports", &process) == 1) break;
    // Must stand before the kill: with 0 the signal would go to the whole process group, the test
    // included.
    ASSERT_GT(process, 0);
    kill(process, SIGKILL);
    EXPECT_TRUE(until([&] { return host.results.back() == RoomResult::CONNECTION_ERROR; })) << "he is told";
    ASSERT_TRUE(until([&] { return broker.isRunning(); }));
    // A new client with a new ticket; the old one has been told of a final error and isn't used
    // again.
    Talker& again = talker(player, std::to_string(player.account));
    again.service.createRoom("timeRift", 5, again.keep());
    ASSERT_TRUE(until([&] { return again.isIn(); }));
    enter(again, again.room);
    again.service.sendChat("hello");
    EXPECT_TRUE(until([&] { return !again.heard.empty() && again.heard.back().ends_with("!hello"); }));
}
