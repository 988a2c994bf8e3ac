// The road from the logo to the home, as a player has it each day: a client alone, its server in another
// process.
#include "app/start_game.h"
#include "bench/measure.h"
#include "bench/scenes.h"
#include "engine/clock.h"
#include "engine/network.h"
#include "engine/system.h"
#include "localserver/server.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "tools/folders.h"

#include <fstream>
#include <thread>

namespace {

// What this process holds, in MB: "VmRSS:" now, "RssAnon:" now without the code of libraries, "VmHWM:" at
// most so far.
double memory(std::string_view kind) {
    std::ifstream status("/proc/self/status");
    for (std::string word; status >> word;)
        if (double kilobytes = 0; word == kind && status >> kilobytes) return kilobytes / 1024;
    return 0;
}

// Plays until the home is complete; answers how long the game stood still at most, in ms.
double comeHome(Engine& engine) {
    double longest = 0;
    int left = 200;  // frames for the last pictures
    for (int frame = 0; left > 0; frame++) {
        // The title's art, the button of the terms, and "yes" to each question lie under one of these.
        constexpr std::pair<double, double> places[] = {{160, 200}, {160, 335}, {220, 327}};
        auto [x, y] = places[frame / 20 % 3];
        bool isHome = gameMaster().nowViewName() == "mode_home";
        if (isHome && openRequests() == 0) left--;
        if (!isHome && frame % 20 == 0) engine.press(x, y);
        if (frame % 20 == 3) engine.release();
        longest = std::max(longest, stopForFrame(engine));
    }
    return longest;
}

// The server lives until its orders end.
struct Server {
    std::filesystem::path folder = scratchFolder() / "server", answers = folder / "answers";
    FILE* orders = nullptr;

    Server() {
        std::filesystem::create_directories(folder);
        std::filesystem::remove(answers);  // of the server before
        const std::filesystem::path output = outputFolder();
        auto program = std::filesystem::canonical("/proc/self/exe").parent_path() / "velmora-server";
        std::string command = program.string() + " 0 '" + folder.string() + "' '" + contentFolder().string() +
                              "' '" + (output / "downloads").string() + "' > '" + answers.string() + "'";
        orders = popen(command.c_str(), "w");
        std::fprintf(orders, "%s\n", skipTutorial.data());
        std::fflush(orders);
    }
    ~Server() { pclose(orders); }

    std::string address() const {
        std::string line;
        while (!std::getline(std::ifstream(answers), line))
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        return line;
    }
};

}  // namespace

// The first start downloads everything; the second is what a player has each day.
void home() {
    Server server;
    std::string documents = scratchFolder() / "documents";
    for (const char* visit : {"first", "second"})
        runAlone({"go-home", server.address(), documents, visit});
}

// The five slowest ways between two screens, and the one into a fight.
void ways() {
    Server server;
    std::string documents = scratchFolder() / "documents";
    for (const char* visit : {"first", "ways"})
        runAlone({"go-home", server.address(), documents, visit});
}

void goHome(const std::vector<std::string>& order) {
    const std::filesystem::path output = outputFolder();
    Engine engine({.folders = {order[2], output / "app", scratchFolder()}, .headless = true});
    RunningGame running(engine, {.server = order[1]});
    catchAddresses([](const std::string&) {});  // that of the terms
    game.FIRST_START_NEWS_CHECK = true;         // the home itself, without what greets a player there
    double longest = comeHome(engine);
    if (order[3] == "first") return;
    if (order[3] == "ways") return measureWays(engine);
    print("memory-home", memory("VmRSS:"), "MB");
    print("memory-home-own", memory("RssAnon:"), "MB");
    print("memory-most", memory("VmHWM:"), "MB");
    print("longest-stop-to-home", longest, "ms");
    printFrames("home-frame", engine);
    print("home-calls", engine.drawCalls(), "calls");
}
