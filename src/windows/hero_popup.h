// A popup about anybody's hero: his living figure, his values and what he wears, as the server tells them.
// Lists of friends, helpers and the player's own heroes open it. A screen has one; opening it again shows the
// next hero in place of the last.
#pragma once

#include "shell/view.h"

class HeroPopup {
public:
    explicit HeroPopup(View& screen) : screen_(screen) {}

    // `hero`: a row of the player's heroes or a friend's record; of it count `no` or `avatar`, `power`,
    // `follow`, and for somebody else's hero the owner's `name` and `lv`. `onShown` may put buttons into the
    // popup.
    void open(int owner, const Value& hero, std::function<void(const Ref<Group>& window)> onShown = {});
    void close();

private:
    void build(const Value& sheet, const Value& hero, bool isForeign);
    void fail();

    View& screen_;
    Ref<Group> popup_, window_;
    Ref<Rectangle> shade_;
};

// 10003 for "10003-2010001".
int heroOf(const Value& record);
