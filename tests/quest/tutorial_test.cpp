// The first hour: a new player who only does what the game shows comes from the first line of the story to
// the home, also when the program is closed after every step.
#include "localserver/server.h"
#include "shell/game_state.h"
#include "tests/harness.h"

#include <gtest/gtest.h>

namespace {

// Taps in the spotlight, follows the arrows, and answers what is asked.
class Beginner {
public:
    void act(Harness& player) {
        constexpr std::pair<const char*, const char*> signs[] = {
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
        if (arrow) return player.tapAt(arrow->x, arrow->y + 70);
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

class Tutorial : public testing::TestWithParam<bool> {};

}  // namespace

TEST_P(Tutorial, LeadsANewPlayerHome) {
    bool closesAfterEachStep = GetParam();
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
        if (game.PLAYERSTORY <= story) continue;
        story = game.PLAYERSTORY;
        if (!closesAfterEachStep) continue;
        player->frames(30);  // the server hears of it
        player.reset();
        player = start();
    }
    EXPECT_EQ(story, isOver);
    EXPECT_EQ(player->view(), "mode_home");
    player.reset();
    std::filesystem::remove_all(folder);
}

INSTANTIATE_TEST_SUITE_P(, Tutorial, testing::Bool(), [](const auto& each) {
    return each.param ? "WithTheProgramClosedAfterEachStep" : "InOneGo";
});
