// Own: what one player owns. Items are counted, every piece of equipment and every hero is a row of its own.
// Rows have the columns of the client's local tables and go into replies as they are.
#pragma once

#include "localserver/world.h"

namespace localserver {

class Own {
public:
    Own(World& world, int player);

    int qty(int item) const;
    void add(int item, int qty);
    // False, and nothing taken, when there are too few.
    bool take(int item, int qty);
    Value items() const;  // {mid, no, qty}

    // Absent when the player has no such piece.
    Value equip(int id) const;
    std::vector<Value> equips() const;
    int equipCount() const;
    // A new piece with its first level; the row says its id.
    Value addEquip(int item);
    // Works out the stats anew, and those of the hero who wears it. Gives the row as it is now.
    Value save(Value equip);
    void remove(const Value& equip);
    // The same for all that the player owns: the tables may have changed since he was here.
    void workOutAnew();

    Value hero(int no) const;
    std::vector<Value> heroes() const;
    // Joins with his first weapon. The row as it is when he is there already.
    Value addHero(int no);
    // The same for one whom the story brings in, as his row in heroes.csv describes him.
    Value welcome(const Value& hero);
    // The same for one who comes with a level and with gear of his own.
    Value bring(int no, int level, const std::vector<Value>& pieces);
    Value saveHero(Value hero);
    std::vector<Value> wornBy(const Value& hero) const;

    // Slot 1 weapon, 2 armour, 3 helmet, 4 accessory. What the hero wore there becomes free, and so does the
    // hero who wore the piece. An absent piece only empties the slot.
    void wear(int hero, int slot, const Value& equip);

private:
    World& world_;
    Database& home_;
    int player_;
};

// {no, equip1no, equip2no, equip3no}: a hero as he looks, with weapon, armour and helmet.
Value lookOf(const Value& hero);
// The same as a player's avatar: the hero with his helmet, "10003-2010001".
std::string avatarOf(const Value& hero);

// A piece as it is found: all columns in the client's order, level 1, its stats not yet worked out.
Value newPiece(std::int64_t id, int player, int item);

// "slot3": what the columns of a piece's third material begin with.
inline std::string slotName(int slot) { return "slot" + std::to_string(slot); }

// The six materials that a piece takes at its present promotion, as columns slot1no to slot6no; absent when
// it can't be promoted further.
const Value& materialsFor(const Content& content, const Value& equip);

// The slot that a kind of equipment goes into, 0 for everything else.
int slotOf(int item);
bool isEquipment(int item);
// Whether the masters let this hero wear it.
bool canWear(const Content& content, int hero, int item);

}  // namespace localserver
