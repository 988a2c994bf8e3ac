// A server that has lost its mind: any value of a reply may be of any kind. Whatever the screens make of it,
// the game goes on.
#include "engine/network.h"
#include "localserver/server.h"
#include "shell/game_master.h"
#include "tests/faults.h"
#include "tests/harness.h"

#include <gtest/gtest.h>
#include <random>

namespace {

// Stands between the player's requests and the local server: answer() fetches the true reply and
// garbled() spoils it, both drawing their chances from random_.
class Nonsense : public testing::Test {
protected:
    // Gives 0 to end - 1, so `!below(3)` holds about one time in three. The end must be above
    // zero, for the remainder by zero is undefined.
    int below(int end) { return int(random_() % unsigned(end)); }

    // One value in `rate` is replaced.
    Value garbled(const Value& value, int rate) {
        static const Value::Items others = {Value(),
                                            -1,
                                            1e300,
                                            4294967296.0,
                                            "",
                                            "abc",
                                            "99999999999",
                                            "../../x",
                                            Value::list(),
                                            true,
                                            Value::list({1, Value::list({2}), "z"}),
                                            std::string(3000, 'w'),
                                            Value::object({{"x", 1}})};
        // A hit swaps the value with all that hangs below it. After a miss each item and member
        // gets a draw of its own.
        if (!below(rate)) return others[std::size_t(below(int(others.size())))];
        Value::Items items = value.items();
        for (Value& item : items)
            item = garbled(item, rate);
        Value::Members members = value.members();
        for (auto& [key, member] : members)
            member = garbled(member, rate);
        if (value.isList()) return Value::list(std::move(items));
        return value.isObject() ? Value::object(std::move(members)) : value;
    }

    WebReply answer(LocalServer& server, const WebRequest& request, bool isMad) {
        std::string text = server.answer({.path = request.url, .body = request.body}).body;
        Value reply = Value::parse(text);
        // Rows of a type above 2 are dropped before the madness, so the run doesn't fetch pictures
        // and sounds.
        if (request.url.ends_with("dbiosql.php")) {
            Value::Items masters = reply.items();
            std::erase_if(masters, [](const Value& file) { return file["type"].whole() > 2; });
            reply = Value::list(std::move(masters));
        }
        // The rate runs from 2 to 51: some replies lose every second value, others hardly one in
        // fifty.
        if (isMad && !below(3)) reply = garbled(reply, 2 + below(50));
        return {
            .isError = isMad && !below(60), .status = 200, .text = reply.isAbsent() ? text : reply.dump()};
    }

private:
    // Without --gtest_shuffle googletest gives a seed of 0, so the nonsense is the same in each
    // run.
    std::mt19937 random_{unsigned(testing::UnitTest::GetInstance()->random_seed())};
};

}  // namespace

// Each run with --gtest_shuffle hears other nonsense.
TEST_F(Nonsense, EndsNoGame) {
    mayReport("missing picture");
    mayReport("missing character data");  // of somebody without a number
    Harness player;
    bool isMad = true;
    // isMad is captured by reference, so clearing it later sobers the same server.
    answerRequestsBy([&](const WebRequest& request) { return answer(player.server(), request, isMad); });
    for (int i = 0; i < 200; i++) {
        player.frames(12);
        // At most one tap a round, as the first that lands ends the search.
        for (const char* words :
             {"利用開始", "button_yes", "button_no", "touchstart", "OK", "ＯＫ", "一度タイトルへ戻る"})
            if (!below(3) && player.tap(words)) break;
        if (!below(40)) gameMaster().setView(below(2) ? "mode_title_name" : "mode_home");
    }
    isMad = false;
    // The second tap is tried only when no "OK" was found, so the loop ends once neither button is
    // there.
    player.until([&] { return !player.tap("OK") && !player.tap("ＯＫ"); });
    player.open("mode_logo");
    EXPECT_EQ(player.comeHome(), "mode_home") << "nothing stayed locked";
}
