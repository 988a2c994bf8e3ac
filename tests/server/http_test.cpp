// The same road over real sockets: the local server in threads of its own, as `./run` starts it.
#include "app/start_game.h"
#include "engine/engine.h"
#include "engine/network.h"
#include "engine/system.h"
#include "localserver/door.h"
#include "localserver/server.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "tools/folders.h"

#include <gtest/gtest.h>
#include <unistd.h>

TEST(Http, ANewDeviceComesHomeOverSockets) {
    // The process id keeps runs at the same time out of each other's folders.
    auto folder = std::filesystem::temp_directory_path() / ("velmora-http-" + std::to_string(getpid()));
    std::filesystem::create_directories(folder / "documents");
    const std::filesystem::path output = outputFolder();
    LocalServer server(
        {.state = folder / "state", .content = contentFolder(), .downloads = output / "downloads"});
    // Port 0 lets the system choose a free one, so the address is known, and told to the server,
    // only after the door is open.
    HttpDoor door(server, 0);
    ASSERT_GT(door.port(), 0);
    std::string address = "http://127.0.0.1:" + std::to_string(door.port());
    server.setAddress(address);
    server.order(Value::parse(skipTutorial));
    {
        // The inner block ends the game and its engine before the folder they write to is removed.
        Engine engine({.folders = {folder / "documents", output / "app", folder}, .headless = true});
        RunningGame running(engine, {.server = address});
        catchAddresses([](const std::string&) {});  // that of the terms
        // Sockets take real time, so the limit is a minute on the clock and not a number of
        // frames.
        auto giveUp = std::chrono::steady_clock::now() + std::chrono::minutes(1);
        for (int frame = 0; gameMaster().nowViewName() != "mode_home"; frame++) {
            ASSERT_LT(std::chrono::steady_clock::now(), giveUp) << gameMaster().nowViewName();
            // The title's art, the terms' button, and "yes" to each question lie under one of these.
            constexpr std::pair<double, double> places[] = {{160, 200}, {160, 335}, {220, 327}};
            // Each place has its turn for 20 frames. At frame 40 the third one is pressed, at 43
            // it is released, and at 60 the first follows.
            auto [x, y] = places[frame / 20 % 3];
            if (frame % 20 == 0) engine.press(x, y);
            if (frame % 20 == 3) engine.release();
            engine.frame();
            // Gives the server's threads time to answer, instead of spinning through frames.
            if (openRequests() > 0) std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
        // At least 200 frames, and more while a request is open, so that the checks below see
        // finished downloads.
        for (int i = 0; i < 200 || openRequests() > 0; i++)
            engine.frame();
        EXPECT_GT(game.GEM, 0);
        EXPECT_FALSE(game.HEROMASTER.empty());
        EXPECT_TRUE(std::filesystem::exists(folder / "documents/downloads/image/document/item"));
    }
    std::filesystem::remove_all(folder);
}
