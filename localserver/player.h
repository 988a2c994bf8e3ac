// Player: the numbers of one account. A script changes the members; they are saved when its command succeeds.
#pragma once

#include "engine/database.h"

namespace localserver {

// Steps of the tutorial, with the deed that leads there.
inline constexpr int storyWeapon = 1600, storyEquipped = 1700;     // the first draw; he wears it
inline constexpr int storyPromotion = 1800, storyPromoted = 1900;  // of that weapon: it is due, it is done
inline constexpr int storyLastDraw = 7777, storyEnd = 10000;

// The most that a player has of anything. Whatever one command adds to it still fits into a whole number.
inline constexpr int fullPurse = 999'999'999;

struct Player {
    int id = 0;
    std::string name;
    std::string avatar = "10001";  // hero number, "-", number of the helmet
    int lv = 1;                    // party level
    int exp = 0;                   // EXP within the level
    int money = 0;
    int gem = 0;      // paid premium currency, spent first
    int gemfree = 0;  // given premium currency
    int crusadeCoin = 0;
    int stamina = 0;
    std::int64_t staminaTime = 0;  // when the last point came
    int equipMax = 0;
    int story = 0;      // how far the tutorial has come
    std::string flags;  // "[gacha1st][weaponSet]"
    int developer = 0;
    int campState = 0;
    std::int64_t lastSeen = 0;
    Value notes = Value::object();  // what single scripts remember, under a name of their own

    int gems() const { return gem + gemfree; }
    // False, and nothing taken, when there are too few.
    bool payGems(int price);
    bool payMoney(int price);
    bool hasFlag(const std::string& flag) const { return flags.find("[" + flag + "]") != std::string::npos; }
    void setFlag(const std::string& flag);
    // The tutorial only goes forward, and every flag that lies behind goes with it: a player whose program
    // ends between a deed and its mark must find his way on.
    void reachStory(int value);
    bool isInTutorial() const { return story < storyEnd; }

    // Takes over the members that the object names.
    void set(const Value& members);
    static std::optional<Player> load(Database& state, int id);
    void save(Database& state) const;
    bool operator==(const Player&) const = default;
};

}  // namespace localserver
