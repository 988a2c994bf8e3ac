// One of the four slots on the hero's page: the piece that he wears there.
#pragma once

#include "engine/display.h"
#include "server/possessions.h"

void addWornPanel(const Ref<Group>& page, const Hero& hero, EquipSlot slot, double x, double y,
                  std::function<void()> onChange);
