// The content hangs together: what one file names is there in another, and no word of it means something else
// to the client.
#include "art/catalogue.h"
#include "engine/files.h"
#include "localserver/check.h"
#include "localserver/masters.h"
#include "localserver/scenes.h"
#include "localserver/sheets.h"
#include "localserver/stats.h"
#include "tests/faults.h"
#include "tools/folders.h"

#include <fstream>
#include <gtest/gtest.h>
#include <unistd.h>

using namespace localserver;

namespace {

// Loaded once and shared by the tests that only read. A test that expects faults loads a Content
// of its own.
const Content content(contentFolder());

const std::vector<const char*> masters = {"itemMasters",     "heroMasters",      "skillMasters",
                                          "campaignMasters", "equipSlotMasters", "heroSlotMasters",
                                          "advMasters",      "advTextMasters"};

// Whether the build draws this picture or writes this music.
bool isMade(const std::string& path) {
    // Filled at the first call and kept, because the check asks for many paths and each set needs
    // the catalogue and the sound folders read through.
    static const std::set<std::string> files = [] {
        const std::filesystem::path project = projectFolder();
        std::set<std::string> made;
        for (const art::Picture& picture : art::readCatalogue(project / "art/pictures", project))
            made.insert(picture.path);
        for (auto [from, to] : {std::pair("music", "bgm"), std::pair("effects", "sound")})
            for (const auto& entry :
                 std::filesystem::recursive_directory_iterator(project / "art/sound" / from)) {
                // The path below the source folder is kept and only its root and extension change:
                // art/sound/music/gachaHall with any extension becomes bgm/gachaHall.wav.
                auto name = entry.path().lexically_relative(project / "art/sound" / from);
                made.insert((to / name.replace_extension("wav")).generic_string());
            }
        return made;
    }();
    return files.contains(path);
}

std::vector<Scene> scenesIn(std::string_view text) { return readScenes(content, text, "wood.txt"); }

}  // namespace

TEST(Content, HoldsNoWordThatTheClientTakesForAVerdict) {
    // The search takes no heed of word borders, so a longer word such as "URBAN" would be caught
    // as well. Upper and lower case do matter.
    auto expectNone = [](const std::string& text, const std::string& where) {
        for (const char* word : {"BAN", "error", "maintenanceMode", "no open", "MISS"})
            EXPECT_EQ(text.find(word), std::string::npos) << word << " in " << where << ": " << text;
    };
    for (const char* table : masters)
        for (const Value& row : masterRows(content, table))
            expectNone(row.dump(), table);
    // Covers the JSON files directly in the folder; those in its subfolders are not visited, and
    // tables reach the check through the rows above.
    for (const auto& file : std::filesystem::directory_iterator(content.folder()))
        if (file.path().extension() == ".json") expectNone(readFile(file.path()).value(), file.path());
}

TEST(Content, NamesOnlyWhatIsThere) {
    // One failure for each fault, so a single run names everything that has to be mended.
    for (const std::string& fault : contentFaults(content, isMade))
        ADD_FAILURE() << fault;
}

TEST(Content, HasABodyForEveryMonster) {
    const std::filesystem::path made = outputFolder() / "app/data/chara";
    // Looks at the files the build has put out, not at their sources. The skeleton record has to
    // stay first in the list, since the loop stops at a monster's first missing file.
    for (const Value& monster : content.table("monsters").rows)
        for (auto [record, source] :
             {std::pair("c_data.json", "skeletons/"), std::pair("m_data.json", "beasts/"),
              std::pair("voicefile.json", "voices.txt")}) {
            std::string no = monster["no"].text("");
            if (std::filesystem::exists(made / no / record)) continue;
            ADD_FAILURE() << "monster " << no << ": art/motion/" << source << " doesn't name him";
            break;  // without a skeleton he has no voice either
        }
}

TEST(Content, ASlipOfThePenIsFound) {
    mayReport(".csv: ");
    mayReport("1-wood.txt:");
    // The process id keeps two runs at the same time out of each other's folder.
    auto folder = std::filesystem::temp_directory_path() / ("content_test_" + std::to_string(getpid()));
    // One mistake: the file it is in, the text to be replaced, what takes its place, and a piece
    // of the message that must come of it.
    struct Slip {
        const char *file, *right, *wrong, *fault;
    };
    // Every `right` must occur in its file, or the replacement throws. Only the first place is
    // changed, so a leading line break, as in "\n31,", makes sure that a row's number is hit and
    // not a field within a row.
    for (const Slip& slip :
         {Slip{"appMasters.json", "gachaHall", "gachahall", "no file bgm/gachahall.wav"},
          Slip{"stages.csv", "20501!", "20599!", "no 20599 in monsters"},
          Slip{"nodes.csv", "city01", "city77", "no file image/document/map/city77.png"},
          Slip{"events.csv", "adv 1105", "adv 1999", "no scene 1999"},
          Slip{"scenes/1-wood.txt", "hoverna wara", "hovrna wara", "brought in hovrna"},
          Slip{"scenes/1-wood.txt", "pellyn jump", "pellyn jmup", "no face or movement is called jmup"},
          Slip{"gacha.json", "\"4\": 20", "\"4\": 21", "its rates make 101"},
          Slip{"missions.csv", "26010001", "26990001", "no item 26990001"},
          Slip{"missions.csv", "money", "monny", "no reward is called monny"},
          Slip{"missions.csv", "battle,3", "batle,3", "nobody can do batle"},
          Slip{"missions.csv", "stage103", "stage199", "nobody can do stage199"},
          Slip{"missions.csv", "daily", "dayly", "no group dayly"},
          Slip{"missions.csv", "d01", "d02", "mission d02: stands there twice"},
          Slip{"loginbonus.json", "gemfree", "gemfre", "no reward is called gemfre"},
          Slip{"stages.csv", "\n31,", "\n21,", "stages.csv: number used twice: 21"},
          Slip{"missions.csv", "d01,daily,", "d01,", "missions.csv: wrong number of fields: d01"},
          Slip{"stages.csv", "21,1,20,", "21,1,2o,", "stages.csv 21: mapno is no number: 2o"},
          Slip{"stages.csv", ",stamina,", ",staminna,", "stages.csv: no column is called staminna"},
          Slip{"monsters.csv", ",front,", ",frnt,", "line is none of front|middle|back: frnt"},
          Slip{"ordealStages.csv", ",魔法だけが届く。", ",", "ordeal 1014: has rules without words"},
          Slip{"events.csv", "move", "mvoe", "event 1: no step is called mvoe"},
          Slip{"monsters.csv", "20035,", "20935,", "no file image/document/chara_thum/20935.png"},
          Slip{"masters/heroMasters.csv", "20035,", "20935,", "no 20035 in masters/heroMasters"}}) {
        // Each slip starts from a fresh copy, so that a message can't stem from the one before.
        std::filesystem::copy(contentFolder(), folder, std::filesystem::copy_options::recursive);
        std::string text = readFile(folder / slip.file).value();
        text.replace(text.find(slip.right), std::strlen(slip.right), slip.wrong);
        // The stream is a temporary and closes at the end of this statement, so the whole text is
        // on disk when Content reads it.
        std::ofstream(folder / slip.file) << text;
        std::vector<std::string> faults = contentFaults(Content(folder), isMade);
        std::filesystem::remove_all(folder);
        // One slip can bring further faults along, so the expected one only has to be among them.
        EXPECT_TRUE(std::ranges::any_of(faults, [&](const std::string& fault) {
            return fault.find(slip.fault) != std::string::npos;
        })) << slip.fault;
    }
}

// Tools let fights run with these; a player's own hero in the same gear must be as strong.
TEST(Content, GivesSheetsAndWavesWithoutAPlayer) {
    // Fields left out keep their defaults, which here means no armour, as the 0 below shows.
    Value plain = sheetOf(content, {.no = 10011, .lv = 30});
    // The same hero and level as above, so whatever differs comes from the gear.
    Value armed = sheetOf(content, {.no = 10011, .lv = 30, .weapon = 70402, .armour = 1010003});
    EXPECT_GT(plain["atk"].whole(), 0);
    EXPECT_EQ(plain["equipArmor"].whole(), 0);
    EXPECT_GT(armed["def"].whole(), plain["def"].whole());
    EXPECT_EQ(armed["skill1power"].size(), 4u) << "the powers of the unique weapon's own skill";
    EXPECT_LE(armed["skill3lvColor"].whole(), levelsOfSkill);
    EXPECT_GT(sheetOf(content, {.no = 10011, .lv = 30, .promotions = 2})["atk"].whole(),
              plain["atk"].whole());
    // A number that no table knows gives an absent value and no half-filled sheet, for heroes and
    // monsters alike.
    EXPECT_TRUE(sheetOf(content, {.no = 10099}).isAbsent());
    EXPECT_TRUE(sheetOf(content, {.no = 20099}).isAbsent());
    Value boss = sheetOf(content, {.no = 20501, .lv = 12});
    EXPECT_EQ(boss["size"].text(""), "h");
    EXPECT_EQ(boss["skill1lvColor"].whole(), 4);

    // Waves and places in them are keyed by numbers written as text and counted from 1, so this is
    // the first monster of the third and last wave.
    Value waves = wavesOf(content, 103);
    ASSERT_EQ(waves.sequence().size(), 3u);
    EXPECT_EQ(waves["3"]["1"]["no"].whole(), 20501);
    EXPECT_TRUE(wavesOf(content, 999).isAbsent());
}

TEST(Content, HasWhatTheClientNamesItself) {
    // The client asks for these by itself, so a row can be needed even where no other table
    // mentions it.
    for (int item : {10401, 20401, 20402, 30401, 40401, 40402, 50401, 50402, 70401, 70402, 70403, 1030303,
                     2030204, 29010001, 70001, 70011})
        EXPECT_FALSE(content.item(item).isAbsent()) << item;
}

TEST(Content, SceneScriptBecomesSteps) {
    // Only spoken lines become steps. What stands between them, such as enter and face, is
    // gathered into the step of the next line, so five directions make two steps here.
    auto scenes = scenesIn(
        "scene 5\nat 31 battleEnd\nenter pellyn left emi\npellyn wara jump: {name}、|やあ\n"
        "face pellyn kana\n: 風。\n");
    ASSERT_EQ(scenes.size(), 1u);
    EXPECT_EQ(scenes[0].stage, 31);
    ASSERT_EQ(scenes[0].steps.size(), 2u);
    // {name} turns into the word that the client replaces by the player's name, and | into its
    // sign for a line break.
    EXPECT_EQ(scenes[0].steps[0]["text"].text(""), "mastersname、￥ｎやあ");
    // She enters with emi, but the line she speaks in the same step says wara, and the later word
    // wins.
    EXPECT_EQ(scenes[0].steps[0]["newimg"][1]["face"].text(""), "wara");
    // A later step holds only what changes: a new face, but no place, as nobody has moved.
    EXPECT_EQ(scenes[0].steps[1]["newimg"].dump(), R"([{"name":"pellyn","face":"kana"}])");
    EXPECT_FALSE(scenes[0].steps[1].has("pos"));
}

TEST(Content, TellsTheLineOfAFaultyStageDirection) {
    mayReport("wood.txt:");
    // Faults gather in the Content they are found with, and the list is compared as a whole, so it
    // must start out empty.
    Content faulty(contentFolder());
    readScenes(faulty,
               "scene 5\nat 31 batleEnd\nenter pellyn lfet\nmuisc hush\n\npellyn wara jmup: やあ\n"
               "enter pelyn left\n",
               "wood.txt");
    EXPECT_EQ(faulty.faults(),
              (std::vector<std::string>{"wood.txt:2: nobody knows what this means: at 31 batleEnd",
                                        "wood.txt:3: nobody knows what this means: enter pellyn lfet",
                                        "wood.txt:4: nobody knows what this means: muisc hush",
                                        "wood.txt:6: no face or movement is called jmup",
                                        "wood.txt:7: speakers.csv has nobody called pelyn"}));
}

TEST(Content, LightsWhoeverSpeaks) {
    Value steps =
        scenesIn("scene 5\nenter 10001 left\nenter 10002 right\n10001: 一\n10002: 二\n: 三\n")[0].steps;
    // People are numbered in the order they entered: 0 is 10001 and 1 is 10002.
    auto light = [&](int step, int person) { return steps[step]["color"][person]["params"][0].num(0); };
    EXPECT_GT(light(0, 0), light(0, 1));
    EXPECT_LT(light(1, 0), light(1, 1));
    // Nobody speaks the third line, so neither of the two may stand out.
    EXPECT_EQ(light(2, 0), light(2, 1));
}

TEST(Content, MakesRoomForAThirdSpeaker) {
    Value steps = scenesIn(
                      "scene 5\nenter 10001 left\nenter 10002 right\n: 一\n"
                      "enter pellyn middle\n: 二\n")[0]
                      .steps;
    // The first step places people with newimg, while later moves stand in transition, so the two
    // must be read from different parts.
    auto placeAtFirst = [&](int person) { return steps[0]["newimg"][person]["params"]["x"].num(0); };
    auto placeLater = [&](int person) { return steps[1]["transition"][person]["params"]["x"].num(0); };
    // Left goes further left and right further right, which frees the middle for the newcomer.
    EXPECT_LT(placeLater(0), placeAtFirst(0));
    EXPECT_GT(placeLater(1), placeAtFirst(1));
}
