// Fights as files: who meets whom under which rules, with all draws and the times of all motions, so that the
// same fight comes out on every machine and in every version of the game.
//
// {"rules": 0, "timeLimit": 90, "auto": true, "mode": "campaign",
//  "enemySpecialStaging": false, "continues": 0,
//  "party": [sheet, ...], "waves": [[sheet, ...], ...], "draws": {"1.100": [77, ...]},
//  "taps": [{"wave": 1, "step": 300, "tap": "10001"}], "voices": {"10001": {"attack": 3}},
//  "motions": {"sword": {"attack": {"last": 24, "loop": 0, "actions": {"10": [1]}}}}}
//
// A sheet is what the server says of a fighter (localserver/sheets.h); "onlyEquip": "[10001]" makes his
// weapon one that only hero 10001 can carry. A tap comes before its step; it names a hero by his `dataIndex`,
// or "arrow".
#pragma once

#include "battle/battle_plan.h"
#include "engine/value.h"

#include <filesystem>

struct PlannedFight {
    struct Tap {
        int wave, step;
        std::string tap;
    };

    BattlePlan plan;
    std::vector<Tap> taps;
    int continues = 0;  // how many are bought
};

// Throws std::runtime_error with a reason that names the fault.
PlannedFight readPlan(const Value& file);
PlannedFight readPlanFile(const std::filesystem::path& path);
