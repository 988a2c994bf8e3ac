/*
 * Shows web pages inside the game and tells from the colours on the screen what the page has done.
 * A small server in a thread of its own delivers the pages, and a real browser draws them, so the
 * answers come in real time while the tests keep running frames. Each address the page wants to
 * load is asked for first and noted in asked. The last two tests make the server or the browser
 * fail and count what is reported.
 */
#include "engine/web_page.h"

#include "engine/keyboard.h"
#include "tests/browser.h"
#include "tests/engine/screen.h"

#include <fstream>
#include <httplib.h>
#include <thread>

namespace {

// The left half is red and leads to another scheme, the right one green and leads to the form. That is
// yellow, white when its field has the focus, and blue after the right word.
constexpr const char* page = R"(<!DOCTYPE html>
<style>body { margin: 0 } a { position: fixed; width: 50%; height: 100% }</style>
<a style="background: #f00" href="game:word"></a>
<a style="background: #0f0; left: 50%" href="/form"></a>)";
constexpr const char* form = R"(<!DOCTYPE html>
<body style="background: #ff0"><input style="position: fixed; inset: 0; width: 100%; height: 50%"
  onfocus="document.body.style.background = '#fff'"
  oninput="if (this.value == '勇者') document.body.style.background = '#00f'">)";
// Red, and blue after the last of many changes that follow a tap.
constexpr const char* busyPage = R"(<!DOCTYPE html>
<body style="background: #f00"><script>
  addEventListener('click', () => {
    let steps = 20, timer = setInterval(() => {
      document.body.style.background = --steps ? `rgb(${steps * 10}, 0, 0)` : '#00f'
      if (!steps) clearInterval(timer)
    }, 20)
  })</script>)";

class WebPages : public ScreenTest {
protected:
    WebPages() {
        // The pages are set and the port is taken before the thread starts, so address is right
        // from the first test line on.
        server.Get("/",
                   [](const auto&, auto& reply) { reply.set_content(page, "text/html; charset=utf-8"); });
        server.Get("/form",
                   [](const auto&, auto& reply) { reply.set_content(form, "text/html; charset=utf-8"); });
        server.Get("/busy",
                   [](const auto&, auto& reply) { reply.set_content(busyPage, "text/html; charset=utf-8"); });
        port = server.bind_to_any_port("127.0.0.1");
        thread = std::thread([this] { server.listen_after_bind(); });
    }
    ~WebPages() override {
        while (!server.is_running())  // stopped before it listens, it would never end
            std::this_thread::yield();
        // Makes the listening call in the thread return; without it the join below would wait for
        // ever. The join itself is needed because a thread that is destroyed while joinable ends
        // the program.
        server.stop();
        thread.join();
    }

    Ref<WebPage> open(const std::string& address) {
        // Lets only web addresses through. "game:word" is noted but not loaded, so the page stays
        // as it is.
        return WebPage::make(stage(), 160, 240, 200, 200, address,
                             {.mayLoad =
                                  [this](const std::string& wanted) {
                                      asked.push_back(wanted);
                                      return wanted.starts_with("http");
                                  },
                              .failed = [this] { failures++; }});
    }
    // The browser's time is real.
    bool until(const std::function<bool()>& condition) {
        // A minute at most; after that the condition is tried once more and the test fails instead
        // of hanging.
        auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
        while (!condition() && std::chrono::steady_clock::now() < end) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            engine->frame();
        }
        return condition();
    }
    bool turns(double x, double y, Shade colour) {
        return until([=, this] { return colorAt(x, y) == colour; });
    }
    void tap(double x, double y) {
        engine->press(x, y);
        engine->frame();
        engine->release();
    }
    std::string address(const std::string& path) { return "http://127.0.0.1:" + std::to_string(port) + path; }

    httplib::Server server;
    int port = 0;
    std::thread thread;
    std::vector<std::string> asked;
    int failures = 0;
};

}  // namespace

TEST_F(WebPages, ShowTakeTouchesAndTextAndAskBeforeTheyLoad) {
    if (!machineLetsBrowsersStart()) GTEST_SKIP();
    auto shown = open(address("/"));
    ASSERT_TRUE(turns(70, 240, {255, 0, 0}));
    EXPECT_EQ(colorAt(250, 240), (Shade{0, 255, 0}));
    // The page covers 60 to 260 across and 140 to 340 down, so 70 lies in its left half and 250 in
    // its right.
    tap(70, 240);
    // Waits until the first link has been asked about, so the order in asked is certain before the
    // second tap.
    ASSERT_TRUE(until([&] { return asked.size() == 2; }));
    tap(250, 240);
    ASSERT_TRUE(turns(160, 300, {255, 255, 0}));
    EXPECT_EQ(asked, (std::vector{address("/"), std::string("game:word"), address("/form")}));

    // Hits the input, which fills the upper half of the form. The colour is read at 300, in the
    // lower half, where the background shows.
    tap(160, 160);
    ASSERT_TRUE(turns(160, 300, {255, 255, 255}));
    // The unfinished text must give way to what is typed: the page turns blue only if the input
    // holds 勇者 and nothing else.
    Keyboard::compose("ゆう");
    engine->type("勇");
    engine->type("者");
    EXPECT_TRUE(turns(160, 300, {0, 0, 255}));
    shown->goBack();
    EXPECT_TRUE(turns(70, 240, {255, 0, 0}));
    EXPECT_EQ(failures, 0);
    shown->remove();
    EXPECT_EQ(colorAt(160, 240), (Shade{0, 0, 0}));
}

TEST_F(WebPages, ShowTheirLastChangeAfterTheGameStoodStill) {
    if (!machineLetsBrowsersStart()) GTEST_SKIP();
    open(address("/busy"));
    ASSERT_TRUE(turns(160, 240, {255, 0, 0}));
    tap(160, 240);
    engine->frame();
    // The page makes its 20 changes 20 ms apart, about 0.4 s in all, so the last one falls into
    // this second without frames. The page draws nothing after it, so a lost last picture would
    // never be replaced.
    std::this_thread::sleep_for(std::chrono::seconds(1));
    EXPECT_TRUE(turns(160, 240, {0, 0, 255}));
}

TEST_F(WebPages, APageThatCantComeIsToldOnce) {
    // Copied into a string, since setenv may make the pointer from getenv invalid.
    std::string path = getenv("PATH");
    for (bool hasBrowser : {true, false}) {
        failures = 0;
        if (!hasBrowser) setenv("PATH", "/nowhere", 1);
        // First a browser that finds no server at the address, then a good address with no browser
        // to be found.
        auto lost = open(hasBrowser ? "http://127.0.0.1:1/" : address("/"));
        EXPECT_TRUE(until([&] { return failures > 0; }));
        // One more frame gives a second report the chance to show itself.
        engine->frame();
        EXPECT_EQ(failures, 1);
        lost->remove();
    }
    setenv("PATH", path.c_str(), 1);
}

TEST_F(WebPages, ABrowserThatHangsIsGivenUp) {
    // Says that it has a page, and never listens.
    std::ofstream(folder / "browser") << R"(#!/bin/sh
printf '{"method":"Target.attachedToTarget","params":{"sessionId":"1"}}\0' >&4
exec sleep 100
)";
    std::filesystem::permissions(folder / "browser", std::filesystem::perms::owner_all);
    // Both names lead to the same script, and the folder goes to the front of PATH, so it is found
    // before a real browser.
    for (const char* command : {"setpriv", "chromium-headless-shell"})  // the superuser's way, and others'
        std::filesystem::create_symlink("browser", folder / command);
    std::string path = getenv("PATH");
    setenv("PATH", (folder.string() + ":" + path).c_str(), 1);
    auto shown = open(address("/"));
    auto begin = std::chrono::steady_clock::now();
    EXPECT_TRUE(until([&] {
        // The script never reads, so the messages for so many taps pile up. If sending them waited
        // for room, a frame would not return, and the limit of 50 s below would be missed.
        for (int i = 0; i < 100; i++)
            tap(160, 240);
        return failures > 0;
    }));
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(50)) << "the game stood still";
    setenv("PATH", path.c_str(), 1);
}
