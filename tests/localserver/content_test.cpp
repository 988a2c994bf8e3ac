// The content hangs together: what one file names is there in another, and no word of it means something else
// to the client.
#include "localserver/battles.h"
#include "localserver/masters.h"
#include "localserver/own.h"
#include "localserver/scenes.h"
#include "localserver/sheets.h"
#include "localserver/stats.h"

#include <gtest/gtest.h>
#include <set>

using namespace localserver;

namespace {

const Content content(CONTENT_FOLDER);

const std::vector<const char*> masters = {"itemMasters",     "heroMasters",      "skillMasters",
                                          "campaignMasters", "equipSlotMasters", "heroSlotMasters",
                                          "advMasters",      "advTextMasters"};

void expectItems(const std::vector<int>& items, const std::string& where) {
    for (int item : items)
        EXPECT_FALSE(content.item(item).isAbsent()) << where << " names item " << item;
}

}  // namespace

TEST(Content, HoldsNoWordThatTheClientTakesForAVerdict) {
    auto expectNone = [](const std::string& text, const std::string& where) {
        for (const char* word : {"BAN", "error", "maintenanceMode", "no open", "MISS"})
            EXPECT_EQ(text.find(word), std::string::npos) << word << " in " << where << ": " << text;
    };
    for (const char* table : masters)
        for (const Value& row : masterRows(content, table))
            expectNone(row.dump(), table);
    for (const auto& file : std::filesystem::directory_iterator(content.folder()))
        if (file.path().extension() == ".json") expectNone(readFile(file.path()), file.path());
}

TEST(Content, StagesNameWhatIsThere) {
    for (const Value& stage : content.table("stages").rows) {
        std::string name = stage["no"].text("");
        for (int enemy : numbersIn(stage["waves"].text("")))
            EXPECT_GT(monsterSheet(content, enemy, 1, 1, 1)["maxhp"].whole(), 0) << name << " " << enemy;
        expectItems(numbersIn(stage["drops"].text("")), "stage " + name);
        const Value& node = content.table("nodes")[stage["mapno"].whole()];
        EXPECT_EQ(node["chapter"].whole(), stage["chapter"].whole()) << name;
        EXPECT_FALSE(content.table("chapters")[stage["chapter"].whole()].isAbsent()) << name;
    }
    for (const Value& event : content.table("events").rows)
        EXPECT_FALSE(content.table("stages")[event["stage"].whole()].isAbsent());
}

// Tools let fights run with these; a player's own hero in the same gear must be as strong.
TEST(Content, GivesSheetsAndWavesWithoutAPlayer) {
    Value plain = sheetOf(content, {.no = 10011, .lv = 30});
    Value armed = sheetOf(content, {.no = 10011, .lv = 30, .weapon = 70402, .armour = 1010003});
    EXPECT_GT(plain["atk"].whole(), 0);
    EXPECT_EQ(plain["equipArmor"].whole(), 0);
    EXPECT_GT(armed["def"].whole(), plain["def"].whole());
    EXPECT_EQ(armed["skill1power"].size(), 4u) << "the powers of the unique weapon's own skill";
    EXPECT_LE(armed["skill3lvColor"].whole(), levelsOfSkill);
    EXPECT_GT(sheetOf(content, {.no = 10011, .lv = 30, .promotions = 2})["atk"].whole(),
              plain["atk"].whole());
    EXPECT_TRUE(sheetOf(content, {.no = 10099}).isAbsent());
    EXPECT_TRUE(sheetOf(content, {.no = 20099}).isAbsent());
    Value boss = sheetOf(content, {.no = 20501, .lv = 12});
    EXPECT_EQ(boss["size"].text(""), "h");
    EXPECT_EQ(boss["skill1lvColor"].whole(), 4);

    Value waves = wavesOf(content, 103);
    ASSERT_EQ(waves.sequence().size(), 3u);
    EXPECT_EQ(waves["3"]["1"]["no"].whole(), 20501);
    EXPECT_TRUE(wavesOf(content, 999).isAbsent());
}

TEST(Content, ItemsCanBeWornFoundAndMade) {
    for (const Value& item : content.table("masters/itemMasters").rows) {
        int no = item["no"].whole();
        std::string name = item["name"].text("");
        EXPECT_TRUE(item["grade"].whole() >= 1 && item["grade"].whole() <= 5) << name;
        Value recipe = recipeOf(content, no);
        for (const Value& ingredient : recipe["recipe"].items())
            expectItems({ingredient["no"].whole()}, name);
        if (!isEquipment(no)) continue;
        bool isWearable = false;
        for (int hero = 10001; hero <= 10011; hero++)
            isWearable |= canWear(content, hero, no);
        EXPECT_TRUE(isWearable) << name;
        bool hasSkills = slotOf(no) != 1 || !skillRow(content, item["skillID"].whole()).isAbsent();
        EXPECT_TRUE(hasSkills) << name;
        for (const auto& [column, material] :
             materialsFor(content, Value::object({{"no", no}, {"color", 1}})).members())
            if (column.starts_with("slot")) expectItems({material.whole()}, name);
    }
    for (int unique : {10401, 20401, 20402, 30401, 40401, 40402, 50401, 50402, 70401, 70402, 70403, 1030303,
                       2030204, 29010001, 70001, 70011})
        expectItems({unique}, "the client");
    for (const auto& [key, shop] : content.page("shops").members())
        for (const Value& product : shop["goods"].items())
            expectItems({product["no"].whole()}, "shop " + key);
}

TEST(Content, ScenesShowOnlyFacesThatAreDrawn) {
    const std::map<std::string, std::set<std::string>> drawn = {{"pellyn", {"emi", "wara", "kana"}},
                                                                {"quenla", {"emi", "wara"}},
                                                                {"tobrie", {"emi", "wara"}},
                                                                {"hoverna", {"emi", "wara"}},
                                                                {"tulm", {""}},
                                                                {"10002", {"", "emi", "ika", "wara"}}};
    const std::set<std::string> heroFaces = {"", "emi", "ika"};
    std::set<int> numbers;
    for (const Value& row : masterRows(content, "advTextMasters")) {
        EXPECT_TRUE(numbers.insert(row["no"].whole()).second) << "scene twice: " << row["no"].whole();
        Value steps = Value::parse(row["data"].text(""));
        EXPECT_FALSE(steps.empty());
        std::set<std::string> present;
        for (const Value& step : steps.items()) {
            for (const Value& picture : step["newimg"].items()) {
                std::string who = picture["name"].text("");
                if (who == "bg") continue;
                present.insert(who);
                auto faces = drawn.find(who);
                EXPECT_TRUE(
                    (faces == drawn.end() ? heroFaces : faces->second).contains(picture["face"].text("")))
                    << row["no"].whole() << ": " << picture.dump();
            }
            for (const Value& speaker : step["pos"].items())
                EXPECT_TRUE(present.contains(speaker["name"].text("")))
                    << row["no"].whole() << ": nobody has brought in " << speaker.dump();
        }
    }
    for (int needed : {1001, 1002, 1003, 1004, 1235})
        EXPECT_TRUE(numbers.contains(needed)) << needed;
}

TEST(Content, SceneScriptBecomesSteps) {
    auto scenes = readScenes(
        "scene 5\nat 31 battleEnd\nenter pellyn left emi\npellyn wara jump: {name}、|やあ\n: 風。\n");
    ASSERT_EQ(scenes.size(), 1u);
    EXPECT_EQ(scenes[0].stage, 31);
    ASSERT_EQ(scenes[0].steps.size(), 2u);
    EXPECT_EQ(scenes[0].steps[0]["text"].text(""), "mastersname、￥ｎやあ");
    EXPECT_EQ(scenes[0].steps[0]["newimg"][1]["face"].text(""), "wara");
    EXPECT_EQ(scenes[0].steps[1].dump(), R"({"text":"風。"})");
}
