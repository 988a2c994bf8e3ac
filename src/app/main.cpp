// velmora: the game in a window.
#include "app/start_game.h"
#include "engine/device.h"
#include "engine/engine.h"

#include <fcntl.h>
#include <iostream>
#include <sys/file.h>
#include <unistd.h>

namespace {

constexpr const char* usage =
    "velmora [--player NAME] [--server URL] [--simulator]\n"
    "  --player NAME   plays with documents of his own, beside other players on this machine\n"
    "  --server URL    the game server, in place of the one in data/setting.json\n"
    "  --simulator     with the tools of a developer\n";

// An empty XDG_DATA_HOME counts as unset. With HOME=/home/a and player "1" the result is
// /home/a/.local/share/velmora/1; without HOME the path starts at the working directory.
std::filesystem::path documentsOf(const std::string& player) {
    const char* data = std::getenv("XDG_DATA_HOME");
    const char* home = std::getenv("HOME");
    std::filesystem::path base = data && *data ? std::filesystem::path(data)
                                               : std::filesystem::path(home ? home : ".") / ".local/share";
    return base / "velmora" / player;
}

// Two windows would write the same files. The system lets go of the lock when the game ends, however it ends.
void claimDocuments(const std::filesystem::path& documents, const std::string& player) {
    // The descriptor stays open on purpose, since closing it would drop the lock. O_CLOEXEC keeps
    // programs that the game starts from inheriting it and holding the lock after the game's end.
    int lock = open((documents.string() + ".lock").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0600);
    // LOCK_NB makes a second game fail at once instead of waiting for the first to end.
    if (lock >= 0 && flock(lock, LOCK_EX | LOCK_NB) != 0)
        throw std::runtime_error("Player " + player + " is playing already. A second player: --player NAME");
}

void playGame(const std::string& player, const RunningGame::Options& options) {
    auto documents = documentsOf(player),
         temporary = std::filesystem::temp_directory_path() / ("velmora-" + player);
    // Must come before the claim: the lock file lies beside this folder, and its parent has to
    // exist.
    std::filesystem::create_directories(documents);
    claimDocuments(documents, player);
    // Found from the executable's own place, so the working directory does not matter.
    auto application = std::filesystem::canonical("/proc/self/exe").parent_path() / "app";
    // Must be set before RunningGame is built, which reads the language to decide on ISJAPAN.
    if (const char* language = std::getenv("LANG")) setDevice({.language = language});
    std::string title = player == "1" ? "Velmora" : "Velmora: " + player;
    Engine engine({.folders = {documents, application, temporary},
                   .title = title,
                   .icon = application / "image/loading/zev1.png"});
    // Declared after the engine and so destroyed before it: the game is taken down while the
    // engine still exists.
    RunningGame game(engine, options);
    engine.run();
}

}  // namespace

int main(int count, char** arguments) {
    // `run` hands over a pipe that says that somebody plays: a browser or mail program that the game opens
    // would hold it open, too.
    close_range(3, ~0U, CLOSE_RANGE_CLOEXEC);
    RunningGame::Options options;
    std::string player = "1";
    for (int i = 1; i < count; i++) {
        std::string name = arguments[i];
        // An option that comes last without its value ends in the usage text.
        bool hasValue = i + 1 < count;
        if (name == "--simulator") {
            options.simulator = true;
        } else if (name == "--player" && hasValue) {
            player = arguments[++i];
        } else if (name == "--server" && hasValue) {
            options.server = arguments[++i];
        } else {
            std::cerr << usage;
            return 2;
        }
    }
    // The name becomes part of a path. A slash or a name such as ".." would lead out of the game's
    // folder.
    if (player.empty() || player.starts_with(".") || player.find('/') != player.npos) {
        std::cerr << "No name for a player: \"" << player << "\"\n";
        return 2;
    }
    try {
        playGame(player, options);
    } catch (const std::exception& fault) {
        std::cerr << fault.what() << "\n";
        return 1;
    }
}
