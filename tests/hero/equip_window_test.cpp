// The page about one piece of equipment, and every way in which it grows.
#include "equip/equip_skills.h"
#include "equip/improvement_sheet.h"
#include "equip/proficiency.h"
#include "localserver/server.h"
#include "server/loaders.h"
#include "server/master_rows.h"
#include "shell/game_state.h"
#include "shell/small_files.h"
#include "shell/view.h"
#include "shop/gold_charge.h"
#include "tests/played.h"

namespace {

constexpr int sword = 10002, hammer = 26010001;

class EquipWindowTest : public PlayedTest {
protected:
    // Opens the newest sword from the list.
    void open(std::vector<std::pair<int, int>> items = {}, Value set = Value::object({{"money", 100000}})) {
        items.emplace_back(sword, 1);
        ASSERT_TRUE(player.play("mode_hero", {.items = items, .set = set}, Value::list({"equip"})));
        player.frames(60);
        // The highest id among the swords is taken as the newest, in case the player owns others
        // of the same number.
        for (const Equip& piece : loadEquipsData())
            if (piece.no == sword && piece.id > id) id = piece.id;
        tap(std::to_string(sword));
    }
    // Loads the piece anew at each call, so a copy taken earlier can be compared with what a deed
    // has made of it.
    Equip piece() const { return loadEquipsData(id); }
    int owned(int no) const {
        auto item = loadItemData(no);
        return item ? item->qty : 0;
    }
    static int slotNo(int slot) {
        return getEquipSlotMaster(sword, 1)["slot" + std::to_string(slot) + "no"].whole();
    }

    int id = 0;
};

}  // namespace

TEST(ProficiencyRules, WalkThroughTheTable) {
    const std::map<int, double> needed = {{1, 30}, {2, 70}, {3, 120}, {4, 180}};
    struct Case {
        int lv;
        double exp;
        int cap, expectedLv;
        double rest;
        bool isAtCap;
    };
    // Each level takes its need from the experience: 300 less 30, 70 and 120 leaves 80, too little
    // for the 180 of level 4. With a cap of 3, 100 is used up exactly on reaching it. 400 pays for
    // all four rows and ends at level 5, which has no row of its own.
    for (const Case& c : {Case{1, 29, 10, 1, 29, false}, Case{1, 300, 10, 4, 80, false},
                          Case{1, 100, 3, 3, 0, true}, Case{1, 400, 10, 5, 0, false}}) {
        ProficiencyStep step = proficiencyWith(needed, c.cap, c.lv, c.exp);
        EXPECT_EQ(step.lv, c.expectedLv) << c.exp;
        EXPECT_EQ(step.exp, c.rest) << c.exp;
        EXPECT_EQ(step.isAtCap, c.isAtCap) << c.exp;
    }
}

TEST(SkillEffect, CountsTheLevelsOfLaterSkillsOn) {
    Value master = Value::object({{"skill1res", "(1)と(2)、(Lv)"},
                                  {"skill1def", "10/5"},
                                  {"skill1growth", "6/0.5"},
                                  {"skill3res", "(1)"},
                                  {"skill3def", "0"},
                                  {"skill3growth", "3"}});
    // Growth counts from the second level on: at level 3 the values are 10 + 2 × 6 = 22 and 5 + 2
    // × 0.5 = 6.
    EXPECT_EQ(skillEffect(master, 1, 3), "22と6、3");
    // The third skill counts 40 levels further: level 2 gives 41 steps of growth, and 41 × 3 =
    // 123.
    EXPECT_EQ(skillEffect(master, 3, 2), "123");
    EXPECT_EQ(skillEffect(master, 1, 0), "10と5、1") << "not learned yet";
}

TEST(Improvement, TakesLevelsFromWhatIsFed) {
    ImprovementSheet sheet = {.lv = 1, .exp = 40, .lvexp = {50, 100, 200, 400}, .statusup = 10};
    // With the 40 already there 340 are at hand; level 1 takes 100 and level 2 takes 200, which
    // leaves 40. The first entry, 50, belongs to a level already passed.
    EXPECT_EQ(sheet.with(300).gained, 2);
    EXPECT_EQ(sheet.with(300).rest, 40);
    EXPECT_EQ(sheet.with(200).gained, 1);
    EXPECT_EQ(sheet.with(5000).gained, 3) << "no further than the top";
    EXPECT_EQ(sheet.gain(Value::object({{"atk", 14}}), "atk", 2), 4);
}

TEST_F(EquipWindowTest, HammersRaiseThePiece) {
    open({{hammer, 3}});
    Equip before = piece();
    tap("LvUP");
    EXPECT_TRUE(player.sees("獲得熟練EXP：0"));
    tap(std::to_string(hammer));
    tap(std::to_string(hammer));
    // Counted after both hammers were chosen: choosing alone spends nothing, only the confirmed
    // deed takes the two away.
    int had = owned(hammer);
    tap("LvUP");
    tap("OK");
    EXPECT_TRUE(player.untilText("熟練度アップ!", 1200));
    EXPECT_GT(piece().lv, before.lv);
    EXPECT_EQ(owned(hammer), had - 2);
}

TEST_F(EquipWindowTest, AtTheHighestLevelBandAndPanelTellTheSame) {
    open({{hammer, 1}});
    saveEquip(Value::object({{"id", id}, {"lv", getEquipLvMax()}, {"exp", 0}}));
    // The open page was drawn before the level was saved, so it is left and entered again.
    tap("back");
    tap(std::to_string(sword));
    std::string gauge = "0 / " + csv_to_keyedArray("herolv")[getEquipLvMax()]["exp"].text("");
    EXPECT_TRUE(player.sees(gauge)) << gauge;
    tap("LvUP");
    EXPECT_TRUE(player.sees(gauge)) << gauge;
    EXPECT_FALSE(player.sees("最大Lvです")) << "a player of a higher level may go on";
}

TEST_F(EquipWindowTest, MaterialsFillTheSlotsAndPromote) {
    open();
    int power = piece().power;
    for (int slot = 1; slot <= 6; slot++)
        player.server().order(Value::object({{"order", "give"}, {"no", slotNo(slot)}, {"qty", 2}}));
    // The server's gifts aren't known to the device until its items are loaded again, and the page
    // must be reopened to show them.
    localDBreload("items");
    player.frames(10);
    tap("back");
    tap(std::to_string(sword));
    tap("一括セット");
    tap("button_yes");
    // Slots count from 0 in the piece and from 1 in the master's columns, so both sides mean the
    // sixth.
    EXPECT_EQ(piece().slots[5].no, slotNo(6));
    tap("鍛錬");
    // The question doesn't have to come, so its absence is no failure.
    if (player.sees("button_yes")) tap("button_yes");
    EXPECT_TRUE(player.untilText("鍛錬完了", 1200));
    EXPECT_EQ(piece().color, 2);
    EXPECT_GT(piece().power, power);
}

TEST_F(EquipWindowTest, NewGoldOpensTheSkillsAgain) {
    open();
    auto exchange = [&] {
        // Lays the exchange over whatever page is open. The same steps run twice, with the page
        // left in between, so only that can make the results differ.
        makeGoldChargeView(*findView("mode_hero"));
        player.frames(40);
        tap("交換する");
        tap("batu");
        return player.untilText("最大 Lv", 60);
    };
    EXPECT_TRUE(exchange());
    tap("back");
    EXPECT_FALSE(exchange()) << "who has closed them is done with them";
}
