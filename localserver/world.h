// World: what all players share: the state file, the content, the clock, the draws.
#pragma once

#include "engine/database.h"
#include "localserver/content.h"
#include "localserver/downloads.h"
#include "localserver/room_keeper.h"

#include <functional>
#include <optional>
#include <random>

namespace localserver {

// Letters and digits that can spell none of the words with a meaning on the wire.
inline constexpr std::string_view codeSigns = "ACDEFGHJKLMNPQRTUVWXY34679";

// Nobody can guess the draws, until a test asks for some that repeat.
class Draws {
public:
    // A whole number from low to high, both included.
    int between(int low, int high);
    bool percent(double chance) { return between(0, 99999) < chance * 1000; }
    std::string code(int length);
    void seed(unsigned seed) { repeating_.emplace(seed); }

private:
    std::random_device system_{"/dev/urandom"};
    std::optional<std::mt19937> repeating_;
};

struct World {
    World(std::filesystem::path stateFolder, const std::filesystem::path& contentFolder,
          std::filesystem::path downloadsFolder);

    std::shared_ptr<Database> state;
    std::shared_ptr<Database> neighbours;  // see neighbours.h
    Content content;
    Draws draws;
    std::function<std::int64_t()> clock;  // epoch seconds
    std::int64_t clockAhead = 0;          // by which a tester has moved it
    bool isForTests = false;              // developers may grant themselves things
    Value newcomers = Value::object();    // what a tester gives new players beside content/start.json
    std::string address = "http://localhost";
    Value storeOrders = Value::object();  // what a tester has told the platform's store to do
    RoomKeeper rooms;
    // {address, ticket} of the rooms' broker for an account with that key; missing when there is no broker.
    std::function<Value(int account, const std::string& key)> roomTicket;

    std::int64_t now() const { return clock() + clockAhead; }
    // Made once and kept with the players: no key stands in a file of the sources.
    std::string secret(const std::string& name, const std::function<std::string()>& make);
    // Gathered when first asked for, and again when a build has packed others meanwhile.
    const Downloads& downloads();
    // Where the game's pictures lie that pages for the browser show.
    std::filesystem::path pictures() const { return downloadsFolder_ / "image/document"; }

private:
    std::filesystem::path stateFolder_, downloadsFolder_;
    std::optional<Downloads> masters_, downloads_;
    std::filesystem::file_time_type packed_;
};

}  // namespace localserver
