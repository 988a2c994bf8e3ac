/*
 * Sets fields of game.APPMASTERS and looks at what the client makes of them: whether a newer
 * version is out, and which view it stands in after a request. viewAfter returns to view "a"
 * first, so a move to the maintenance is due to that request.
 */
#include "app/views.h"
#include "server/app_masters.h"
#include "server/request.h"
#include "shell/game_state.h"
#include "shell/setting.h"
#include "tests/server/fake_server.h"

namespace {

class Gate : public FakeServer {
protected:
    Gate() { registerViews(); }

    // The view some frames after a request.
    std::string viewAfter(const std::string& script, const std::string& requestString) {
        gm->setView("a");
        frames(30);
        getDBdata(scriptURL(script), requestString);
        frames(60);
        return gm->nowViewName();
    }
};

}  // namespace

TEST_F(Gate, VersionsCompareAsTexts) {
    // Compared letter by letter, "1.0.10" comes before "1.0.4", because 1 sorts before 4, and so
    // it is not newer.
    const std::pair<const char*, bool> cases[] = {
        {"1.0.4", false}, {"1.0.5", true}, {"1.0.10", false}, {"", false}};
    for (const auto& [version, isNewer] : cases) {
        game.APPMASTERS = Value::object({{"verGoogle", version}});
        EXPECT_EQ(isNewerVersionOut(), isNewer) << version;
    }
}

TEST_F(Gate, AClosedGameSendsPlayersToTheMaintenance) {
    game.APPMASTERS = Value::object({{"openGoogle", "0"}});
    EXPECT_EQ(viewAfter("playerdata_proc.php", "t@pdata"), "a") << "the login always passes";
    EXPECT_EQ(viewAfter("main_campaign.php", "t@clear&mid@1"), "a") << "a battle's report always passes";
    // The order of these three matters: a refusal lets the next request pass, and the one after it
    // is refused again.
    EXPECT_EQ(viewAfter("home_main.php", "t@makeMenu"), "mode_maintenance");
    EXPECT_EQ(viewAfter("home_main.php", "t@makeMenu"), "a") << "one request passes";
    EXPECT_EQ(viewAfter("home_main.php", "t@makeMenu"), "mode_maintenance");
    game.DEVELOPER = 1;
    EXPECT_EQ(viewAfter("home_main.php", "t@makeMenu"), "a");
}
