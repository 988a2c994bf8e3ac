/*
 * Checks thumbnails of items and heroes, their descriptions and names, and the lookups behind
 * them: item data, level limits, recipes and the mark on the heroes' tab. Tests fill
 * game.ITEMMASTER, game.HEROMASTER and local tables with a few rows, call one function and compare
 * its result. Drawings are judged by the file names of their pictures, so no pixels are compared.
 */
#include "engine/database.h"
#include "engine/files.h"
#include "engine/strings.h"
#include "server/local_store.h"
#include "server/master_rows.h"
#include "shell/game_state.h"
#include "tests/faults.h"
#include "tests/ui/toolkit.h"
#include "ui/description.h"
#include "ui/digits.h"
#include "ui/hero_notice.h"
#include "ui/hero_thumb.h"
#include "ui/item_thumb.h"

namespace {

class Thumbs : public Toolkit {
protected:
    // One item with every value the tests need, so that its type alone decides which of them are
    // shown. The price is text on purpose: callers must get a number out of it.
    static Value row(int type) {
        return Value::object({{"no", 7},
                              {"type", type},
                              {"grade", 3},
                              {"attribute", 2},
                              {"attackType", "m"},
                              {"price", "12345"},
                              {"value", 1000},
                              {"hit", 5},
                              {"atk", 120}});
    }
    // The pictures in the thumbnail, by file name.
    static int count(const Group& thumb, const std::string& file) {
        // Looks at direct children only and skips hidden pictures, so a mark that is merely made
        // invisible counts as absent.
        int found = 0;
        for (const auto& child : thumb.children())
            if (auto image = dynamic_cast<Image*>(child.get()))
                found += image->visible && image->file().ends_with(file);
        return found;
    }
};

}  // namespace

TEST_F(Thumbs, AnItemShowsWhatItsKindCarries) {
    struct Case {
        int type;
        ItemThumbStyle style;
        int attribute, magic, slot, stars, red;
    };
    // Style values override the row. Of 3 stars, evo 1 turns one red, which leaves 2 and 1; evo 5
    // with grade 2 gives 2 red ones, never more than the grade. An empty attackType acts like one
    // not given, while "none" hides the slot picture.
    const Case cases[] = {{1, {}, 1, 1, 0, 3, 0},
                          {1, {.attackType = "p", .evo = 1}, 1, 0, 0, 2, 1},
                          {101, {}, 1, 0, 1, 3, 0},
                          {101, {.attackType = ""}, 1, 0, 1, 3, 0},
                          {101, {.attackType = "none"}, 1, 0, 0, 3, 0},
                          {2401, {.type = 3, .attackType = "m"}, 0, 0, 0, 3, 0},
                          {1, {.grade = 2, .type = 0, .evo = 5}, 0, 1, 0, 0, 2}};
    for (const Case& each : cases) {
        game.ITEMMASTER[7] = row(each.type);
        auto thumb = makeItemThum(screen, 100, 100, 7, each.style);
        EXPECT_EQ(count(*thumb, "attribute/2.png"), each.attribute) << each.type;
        EXPECT_EQ(count(*thumb, "magic.png"), each.magic) << each.type;
        EXPECT_EQ(count(*thumb, "s_101.png"), each.slot) << each.type;
        EXPECT_EQ(count(*thumb, "thum_star.png"), each.stars) << each.type;
        EXPECT_EQ(count(*thumb, "thum_redstar.png"), each.red) << each.type;
    }
}

TEST_F(Thumbs, TheQuantityComesFromTheBag) {
    openLocalTable("items");
    addItem(7, 41);
    auto digits = [this](int no, std::optional<double> qty) {
        auto thumb = makeItemThum(screen, 100, 100, no, {.qty = qty, .ownQty = true});
        std::string text;
        for (const auto& child : thumb->children())
            if (auto group = std::dynamic_pointer_cast<Group>(child))
                for (const auto& digit : group->children())
                    text.insert(0, std::dynamic_pointer_cast<Image>(digit)->file().substr(14, 1));
        return text;
    };
    // The 41 in the bag win over the 3 in the style. Item 8 has no row in the bag, so the style's
    // quantity is shown, or no digits when there is none.
    EXPECT_EQ(digits(7, 3), "41");
    EXPECT_EQ(digits(8, 3), "3");
    EXPECT_EQ(digits(8, {}), "");
}

TEST_F(Thumbs, AHeroShowsHisRankAndMarks) {
    mayReport("missing picture");  // faces are downloads
    game.HEROMASTER[10001] = Value::object({{"no", 10001}, {"atb", "4"}, {"attackType", "m"}});
    // The number may come as text or as a number; both calls find the same hero. Attribute and
    // attack type are not in the style here and come from game.HEROMASTER.
    auto plain = makeHeroThum(screen, 0, 0, "10001", {.rank = 5, .color = 2});
    EXPECT_EQ(count(*plain, "thum_star.png"), 5);
    EXPECT_EQ(count(*plain, "attribute/4.png"), 1);
    EXPECT_EQ(count(*plain, "magic.png"), 1);
    // none() switches off the marks, but the frame for the lowest rank is still drawn.
    auto bare = makeHeroThum(screen, 0, 0, 10001, HeroThumbStyle::none());
    EXPECT_EQ(count(*bare, "attribute/4.png") + count(*bare, "magic.png"), 0);
    EXPECT_EQ(count(*bare, "rank_1.png"), 1);
}

TEST_F(Thumbs, LooksUpItemsInMemoryThenInTheTable) {
    game.ITEMMASTER[7] = row(7);
    // The table is registered in game.LOCALDB, where the lookup finds it after memory has failed.
    // Item 7 comes from memory, 8 from the table, and 9 is in neither and gets a bare placeholder
    // name.
    auto table = game.LOCALDB["itemMasters"] = Database::open(folder / "documents/itemMasters");
    table->run("CREATE TABLE itemMasters (no INTEGER, type INTEGER, name TEXT)");
    table->run("INSERT INTO itemMasters VALUES (8, 2901, 'x')");
    // weaponType and typeName are not in the row: they are worked out from its type, which is 7
    // like its number. The price arrives as a number although the row holds text.
    EXPECT_EQ(getITEMMASTER(7)["weaponType"].text(""), "knuckle");
    EXPECT_EQ(getITEMMASTER(7)["typeName"].text(""), "equip");
    EXPECT_TRUE(getITEMMASTER(7)["price"].isNumber());
    EXPECT_EQ(getITEMMASTER(8)["typeName"].text(""), "item");
    EXPECT_EQ(getITEMMASTER(9), Value::object({{"name", "アイテム"}}));
}

TEST_F(Thumbs, EquipmentGrowsWithThePlayersLevel) {
    const char* table = "lv,exp,unitlv\n1,0,2\n2,9,8\n3,20\n";
    struct Case {
        int level;
        const char* table;
        int highest;
    };
    // Level 2 has a unitlv of 8 in the table. Level 3 has a row without that column and level 25
    // has no row; both fall back to the player's level, but to no less than 10.
    for (Case each : {Case{5, "", 10}, {25, "", 25}, {2, table, 8}, {3, table, 10}, {25, table, 25}}) {
        game.LEVEL = each.level;
        // Written anew for each case. The result has to follow the file, so a table remembered
        // from an earlier call would fail the third case.
        writeFile(folders().downloads / "csv/lvexptable", each.table);
        EXPECT_EQ(getEquipLvMax(), each.highest) << each.level;
    }
}

TEST_F(Thumbs, DescribesItems) {
    EXPECT_EQ(makeDescription(row(203)), "物理攻撃力+120\n命中+5\n");
    // Half the price, rounded down and grouped: 12345 / 2 gives 6,172.
    EXPECT_EQ(makeDescription(row(2501)), "商人に6,172銀貨で売却ができる");
    EXPECT_EQ(makeDescription(row(2601)), "装備に使用すると1,000EXP獲得する");
    EXPECT_EQ(makeDescription(row(1103)), "鎧の昇華に必要となる専用素材");
    // A type without a description and an empty value both give empty text, not an error.
    EXPECT_EQ(makeDescription(row(250)), "");
    EXPECT_EQ(makeDescription({}), "");
}

TEST_F(Thumbs, StatsAndAttributesHaveNames) {
    // An unknown stat has an empty name, so nothing follows the second label.
    EXPECT_EQ(statLabel("hpRecover") + " " + statLabel("ac") + statLabel("none"), "HP回復 強靭度");
    auto attributes = getAttributionTable();
    // Attributes count from 1 to 6; there is no entry for 0.
    EXPECT_EQ(attributes.size(), 6u);
    EXPECT_EQ(attributes[1] + attributes[6], "火闇");
}

TEST_F(Thumbs, NumbersBelowZeroLoseTheirSignButInShops) {
    mayReport("missing picture");
    auto asksFor = [this](double number, const std::string& prefix) {
        // Each picture that cannot be found is noted in missingAssets(), so the entries added
        // during the call are the file names that were asked for, in drawing order.
        std::size_t known = missingAssets().size();  // this game has no digits
        drawNumOld(Group::make(screen), number, 0, 0, {.prefix = prefix});
        std::vector<std::string> asked(missingAssets().begin() + std::ptrdiff_t(known),
                                       missingAssets().end());
        return joined(asked, " ");
    };
    // Without a prefix the minus goes into the name of every digit and no sign is drawn. With the
    // shop prefix the digits are plain and the sign is a picture of its own, drawn last because
    // drawing runs from right to left.
    EXPECT_EQ(asksFor(-25, ""), "image/font/-5.png image/font/-2.png");
    EXPECT_EQ(asksFor(-3, "shop_"), "image/font/shop_3.png image/font/shop_-.png");
}

// 7 is a thing of its own, 8 is made of three 7, 9 of two 8 and one 5; 6 needs itself.
TEST_F(Thumbs, RecipesTellWhatCanBeMade) {
    // The recipe is JSON held as text inside the item, so it has to be parsed before its parts can
    // be counted.
    auto thing = [](const char* recipe, int level = 1) {
        return Value::object({{"type", 2401}, {"recipe", recipe}, {"equipLevel", level}});
    };
    game.ITEMMASTER = {{5, thing("")},
                       {6, thing(R"({"recipe":[{"no":6,"qty":1}]})")},
                       {7, thing("")},
                       {8, thing(R"({"recipe":[{"no":7,"qty":3}]})", 20)},
                       {9, thing(R"({"recipe":[{"no":8,"qty":2},{"no":5,"qty":1}]})")}};
    openLocalTable("items");
    struct Case {
        int sevens, eights, fives, item, level;
        Composition can;
    };
    using enum Composition;
    // Parts that are lacking may be made themselves: 9 needs two 8 and one 5, so six 7 and one 5
    // suffice, and five 7 do not. An item in the bag gives equip. Level 19 is below the 20 that
    // item 8 asks for, and level 0 leaves the level out. Item 6 needs itself and must end in none
    // without looping; item 4 is unknown.
    const Case cases[] = {{1, 0, 0, 7, 0, equip}, {0, 0, 0, 7, 0, none},          {3, 0, 0, 8, 0, craft},
                          {2, 0, 0, 8, 0, none},  {3, 0, 0, 8, 19, craftLvshort}, {0, 1, 0, 8, 20, equip},
                          {6, 0, 1, 9, 0, craft}, {6, 0, 0, 9, 0, none},          {5, 0, 1, 9, 0, none},
                          {0, 2, 1, 9, 0, craft}, {9, 9, 9, 6, 0, none},          {9, 9, 9, 4, 0, none}};
    for (const Case& each : cases) {
        // The bag is emptied first because addItem adds to what is there, and counts from earlier
        // cases would pile up.
        game.LOCALDB["items"]->run("DELETE FROM items");
        addItem(7, each.sevens);
        addItem(8, each.eights);
        addItem(5, each.fives);
        // each is a reference into the array, so the difference of the addresses is the index of
        // the case that failed.
        EXPECT_EQ(int(compositionCheck(each.item, each.level)), int(each.can)) << &each - cases;
    }
}

TEST_F(Thumbs, TheHeroesTabHasAMarkWhileSomebodyCanImprove) {
    openLocalTable("items");
    openLocalTable("heroes");
    game.HEROMASTER = {{10001, Value::object({{"no", 10001}})}, {20001, Value::object({{"no", 20001}})}};
    game.ITEMMASTER[70001] = Value::object({{"type", 2701}, {"soul", 10}});
    // Runs the check again and looks for its mark in the layer. The check has to take an old mark
    // away too, as the answer changes from true to false twice.
    auto isMarked = [this] {
        equipCheckFunc(a());
        return !gm->front_ui->children().empty();
    };
    EXPECT_FALSE(isMarked());
    addItem(70001, 10);
    EXPECT_TRUE(isMarked());  // he could be called
    insertRow("heroes", Value::object({{"no", 10001}, {"rank", 1}, {"lv", 1}}));
    // The same 10 that were enough to call him do not raise him from rank 1; with 20 the mark
    // returns. At rank 5 there is nothing left to raise, whatever the bag holds.
    EXPECT_FALSE(isMarked());
    addItem(70001, 10);
    EXPECT_TRUE(isMarked());  // and raised
    saveHero(10001, Value::object({{"rank", 5}}));
    EXPECT_FALSE(isMarked());
}
