// ShopPage: what a shop of the server offers today: its goods, the doors to the other shops, and how new
// stock can be had.
#pragma once

#include "engine/value.h"

#include <string>
#include <vector>

// A shop as the server knows it. `addSQL` goes along with every request that it gets.
struct ShopDoor {
    std::string key = "store", script = "store.php", addSQL = "";

    // The shop that a screen asks for; the store for whatever is incomplete.
    static ShopDoor of(const Value& post);
};

struct ShopTab {
    std::string key;
    std::string name = {}, label = {}, php = {};
    bool isOpen = true;
    std::optional<std::string> add = {};

    // Without a script it is the store. Without pairs of its own those of the last shop stay.
    ShopDoor door(const ShopDoor& from) const;
};

struct Price {
    enum class Currency { gold, gem, coin, point };

    Currency currency = Currency::gold;
    double amount = 0;

    // The first one above 0, gold last.
    static Price of(const Value& row);
};

struct Product {
    int no = 0;  // 0: a place on the shelf that stays empty
    double qty = 1;
    bool isOnSale = true;
    bool isRefresh = false;  // no thing, but new stock
    Price price = {};
    std::string thumImg = {};
    Value master = {};

    static Product of(const Value& row);
    std::string name() const { return master["name"].text(""); }
    bool isEquipment() const { return master["typeName"].text("") == "equip"; }
};

struct ShopPage {
    std::vector<ShopTab> tabs = {};
    std::vector<Product> products = {};
    std::string limit = {};
    std::optional<double> endTime = {};  // seconds until it closes
    std::optional<double> point = {};    // the player's event points
    std::string pointName = {};
    int evNo = 0;
    std::optional<Price> refresh = {};
    double time_txt = 0;  // when the stock changes by itself

    static ShopPage of(const Value& reply);
    std::string icon(Price::Currency currency) const;
    std::string word(Price::Currency currency) const;
};
