// Whatever a player pays for while the server stumbles, he pays once and has once, however he taps.
#include "localserver/server.h"
#include "shell/command.h"
#include "shell/game_master.h"
#include "shop/gold_charge.h"
#include "shop/stamina_charge.h"
#include "tests/agreement.h"
#include "tests/harness.h"

#include <gtest/gtest.h>

namespace {

// One purchase. `way` leads from `view` to the place where one pays, `taps` do the paying, and
// `command` picks the requests that the server spoils.
struct Deed {
    std::string name, command;
    const char* view;
    std::vector<std::string> way, taps;
    Value post = Value::object();
    void (*window)(View&) = nullptr;  // which a button of the header opens
};

// Gives the window the exact type that Deed::window points to.
void openGoldExchange(View& view) { makeGoldChargeView(view); }

// All that the server keeps for the player.
std::string possessions(Harness& player) {
    // Asks the server afresh and not the screens, so that two runs can be compared as plain text.
    // The order of the rows counts too.
    std::string all;
    Value status = player.askElsewhere("playerdata_proc.php", command("mainStatus"));
    for (const char* number : {"money", "gem", "stamina", "equipMax"})
        all += number + status[number].dump() + "\n";
    for (const char* table : {"getItems", "getEquips"}) {
        Value rows = player.askElsewhere("localdbgetfunc.php", command(table));
        for (const Value& row : rows.items())
            all += row["no"].dump() + row["qty"].dump() + row["lv"].dump() + row["exp"].dump() + "\n";
    }
    return all;
}

class Deeds : public testing::TestWithParam<Deed> {
protected:
    // Taps the last of these that he sees, and what follows.
    static void tap(Harness& player, const std::vector<std::string>& taps) {
        // Finds where an interrupted purchase stands. With {"リトライ", "OK"}, an OK still on the
        // screen is tapped alone; otherwise it begins again at リトライ. If none is seen, it starts at
        // the first, and the expectation below reports the failed tap.
        std::size_t first = taps.size() - 1;
        while (first > 0 && !player.sees(taps[first]))
            first--;
        for (std::size_t i = first; i < taps.size(); i++) {
            EXPECT_TRUE(player.tap(taps[i])) << taps[i];
            player.frames(60);
        }
    }
    // Plays the whole purchase in a harness of its own, so the calm and the troubled run share
    // nothing but the deed.
    static std::string possessionsAfter(const Deed& deed, bool serverStumbles) {
        Harness player;
        Value rich = Value::parse(R"({"money":90000,"gemfree":9000,"lv":20,"equipMax":100})");
        player.play(deed.view,
                    {.items = {{10002, 1}, {26010001, 5}}, .flags = "[shop1st][crusade1st]", .set = rich},
                    deed.post);
        player.frames(120);
        for (const std::string& each : deed.way)
            tap(player, {each});
        if (deed.window) deed.window(*gameMaster().nowView());
        player.frames(60);
        // The same seed just before paying, so that whatever the server draws by chance is equal
        // in both runs.
        player.server().seed(7);
        if (serverStumbles) {
            // The server does the work and then answers 504: the price is already taken, but the
            // client cannot know it. Only the deed's own command is hit.
            player.server().fail({.requests = 100,
                                  .answer = {.status = 504, .body = "upstream request timeout"},
                                  .only = deed.command,
                                  .carriedOut = true});
            tap(player, deed.taps);
            player.frames(200);
            player.server().fail({.requests = 0});
        }
        // In the troubled run this is the second attempt, which must find the first one's result.
        // In the calm run it is the only one.
        tap(player, deed.taps);
        player.frames(60);
        EXPECT_EQ(disagreements(player), std::vector<std::string>()) << "on the same screen";
        player.open("mode_home");
        player.frames(120);
        EXPECT_EQ(disagreements(player), std::vector<std::string>());
        return possessions(player);
    }
};

const std::vector<Deed> deeds = {
    {"NewStock", "t@refresh", "mode_shop", {}, {"商品の更新", "button_yes"}},
    {"Stamina", "t@stamina&", "mode_home", {}, {"OK"}, {}, makeStaminaChargeView},
    {"Gold", "t@gold", "mode_home", {}, {"交換する"}, {}, openGoldExchange},
    {"Hammer",
     "t@lvupeq",
     "mode_hero",
     {"10002", "LvUP", "26010001"},
     {"LvUP", "OK"},
     Value::list({"equip"})},
    {"Retry", "t@gemreset", "mode_crusade", {"城門の外", "button_yes", "リトライ", "OK"}, {"リトライ", "OK"}},
};

}  // namespace

TEST_P(Deeds, WhoTapsAgainPaysOnceAndHasOnce) {
    EXPECT_EQ(possessionsAfter(GetParam(), true), possessionsAfter(GetParam(), false));
}

// GoogleTest wants unique names of plain letters and digits here, so each deed's name must keep to
// that.
INSTANTIATE_TEST_SUITE_P(All, Deeds, testing::ValuesIn(deeds), [](auto& deed) { return deed.param.name; });
