// A device as the server sees it: it sends the bodies that the client sends and reads the replies.
#pragma once

#include "localserver/server.h"
#include "tools/folders.h"

#include <cctype>
#include <gtest/gtest.h>
#include <unistd.h>

class RemoteDevice {
public:
    // A test may start the server anew.
    RemoteDevice(const std::unique_ptr<LocalServer>& server, const std::string& identity)
        : RemoteDevice([&server]() -> LocalServer& { return *server; }, identity) {}
    RemoteDevice(std::function<LocalServer&()> server, const std::string& identity)
        : server_(std::move(server)), identity_("AAAAAAAA-0000-4000-8000-" + identity) {}

    const std::string& identity() const { return identity_; }
    int account = 0;

    // The request string as the screens write it; MID in it stands for the account. Each is a new wish.
    std::string send(const std::string& script, std::string request) {
        for (std::size_t at; (at = request.find("MID")) != std::string::npos;)
            request.replace(at, 3, std::to_string(account));
        last_ = {"/php/" + script, escape(request) + "=" + identity_, std::to_string(++wishes_)};
        return server_().answer(last_).body;
    }
    // The last wish once more, as a client sends it that has heard nothing.
    std::string sendAgain() { return server_().answer(last_).body; }
    Value ask(const std::string& script, const std::string& request) {
        return Value::parse(send(script, request));
    }

    // The table endpoint.
    std::string read(const std::string& table, const std::string& condition) {
        return send("dbioa.php", "type@first&findCase@load&table@" + table + "&key@" + condition +
                                     "&limit@1&offset@0&order@id ASC");
    }
    std::string write(const std::string& table, const std::string& id, const std::string& values) {
        return send("dbioa.php", "findCase@save&table@" + table + "&key@`id`=" + id + "&values@" + values +
                                     "&autoTime@false");
    }

    // The first requests of every start.
    void login() {
        std::string mine = "`oudid` LIKE '" + identity_ + "'";
        if (read("ids", mine) == "NoData") write("ids", "", "oudid=" + identity_);
        account = Value::parse(read("ids", mine))["id"].whole();
        send("init.php", "proc@init&mid@MID");
        send("playerdata_proc.php", "t@pdata&mid@MID&device@Google&country@1&ver@1.0.4");
    }
    Value status() { return ask("playerdata_proc.php", "t@mainStatus&mid@MID"); }

private:
    static std::string escape(const std::string& text) {
        std::string out;
        for (unsigned char sign : text) {
            char code[4];
            std::snprintf(code, sizeof code, "%%%02X", sign);
            out += sign < 128 && std::isalnum(sign) ? std::string(1, char(sign)) : sign == ' ' ? "+" : code;
        }
        return out;
    }

    std::function<LocalServer&()> server_;
    std::string identity_;
    HttpRequest last_;
    static inline int wishes_ = 0;  // no number comes again, in a later run either
};

// A server on a new state folder with the game's own content, and a first player.
class ServerTest : public testing::Test {
protected:
    std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("localserver_test_" + std::to_string(getpid()));
    std::unique_ptr<LocalServer> server = start();
    RemoteDevice player{server, "000000000001-1700000000"};

    ServerTest() { player.login(); }
    ~ServerTest() override {
        server.reset();
        std::filesystem::remove_all(folder);
    }

    std::unique_ptr<LocalServer> start() {
        std::filesystem::create_directories(folder / "downloads");
        auto made = std::make_unique<LocalServer>(
            LocalServer::Folders{folder / "state", contentFolder(), folder / "downloads"});
        made->seed(1);
        made->order(Value::parse(skipTutorial));
        made->setClock([] { return 1704070800; });  // a Monday morning in Japan; `pass` moves it on
        return made;
    }
    void restart() {
        server.reset();
        server = start();
    }
    void set(const char* member, const Value& value) {
        server->order(Value::object(
            {{"order", "player"}, {"mid", player.account}, {"set", Value::object({{member, value}})}}));
    }
    // The next request is carried out, but the client hears nothing of it.
    void loseNextAnswer() { server->fail({.carriedOut = true}); }
    // The report of a fight in which everything was beaten and every chest opened.
    static std::string report(const Value& start) {
        Value kills = Value::object(), chests = Value::object();
        Value waves = Value::parse(start["wave"].text(""));
        for (const Value& wave : waves.sequence())
            for (const Value& enemy : wave.sequence()) {
                std::string no = enemy["no"].text("");
                kills.set(no, kills[no].whole() + 1);
                for (const Value& item : enemy["drop"].items())
                    chests.set(item.text(""), chests[item.text("")].whole() + 1);
            }
        return "&edata@" + kills.dump() + "&idata@" + chests.dump() + "&clear@3";
    }
    static constexpr int secondsOfFight = 20;

    void pass(int seconds) { server->order(Value::object({{"order", "clock"}, {"ahead", seconds}})); }
};
