// The first hour: a new player who only does what the game shows comes from the first line of the story to
// the home, also when the program is closed after every step, and when answers get lost.
#include "localserver/server.h"
#include "server/loaders.h"
#include "shell/game_state.h"
#include "tests/harness.h"

#include <gtest/gtest.h>

namespace {

// Taps in the spotlight, follows the arrows, and answers what is asked.
class Beginner {
public:
    void act(Harness& player) {
        constexpr std::pair<const char*, const char*> signs[] = {
            {"ネットワークエラー", "OK"},
            {"通信中", "待機"},
            {"音楽ファイル", "button_no"},
            {"Wi-Fi環境", "button_yes"},
            {"利用開始", "利用開始"},
            {"でよろしいですか", "button_yes"},
            {"が仲間になりました", "batu"},
            {"鍛錬完了", "batu"},
            {"AUTOモード", "AUTO"},
            {"touchstart", "touchstart"},
            {"start_camp", "start_camp"},
            {"startA", "startA"},
            {"復活しますか", "button_yes"},
            {"next", "next"},
            {"mix01", "mix01"},
        };
        auto place = [&](const char* what) { return placeIn(player, what); };
        if (player.view() == "mode_gacha_play" && player.tap("batu")) return;
        for (auto [sign, answer] : signs)
            if (player.sees(sign) && player.tap(answer)) return;
        if (auto mark = place("▼")) return player.tapAt(mark->x, std::min(mark->y + 28, 470.0));
        if (place("skip")) return player.tapAt(160, 430);
        if (player.sees("パーティ名を入力")) return enterName(player);
        // In a list of stages the arrow points up, on the map down.
        auto arrow = place("nextarrow");
        if (arrow && place("batu")) return player.tapAt(arrow->x, arrow->y - 34);
        if (place("tips2")) return player.tapAt(160, 120);
        if (arrow) return player.tapAt(arrow->x, arrow->y);
        player.tapAt(160, turn_++ % 2 ? 450 : 240);
    }

private:
    static std::optional<Seen> placeIn(const Harness& player, const std::string& what) {
        std::optional<Seen> topmost;
        for (const Seen& each : player.seen())
            if (each.text == what) topmost = each;
        return topmost;
    }
    static void enterName(Harness& player) {
        player.tapAt(160, 186);
        player.type("こむぎの灯");
        player.tap("決定");
    }

    int turn_ = 0;
};

enum class Trouble { none, closing, badLine };
constexpr std::array names = {"InOneGo", "WithTheProgramClosedAfterEachStep", "WithLostAnswers"};

// The server does its work, but the player hears nothing of it: every other wish, and all at once with a new
// step.
void loseAnswers(Harness& player, int act, bool isNewStep) {
    constexpr int all = 5;
    if (isNewStep)
        player.server().fail({.requests = all, .carriedOut = true});
    else if (act % 2)
        player.server().fail({.carriedOut = true});
}

class Tutorial : public testing::TestWithParam<Trouble> {};

}  // namespace

TEST_P(Tutorial, LeadsANewPlayerHome) {
    auto folder = std::filesystem::temp_directory_path() / ("velmora-tutorial-" + std::to_string(getpid()));
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder / "server");
    auto start = [&] {
        return std::make_unique<Harness>(Harness::Options{
            .documents = folder / "documents", .serverState = folder / "server", .hasTutorial = true});
    };
    auto player = start();
    constexpr int isOver = 10000, mostActs = 1500;
    int story = 0;
    Beginner beginner;
    for (int i = 0; i < mostActs && !(story == isOver && player->view() == "mode_home"); i++) {
        beginner.act(*player);
        player->frames(25);
        bool isNewStep = game.PLAYERSTORY > story;
        if (isNewStep) story = game.PLAYERSTORY;
        if (GetParam() == Trouble::badLine) loseAnswers(*player, i, isNewStep);
        if (GetParam() != Trouble::closing || !isNewStep) continue;
        player->frames(30);  // the server hears of it
        player.reset();
        player = start();
    }
    EXPECT_EQ(story, isOver);
    EXPECT_EQ(player->view(), "mode_home");
    std::vector<int> pieces;
    for (const Equip& piece : loadEquipsData())
        pieces.push_back(piece.no);
    std::ranges::sort(pieces);
    EXPECT_EQ(pieces, (std::vector{20001, 20002, 40001, 1020001, 2010004}))
        << "three brought by heroes, two drawn";
    EXPECT_EQ(game.GEM, 300) << "nothing of this costs any";
    player.reset();
    std::filesystem::remove_all(folder);
}

// All tabs are locked, so an empty room would hold him for good.
TEST(TutorialRoad, WhoeverIsRefusedOnItBeginsAgainAtTheTitle) {
    Harness player;
    player.play("mode_home", {.story = 2200, .flags = "[gacha1st]"});
    ASSERT_TRUE(player.untilView("mode_gacha"));
    player.frames(100);
    player.server().fail({.answer = {.body = R"({"result":"NG"})"}, .only = "t@tutoGacha"});
    player.open("mode_gacha");
    ASSERT_TRUE(player.untilText("ネットワークエラー"));
    player.tap("OK");
    EXPECT_TRUE(player.untilView("mode_title"));
}

TEST(TutorialRoad, ANameWhoseAnswerWasLostIsHisAllTheSame) {
    Harness player;
    player.play("mode_title_name", {.story = 2000, .flags = "[gacha1st]"});
    player.frames(90);
    for (bool isLost : {true, false}) {
        player.server().fail({.requests = isLost ? 100 : 0, .only = "t@changeName", .carriedOut = true});
        player.tapAt(160, 186);
        if (isLost) player.type("こむぎの灯");
        player.tap("決定");
        player.frames(60);
        player.tap("button_yes");
        player.frames(300);
    }
    EXPECT_NE(player.view(), "mode_title_name");
    EXPECT_EQ(game.NAME, "こむぎの灯");
}

INSTANTIATE_TEST_SUITE_P(, Tutorial, testing::Values(Trouble::none, Trouble::closing, Trouble::badLine),
                         [](const auto& each) { return std::string(names[std::size_t(each.param)]); });
