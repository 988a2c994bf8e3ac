// The merchants' offer to buy all goods that are only good for selling: first what it would bring, then, if
// the player agrees, the sale. It comes up by itself, once a visit.
#pragma once

#include "engine/display.h"
#include "shop/shop_page.h"

class MainScreen;

class SurplusSale {
public:
    explicit SurplusSale(MainScreen& screen) : screen_(screen) {}

    void begin() { autoSellDone_ = false; }
    void skip() { autoSellDone_ = true; }
    // Asks the server, unless an offer was made in this visit.
    void offer();

private:
    enum class Step { sell, preview };  // as the request's check@

    void requestAutoSell(Step check);
    void show(const Value& reply, Step check);

    MainScreen& screen_;
    bool autoSellDone_ = false;
    Ref<Group> window_;
};
