// LocalServer: everything on the other side of the network in one object: accounts, game scripts, tables,
// clock, downloads. Tests hand it requests within the process; HttpDoor (door.h) puts it behind real HTTP.
#pragma once

#include "engine/value.h"

#include <filesystem>
#include <functional>
#include <memory>
#include <string>

namespace localserver {
class RoomKeeper;
}

struct HttpRequest {
    std::string path;     // "/php/home_main.php" with its query; scheme and host in front are passed over
    std::string body;     // empty for a GET
    std::string id = {};  // the header Request-Id: all posts of one wish of the player carry the same number
    bool takesFiles = false;  // who asks reads downloads himself: the answer then names the file
};

struct HttpAnswer {
    int status = 200;  // 0: the connection broke and nothing came back
    std::string body = {};
    int delay = 0;  // milliseconds by which a test order holds the answer back
    std::string type = "text/plain";
    std::filesystem::path file = {};  // of a download, in place of the body
};

// An order for whoever tries something else: new players begin after the tutorial.
inline constexpr std::string_view skipTutorial =
    R"({"order":"newcomers","set":{"story":10000,"flags":"[gacha1st][gacha2nd][weaponMix]"}})";

class LocalServer {
public:
    struct Folders {
        std::filesystem::path state;      // where players and their possessions are kept; made when missing
        std::filesystem::path content;    // localserver/content of the sources
        std::filesystem::path downloads;  // pictures, sounds and music; may be missing
    };
    explicit LocalServer(Folders folders);
    ~LocalServer();

    // The single way in. Any thread may call it; requests are answered one after another.
    HttpAnswer answer(const HttpRequest& request);

    // The address that clients download from, "http://127.0.0.1:8080" for example.
    void setAddress(std::string address);

    // Who sits in which room of the players who fight together; and what lets them in (room_broker.h).
    localserver::RoomKeeper& rooms();
    void setRoomTickets(std::function<Value(int account, const std::string& key)> ticketFor);

    // From now on, what a player has been told outlives a power cut. Tests need not wait for the disk.
    void outlivePowerCuts();

    // For tests: the clock in epoch seconds, and draws that repeat.
    void setClock(std::function<std::int64_t()> seconds);
    void seed(unsigned seed);

    // The next requests fail. `only` limits it to those whose path or text holds it; `carriedOut` does the
    // work all the same and loses only the answer. With the status asUsual they are merely slow. No requests:
    // from now on all goes well again.
    struct Fault {
        static constexpr int asUsual = -1;

        int requests = 1;
        HttpAnswer answer = {.status = 0};
        std::string only = {};
        bool carriedOut = false;
    };
    void fail(Fault fault);

    // The same and more for scripts, one object an order (orders.cpp lists them):
    // {"order":"player","set":{"money":5000}}, {"order":"fail","requests":10,"status":0}
    Value order(const Value& order);

private:
    struct Inside;
    std::unique_ptr<Inside> inside_;
};
