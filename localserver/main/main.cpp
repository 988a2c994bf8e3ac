// velmora-server: the local server on its own. Each line that it reads is an order (orders.h); an empty one
// asks for its address. It ends with its input.
#include "engine/log.h"
#include "localserver/check.h"
#include "localserver/door.h"
#include "localserver/room_broker.h"
#include "localserver/server.h"

#include <iostream>

int main(int count, char** arguments) try {
    if (count != 5) {
        std::cerr
            << "velmora-server PORT STATE CONTENT DOWNLOADS\n"
               "  port (0: any free one), folder for players, localserver/content, folder of pictures and "
               "sounds\n";
        return 2;
    }
    const std::filesystem::path downloads = arguments[4];
    // The pictures of the game's own screens are no download.
    for (const std::string& fault : localserver::contentFaults(
             localserver::Content(arguments[3]),
             [&](const std::string& file) { return std::filesystem::exists(downloads / file); }))
        report(fault);
    LocalServer server({.state = arguments[2], .content = arguments[3], .downloads = arguments[4]});
    server.outlivePowerCuts();
    HttpDoor door(server, std::atoi(arguments[1]));
    if (!door.port()) {
        std::cerr << "port " << arguments[1] << " is taken\n";
        return 1;
    }
    RoomBroker broker(server, std::filesystem::path(arguments[2]) / "rooms");
    const std::string address = "http://127.0.0.1:" + std::to_string(door.port());
    std::cout << address << std::endl;
    for (std::string line; std::getline(std::cin, line);)
        std::cout << (line.empty() ? address : server.order(Value::parse(line)).dump()) << std::endl;
} catch (const std::exception& fault) {
    std::cerr << fault.what() << "\n";
    return 1;
}
