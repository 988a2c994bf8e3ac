// Sheets: any fighter and the waves of any stage from the content alone, exactly as clients get them. For
// tools that let them fight without a player, and for heroes who belong to nobody.
//
//     Content content("localserver/content");
//     Value hero = sheetOf(content, {.no = 10002, .lv = 20, .weapon = 40003, .helmet = 2020001});
//     Value boss = sheetOf(content, {.no = 20501, .lv = 6});
//     for (const Value& wave : wavesOf(content, 103).sequence())
//         for (const Value& enemy : wave.sequence()) enemy["no"].whole() ...
#pragma once

#include "localserver/content.h"

namespace localserver {

struct Outfit {
    int no = 10001;  // a hero below 20000, else a monster or boss
    int lv = 1;
    int color = 1, rank = 1;  // they make monsters stronger

    // What a hero wears, by item number. Without a weapon he takes his first one, the rest stays empty.
    int weapon = 0, armour = 0, helmet = 0, accessory = 0;
    int gearLv = 0;      // 0: that of the hero
    int promotions = 0;  // of every piece, with all materials
    int evolutions = 0;  // at most as many as its grade
    int skillLv = 0;     // 0: whatever the weapon's proficiency allows
};

// "10003-30401-0-0": hero, weapon, armour, helmet, as stages name their guests.
Outfit readOutfit(std::string_view text);

// What a hero in this outfit wears, worked out.
std::vector<Value> piecesOf(const Content& content, const Outfit& outfit);

// The `sum` that heropage.php sends; absent when there is no such fighter.
Value sheetOf(const Content& content, const Outfit& outfit);

// {"1": {"1": {no, lv, color, rank, drop, gold}, ...}, ...}, with empty chests and an average of gold. Absent
// when there is no such stage.
Value wavesOf(const Content& content, int stage);

}  // namespace localserver
