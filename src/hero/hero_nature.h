// What a hero is by nature, as his master row tells: the base values, and the kinds of equipment that he can
// use. Cards and the hero's page show it in their own order.
#pragma once

#include "engine/display.h"

#include <array>

struct BaseStat {
    const char *label, *column;  // of the master row
};
constexpr std::array<BaseStat, 7> baseStatusList = {{{"ＨＰ", "defHP"},
                                                     {"　力　", "defSTR"},
                                                     {"敏捷", "defAGI"},
                                                     {"知力", "defINT"},
                                                     {"回復", "defHPR"},
                                                     {"技力", "defSPR"},
                                                     {"　運　", "defLUC"}}};

// Label and bar; nothing when the row lacks the value.
void addBaseStat(const Ref<Group>& parent, const BaseStat& stat, const Value& master, double left, double y,
                 double barWidth);

// Whether he can use equipment of that type code.
bool canUse(const Value& master, int type);
// The sign of a type: faint when he can't use it, golden when it is what he handles best.
void addTypeSign(const Ref<Group>& parent, int type, const Value& master, double x, double y, double size);
