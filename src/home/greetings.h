// Greetings: what comes by itself on the first home of a run of the game: today's bonus, the special bonus,
// the news. Each comes once and in this order. What the player didn't see, because he left or the line was
// cut, comes at his next visit.
#pragma once

#include "home/login_bonus.h"

#include <set>

class Greetings {
public:
    Greetings(MainScreen& home, LoginBonus& bonus) : home_(home), bonus_(bonus) {}

    // `newestNews`: as the home's reply names it. `onEnd` comes in any case, as long as the player stays.
    void begin(int newestNews, std::function<void()> onEnd);

private:
    enum class Greeting { bonus, specialBonus, news };

    void greet(std::set<Greeting> left);

    MainScreen& home_;
    LoginBonus& bonus_;
    int newestNews_ = 0;
    std::function<void()> onEnd_;
    std::set<Greeting> waiting_ = {Greeting::bonus, Greeting::specialBonus, Greeting::news};
    std::set<Greeting> asked_;
};
