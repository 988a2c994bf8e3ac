// A living figure in a window about a hero. Each tap on it shows another of its motions.
#pragma once

#include "chara/new_chara.h"
#include "server/possessions.h"

struct FigurePlace {
    double x, y, scale;    // of its feet
    double width, height;  // of what can be tapped, above the feet
};
Ref<Group> makePosingFigure(const Ref<Group>& parent, int hero, const CharaEquipment& equipment,
                            FigurePlace place);
// A fallen hero lies across his place in a party.
void layDown(const Ref<CharacterObject>& hero);

// What a hero wears: by the numbers of the items, or as one's own tables or the server's sheets (`equip1no`
// to `equip3no`) tell of him.
CharaEquipment dressedIn(int weapon, int armor, int helmet);
CharaEquipment dressedAs(const Hero& hero);
CharaEquipment dressedAs(const Value& sheet);
