// One of the four slots on the hero's page: the piece that he wears there.
#pragma once

#include "engine/display.h"
#include "server/possessions.h"

struct WornPanelHearers {
    std::function<void()> onChange;
    std::function<void(int piece)> onGrow;  // the page about the piece is wanted
};
struct WornPanelButtons {
    Ref<Image> change, grow;
};
WornPanelButtons addWornPanel(const Ref<Group>& page, const Hero& hero, EquipSlot slot, double x, double y,
                              WornPanelHearers hearers);
