/*
 * Checks how loose records, as they come in JSON, become fighters. A common sheet is changed in
 * one place or another and put through toBattleParams, which gives a fighter or nothing. The tests
 * cover the values worked out, the limits kept for senseless input, the way to a record and back,
 * and the entries of a wave laid over a sheet.
 */
#include "battle/battle_records.h"

#include "tests/faults.h"

#include <gtest/gtest.h>

namespace {

// Some values are texts on purpose, such as atk "12" and loopCycle "[0,2]", for both ways of
// writing must be understood.
Value sheet() {
    return Value::parse(
        R"({"no": 10001, "gender": "m", "STR": 10, "AGI": 500, "INT": 7, "maxhp": 1001, "def": 10.2,
        "hpRecover": 5, "startCycle": [0], "loopCycle": "[0,2]", "atk": "12", "range": 80, "line": "back",
        "skill1power": [5, 6], "skill1type": "m", "skill1lvColor": 3, "equipWeapon": 40001, "weaponSkillID": 4})");
}

// onlyEquip names 10002 while the sheet is that of 10001, so for him this is an ordinary bow.
const Value bow = Value::object({{"type", 4}, {"onlyEquip", "[10002]"}});

TEST(BattleRecords, ValuesAreWorkedOutFromTheSheet) {
    Value given = sheet();
    given.set("hp_par", 50);
    given.set("en_par", "30");
    Fighter fighter = toBattleParams(given, bow).value();
    // Worked through: def 10.2 is rounded up to 11, and hp is half of maxhp, 1001 * 50 / 100 =
    // 500.5, without rounding. The skill gives two powers, and the missing two are filled with 1.
    EXPECT_DOUBLE_EQ(fighter.speed, 20.25);
    EXPECT_DOUBLE_EQ(fighter.atkInterval, 108.5);
    EXPECT_EQ(fighter.hpRecover, 6);
    EXPECT_EQ(fighter.energyRecoverPlus, 2);
    EXPECT_EQ(fighter.def, 11);
    EXPECT_EQ(fighter.atk, 12);
    EXPECT_EQ(fighter.hp, 500.5);
    EXPECT_EQ(fighter.energy, 300);
    EXPECT_EQ(fighter.loopCycle, (std::vector{0, 2}));
    EXPECT_EQ(fighter.skills[0].power, (std::array<double, 4>{5, 6, 1, 1}));
    EXPECT_EQ(fighter.skills[0].type, 'm');
    EXPECT_EQ(fighter.skills[1].type, 0);
    EXPECT_EQ(fighter.figure.kind.weaponType, "bow");
    EXPECT_EQ(fighter.weaponSkillID, 0) << "the type's own skills";
    EXPECT_FALSE(fighter.figure.kind.hasUniqueWeapon);
}

// Either he can stand, or he is refused.
TEST(BattleRecords, NonsenseGivesAFighterWhoCanStandOrNobody) {
    mayReport("can't fight");
    struct Case {
        const char *name, *json;
        bool isAccepted;
    };
    // The last column says whether a fighter comes of it. A number out of range is bent into
    // range, while a missing or unreadable one that he can't do without refuses him. An empty
    // cycle is accepted, but null is not.
    const Case cases[] = {
        {"maxhp", "null", false},     {"maxhp", "\"many\"", false}, {"maxhp", "-5", true},
        {"maxhp", "1e300", true},     {"AGI", "-1e9", true},        {"AGI", "1e99", true},
        {"STR", "{}", false},         {"def", "-1e99", true},       {"startCycle", "7", false},
        {"startCycle", "[]", true},   {"loopCycle", "[]", true},    {"loopCycle", "[1,99,\"x\"]", true},
        {"loopCycle", "null", false}, {"range", "-400", true},      {"range", "1e9", true},
        {"line", "\"above\"", true},  {"skill1power", "5", true},   {"skill1power", "[\"x\"]", true},
        {"motion", "\"../x\"", true}, {"equipWeapon", "-1", true},  {"no", "\"one\"", false},
        {"deadSkill", "\"9\"", true}, {"atb1", "77", true},         {"hp_par", "-3", true},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(std::string(each.name) + ": " + each.json);
        Value given = sheet();
        given.set(each.name, Value::parse(each.json));
        auto fighter = toBattleParams(given, {});
        ASSERT_EQ(bool(fighter), each.isAccepted);
        if (!fighter) continue;
        // Whoever was accepted has to keep these limits, whichever field was spoilt.
        EXPECT_GE(fighter->maxhp, 1);
        // The product shows that 1e300 and 1e99 were cut down; left as they were, they could run
        // over to infinity.
        EXPECT_TRUE(std::isfinite(fighter->maxhp * fighter->atk * fighter->AGI));
        EXPECT_GE(fighter->speed, 15);
        EXPECT_GE(fighter->atkInterval, 50);
        EXPECT_GE(fighter->range, 10);
        EXPECT_FALSE(fighter->loopCycle.empty());
        // A dot would mean that the motion "../x" had found its way into the figure's id.
        EXPECT_EQ(fighter->figure.kind.id.find('.'), std::string::npos);
    }
}

TEST(BattleRecords, ComeBackAsTheyWereWritten) {
    Fighter fighter = toBattleParams(sheet(), bow).value();
    Value record = toBattleRecord(fighter);
    // Goes through the text and not just through the Value, so that numbers and lists must survive
    // being written and parsed. Records are compared, not fighters.
    EXPECT_EQ(toBattleRecord(readBattleRecord(Value::parse(record.dump()), bow).value()), record);
}

TEST(BattleRecords, WavesLayTheirOwnValuesOverTheSheet) {
    Value entry =
        Value::parse(R"({"no": 20004, "lv": 9, "drop": [5, 6], "gold": 12, "fix": {"maxhp": 5000}})");
    // The 2 and 3 become the index 2_3. What stands in fix replaces the sheet's value, 5000
    // instead of 1001, and with no hp_par he begins with all of it.
    Fighter fighter = toBattleParams(withWaveEntry(sheet(), entry, 2, 3), {}).value();
    EXPECT_EQ(fighter.dataIndex, "2_3");
    EXPECT_EQ(fighter.no, 20004);
    EXPECT_EQ(fighter.lv, 9);
    EXPECT_EQ(fighter.hp, 5000);
    EXPECT_EQ(fighter.drop, (std::vector{5, 6}));
    EXPECT_EQ(fighter.gold, 12);
}

}  // namespace
