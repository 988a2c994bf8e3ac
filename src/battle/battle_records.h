// Battle records: the door between what servers and files say of a fighter and the fight itself. Whatever
// stands in them, either a fighter comes out who can stand, or nobody, and the log says why.
#pragma once

#include "battle/battle_plan.h"
#include "engine/value.h"

// From a parameter sheet, as the server works it out. `weapon` is the item master's row of the weapon that he
// carries (`equipWeapon`), with `type` and `onlyEquip`.
std::optional<Fighter> toBattleParams(const Value& sheet, const Value& weapon);
// Lays what a wave says of its nth enemy over his sheet: level, chests, gold, fixed values.
Value withWaveEntry(Value sheet, const Value& entry, int wave, int n);

// Records are sheets that are worked out already: those of demonstrations and of fights to be shown again.
std::optional<Fighter> readBattleRecord(const Value& record, const Value& weapon);
Value toBattleRecord(const Fighter& fighter);
