// GemPack: what the gem shop sells for money, and how its rows and its confirmation put it into words.
#pragma once

#include "engine/value.h"

#include <string>
#include <utility>
#include <vector>

struct GemPack {
    int id = 0;  // its place in the store's list of products
    int no = 0;  // its place in the shop
    std::string pid, img, name, text;
    enum class Look { standard = 0, compact = 1, featured = 10 };
    Look viewtype = Look::standard;
    bool once = false;
    double defGem = 0, bonus = 0, firstBonus = 0, totalGem = 0;
    std::optional<double> price;  // none: it can't be bought

    // What the confirmation lists: label and value.
    std::vector<std::pair<std::string, std::string>> lines;

    static GemPack of(const Value& row);
    // "価格 ￥1,600", "無料でゲット！" or "購入できません"
    std::string rowPrice() const;
    std::string fullPrice() const;
};

// In the order in which they are shown, at the prices of the platform's store where it knows the product.
std::vector<GemPack> packsOf(const Value& reply);

// "ジェイル 160個"
std::string gemsText(double count);
