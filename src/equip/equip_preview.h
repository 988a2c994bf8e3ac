// The upper left of the equipment page: the piece large, armour on a mannequin, and who wears it.
#pragma once

#include "engine/display.h"
#include "server/possessions.h"

void addEquipPreview(const Ref<Group>& page, const Equip& piece, const Value& item);
