/*
 * Makes up a finished fight so that the victory screen can be shown without one. sampleVictory
 * pairs four heroes with weapons, and from each pair come a fighter and the growth of his three
 * pieces of equipment. Apart from the account's number and name, read from game, all values are
 * fixed.
 */
#include "devtools/sample_victory.h"

#include "shell/game_state.h"

namespace {

Value gain(int item, int had, int got, int need, int next) {
    return Value::object({{"no", item}, {"bexp", had}, {"getexp", got}, {"bmax", need}, {"amax", next}});
}

// His weapon rises, his armour nearly, and the helmet can't get any better.
Value gainsOf(int weapon) {
    // 60 + 90 = 150 passes the 100 needed, while the armour's 10 + 60 = 70 doesn't.
    Value first = gain(weapon, 60, 90, 100, 140);
    first.set("bonus", true);
    Value full = Value::object({{"no", 2010001}, {"getexp", 30}, {"option", "max"}});
    return Value::list({first, gain(1010001, 10, 60, 100, 140), full});
}

// As after a fight of several players, all of whom are this one.
Fighter heroOf(int no) {
    Fighter hero;
    hero.no = no;
    // The account is the same for all four, so the hero's number keeps their keys apart.
    hero.dataIndex = std::to_string(game.AID) + "_" + std::to_string(no);
    hero.name = game.NAME;
    return hero;
}

}  // namespace

Victory sampleVictory() {
    constexpr std::array<std::pair<int, int>, 4> party = {
        {{10001, 10002}, {10002, 40002}, {10003, 30002}, {10005, 50002}}};
    Victory victory;
    Value gains = Value::object();
    for (auto [hero, weapon] : party) {
        victory.party.push_back(heroOf(hero));
        // The key is the hero's number as text, matching the fighter added just before.
        gains.set(std::to_string(hero), gainsOf(weapon));
    }
    auto chest = [](const char* item, int count) { return Value::object({{item, count}}); };
    // A hero who isn't among the four of the party.
    Value joined = Value::object(
        {{"no", 10004}, {"rank", 1}, {"color", 1}, {"new", 1}, {"maxhp", 1200}, {"power", 800}});
    victory.reply = Value::object(
        {{"campexp", 250},
         {"rareShop", 1},
         {"Hero", Value::list({joined})},
         {"equiplv", gains},
         {"luckDropView", Value::list({chest("26010001", 1), chest("27010001", 2), chest("24010003", 1)})},
         {"luckDropCnt", 3},
         {"luckTotal", 290}});
    victory.outcome.survivorStars = 3;
    victory.outcome.goldEarned = 1234;
    victory.outcome.dropTally = {{24010003, 2}, {24010006, 1}, {24010009, 1}, {24010012, 3},
                                 {26010001, 1}, {27010001, 2}, {29010001, 5}};
    return victory;
}
