#include "engine/network.h"

#include "engine/files.h"
#include "engine/steps.h"
#include "tests/engine/folder.h"

#include <gtest/gtest.h>
#include <httplib.h>

namespace {

const std::filesystem::path folder = testFolder("network");

class Network : public testing::Test {
protected:
    Network() {
        std::filesystem::remove_all(folder);
        server.Post("/echo", [](const httplib::Request& request, httplib::Response& reply) {
            reply.set_content(request.get_header_value("Accept-Language") + " " + request.body, "text/plain");
        });
        server.Get("/broken", [](const httplib::Request&, httplib::Response& reply) {
            reply.status = 500;
            reply.set_content("a page", "text/plain");
        });
        server.Get("/file", [](const httplib::Request&, httplib::Response& reply) {
            reply.set_content(std::string(300000, 'x'), "text/plain");
        });
        server.new_task_queue = [] { return new httplib::ThreadPool(20); };  // one holds a connection
        int socket = -1;
        server.set_socket_options([&](socket_t made) { socket = made; });
        port = server.bind_to_any_port("127.0.0.1");
        listen(socket, 100);  // the library lets only five wait
        thread = std::thread([this] { server.listen_after_bind(); });
    }
    ~Network() override {
        steps::resetNetwork();
        while (!server.is_running())  // stopped before it listens, it would never end
            std::this_thread::yield();
        server.stop();
        thread.join();
    }

    std::string url(const std::string& path) { return "http://127.0.0.1:" + std::to_string(port) + path; }
    void waitForAll() {
        while (openRequests() > 0) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            steps::gatherReplies();
            steps::runReplies();
        }
    }
    Download::Phase load(const std::string& path, const std::string& name, double size) {
        Download::Phase phase = Download::Phase::progress;
        download(url(path), folder / name, size, [&](const Download& event) { phase = event.phase; });
        waitForAll();
        return phase;
    }

    httplib::Server server;
    int port = 0;
    std::thread thread;
};

}  // namespace

TEST_F(Network, ManyRequestsAtOnceEachGetTheirAnswer) {
    std::set<std::string> answers;
    for (int i = 0; i < 20; i++)
        send({.url = url("/echo"),
              .post = true,
              .headers = {{"Accept-Language", "en-US"}},
              .body = "t%40" + std::to_string(i)},
             [&](const WebReply& reply) { answers.insert(reply.text); });
    EXPECT_TRUE(answers.empty());
    waitForAll();
    EXPECT_EQ(answers.size(), 20u);
    EXPECT_EQ(answers.count("en-US t%407"), 1u);
}

TEST_F(Network, AnErrorPageIsAReplyAndNoConnectionIsNone) {
    WebReply page, nothing;
    send({.url = url("/broken")}, [&](const WebReply& reply) { page = reply; });
    send({.url = "http://127.0.0.1:1/"}, [&](const WebReply& reply) { nothing = reply; });
    waitForAll();
    EXPECT_FALSE(page.isError);
    EXPECT_EQ(page.text, "a page");
    EXPECT_TRUE(nothing.isError);
}

TEST_F(Network, OnlyCompleteDownloadsReplaceAFile) {
    writeFile(folder / "a/picture", "old");
    EXPECT_EQ(load("/file", "a/picture", 7), Download::Phase::failed);
    EXPECT_EQ(load("/broken", "a/picture", 0), Download::Phase::failed);
    EXPECT_EQ(readFile(folder / "a/picture"), "old");
    EXPECT_EQ(load("/file", "a/picture", 300000), Download::Phase::ended);
    EXPECT_EQ(readFile(folder / "a/picture")->size(), 300000u);
    EXPECT_EQ(listFolder(folder / "a").size(), 1u);
}

TEST_F(Network, ACancelledDownloadLeavesNothing) {
    DownloadId id = download(url("/file"), folder / "b", 0, [](const Download&) { FAIL(); });
    cancelDownload(id);
    waitForAll();
    EXPECT_TRUE(listFolder(folder).empty());
}
