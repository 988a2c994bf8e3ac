// What screens read of the player's possessions and of the master tables.
#pragma once

#include "server/local_store.h"
#include "server/possessions.h"

#include <optional>

struct OwnedItem {
    int id, no, qty;
    int use = 0;        // for screens that let the player choose a quantity
    Value master = {};  // the item's master row, when asked for
};
// Things of which the player has any, by number. Numbers from 30000 to 39999 are never listed.
std::vector<OwnedItem> loadItemsData(std::vector<Fragment> conditions = {}, bool withMaster = false);
std::optional<OwnedItem> loadItemData(int no, bool withMaster = false);
int ownedCount(int no);

// Equipment that is still owned. A piece that is sold or missing has the number 0.
std::vector<Equip> loadEquipsData(std::vector<Fragment> conditions = {});
Equip loadEquipsData(int id);

// A hero who has not joined has the number 0.
Hero loadHerosData(int no);
std::vector<Hero> loadHerosData(const std::string& order = "no ASC");

// A stage that does not exist has the number 0.
Stage loadCampaingMaster(int no);
Stage loadCampaingMaster(std::vector<Fragment> conditions);

// The skills of a weapon: the row of its type or item, overlaid by that of its unique skill, with the id and
// the icon's name of each of the three. Absent when the item has none. With `onDone` the now-loading overlay
// shows and the row comes once more, after 50 ms.
Value loadSkillMaster(int itemNo, std::function<void(const Value&)> onDone = {});
