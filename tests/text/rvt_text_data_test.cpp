/*
 * Checks how a text is found by number and language and how values are put into it, and that the
 * shipped table is complete. The fixture's tests go through getTextData(), whose folder and
 * language are global settings, so the fixture sets the folder first and puts both back
 * afterwards. Some of them replace the table by a small one written to a test folder. The last two
 * tests read the shipped table directly and compare its numbers, columns and places.
 */
#include "text/rvt_text_data.h"

#include "tests/engine/folder.h"
#include "tests/faults.h"
#include "text/text_table.h"

#include <fstream>
#include <gtest/gtest.h>

namespace {

// The tests run in the project's folder or in build/.
std::filesystem::path shippedFolder() {
    return std::filesystem::exists("data/text") ? "data/text" : "../data/text";
}

// First and last of every run of texts.
constexpr std::pair<int, int> numbersInUse[] = {
    {215, 218},       {10001, 10058},   {20001, 20002},   {30001, 30013},   {40001, 40003},
    {50001, 50005},   {60001, 60013},   {70001, 70021},   {80001, 80070},   {90001, 90034},
    {100001, 100040}, {110001, 110003}, {120001, 120007}, {130001, 130003}, {140001, 140009},
    {150001, 150015}, {160001, 160008}, {170001, 170016}, {180001, 180013}, {190001, 190008},
    {200001, 200021}, {210001, 210101}, {210103, 210121}, {220001, 220028}, {230001, 230048},
    {240001, 240089}, {250001, 250017}, {260001, 260008}, {270001, 270008}, {280001, 280001},
    {290001, 290006}, {300001, 300004}, {310001, 310040}, {320001, 320001}, {510001, 510004},
    {600001, 600167},
};

// "{1}より {2}個" gives "{1}{2}".
std::string placesOf(const std::string& text) {
    std::string places;
    // A place is taken as three characters, so numbers of one digit are assumed. Order and
    // repetition are kept, which makes "{2}{1}" differ from "{1}{2}".
    for (auto at = text.find('{'); at != text.npos; at = text.find('{', at + 1))
        places += text.substr(at, 3);
    return places;
}

class TextData : public testing::Test {
protected:
    TextData() { setTextFolder(shippedFolder()); }
    ~TextData() override {
        setTextFolder(shippedFolder());
        speak("ja");
    }

    void speak(const char* language) {
        // The function keeps only the pointer, so the string must outlive the setting. The
        // literals used here do.
        setTextLanguage([language] { return language; });
    }

    void useFile(std::string_view content) {
        auto folder = testFolder("texts");
        std::filesystem::create_directories(folder);
        // The stream is a temporary that is closed at the end of this statement, so the file is
        // complete before the folder is set.
        std::ofstream(folder / "texts.txt") << content;
        setTextFolder(folder);
    }
};

}  // namespace

TEST_F(TextData, PutsValuesIntoTheirPlaces) {
    struct Case {
        std::optional<int> id;
        Value::Items params;
        const char* text;
    };
    // Whole numbers lose their decimals, a missing value leaves its place empty and surplus values
    // are ignored. Inserted text isn't searched again: "{2}" given for the first place stays as it
    // is. Unknown numbers and a missing id give an empty text.
    const Case cases[] = {
        {10001, {}, "OK"},
        {10001, {1, 2}, "OK"},
        {90028, {3}, "スキップ 3回目"},
        {90028, {3.0, "more"}, "スキップ 3回目"},
        {90028, {2.5}, "スキップ 2.5回目"},
        {90028, {1e14}, "スキップ 1e+14回目"},
        {90028, {}, "スキップ 回目"},
        {600021, {5, 120}, "VIP5まで あと120"},
        {600021, {"{2}", "{1}"}, "VIP{2}まで あと{1}"},
        {600021, {" a\\n"}, "VIP a\\nまで あと"},
        {230034,
         {50, 10, 2},
         "50ジェイルを使って\nスキルポイントを10回復しますか？\n(今日は 2回 回復しています)"},
        {600162, {}, "を"},
        {0, {}, ""},
        {1001, {1}, ""},
        {-7, {}, ""},
        {std::nullopt, {}, ""},
    };
    for (auto& [id, params, text] : cases)
        EXPECT_EQ(getTextData(id, params), text) << id.value_or(-1);
}

TEST_F(TextData, FallsBackToTheNextLanguage) {
    useFile(R"(
1
  ja   J1
  zHs  S1
  zHt  T1
2
  ja   J2
  zHt  T2
3
  ja   J3
  spare  X3
4
  ja   J{1}
  id   {1}
)");
    struct Case {
        const char* language;
        const char* texts[4];
    };
    // zHs falls back to zHt and then to ja, so text 2 gives T2 and text 3 gives J3. Codes are
    // case-sensitive, and one that isn't known gets ja even where the table has such a column, as
    // with id and spare.
    const Case cases[] = {
        {"ja", {"J1", "J2", "J3", "J"}},    {"zHs", {"S1", "T2", "J3", "J"}},
        {"zHt", {"T1", "T2", "J3", "J"}},   {"id", {"J1", "J2", "J3", "J"}},
        {"zht", {"J1", "J2", "J3", "J"}},   {"", {"J1", "J2", "J3", "J"}},
        {"spare", {"J1", "J2", "J3", "J"}},
    };
    for (auto& [language, texts] : cases) {
        speak(language);
        for (int id = 1; id <= 4; ++id)
            EXPECT_EQ(getTextData(id), texts[id - 1]) << language;
    }
}

TEST_F(TextData, DamageCostsOnlyTheLinesItHits) {
    mayReport("is left out");
    mayReport("holds no texts");
    // Lines under an unreadable number belong to no text, not to the one before. Line ends with \r
    // are accepted, the second entry for 1 doesn't replace the first, and an empty ja is not
    // filled from zHt. The last line needs no line end.
    useFile(
        "  ja  nobody's\r\n1\r\n  ja  一\r\n2x\n  ja  lost\n99999999999\n  ja  lost\n3\n  ja\n  zHt  三\n"
        "1\n  ja  second\n\xff\xfe\n4\n  ja  {4}{1");
    EXPECT_EQ(getTextData(1), "一");
    EXPECT_EQ(getTextData(2), "");
    EXPECT_EQ(getTextData(3), "");
    EXPECT_EQ(getTextData(4, {7}), "{4}{1");
    setTextFolder("/nowhere");
    EXPECT_EQ(getTextData(1), "");
}

TEST(Texts, EveryNumberHasItsColumns) {
    const std::set<int> withoutTraditional{70009, 80067, 80068, 80069, 80070, 90019, 600162};
    auto table = readTextTable(shippedFolder() / "texts.txt");
    std::size_t count = 0;
    for (auto [first, last] : numbersInUse) {
        for (int id = first; id <= last; ++id, ++count) {
            // Looking up a missing number adds it with no columns, so it fails at ja below. The
            // size compared at the end therefore reveals only numbers outside the listed runs.
            auto& columns = table[id];
            // Only these texts need zHs as well; id / 10000 == 3 covers 30000 to 39999.
            bool isShownAtStart = id <= 218 || (id >= 10001 && id <= 10005) || id == 10017 || id / 10000 == 3;
            EXPECT_TRUE(columns.contains("ja")) << id;
            EXPECT_TRUE(columns.contains("zHt") || withoutTraditional.contains(id)) << id;
            EXPECT_TRUE(columns.contains("zHs") || !isShownAtStart) << id;
        }
    }
    EXPECT_EQ(table.size(), count);
}

TEST(Texts, AllLanguagesHaveTheSamePlacesForValues) {
    const std::set<std::string> inOrder{"", "{1}", "{1}{2}", "{1}{2}{3}"};
    for (auto& [id, columns] : readTextTable(shippedFolder() / "texts.txt")) {
        // The ja text sets the measure: its places must count up from {1} without gaps, and the
        // other languages must repeat them in the same order.
        auto expected = placesOf(columns.at("ja"));
        EXPECT_TRUE(inOrder.contains(expected)) << id;
        for (auto& [code, text] : columns) {
            bool mayLeaveItsValueOut = id == 600158 && code == "zHt";
            EXPECT_TRUE(placesOf(text) == expected || mayLeaveItsValueOut) << id << " " << code;
        }
    }
}
