// A player from the time when the server's state lay in the build's folder keeps all he has.
#include "localserver/server.h"
#include "shell/game_state.h"
#include "tests/engine/folder.h"
#include "tests/harness.h"
#include "tools/folders.h"

#include <gtest/gtest.h>

namespace {

class CarryPlayers : public testing::Test {
protected:
    // Starts the game on the same device, and tells the money on that server; 0 when the player is locked
    // out.
    int moneyOn(const std::filesystem::path& state, int present = 0) {
        std::filesystem::create_directories(state);
        Harness player({.documents = players / "1", .serverState = state});
        if (player.comeHome({"データに不整合"}) != "mode_home") return 0;
        if (present)
            player.server().order(
                Value::parse(R"({"order":"player","set":{"money":)" + std::to_string(present) + "}}"));
        player.open("mode_home");
        player.frames(60);
        return game.MONEY;
    }
    // What ./run does in that checkout.
    void carryFrom(const std::string& checkout) {
        std::string tool = (projectFolder() / "tools/carry-players ").string();
        EXPECT_EQ(std::system((tool + (folder / checkout).string() + " " + players.string()).c_str()), 0);
    }

    const std::filesystem::path folder = testFolder("carry"), players = folder / "velmora",
                                state = players / ".server/state";
};

}  // namespace

TEST_F(CarryPlayers, TheServerThatKnowsThePlayerComesAlong) {
    for (const char* made : {"first", "safe"})
        std::filesystem::create_directories(folder / made);
    std::filesystem::create_directory_symlink("../safe", folder / "first/server-state");
    ASSERT_EQ(moneyOn(folder / "first/server-state", 4321), 4321);
    ASSERT_EQ(moneyOn(folder / "second/server-state"), 0) << "another checkout used to lock him out";
    carryFrom("second/server-state");
    EXPECT_EQ(moneyOn(state), 0);
    std::filesystem::create_directories(state.string() + ".new/half");  // broken off
    carryFrom("first/server-state");
    EXPECT_EQ(moneyOn(state), 4321);
    carryFrom("first/server-state");
    carryFrom("second/server-state");
    EXPECT_EQ(moneyOn(state), 4321);
}
