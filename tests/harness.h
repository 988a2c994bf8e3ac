// Harness: the whole client without a window, on a turned clock, with the local server in the same process.
// Tests play it as a person would: step frames, tap what can be read, wait for a screen, look at a picture.
// Waiting for a reply costs no game time: the server answers in the next frame.
#pragma once

#include "engine/value.h"

#include <chrono>
#include <filesystem>
#include <memory>
#include <string>
#include <utility>
#include <vector>

struct HttpRequest;
struct WebRequest;
class Engine;
class HttpDoor;
class LocalServer;
class RunningGame;
namespace localserver {
class RoomExchange;
}

// What the client sends, as the local server hears it.
HttpRequest toServer(const WebRequest& request);

// A text or picture that a player can see.
struct Seen {
    std::string text;  // the words, or the picture's file name
    bool isPicture;
    double x, y;  // its middle, on the logical screen
};

// A sound or music, as it began.
struct Heard {
    std::string file;
    double time;  // of the game's clock, ms
};

class Harness {
public:
    struct Options {
        // Documents of another run show what a second start is like. Empty: a new device.
        std::filesystem::path documents = {};
        std::filesystem::path serverState = {};  // empty: a new server
        std::filesystem::path content = {};      // of the server; empty: the project's own
        bool simulator = false;
        bool hasTutorial = false;  // new players begin with the first line of the story
        // A server that runs already, for several players beside each other: "http://127.0.0.1:8770". The
        // game then takes as long as on a real device, and orders to the server go to its own input.
        std::string server = {};
        int width = 640;  // of the window that pictures show, half as high again
        // Pages inside the game are drawn by a browser, which the server answers from a port of this machine.
        // While one is open, the game takes as long as on a real device.
        bool hasBrowser = false;
    };

    explicit Harness(Options options);
    Harness() : Harness(Options{}) {}
    ~Harness();

    void frames(int count);
    // False when the limit was reached first.
    bool until(const std::function<bool()>& condition, int limit = 3000);
    bool untilView(const std::string& name, int limit = 3000);
    bool untilText(const std::string& text, int limit = 3000);

    // Takes the road from the logo to the home, giving the answers that the screens ask for. Stops where one
    // of the texts shows; tells that text, or the screen's name.
    std::string comeHome(const std::vector<std::string>& stops = {});
    // Goes to a screen without the way there. False when there is none of that name.
    bool open(const std::string& name, const Value& post = Value::object());

    // What a player has, beside what everybody begins with.
    struct Player {
        std::vector<int> heroes = {};
        std::vector<std::pair<int, int>> items = {};  // items and equipment, with their count
        int story = 10000;
        std::string flags = {};
        Value set = Value::object();  // members of the server's Player: {"money": 5000}
    };
    // A new player with these things on that screen, in one line: `game.play("mode_hero", {.heroes =
    // {10002}})`.
    bool play(const std::string& name, const Player& player, const Value& post = Value::object());

    // Taps the topmost match: the whole text, else a part of it, else a picture by its file name.
    bool tap(const std::string& text);
    // Waits for a text, taps it or something beside it, and lets the screen come to rest before and after.
    bool tapOnceThere(const std::string& text, const std::string& what = "");
    void tapAt(double x, double y);
    void hold(double x, double y, double ms);
    void drag(double fromX, double fromY, double toX, double toY, double ms);
    void type(const std::string& text);
    void key(const std::string& name);
    void suspend(double seconds);

    std::vector<Seen> seen() const;
    bool sees(const std::string& text) const;
    std::string view() const;
    // A member of the game state by its name, as JSON; "view" is the current view's name, "page" the address
    // that was last opened in a browser. Absent: unknown.
    Value get(const std::string& name) const;
    bool shot(const std::filesystem::path& file);
    // The sounds and music that began since the last call.
    std::vector<Heard> heard() { return std::exchange(heard_, {}); }

    bool hasServer() const { return server_ != nullptr; }  // else it is a process of its own
    LocalServer& server() { return *server_; }
    // What another device of the same player asks.
    Value askElsewhere(const std::string& script, const std::string& request);
    // The rooms of this process, where others may join the player.
    localserver::RoomExchange& rooms() { return *rooms_; }

private:
    const std::filesystem::path folder_;  // for the files of this run, gone with it
    void beginServer(const Options& options);

    std::string page_;
    std::vector<Heard> heard_;
    std::chrono::steady_clock::time_point nextFrame_ = {};  // among others
    std::unique_ptr<LocalServer> server_;
    std::unique_ptr<HttpDoor> door_;
    std::unique_ptr<localserver::RoomExchange> rooms_;
    std::unique_ptr<Engine> engine_;
    std::unique_ptr<RunningGame> game_;
};
