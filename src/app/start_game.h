// RunningGame: the game on an engine, from the first frame to the last. The program, the test harness and
// `build/play` all start it here.
#pragma once

#include <memory>
#include <string>

class Engine;

class RunningGame {
public:
    struct Options {
        bool simulator = false;
        // Where the game server answers, "http://127.0.0.1:8770"; empty: as data/setting.json says.
        std::string server = "";
    };

    // Fills the services, registers all views, builds the scene manager and asks for the first view.
    RunningGame(Engine& engine, Options options);
    // Leaves everything as if no game had run, so that another can start in the same process.
    ~RunningGame();
    RunningGame(const RunningGame&) = delete;
    RunningGame& operator=(const RunningGame&) = delete;

private:
    struct Parts;
    std::unique_ptr<Parts> parts_;
};
