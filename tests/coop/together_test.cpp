// Two players on one special quest, from the lobby to the reward: one plays the real client, the other sits
// in the same process and fights along.
#include "arena/drawn_fight.h"
#include "battle/battle_records.h"
#include "battle/coop/lockstep.h"
#include "localserver/content.h"
#include "tests/coop/member.h"
#include "tools/folders.h"

namespace {

// The limit for waits that hang on how the fight goes, such as a fall, the next wave or the end.
// It is an upper bound and no fixed pause.
constexpr int longFight = 30000;  // frames

// He gathers the fight from the server as a client does, and steps with the others.
class FightingMember {
public:
    // Rebuilds the quest from the server's answers: the party from the room, the waves from
    // `start`, the sheets from heropage.php. Only then come battle and lockstep, and last the two
    // callbacks, because both of them call into `lockstep`.
    FightingMember(Member& member, int host, const Value& start) : member_(member) {
        // Static, so the content is read once for all tests of the process.
        static const localserver::Content content(contentFolder());
        BattlePlan plan;
        plan.mode = "ordeal";
        // Both machines must compute the same fight, so the seed comes out of the server's start
        // answer and is not drawn here.
        plan.seed = std::uint64_t(start["timeOver"].num(0));
        plan.isShared = true;
        plan.timeLimit = 3599;
        // Serves heroes and enemies alike. The answer's "sum" is the sheet, and the number and
        // data index are then written over whatever the server put there.
        auto sheetOf = [&](int mid, const Value& entry, const std::string& dataIndex) {
            std::string levels =
                Value::object({{"lv", entry["lv"]}, {"color", entry["color"]}, {"rank", entry["rank"]}})
                    .dump();
            std::string request = "proc@param&mid@" + std::to_string(mid);
            // A hero of the party comes with nothing but "no", so the server is asked for him as
            // he is; an entry of a wave brings lv, color and rank along.
            if (entry.has("lv")) request += "&epara@" + levels;
            Value sheet = member_.device.ask("heropage.php", request + "&cno@" + entry["no"].text(""))["sum"];
            sheet.set("no", entry["no"]);
            sheet.set("masterNo", entry["no"]);
            sheet.set("dataIndex", dataIndex);
            return sheet;
        };
        const Value room = member_.ask("t@get&mid@MID")["get"];
        std::vector<Lockstep::Seat> seats;
        // Seats and plan.party grow together and in the order of the places, so the same index
        // means the same hero in both. The first place thus becomes party().front(), which the
        // tests below look at.
        for (const char* place : {"1", "2", "3", "4", "5"}) {
            int mid = room["player" + std::string(place)].whole();
            int hero = room["chara" + std::string(place)].whole();
            // Skips empty places, and also a player who is in the room but has chosen no hero yet,
            // whose chara is 0.
            if (!mid || hero <= 0) continue;
            seats.emplace_back(mid, hero);
            // For example, member 12 with hero 10001 gets the data index "12_10001". Enemies get
            // an empty one.
            std::string name = std::to_string(mid) + "_" + std::to_string(hero);
            plan.party.push_back(fighterOf(content, sheetOf(mid, Value::object({{"no", hero}}), name)));
        }
        int wave = 0;
        // The waves arrive as JSON inside a text, a list of lists, and so need a parse of their
        // own.
        const Value waves = Value::parse(start["wave"].text(""));
        for (const Value& entries : waves.sequence()) {
            plan.waves.emplace_back();
            wave++;
            for (const Value& entry : entries.sequence()) {
                // Read before the push, so the first enemy of a wave has place 1. The wave number
                // was raised above and starts at 1 as well.
                int place = int(plan.waves.back().size()) + 1;
                Value sheet = sheetOf(member_.account(), entry, "");
                plan.waves.back().push_back(fighterOf(content, withWaveEntry(sheet, entry, wave, place)));
            }
        }
        // The plan is moved away here, so party and waves must be complete by now; later readers
        // go through battle->plan().
        battle = std::make_unique<Battle>(std::move(plan));
        // This member has no screen, so of the links only `send` is given: what the lockstep wants
        // to tell the others goes out through the member's room.
        lockstep = std::make_unique<Lockstep>(
            *battle, Lockstep::Party{seats, member_.account(), host},
            Lockstep::Links{.send = [this](const Value& message) { member_.say(message); },
                            .leaveRoom = {},
                            .setHost = {},
                            .onWait = {},
                            .onAlone = {},
                            .onStamp = {}});
        member_.onMessage = [this](const Value& message) {
            lockstep->receive(message["roomlinkUserID"].whole(), message);
        };
        lockstep->setAuto(true);
        // Steps run on the harness's frames. Whenever a test waits with game.frames or game.until,
        // this fight moves on too, with no thread of its own.
        frames_ = onEachFrame([this] { lockstep->step(); });
    }
    // The member lives on after this object, and both callbacks hold `this`, so they are taken
    // away before the lockstep goes.
    ~FightingMember() {
        member_.onMessage = {};
        stopEachFrame(frames_);
    }

    // Declared before the lockstep and therefore destroyed after it, since the lockstep was built
    // upon *battle.
    std::unique_ptr<Battle> battle;
    std::unique_ptr<Lockstep> lockstep;

private:
    Member& member_;
    FrameListener frames_;
};

// The order of the fields matters: the friend in the fight refers to the member, and the member to
// the harness, and they are destroyed in the reverse order.
class Together : public testing::Test {
protected:
    Harness game;
    std::unique_ptr<Member> member;
    std::unique_ptr<FightingMember> friendly;

    // The player gathers a party, and both stand in its first wave. A strong friend wins it from behind.
    void comeToFight(int level, bool hasStrongFriend = false);
};

// A failed ASSERT leaves only this function and not the test, so callers wrap it in
// ASSERT_NO_FATAL_FAILURE. The room must be open before the guest can enter, and both must have a
// hero before the departure.
void Together::comeToFight(int level, bool hasStrongFriend) {
    Value set = Value::object({{"stamina", 99}, {"name", "主"}});
    Value toParties = Value::object({{"phase", 30}, {"multi", true}});
    ASSERT_TRUE(game.play("mode_adventure", {.flags = "[multi1st]", .set = set}, toParties));
    for (const char* step : {"しなやかな水曜", "初級", "start_multi"})
        ASSERT_TRUE(game.tapOnceThere(step));
    ASSERT_TRUE(game.untilText("charaselectA"));
    member = std::make_unique<Member>(game, 1);
    Member& guest = *member;
    game.server().order(Value::object({{"order", "player"}, {"mid", guest.account()}, {"set", set}}));
    // Both get hero 10001. comeToFight(1, true) leaves the player at level 1 and raises the guest
    // to 30 with other gear; without a strong friend both have the given level.
    for (int mid : {game.get("AID").whole(), guest.account()}) {
        bool isStrong = hasStrongFriend && mid == guest.account();
        game.server().order(Value::object({{"order", "hero"},
                                           {"mid", mid},
                                           {"wears", isStrong ? "10001-40001-0-0" : "10001-20001-0-0"},
                                           {"lv", isStrong ? 30 : level}}));
    }
    // The open number is what a player would tell his friend. The guest trades it for the room's
    // id and enters by that.
    std::string number = game.server().order(Value::object({{"order", "room"}}))["open"].text("");
    guest.enter(guest.device.ask("multi.php", "t@getRoomNo&mid@MID&open@" + number)["roomid"].text(""));
    game.frames(20);
    guest.join();
    game.frames(40);
    game.tap("charaselectA");
    game.untilText("キャラ変更");
    game.frames(30);
    game.tapAt(51, 124);
    ASSERT_TRUE(game.untilText("charaselectB"));
    guest.choose(10001);
    guest.getReady();
    game.frames(60);
    // Each question follows a tap of its own on the start button, and both want a yes before the
    // quest begins.
    for (const char* question : {"残りの出撃キャラ", "このメンバーで出発しますか?"}) {
        game.tap("startA");
        ASSERT_TRUE(game.tapOnceThere(question, "button_yes"));
    }

    // The guest learns of the departure as a client does, from the message in the room, and takes
    // the quest's cid from it.
    ASSERT_TRUE(game.until([&] { return guest.last("QuestStart")["start"].isGiven(); }));
    std::string cid = guest.last("QuestStart")["cid"].text("");
    // The guest starts the quest at the server for himself. This answer holds the timeOver and the
    // waves from which his fight is built.
    Value start = guest.device.ask(
        "ordeal.php", "t@start&mid@MID&cid@" + cid + "&multi@true&type@1&no@" + cid + "&diff@1&cliant@MID");
    ASSERT_EQ(start["result"].text(""), "OK");
    // Has to be checked before the friend exists: once his lockstep answers, the waiting is over.
    EXPECT_TRUE(game.untilText("全員揃うまで待っています"));
    friendly = std::make_unique<FightingMember>(guest, game.get("AID").whole(), start);
    ASSERT_TRUE(game.until([&] { return friendly->lockstep->isRunning(); }));
}

}  // namespace

TEST_F(Together, TwoPlayersFightAQuestToTheReward) {
    ASSERT_NO_FATAL_FAILURE(comeToFight(60));
    game.tap("AUTO");
    // Noted before the end of the fight, to be compared with the money after the reward.
    double money = game.get("MONEY").num(0);
    int waves = int(friendly->battle->plan().waves.size());
    // Waves count from 1, so the last one is reached when the number equals the size of the plan.
    ASSERT_TRUE(game.until([&] { return friendly->lockstep->wave() == waves; }, longFight));
    game.frames(100);
    game.tap("yoro");
    // Both come to the same end; whoever has fallen may leave.
    ASSERT_TRUE(game.until([&] { return friendly->battle->isOver(); }, longFight));
    EXPECT_FALSE(friendly->lockstep->isAlone());
    // Being over is not enough: both machines must have computed the same fight all along, and the
    // friend keeps count of where they did not.
    EXPECT_EQ(friendly->lockstep->fight().differences(), 0);
    EXPECT_EQ(friendly->battle->outcome().end, BattleEnd::won);
    EXPECT_EQ(friendly->lockstep->damageStats().dump(), friendly->lockstep->fight().damageStats().dump());
    ASSERT_TRUE(game.untilText("next", 2000));
    EXPECT_FALSE(game.sees("thanks")) << "no stamps over the result";
    EXPECT_GT(game.get("MONEY").num(0), money) << "the reward";
    game.frames(200);
    game.tapAt(160, 220);  // the party has risen
    game.frames(100);
    game.tap("next");
    EXPECT_TRUE(game.untilView("mode_adventure"));
    EXPECT_TRUE(game.until([&] { return !member->left.empty(); })) << "the host has left the room";
}

// At level 1 the hero falls soon. The guest's copy of the battle is the witness throughout: it
// shows whether the fight goes on, whether the revival reached the others and who leads after the
// retreat.
TEST_F(Together, AFallenHeroComesBackForGemsAndMayRetreat) {
    ASSERT_NO_FATAL_FAILURE(comeToFight(1));
    ASSERT_TRUE(game.untilText("復活しますか", longFight));
    game.frames(30);
    EXPECT_TRUE(friendly->battle->isRunning() && !friendly->battle->isOver())
        << "the fight goes on meanwhile";
    game.tapAt(192, 442);  // a face, for its special
    game.frames(60);
    EXPECT_TRUE(game.sees("復活しますか")) << "that was no yes";
    game.tap("button_yes");
    ASSERT_TRUE(game.until([&] { return friendly->battle->party().front()->aliveFlag; }, 200));
    game.frames(60);
    EXPECT_FALSE(game.sees("復活"));

    game.tap("pause");
    ASSERT_TRUE(game.untilText("button_withdraw"));
    // With the menu open, 60 frames must bring more than 40 steps. The margin leaves room for
    // frames in which the lockstep waits for a message.
    std::uint64_t steps = friendly->battle->steps();
    game.frames(60);
    EXPECT_GT(friendly->battle->steps(), steps + 40) << "the others wait for no menu";
    game.tap("button_withdraw");
    ASSERT_TRUE(game.tapOnceThere("本当に諦めて", "button_yes"));
    ASSERT_TRUE(game.untilView("mode_adventure"));
    EXPECT_FALSE(game.sees("ソロモード"));
    game.frames(60);
    EXPECT_TRUE(friendly->lockstep->isHost()) << "he leads now";
    EXPECT_FALSE(friendly->lockstep->isAlone());
}

TEST_F(Together, WhoHasTooFewGemsReadsItAndMayRetreat) {
    ASSERT_NO_FATAL_FAILURE(comeToFight(1));
    // Both kinds of gems are emptied before the wait for the fall, so that the window already
    // finds nothing to pay with.
    game.server().order(Value::object({{"order", "player"},
                                       {"mid", game.get("AID").whole()},
                                       {"set", Value::object({{"gem", 0}, {"gemfree", 0}})}}));
    ASSERT_TRUE(game.untilText("足りません", longFight));
    EXPECT_TRUE(game.sees("撤退しますか"));
    ASSERT_TRUE(game.untilText("ルーム解散まで", longFight));
    game.tap("button_yes");
    ASSERT_TRUE(game.untilView("mode_adventure"));
    EXPECT_FALSE(game.sees("ルーム解散まで"));
}

TEST_F(Together, NobodyWaitsForARevivalOnceTheFightIsLost) {
    ASSERT_NO_FATAL_FAILURE(comeToFight(1));
    ASSERT_TRUE(game.untilText("復活しますか", longFight));
    game.frames(80);
    // Holds back only the answer to the revival, long enough for the fight to be lost while the
    // request is still under way.
    game.server().order(
        Value::parse(R"({"order": "fail", "status": -1, "only": "recoverGem", "delay": 60000})"));
    game.tap("button_yes");
    ASSERT_TRUE(game.untilText("Lose", longFight));
    // 3600 frames after the defeat the notice of the pending request must be gone, whatever has
    // become of the request.
    game.frames(60 * 60);
    EXPECT_FALSE(game.sees("復活申請中"));
}

TEST_F(Together, ARevivalThatIsAnsweredAfterTheWaveCountsInTheNext) {
    ASSERT_NO_FATAL_FAILURE(comeToFight(1, true));
    ASSERT_TRUE(game.untilText("復活しますか", longFight));
    game.frames(80);
    // If the wave were already over, the yes would fall into the second one and the test would
    // prove nothing.
    ASSERT_EQ(friendly->lockstep->wave(), 1);
    game.server().order(
        Value::parse(R"({"order": "fail", "status": -1, "only": "recoverGem", "delay": 8000})"));
    game.tap("button_yes");
    ASSERT_TRUE(game.until([&] { return friendly->lockstep->wave() == 2; }, longFight));
    // Runs at each check of the wait, so the expectation inside also catches a question that shows
    // up only briefly before the hero stands again.
    auto isBack = [&] {
        EXPECT_FALSE(game.sees("復活しますか")) << "he has paid";
        return friendly->battle->party().front()->aliveFlag;
    };
    EXPECT_TRUE(game.until(isBack, 600));
}

TEST_F(Together, ARevivalWhoseAnswerWasLostComesInTheNextWave) {
    ASSERT_NO_FATAL_FAILURE(comeToFight(1, true));
    ASSERT_TRUE(game.untilText("復活しますか", longFight));
    game.frames(80);
    // The server carries the revival out but its answer is lost, and with 1000 failing requests
    // the repetitions fare no better. The gems are spent, so the hero has to come back once the
    // failures end.
    game.server().fail({.requests = 1000, .only = "recoverGem", .carriedOut = true});
    game.tap("button_yes");
    ASSERT_TRUE(game.until([&] { return friendly->lockstep->wave() == 2; }, longFight));
    game.server().fail({.requests = 0});
    EXPECT_TRUE(game.until([&] { return friendly->battle->party().front()->aliveFlag; }, 600));
}

TEST_F(Together, WhoIsAskedSomethingElseMayComeBackAfterwards) {
    ASSERT_NO_FATAL_FAILURE(comeToFight(1));
    game.tap("pause");
    ASSERT_TRUE(game.tapOnceThere("button_withdraw"));
    ASSERT_TRUE(game.untilText("本当に諦めて"));
    // The hero falls while the question about the retreat is still open. The one about the revival
    // must wait for its turn and not get lost.
    ASSERT_TRUE(game.until([&] { return !friendly->battle->party().front()->aliveFlag; }, longFight));
    game.frames(240);
    game.tap("button_no");
    EXPECT_TRUE(game.untilText("復活しますか", 300));
}

// The leader goes just as the guest's screen changes from the lobby to the fight: nobody hears him leave.
TEST(TogetherAsGuest, NobodyWaitsForALeaderWhoLeftOnTheWay) {
    Harness game;
    Value set = Value::object({{"stamina", 99}});
    ASSERT_TRUE(game.play("mode_home", {.set = set}));
    // The roles are swapped here: the member leads the room, and the real client is his guest.
    Member host(game, 1);
    game.server().order(Value::object({{"order", "player"}, {"mid", host.account()}, {"set", set}}));
    host.makeRoom();
    game.frames(10);
    std::string number = host.foundParty();
    // The leader's part when somebody joins: admit him, enter both at the server, then tell the
    // members. It is set before the guest enters, or his join would go unanswered. The guest's
    // chara2 is 0 until he chooses.
    host.onMessage = [&](const Value& message) {
        if (message["type"].text("") != "join") return;
        std::string guest = message["mid"].text("");
        host.party->admit(message["mid"].whole(), "友");
        host.ask("t@enter&mid@MID&player1@MID&chara1@10001&player2@" + guest + "&chara2@0");
        host.say(host.party->tellMembers());
    };
    ASSERT_NO_FATAL_FAILURE(enterParty(game, number));
    ASSERT_TRUE(game.tapOnceThere("charaselectA"));
    ASSERT_TRUE(game.untilText("キャラ変更"));
    game.frames(30);
    game.tapAt(51, 124);
    ASSERT_TRUE(game.untilText("charaselectB"));

    Value quest = host.ask("t@queststart&mid@MID");
    ASSERT_TRUE(quest.has("stageType")) << quest.dump();
    // Stage type 3, campaign 12 and difficulty 1, for example, become "3.12.1".
    std::string cid =
        quest["stageType"].text("") + "." + quest["campno"].text("") + "." + quest["difficulty"].text("");
    Value start = host.device.ask("ordeal.php",
                                  "t@start&mid@MID&cid@" + cid + "&multi@true&type@1&no@" + cid + "&diff@1");
    ASSERT_EQ(start["result"].text(""), "OK");
    host.say(Value::object({{"type", "QuestStart"},
                            {"start", true},
                            {"mode", "ordeal"},
                            {"cid", cid},
                            {"stagetype", quest["stageType"]},
                            {"diff", quest["difficulty"]}}));
    // Just enough frames for the message to set the guest's screen changing. Many more and he
    // would stand in the fight and hear the leader go, which is another case.
    game.frames(4);
    host.service.disconnect();
    ASSERT_TRUE(game.untilView("mode_battle"));
    EXPECT_TRUE(game.untilText("ソロモード", 900));
    EXPECT_FALSE(game.sees("全員揃うまで待っています"));
}
