// RoomBroker: the process that carries the words of all rooms, NATS with a stream in its memory. It begins
// and ends with this object, which also brings the keeper's answers to it, and starts it again when it dies.
#pragma once

#include <filesystem>
#include <memory>

class LocalServer;

class RoomBroker {
public:
    // `folder` is its own, for settings and keys of this run.
    RoomBroker(LocalServer& server, std::filesystem::path folder);
    ~RoomBroker();

    // False when no broker is installed or it would not start: then nobody gets a ticket.
    bool isRunning() const;

private:
    struct Inside;
    std::unique_ptr<Inside> inside_;
};
