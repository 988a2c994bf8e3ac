// SmallGame: the shell alone, without server and screens: an engine without a window, the scene manager, and
// two coloured views to switch between.
#pragma once

#include "app/application_events.h"
#include "engine/clock.h"
#include "engine/engine.h"
#include "shell/game_master.h"
#include "shell/view.h"

#include <gtest/gtest.h>

// Notes what the manager calls, in order: "a init", "a play", "a final".
class NotingView : public View {
public:
    explicit NotingView(std::string name, Color color) : name_(std::move(name)), color_(color) {}

    void init(const Value& given) override;
    void final() override;
    void play() override;
    void touch(TouchEvent&) override { touches++; }

    Value post;
    int touches = 0;
    std::function<void()> onInit, onPlay;
    static inline std::vector<std::string> calls;

private:
    std::string name_;
    Color color_;
};

class SmallGame : public testing::Test {
protected:
    SmallGame();
    ~SmallGame() override;

    void frames(int count);
    int framesUntil(const std::function<bool()>& condition, int limit = 2000);
    void tap(double x, double y);
    NotingView& a() { return static_cast<NotingView&>(*findView("a")); }
    NotingView& b() { return static_cast<NotingView&>(*findView("b")); }

    std::filesystem::path folder;
    std::unique_ptr<Engine> engine;
    std::unique_ptr<GameMaster> gm;
    std::unique_ptr<ApplicationEvents> events;
};
