/*
 * Works through a set of greetings, one window after another: greet takes the first out of its own
 * copy, and the window's callbacks call greet again with the rest. A greeting that was heard
 * leaves waiting_; one that was given up stays there for the next begin.
 */
#include "home/greetings.h"

#include "home/news_window.h"
#include "shell/game_state.h"
#include "shell/services.h"

void Greetings::begin(int newestNews, std::function<void()> onEnd) {
    newestNews_ = newestNews;
    onEnd_ = std::move(onEnd);
    greet(waiting_);
}

void Greetings::greet(std::set<Greeting> left) {
    if (left.empty()) {
        // One greeting given up on the way is enough to leave this false.
        game.FIRST_START_NEWS_CHECK = waiting_.empty();
        return callIf(onEnd_);
    }
    Greeting now = left.extract(left.begin()).value();
    auto goOn = [this, left] { greet(left); };
    auto heard = [this, now, goOn] {
        waiting_.erase(now);
        goOn();
    };
    if (now == Greeting::news)
        return makeInfomationWindow(
            home_, {.forceOpen = false, .newest = newestNews_, .onDone = heard, .onGiveUp = goOn});
    // A gift may have been granted the last time, and nobody saw it: then the calendar tells of it.
    bool isFirstTime = asked_.insert(now).second;
    auto kind = now == Greeting::bonus ? LoginBonus::Kind::regular : LoginBonus::Kind::special;
    bonus_.loginBonusWindow(
        {.kind = kind, .onlyWhenGranted = isFirstTime, .onClose = heard, .onGiveUp = goOn});
}
