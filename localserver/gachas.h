// Gachas: draws for gold, gems and tickets, as content/gacha.json describes them, and the two of the
// tutorial.
#pragma once

#include "localserver/call.h"

namespace localserver {

// The items of one grade that a gacha holds, and how many of a hundred draws go to them.
struct Pool {
    int grade, rate;
    std::vector<int> items;
};
std::vector<Pool> poolsOf(const Content& content, const Value& gacha);
int drawFrom(const std::vector<Pool>& pools, Draws& draws);

// The lobby's reply with all running gachas.
Value gachaList(Call& call);
bool isFreeDrawReady(Call& call);
// A player who was promised a free draw pays for none: another device may have used it meanwhile.
Value rollGacha(Call& call, int gacha, int draws, bool mustBeFree);

// Puts drawn items into the possessions, or into the present box when there is no room. The reply of a draw.
Value handOut(Call& call, const std::vector<int>& items);

}  // namespace localserver
