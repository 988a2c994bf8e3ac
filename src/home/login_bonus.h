// LoginBonus: the calendars of daily gifts. Asking for one is what grants today's gift; a band then announces
// it. The goods lie in the present box.
#pragma once

#include "ui/main_screen.h"

struct GiftCalendar;

class LoginBonus {
public:
    // `onGranted`: a gift has come into the present box, and the player has seen it.
    LoginBonus(MainScreen& home, std::function<void()> onGranted);

    enum class Kind { regular, special };
    // Members stand in the order in which they must be named.
    struct Call {
        Kind kind = Kind::regular;
        bool onlyWhenGranted = false;  // else nothing shows, and what follows comes at once
        std::function<void()> onClose = {};
        std::function<void()> onGiveUp = {};  // no answer came
    };
    void loginBonusWindow(Call call);

private:
    void show(const Value& reply, const std::function<void()>& onClose);
    void addDays(const Ref<Group>& window, const Value& reply, double top, double bottom);

    MainScreen& home_;
    std::function<void()> onGranted_;
    Ref<Group> window_;
};
