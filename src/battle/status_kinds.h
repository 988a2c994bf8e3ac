// What each status is: whether it helps or harms, whether it holds the mind, and how it is seen. Whoever adds
// one gives it a row here; what it does stands where it acts.
#pragma once

#include "battle/actor.h"

struct StatusKind {
    enum class Nature { neutral, helps, harms };
    enum class Place {
        above,
        high,
        before,
        around,
        small
    };  // over his head, in front of him, about his body

    std::string_view key;     // of a family its beginning: "atbKiller_", which goes on with a number
    std::string_view sprite;  // its pictures; "" for one that is unseen, "=" for those of its own name
    Place place = Place::above;
    bool isInRow = true;  // its icon stands side by side with others
    Nature nature = Nature::neutral;
    bool isOfMind = false;  // a clear mind shakes it off sooner
};

// Every row; buffs are not among them, since each stat has two.
const StatusKind* findStatusKind(std::string_view key);
// The same; a status that nobody knows is seen by the pictures of its name.
const StatusKind& statusKind(std::string_view key);

// Cleansing ends what harms; some skills end what helps.
StatusKind::Nature natureOf(const StatusEntry& entry);
