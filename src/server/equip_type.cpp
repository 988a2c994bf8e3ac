/*
 * Looks up the words for an equipment type by its code in one fixed table.
 */
#include "server/equip_type.h"

namespace {

struct EquipType {
    int code;
    const char *key, *name, *slot;
};

// Only the weapons, 1 to 9, have a key; the others carry "" there. The three amulet codes share
// one name.
constexpr EquipType types[] = {
    {1, "sword", "剣", "weapon"},        {2, "blade", "刀", "weapon"},
    {3, "spear", "槍", "weapon"},        {4, "bow", "弓", "weapon"},
    {5, "rod", "杖", "weapon"},          {6, "whip", "鞭", "weapon"},
    {7, "knuckle", "拳", "weapon"},      {8, "dagger", "短剣", "weapon"},
    {9, "axe", "斧", "weapon"},          {101, "", "重装体", "armor"},
    {102, "", "軽装体", "armor"},        {103, "", "魔装体", "armor"},
    {201, "", "重装頭", "helmet"},       {202, "", "軽装頭", "helmet"},
    {203, "", "魔装頭", "helmet"},       {301, "", "アクセサリー", "amulet"},
    {302, "", "アクセサリー", "amulet"}, {303, "", "アクセサリー", "amulet"},
};

}  // namespace

std::string checkEquipTypeName(int type, EquipWord word) {
    auto found = std::find_if(std::begin(types), std::end(types),
                              [&](const EquipType& each) { return each.code == type; });
    // An unknown code gives "", and so does the key of an armor, so "" alone doesn't tell them
    // apart. Code 201 gives "重装頭" as its name and "helmet" as its slot.
    if (found == std::end(types)) return "";
    if (word == EquipWord::key) return found->key;
    return word == EquipWord::name ? found->name : found->slot;
}
