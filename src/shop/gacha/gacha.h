// Gacha: one of the lotteries that the server runs, as the lobby, the detail window and a draw use it.
#pragma once

#include "engine/value.h"

#include <string>
#include <vector>

struct Gacha {
    enum class Currency { gold = 0, gem = 1, ticket = 2 };

    struct Price {
        int count;  // draws
        double qty;
        bool isTicket;
        std::string text;  // what makes it worth while, "" for nothing
    };
    // A class of items and its share in percent, as the server writes both.
    struct Rate {
        std::string name, par;
    };

    int id = 0;
    std::string title;
    Currency gachatype = Currency::gold;
    std::vector<Price> price;      // the single draw first
    int free = 0;                  // above 0 the next single draw costs nothing
    int freeMax = 0, freeCnt = 0;  // such draws a day, and how many are left of today's
    double freeTime = 0;           // seconds until the next one
    std::vector<std::string> img = {};
    std::string limit;  // for example how long it runs
    bool hasPickup = false;
    std::vector<int> pickup = {};  // hero, weapon, armour, helmet
    std::vector<Rate> provide = {};
    std::vector<int> content = {};  // every item that it can give

    static Gacha of(const Value& record);

    bool isFree(const Price& one) const { return one.count == 1 && free > 0; }
    // What the player is asked before he draws.
    std::string question(const Price& one) const;
    // How the analytics service knows such a draw, without its being free.
    std::string drawName(const Price& one) const;
};

// Texts of the server may still name the currencies by their old words.
std::string withPresentWords(std::string text);
