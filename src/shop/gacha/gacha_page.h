// GachaPage: what the lobby shows of the chosen gacha: its pictures, a button for each price, and when the
// next free draw comes.
#pragma once

#include "engine/clock.h"
#include "engine/display.h"
#include "shop/gacha/gacha.h"

#include <functional>

class GachaPage {
public:
    struct Actions {
        std::function<void(const Gacha::Price&)> draw;
        std::function<void()> showDetail;
        std::function<void()> reload;  // a free draw has become due
    };
    // `isGuided`: the player draws for the first times, and is shown where to tap.
    GachaPage(const Ref<Group>& layer, const Gacha& gacha, bool isGuided, Actions actions);

    // The button of the first price, for guidance; nothing without one.
    const Ref<DisplayObject>& firstButton() const { return firstButton_; }

private:
    void addBase();
    void addPosters(double y, double width, double height);
    void addPrice(const Gacha::Price& price, double x);
    void addFreeMark(double x, double top);
    void addCaption(const std::string& words, double x, double y);
    void addFigure(const Gacha::Price& price, double x, double y);
    void addCountdown();

    const Ref<Group> layer_;
    const Gacha gacha_;
    const bool isGuided_;
    const Actions actions_;
    double bottom_ = 0;  // of the base
    Ref<DisplayObject> firstButton_;
};
