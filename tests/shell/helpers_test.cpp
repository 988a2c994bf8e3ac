/*
 * Checks helpers that need no running game: small stored values, level tables, the removal of
 * local data, text and number formatting, dumps, particle descriptions and settings. Tests that
 * touch files share a fixture which empties one test folder and passes it as all three program
 * folders. The others call functions on fixed texts and compare the results. The server number in
 * the global game selects which stored values are seen, so tests set it before they save or load.
 */
#include "engine/database.h"
#include "engine/files.h"
#include "engine/log.h"
#include "shell/dumps.h"
#include "shell/game_state.h"
#include "shell/local_data.h"
#include "shell/particles.h"
#include "shell/setting.h"
#include "shell/small_files.h"
#include "shell/text_helpers.h"
#include "shell/words.h"
#include "tests/engine/folder.h"

#include <gtest/gtest.h>

namespace {

class SmallFiles : public testing::Test {
protected:
    SmallFiles() {
        // Emptied before a test and not after it, so the files of a failed run can still be looked
        // at.
        std::filesystem::remove_all(folder);
        setFolders({folder, folder, folder});
    }
    // The global game outlives the fixture; assigning an empty one drops the server number and the
    // open tables.
    ~SmallFiles() override { game = {}; }

    const std::filesystem::path folder = testFolder("small_files");
};

using Texts = std::vector<std::string>;

}  // namespace

TEST_F(SmallFiles, KeepValuesForAllServersOrForOne) {
    EXPECT_EQ(dataLoadSys("bspd"), "");
    dataSaveSys("bspd", 0);
    game.SERVER_NO = 1;
    // A value for one server is kept apart from the common one of the same name. Server 1 then
    // reads 2, while server 2 gets an empty text and not the common 0.
    dataSaveSys("bspd", 2, true);
    EXPECT_EQ(readFile(folder / "server_1\\bspd"), "2");
    EXPECT_EQ(dataLoadSys("bspd", true), "2");
    game.SERVER_NO = 2;
    EXPECT_EQ(dataLoadSys("bspd", true), "");
    EXPECT_EQ(dataLoadSys("bspd"), "0");
    // Only the pair \r\n becomes \n; a lone \r stays.
    dataSaveSys("msg", "a\r\nb\rc\n");
    EXPECT_EQ(dataLoadSys("msg"), "a\nb\rc\n");
}

TEST_F(SmallFiles, LevelTablesAreReadByLevelAndColumn) {
    EXPECT_TRUE(csv_to_keyedArray("teamlv").empty());
    for (const char* lineEnd : {"\n", "\r\n", "\r"}) {
        std::string text;
        // The third cell of the first row has no column name, and the row "25" lacks its second
        // cell, so level 2 has no unitlv key. Levels count from 1 in the order of the rows.
        for (const char* line : {"exp,unitlv", "10,5,surplus", "25", "", "99,9"})
            text += std::string(line) + lineEnd;
        // The table asked for as teamlv is read from the file lvexptable.
        writeFile(folders().downloads / "csv/lvexptable", text);
        auto levels = csv_to_keyedArray("teamlv");
        ASSERT_EQ(levels.size(), 2u);  // an empty line ends the table
        EXPECT_EQ(levels[1]["exp"].whole(), 10);
        EXPECT_EQ(levels[1]["unitlv"].whole(), 5);
        EXPECT_EQ(levels[2]["exp"].whole(), 25);
        EXPECT_FALSE(levels[2].has("unitlv"));
    }
    // Unlike the level table, this reader skips an empty line and goes on.
    EXPECT_EQ(csv_to_array("a,b\n\nc\r\n"), (std::vector<Texts>{{"a", "b"}, {"c"}}));
}

TEST_F(SmallFiles, ANewPlayerKeepsPicturesButNoTables) {
    game.SERVER_NO = 1;
    auto tables = folder / "server_1/dbdata";
    std::filesystem::create_directories(tables);
    for (const char* table : {"items", "itemMasters"}) {
        game.LOCALDB[table] = Database::open(tables / table);
        game.LOCALDB[table]->run("CREATE TABLE t (a)");
    }
    // A text under loadfilesCheck5 protects loadfilesTime5. Number 12 has no such text, so its
    // time falls to 0, and so does that of 5 once the text is emptied.
    dataSaveSys("loadfilesCheck5", "{\"1\":2}");
    dataSaveSys("loadfilesTime5", 77);
    dataSaveSys("loadfilesTime12", 77);
    removeLocalData();
    EXPECT_EQ(dataLoadSys("loadfilesTime5"), "77");
    EXPECT_EQ(dataLoadSys("loadfilesTime12"), "0");
    EXPECT_FALSE(std::filesystem::exists(tables / "items"));
    EXPECT_TRUE(std::filesystem::exists(tables / "itemMasters"));
    EXPECT_EQ(game.LOCALDB.size(), 1u);
    dataSaveSys("loadfilesCheck5", "");
    removeLocalData();
    EXPECT_EQ(dataLoadSys("loadfilesTime5"), "0");
}

TEST(TextHelpers, CutAndCount) {
    // Empty pieces are kept, also after a last separator, and an empty text gives one empty piece.
    EXPECT_EQ(split("a,,b,", ","), (Texts{"a", "", "b", ""}));
    EXPECT_EQ(split("", ","), Texts{""});
    EXPECT_EQ(stringCount("a\nb\n\n", "\n"), 3);
    EXPECT_EQ(subString("a[b]c[d]", "[", "]"), "b");
    // The number picks the pair of marks, counted from 1. Where no closing mark follows the
    // opening one, the whole text comes back.
    EXPECT_EQ(subString("a[b]c[d]", "[", "]", 2), "d");
    EXPECT_EQ(subString("a]b[c", "[", "]"), "a]b[c");
    EXPECT_EQ(utf8len("日本a"), 3);
    // Neither byte is valid UTF-8 here, and each counts as one character.
    EXPECT_EQ(utf8len("\x80\xff"), 2);
    EXPECT_EQ(utf8sub("日本a", 1, 2), "日本");
    // A negative position counts from the end.
    EXPECT_EQ(utf8sub("日本a", -2), "本a");
}

TEST(TextHelpers, FormsHoldOnlyLettersDigitsAndPercents) {
    // A line feed is sent as the pair %0D%0A and a space as a plus.
    EXPECT_EQ(escape("a b/c\n"), "a+b%2Fc%0D%0A");
    EXPECT_EQ(escape("日-_.~*"), "%E6%97%A5%2D%5F%2E%7E%2A");
}

TEST(Utilities, WordsAndNumbers) {
    EXPECT_EQ(getWord("money"), "銀貨");
    EXPECT_EQ(getWord("gem", 1), "G");
    EXPECT_EQ(getWord("attribute", 3), "雷");
    EXPECT_EQ(getWord("attribute", 7) + getWord("none"), "");
    EXPECT_EQ(number_format(1234567), "1,234,567");
    EXPECT_EQ(number_format(999), "999");
    // Halves round upwards, so 2.5 gives 3 but -2.5 gives -2. A negative value that rounds to zero
    // loses its sign.
    EXPECT_EQ(number_format(2.5), "3");
    EXPECT_EQ(number_format(-2.5), "-2");
    EXPECT_EQ(number_format(-0.2), "0");
    EXPECT_EQ(number_format(1234.5, 2), "1,234.50");
    // The fourth argument stands before the digits; the fifth encloses a negative number in place
    // of the minus.
    EXPECT_EQ(number_format(-1234, 0, "¥", "()"), "(¥1,234)");
    // A space gives true, in half or full width; an empty text gives false.
    EXPECT_TRUE(ngWordCheck("a b") && ngWordCheck("名　前"));
    EXPECT_FALSE(ngWordCheck("") || ngWordCheck("名前"));
}

TEST(Utilities, TellWhichSignsAreNeitherDigitsNorLetters) {
    char other = 0;
    // isHanAlpha accepts digits too. On failure the sign that caused it goes to the pointer, which
    // may be left out.
    EXPECT_TRUE(isHanAlphaNum("0129") && isHanAlpha("aZ09"));
    EXPECT_FALSE(isHanAlphaNum("12a4", &other));
    EXPECT_EQ(other, 'a');
    EXPECT_FALSE(isHanAlpha("a_b", &other));
    EXPECT_EQ(other, '_');
    EXPECT_FALSE(isHanAlpha("名"));
}

TEST(Utilities, DumpsAreWrittenInTheSimulatorOnly) {
    Value value = Value::parse(R"({"no":7,"name":"a","in":{"deep":{"deeper":{"deepest":1}}}})");
    auto written = [&value](void (*dump)(const Value&)) {
        testing::internal::CaptureStdout();
        dump(value);
        return testing::internal::GetCapturedStdout();
    };
    EXPECT_EQ(written(pr), "");
    // The switch holds for the whole process, so it is turned off again below, or later tests
    // would run with dumps on.
    setConsole(true);
    EXPECT_EQ(written(pr),
              "(table)\nno: (number) 7\nname: (text) a\nin: (table)\n\tdeep: (table)\n"
              "\t\tdeeper: (table)\n\t\t\tdeepest: (number) 1\n");
    EXPECT_NE(written(var_dump).find("no: (number) 7  name: (text) a  \n"), std::string::npos);
    // This dump stops at a fixed depth: deeper, the third table down, is named but its content is
    // not.
    std::string shallow = written(print_ro);
    EXPECT_NE(shallow.find("deeper"), std::string::npos);
    EXPECT_EQ(shallow.find("deepest"), std::string::npos);
    setConsole(false);
    EXPECT_EQ(typeof(Value::object({{"_NAME", "hero"}})) + " " + typeof(true), "hero flag");
}

TEST(Particles, AreReadFromElementsAndAttributes) {
    // Keys join element and attribute, as in startColorRed or gravityx, while an attribute called
    // value adds nothing to the name. The life span of 0 becomes 1 and is stored under a second
    // spelling as well, and of the two speeds the readable 12.5 remains.
    Value table = readParticles(R"(<?xml version="1.0"?>
        <particleEmitterConfig version="2">
          <texture name="texture.png" data="H4sI"/>
          <gravity x="0" y="-100"/>
          <startColor red="1" alpha="0.5"></startColor>
          <particleLifeSpan value="0.0"/>
          <speed value="fast"/>
          <speed value="12.5"/>
        </particleEmitterConfig>)");
    EXPECT_EQ(table, Value::object({{"textureName", "texture.png"},
                                    {"gravityx", 0},
                                    {"gravityy", -100},
                                    {"startColorRed", 1},
                                    {"startColorAlpha", 0.5},
                                    {"particleLifeSpan", 1},
                                    {"speed", 12.5},
                                    {"particleLifespan", 1}}));
}

TEST(Particles, TagsWithoutEndCostNoTime) {
    std::string nonsense;
    // No tag here ever closes. A search to the end of the text from each of the 100,000 starts
    // would take about ten thousand million steps, far beyond the limit of two seconds.
    for (int i = 0; i < 100'000; i++)
        nonsense += "<a";
    std::clock_t start = std::clock();
    readParticles(nonsense);
    EXPECT_LT(std::clock() - start, 2 * CLOCKS_PER_SEC);
}

TEST_F(SmallFiles, SettingsComeFromOneFile) {
    writeFile(folder / "data/setting.json",
              R"({"AppVersion":"1.0.4","server":"http://game:1","loginServer":"http://login:2"})");
    readSetting();
    EXPECT_EQ(setting().url_main, "http://game:1/php/dbioa.php");
    EXPECT_EQ(setting().url_login, "http://login:2/php/login.php");
    EXPECT_NE(setting().url_php.find(setting().url_main_name), std::string::npos);
    EXPECT_EQ(setting().equipskey.size(), 71u);
    EXPECT_EQ(setting().equipskey.back(), "viewflag");
    EXPECT_TRUE(setting().equipsFields.starts_with("id, mid, ") &&
                setting().equipsFields.ends_with(", viewflag"));
    // An address passed in takes the place of the server named in the file.
    readSetting("http://other");
    EXPECT_EQ(setting().url_php, "http://other/php/");
    EXPECT_EQ(setting().url_main_name, "other");
}
