// PassingView: a screen that goes on by itself after a while, or at a touch.
#pragma once

#include "shell/game_master.h"
#include "shell/view.h"

class PassingView : public View {
public:
    PassingView(int frames, std::string next) : frames_(frames), next_(std::move(next)) {}

    void init(const Value&) override {
        wait_ = frames_;
        gameGroup = Group::make(gm.camera);
        build();
    }
    void final() override { del(gameGroup); }
    void play() override {
        if (wait_ < 0) leave();
        wait_--;
    }
    void touch(TouchEvent& event) override {
        if (event.phase == TouchEvent::Phase::ended) leave();
    }

protected:
    virtual void build() = 0;

private:
    void leave() {
        wait_ = 9999;  // asks once
        gm.setView(next_);
    }

    const int frames_;
    const std::string next_;
    int wait_ = 0;
};
