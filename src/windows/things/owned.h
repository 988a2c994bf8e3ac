// Something that the player has, as lists and windows show it: a piece of equipment, or so many of an item.
#pragma once

#include "engine/display.h"
#include "server/possessions.h"

class ItemThumb;

struct Owned {
    int id = 0, no = 0;
    int qty = 0;       // of an item
    Equip piece = {};  // the number 0 for an item

    static Owned of(const Equip& piece) { return {.id = piece.id, .no = piece.no, .piece = piece}; }
    bool isPiece() const { return piece.no != 0; }
};

// Its thumbnail in the middle of the cell, with the face of the hero who wears it, and its name if one is
// given.
Ref<ItemThumb> addOwnedThumb(const Ref<Group>& cell, const Owned& thing, double width,
                             const std::string& name = "");
