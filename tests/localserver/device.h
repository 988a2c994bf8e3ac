// A device as the server sees it: sends real bodies and reads the replies.
#pragma once

#include "localserver/server.h"

#include <gtest/gtest.h>
#include <unistd.h>

// A server on a new state folder, with the real content.
class ServerTest : public testing::Test {
protected:
    std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("localserver_test_" + std::to_string(getpid()));
    std::unique_ptr<LocalServer> server;

    void SetUp() override { start(); }
    void TearDown() override {
        server.reset();
        std::filesystem::remove_all(folder);
    }
    void start() {
        server.reset();
        server = std::make_unique<LocalServer>(
            LocalServer::Folders{folder / "state", CONTENT_FOLDER, folder / "downloads"});
        server->seed(1);
    }
};

class Device {
public:
    Device(LocalServer& server, std::string identity) : server_(server), identity_(std::move(identity)) {}

    // The request string as the screens write it; "MID" in it becomes the account.
    std::string send(const std::string& script, std::string request) {
        for (std::size_t at; (at = request.find("MID")) != std::string::npos;)
            request.replace(at, 3, std::to_string(account));
        return server_
            .answer({"/php/" + script, escape(request) + (identity_.empty() ? "" : "=" + identity_)})
            .body;
    }
    Value ask(const std::string& script, const std::string& request) {
        return Value::parse(send(script, request));
    }

    std::string send(const std::string& request) { return send("dbioa.php", request); }

    // The first requests of every start; makes the account when there is none.
    void login() {
        std::string look = "type@first&findCase@load&table@ids&key@`oudid` LIKE '" + identity_ +
                           "'&limit@1&offset@0&order@id ASC";
        if (send(look) == "NoData")
            send("findCase@save&table@ids&key@`id`=&values@oudid=" + identity_ + "&autoTime@false");
        account = Value::parse(send(look))["id"].whole();
        send("init.php", "proc@init&mid@MID");
    }

    int account = 0;

private:
    static std::string escape(const std::string& text) {
        std::string out;
        for (unsigned char sign : text) {
            char hex[4];
            std::snprintf(hex, sizeof hex, "%%%02X", sign);
            if (std::isalnum(sign))
                out += char(sign);
            else
                out += sign == ' ' ? "+" : hex;
        }
        return out;
    }

    LocalServer& server_;
    std::string identity_;
};
