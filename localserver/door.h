// HttpDoor: puts a LocalServer behind real HTTP, for this machine only, in threads of its own.
#pragma once

#include <memory>

class LocalServer;

class HttpDoor {
public:
    // Port 0 takes any free one.
    HttpDoor(LocalServer& server, int port);
    ~HttpDoor();

    // 0 when the port could not be had.
    int port() const { return port_; }

private:
    struct Inside;
    std::unique_ptr<Inside> inside_;
    int port_ = 0;
};
