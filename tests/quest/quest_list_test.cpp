// The list of quests, over the home: where its rows come from, and what a row does with its time.
#include "quest/quest_list.h"

#include "localserver/server.h"
#include "shell/game_master.h"
#include "shell/view.h"
#include "tests/played.h"

namespace {

class QuestLists : public PlayedTest {
protected:
    QuestLists() {
        player.play("mode_home", {});
        player.frames(90);
    }

    // Empties told first, so that what it holds afterwards stems from this list alone: "built"
    // once the rows are there, then one entry for each choice.
    void show(QuestListOptions options) {
        told.clear();
        list = makeCampainListWindow(
            *gameMaster().nowView(), std::move(options),
            [this](const QuestChoice& choice) {
                // Number and name run together, so that one text such as "3海" proves both the
                // place of the row and the data that came with it.
                told.push_back(std::to_string(choice.index) + choice.selectData["name"].text(""));
            },
            [this] { told.push_back("built"); });
        player.frames(1);
    }
    static Value named(const char* id, const char* name) {
        return Value::object({{"id", id}, {"name", name}, {"open", 1}});
    }

    Ref<Group> list;
    std::vector<std::string> told;
};

}  // namespace

TEST_F(QuestLists, TakeTheirRowsFromWhereTheyAre) {
    struct Case {
        QuestListOptions options;
        std::string shows;
    };
    // Rows may also come as an object, whatever its keys are.
    Value anyKeys = Value::object({{"b", named("1", "あとの道")}, {"a", named("2", "さきの道")}});
    for (const auto& [options, shows] :
         {Case{{.listDatas = Value::list({named("1", "ひとつの道")})}, "ひとつの道"},
          Case{{.listDatas = anyKeys}, "さきの道"}, Case{{.db = "ordealMasters"}, "刃とぎの月曜"},
          Case{{.db = "mainCampaign"}, "森の入口"}, Case{{.title = "どこでもない"}, "クエスト名"}}) {
        show(options);
        player.frames(30);
        EXPECT_TRUE(player.sees(shows)) << shows;
        EXPECT_EQ(told, std::vector<std::string>{"built"}) << shows;
    }
    // Still the list of the last case, which has neither rows nor a source and yet is built under
    // its title. The row of the case before it must be gone.
    EXPECT_TRUE(player.sees("どこでもない"));
    EXPECT_FALSE(player.sees("森の入口")) << "there is one list at a time";

    // Refuses the request for the map alone. The player reads the server's words, and "built" is
    // never told.
    player.server().fail(
        {.answer = {.body = R"({"result":"NG","messe":"地図がありません"})"}, .only = "t@map"});
    show({.db = "mainCampaign"});
    player.frames(10);
    EXPECT_TRUE(player.sees("地図がありません"));
    EXPECT_TRUE(told.empty());
}

TEST_F(QuestLists, ChooseWhatIsTappedOrMeantFromTheStart) {
    // Two rows share the id "2". The start from autoPush takes the later one, and indexes count
    // from 1, hence "3海".
    Value rows = Value::list({named("1", "森"), named("2", "川"), named("2", "海")});
    show({.listDatas = rows, .autoPush = "2"});
    EXPECT_EQ(told, (std::vector<std::string>{"built", "3海"}));
    show({.listDatas = rows, .backFunc = [this] { told.push_back("back"); }});
    player.tap("川");
    player.frames(30);
    EXPECT_EQ(told.size(), 1) << "the rows are still on their way";
    tap("川");
    tap("back");
    EXPECT_EQ(told, (std::vector<std::string>{"built", "2川", "back"}));
    EXPECT_FALSE(alive(list));
}

TEST_F(QuestLists, CountDownToTheLastSecond) {
    struct Case {
        int open;
        const char *prefix, *picture;
    };
    // An open row counts down to its end and is then locked, a closed one counts down to its
    // opening and is then unlocked.
    for (auto [open, prefix, picture] :
         {Case{1, "終了まで ", "base_locked"}, Case{0, "あと ", "base_unlock"}}) {
        Value row = named("1", "森");
        row.set("open", open);
        row.set("last", 2);
        show({.listDatas = Value::list({row})});
        // With the frame in show this is frame 21, and the next looks are at 81 and 141. At 60
        // frames a second each falls well inside a second of its own, away from the moment the
        // text changes.
        player.frames(20);
        for (const char* time : {"00:02", "00:01", "00:00"}) {
            EXPECT_TRUE(player.sees(prefix + std::string(time)));
            EXPECT_FALSE(player.sees(picture));
            player.frames(60);
        }
        EXPECT_FALSE(player.sees(prefix));
        EXPECT_TRUE(player.sees(picture));
    }
}
