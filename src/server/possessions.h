// What the player owns, as the game works with it. Rows of the local tables and of the server's
// replies become these once, where more than one function reads them.
#pragma once

#include "engine/value.h"

#include <array>
#include <string>

// A hero's face with the helmet that he shows: "10001-2010002".
std::string faceOf(int hero, int helmet);

enum class EquipSlot { weapon, armor, helmet, amulet };

struct Hero {
    int no = 0;  // 0: none
    int lv = 1, rank = 0;
    double exp = 0;
    int power = 0;
    double maxhp = 0;

    struct Worn {
        int id = 0, no = 0;  // the piece, and its item; 0: nothing
        int view = 0;        // an item that is shown in its place
        int shown() const { return view ? view : no; }
    };
    std::array<Worn, 4> worn;
    const Worn& at(EquipSlot slot) const { return worn[std::size_t(slot)]; }

    static Hero of(const Value& row);
    std::string face() const { return faceOf(no, at(EquipSlot::helmet).shown()); }
};

struct Equip {
    int id = 0, no = 0;  // the piece, and its item
    int lv = 0;          // proficiency
    double exp = 0;
    int star = 0;   // how often it was evolved
    int color = 1;  // promotion stage; above 1 the name has "+1", "+2" ...
    int power = 0;
    int heroNo = 0;  // who wears it; 0 nobody
    std::array<int, 3> skillLv = {};

    struct Material {
        int no = 0, lv = 0;
        double exp = 0;
    };
    std::array<Material, 6> slots;

    Value stats;  // by their names in getStatusName
    double stat(std::string_view key) const { return stats[key].num(0); }

    static Equip of(const Value& row);
    bool isWeapon() const { return no < 100000; }
};

// A stage of the campaign.
struct Stage {
    int no = 0, chapter = 0, mapno = 0;
    std::string name, info;
    int stamina = 0;
    enum class Kind { plain = 0, hard = 1, sub = -2 };
    Kind type = Kind::plain;

    static Stage of(const Value& row);
};
