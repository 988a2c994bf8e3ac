// The page about one piece of equipment: what it is, who wears it, and every way in which it can grow. It
// takes the place of what its screen shows.
#pragma once

#include "equip/equip_page.h"
#include "equip/equip_skills.h"
#include "equip/evolution.h"
#include "equip/material_slots.h"
#include "equip/proficiency.h"

class EquipWindow {
public:
    struct Hearers {
        std::function<void(bool hasGrown)> onClose = {};
        std::function<void()> onSold = {};   // after `onClose`
        std::function<void()> onBuilt = {};  // the page stands, also after each change
    };
    explicit EquipWindow(MainScreen& screen);

    void open(int id, Hearers hearers);
    void close();

private:
    void build();
    void addStatus();
    void fillStats();
    void addSale();

    EquipPage page_;
    EquipSkills skills_{page_};
    Proficiency proficiency_{page_};
    Evolution evolution_{page_};
    MaterialSlots slots_{page_};
    Hearers hearers_;
    Ref<Group> ground_, stats_;
};
