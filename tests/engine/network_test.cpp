/*
 * Runs requests and downloads against a small HTTP server in the same process, whose pages echo,
 * fail, dawdle, break off or never end. The server answers on its own threads, while callbacks run
 * on the test's thread whenever frame() is called, so results can be kept in plain local
 * variables. Most tests start something, call waitForAll to turn frames until nothing is open, and
 * then look at the results or at the folder.
 */
#include "engine/network.h"

#include "engine/files.h"
#include "engine/steps.h"
#include "tests/engine/folder.h"

#include <gtest/gtest.h>
#include <httplib.h>

namespace {

using Clock = std::chrono::steady_clock;

const std::filesystem::path folder = testFolder("network");

// Gathering comes first, so that what has arrived by now is run in this same frame.
void frame() {
    steps::gatherReplies();
    steps::runReplies();
}

class Network : public testing::Test {
protected:
    Network() {
        std::filesystem::remove_all(folder);
        setenv("http_proxy", "http://127.0.0.1:1", 1);  // only for the world beyond this machine
        server.new_task_queue = [] { return new httplib::ThreadPool(32); };  // one holds a connection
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
        // The pause makes requests overlap, so that mostAtOnce can show how many ran together.
        server.Get("/slow", [this](const httplib::Request&, httplib::Response& reply) {
            mostAtOnce = std::max(mostAtOnce.load(), ++atOnce);
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
            atOnce--;
            answered++;
            reply.set_content("slow", "text/plain");
        });
        // Promises a thousand bytes, sends one, then hesitates or breaks off.
        server.Get("/(stuck|lost)", [this](const httplib::Request& request, httplib::Response& reply) {
            bool breaksOff = request.path == "/lost";
            // The library calls this again and again until 1000 bytes are out, and offset tells
            // how many have gone. After the first byte, returning true without writing keeps the
            // connection waiting, and false breaks it. breaksOff is copied because the provider
            // runs after the handler has returned.
            reply.set_content_provider(1000, "text/plain", [=, this](auto offset, auto, auto& out) {
                if (offset == 0) return out.write("x", 1);
                std::this_thread::sleep_for(std::chrono::milliseconds(5));
                return !breaksOff && !ending;
            });
        });
        server.Get("/endless", [](const httplib::Request&, httplib::Response& reply) {
            reply.set_chunked_content_provider("text/plain", [](auto, auto& out) {
                static const std::string piece(1 << 20, 'x');
                // The write fails once the client has gone, and that ends the page.
                return out.write(piece.data(), piece.size());
            });
        });
        int socket = -1;
        // The library calls this while it binds, which is the one chance to get hold of the
        // socket. The local variable may be captured by reference because binding happens before
        // the constructor returns.
        server.set_socket_options([&](socket_t made) { socket = made; });
        port = server.bind_to_any_port("127.0.0.1");
        // Calling listen again on a listening socket just changes the length of its queue. The
        // port is open from here on, so tests may connect before the server's thread runs.
        listen(socket, 100);  // the library lets only five wait
        thread = std::thread([this] { server.listen_after_bind(); });
    }
    ~Network() override {
        // Set first, since stopping waits for the handlers and a stuck page would otherwise hold
        // its thread for ever.
        ending = true;
        steps::resetNetwork();
        while (!server.is_running())  // stopped before it listens, it would never end
            std::this_thread::yield();
        server.stop();
        thread.join();
        unsetenv("http_proxy");
    }

    std::string url(const std::string& path) { return "http://127.0.0.1:" + std::to_string(port) + path; }
    // Whether everything was answered in that time.
    bool waitForAll(double seconds = 10) {
        auto end = Clock::now() + std::chrono::duration<double>(seconds);
        // Callbacks run in frame() may send more requests, and these are waited for as well.
        while (openRequests() > 0 && Clock::now() < end) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            frame();
        }
        return openRequests() == 0;
    }
    // Gives the phase of the last event. If none came it stays at progress, which matches neither
    // of the results that tests expect. A size of 0 sets no expectation of the length.
    Download::Phase load(const std::string& path, const std::string& name, double size) {
        Download::Phase phase = Download::Phase::progress;
        download(url(path), folder / name, size, [&](const Download& event) { phase = event.phase; });
        EXPECT_TRUE(waitForAll());
        return phase;
    }

    httplib::Server server;
    std::atomic<int> atOnce = 0, mostAtOnce = 0, answered = 0;  // of the slow page
    std::atomic<bool> ending = false;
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
    // No frame has run yet, so no callback may have been called, however quick the server was.
    EXPECT_TRUE(answers.empty());
    ASSERT_TRUE(waitForAll());
    EXPECT_EQ(answers.size(), 20u);
    // The body of the eighth request, "t%40" and "7", must come back with its escape untouched.
    EXPECT_EQ(answers.count("en-US t%407"), 1u);
}

TEST_F(Network, AnErrorPageIsAReplyAndALostAnswerIsNone) {
    struct Case {
        std::string url;
        bool isError;
        int status;
        std::string text;
    };
    // A status from the server counts as a reply even when it is 404 or 500. A port where nobody
    // listens, a file address and a text that is no address give an error with status 0.
    for (const Case& each : {Case{url("/broken"), false, 500, "a page"}, Case{url("/none"), false, 404, ""},
                             Case{"http://127.0.0.1:1/", true, 0, ""},
                             Case{"file:///etc/passwd", true, 0, ""}, Case{"no address", true, 0, ""}}) {
        WebReply reply;
        send({.url = each.url}, [&](const WebReply& given) { reply = given; });
        ASSERT_TRUE(waitForAll());
        EXPECT_EQ(reply.isError, each.isError) << each.url;
        EXPECT_EQ(reply.status, each.status) << each.url;
        EXPECT_EQ(reply.text, each.text) << each.url;
    }
    int lost = 0;
    for (int i = 0; i < 10; i++) {
        send({.url = url("/lost")},
             [&](const WebReply& reply) { lost += reply.isError && reply.text.empty(); });
        ASSERT_TRUE(waitForAll());
    }
    EXPECT_EQ(lost, 10);
}

TEST_F(Network, NoAnswerComesInTheFrameOfItsQuestion) {
    answerRequestsBy([](const WebRequest& request) { return WebReply{.status = 200, .text = request.url}; });
    std::string order;
    // Gathering before the questions are sent leaves runReplies nothing to run, so order stays
    // empty. The next frame answers a and b, and c, asked while a's answer runs, has to wait for
    // the frame after that.
    steps::gatherReplies();
    send({.url = "a"}, [&](const WebReply& reply) {
        order += reply.text;
        send({.url = "c"}, [&](const WebReply& next) { order += next.text; });
    });
    send({.url = "b"}, [&](const WebReply& reply) { order += reply.text; });
    steps::runReplies();
    EXPECT_EQ(order, "");
    frame();
    EXPECT_EQ(order, "ab");
    frame();
    EXPECT_EQ(order, "abc");
}

TEST_F(Network, WhatWasSentArrivesBeforeTheGameGoes) {
    download(url("/stuck"), folder / "a", 0, [](const Download&) {});
    for (int i = 0; i < 3; i++)
        send({.url = url("/slow")}, {});
    auto start = Clock::now();
    steps::flushRequests(5000);
    // No frame is run here: the server's own count shows that the three requests arrived. The
    // download from the stuck page stays open throughout, so a flush that waited for it would use
    // up its 5 seconds.
    EXPECT_EQ(answered, 3);
    EXPECT_LT(Clock::now() - start, std::chrono::seconds(4)) << "nobody waits for downloads";
}

TEST_F(Network, OnlyCompleteDownloadsReplaceAFile) {
    writeFile(folder / "a/picture", "old");
    // The page has 300000 bytes, so the first expected size is far too small and the second one
    // too large by a single byte.
    EXPECT_EQ(load("/file", "a/picture", 7), Download::Phase::failed);
    EXPECT_EQ(load("/file", "a/picture", 300001), Download::Phase::failed);
    EXPECT_EQ(load("/broken", "a/picture", 0), Download::Phase::failed);
    EXPECT_EQ(load("/lost", "a/picture", 0), Download::Phase::failed);
    EXPECT_EQ(readFile(folder / "a/picture"), "old");
    EXPECT_EQ(load("/file", "a/picture", 300000), Download::Phase::ended);
    EXPECT_EQ(readFile(folder / "a/picture")->size(), 300000u);
    // The picture is a file, so no folder can be made in its place.
    EXPECT_EQ(load("/file", "a/picture/below a file", 0), Download::Phase::failed);
    EXPECT_EQ(listFolder(folder / "a").size(), 1u);
}

TEST_F(Network, TenDownloadsRunAtOnceAndTheOthersFollow) {
    int ended = 0;
    for (int i = 0; i < 25; i++)
        download(url("/slow"), folder / std::to_string(i), 4,
                 [&](const Download& event) { ended += event.phase == Download::Phase::ended; });
    ASSERT_TRUE(waitForAll());
    EXPECT_EQ(ended, 25);
    // The server has 32 threads, so the limit of ten can come only from the side that downloads.
    EXPECT_EQ(mostAtOnce, 10);
}

TEST_F(Network, ACancelledDownloadLeavesNothingAndFreesItsPlace) {
    std::vector<DownloadId> stuck;
    bool hasBegun = false;
    for (int i = 0; i < 10; i++)
        stuck.push_back(download(url("/stuck"), folder / std::to_string(i), 0, [&](const Download& event) {
            // Cancelling must not report an end or a failure, so progress is the one phase
            // allowed.
            EXPECT_EQ(event.phase, Download::Phase::progress);
            hasBegun = true;
        }));
    while (!hasBegun)
        frame();
    for (DownloadId& id : stuck)
        cancelDownload(id);
    // The ten stuck downloads held every place, so this one ends in time only if cancelling has
    // freed one.
    EXPECT_EQ(load("/slow", "after", 0), Download::Phase::ended);
    EXPECT_EQ(listFolder(folder), std::vector<std::string>{"after"});
}

TEST_F(Network, WhatNeverEndsIsCutOff) {
    WebReply reply;
    send({.url = url("/endless")}, [&](const WebReply& given) { reply = given; });
    ASSERT_TRUE(waitForAll(60));
    EXPECT_TRUE(reply.isError);
    // A known size does not help here: the very first piece is already far longer than the 1000
    // bytes expected.
    EXPECT_EQ(load("/endless", "file", 1000), Download::Phase::failed);
    EXPECT_TRUE(listFolder(folder).empty());
}
