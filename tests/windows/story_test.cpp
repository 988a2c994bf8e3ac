// Story scenes, over the home and in a campaign fight, as a player reads them.
#include "localserver/server.h"
#include "server/local_store.h"
#include "server/request.h"
#include "shell/bgm.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "tests/faults.h"
#include "tests/harness.h"
#include "windows/story/story_player.h"

#include <gtest/gtest.h>

namespace {

// How long a scene takes to appear and to leave. Checks that come sooner would look at a scene
// still in motion.
constexpr int opening = 32, closing = 34;  // frames

class Story : public testing::Test {
protected:
    void SetUp() override { player.play("mode_home", {}); }

    // Starts a scene over the home screen and waits until it is open. Each call of its end raises
    // ends, so a test can tell a missing call from a double one.
    void tell(const std::string& steps) {
        makeADV(Value::parse(steps), {}, [this] { ends++; });
        player.frames(opening);
    }
    void tap() { player.tapAt(160, 300); }
    // Finds an exact text or picture name, or null. The result points into the member seen, which
    // the next call replaces, so a pointer must not be kept across two calls.
    const Seen* find(const std::string& words) {
        seen = player.seen();
        auto found = std::ranges::find(seen, words, &Seen::text);
        return found == seen.end() ? nullptr : &*found;
    }
    // The number of rows that mark a scene as read: 0 before, 1 after.
    static std::size_t marks(int scene) {
        return getDBdataSQLite("advChecks", {.conditions = {{"no = ?", {scene}}}}).size();
    }

    Harness player;
    std::vector<Seen> seen;
    int ends = 0;
};

}  // namespace

// After 4 frames the line is still being written. The first tap completes it and the second goes
// on, so two lines take three taps. On the way "mastersname" becomes the player's name and the
// full-width ￥ｎ a line break.
TEST_F(Story, ATapShowsTheWholeLineAndTheNextOneGoesOn) {
    tell(R"([{"text": "mastersname、おはよう。￥ｎ朝ですよ。"}, {"text": "つぎ"}])");
    player.frames(4);
    EXPECT_FALSE(player.sees("朝ですよ。"));
    tap();
    EXPECT_TRUE(player.sees(game.NAME + "、おはよう。\n朝ですよ。"));
    tap();
    player.frames(8);
    EXPECT_TRUE(player.sees("つぎ"));
    tap();
    player.frames(closing);
    EXPECT_EQ(ends, 1);
    EXPECT_TRUE(gameMaster().front_adv->children().empty());
}

TEST_F(Story, NothingBehindItCanBeTouched) {
    // Found and copied before the scene starts, so that the tap lands exactly where the button
    // lies underneath.
    auto present = *find("icon_present");
    tell(R"([{"text": "1"}, {"text": "2"}, {"text": "3"}])");
    player.tapAt(present.x, present.y);
    player.frames(60);
    EXPECT_FALSE(player.sees("一括受取"));
    EXPECT_EQ(player.view(), "mode_home");
}

TEST_F(Story, AStepWithAutoWaitsForItsTextAndItsEffects) {
    mayReport("missing picture");  // speakers are downloads
    struct Case {
        const char* step;
        int frames;  // until the next step
    };
    // Text takes two frames a character and two more: 1 character gives 4, 10 give 22, none gives
    // 2. The other cases wait for the transition instead.
    for (auto [step, frames] : {Case{R"({"text": "あ", "auto": 1})", 4},
                                Case{R"({"text": "あいうえおかきくけこ", "auto": true})", 22},
                                Case{R"({"text": "", "auto": true})", 2},
                                Case{R"({"transition": [{"name": "a", "macro": "turn"}], "auto": 1})", 36},
                                Case{R"({"transition": [{"name": "a", "p": {"x": 9}}], "auto": 1})", 60},
                                Case{R"({"transition": [{"name": "a", "m": "flash"}], "auto": 1})", 4},
                                Case{R"({"transition": [{"macro": "flash"}], "auto": 1})", 24}}) {
        // The step before puts up picture "a", which the transitions need as their target, and the
        // step after shows the word that the loop waits for.
        tell(R"([{"newimg": [{"name": "a", "file": "chara_b/pellyn"}], "text": "", "auto": 1}, )" +
             std::string(step) + R"(, {"text": "次"}])");
        int waited = 0;
        while (!player.sees("次") && waited++ < 100)
            player.frames(1);
        // Allows from 0 to 8 frames more than the case says: for 22, anything from 22 to 30. If
        // the word never comes, waited ends at 101 and the check fails.
        EXPECT_NEAR(waited, frames + 4, 4) << step;
        // Clears the scene away before the next case starts its own.
        skipADV();
        player.frames(closing);
    }
}

TEST_F(Story, AFaceChangesInItsPlace) {
    // The second step names the same picture without file or place, so it has to keep both and
    // change only the face. The third removes the picture and moves it in one step, which must do
    // no harm although it is gone.
    tell(
        R"([{"newimg": [{"name": "p", "file": "chara_b/pellyn", "face": "emi", "p": {"x": 70, "y": 300}}], "text": ""},
             {"newimg": [{"name": "p", "face": "wara"}], "text": ""},
             {"del": [{"name": "p"}], "pos": [{"name": "p"}], "text": ""}])");
    player.frames(4);
    ASSERT_TRUE(find("pellyn@emi"));
    tap();
    ASSERT_TRUE(find("pellyn@wara"));
    EXPECT_FALSE(find("pellyn@emi"));
    EXPECT_NEAR(find("pellyn@wara")->x, 70, 0.5);
    tap();
    EXPECT_FALSE(find("pellyn@wara"));
}

TEST_F(Story, IsReadOnceItHasBeenSkipped) {
    Value scene = checkExistADV({.no = 1002});
    ASSERT_TRUE(scene.isObject());
    // Leaving for another screen in the middle leaves no trace.
    readCheckADV(scene, [this] { ends++; });
    player.frames(opening);
    // With false the scene closes without calling its end and without being marked as read, so it
    // can be told again below.
    skipADV(false);
    player.frames(closing);
    EXPECT_EQ(ends, 0);
    EXPECT_EQ(marks(1002), 0u);

    readCheckADV(scene, [this] { ends++; });
    player.frames(opening);
    EXPECT_TRUE(player.tap("skip"));
    player.frames(closing);
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(marks(1002), 1u);
    EXPECT_EQ(gameMaster().bgm->filename, "bgm/M1.wav");
    // A scene that has been read is no longer offered, unless the second argument asks for it all
    // the same.
    EXPECT_TRUE(checkExistADV({.no = 1002}).isAbsent());
    EXPECT_TRUE(checkExistADV({.no = 1002}, true).isObject());
}

// The layer is emptied from outside, without a tap or a skip. Whoever waits for the end must still
// hear of it, exactly once.
TEST_F(Story, EndsAlsoWhenSomebodyElseTakesItAway) {
    tell(R"([{"text": "1"}])");
    gameMaster().front_adv->clear();
    player.frames(2);
    EXPECT_EQ(ends, 1);
}

// The scene is cleared away here as well, but its end must not be called: what was to follow it
// belongs to the screen that the player has left.
TEST_F(Story, DoesNotFollowWhomALostLineLeadsToTheTitle) {
    tell(R"([{"text": "1"}])");
    NetworkErrorMessage();
    player.frames(10);
    player.tap("OK");
    ASSERT_TRUE(player.untilView("mode_title"));
    player.frames(closing);
    EXPECT_TRUE(gameMaster().front_adv->children().empty());
    EXPECT_EQ(ends, 0);
}

TEST_F(Story, ANewGroundLiesInTheDarkOnceOneWasTakenAway) {
    // Reads the opacity of the scene's second child, so it depends on the order in which the scene
    // builds its children.
    auto shade = [&] {
        player.frames(8);
        auto& scene = static_cast<Group&>(*gameMaster().front_adv->children().front());
        return scene.children()[1]->fill.a;
    };
    tell(R"([{"newimg": [{"name": "bg", "file": "battle_bg/forest"}], "text": ""},
             {"newimg": [{"name": "bg", "file": "battle_bg/valley"}], "text": ""},
             {"del": [{"name": "bg"}], "newimg": [{"name": "bg", "file": "battle_bg/forest"}], "text": ""}])");
    // Replacing one ground by another leaves the shade at 1. Only the third step, which deletes
    // the ground and adds a new one at once, raises it to 220.
    EXPECT_EQ(shade(), 1);
    tap();
    EXPECT_EQ(shade(), 1);
    tap();
    EXPECT_EQ(shade(), 220);
}

TEST_F(Story, WithoutStepsCallsBackAtOnceAndIsNotRead) {
    // None of these holds a list of steps: there is an empty list, an object and a text that
    // breaks off. Setting ends back to 0 each time makes sure that every one calls back exactly
    // once, and before any frame has run.
    for (const char* data : {"", "[]", "{\"text\": 1}", "[{"}) {
        readCheckADV(Value::object({{"no", 77}, {"data", data}}), [this] { ends++; });
        EXPECT_EQ(std::exchange(ends, 0), 1) << data;
    }
    // A scene that does not exist calls back in the same way.
    readCheckADV(checkExistADV({.no = 123456}), [this] { ends++; });
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(marks(77), 0u);
}

TEST_F(Story, ComesBeforeTheWaveOfItsStage) {
    // The progress has to be on the server before the fight is opened, or the stage would be
    // entered with other notes.
    player.server().order(Value::parse(R"({"order": "player", "set": {"notes": {"stages": {"103": 3}}}})"));
    player.open("mode_battle", Value::object({{"mode", "campaign"}, {"cid", 211}}));
    ASSERT_TRUE(player.until([&] { return find("skip") != nullptr; }));
    EXPECT_FALSE(find("WAVE 1"));
    // Taken while the scene is up and compared once the wave has begun: skipping must leave the
    // music of the fight as it is.
    std::string music = gameMaster().bgm->filename;
    player.frames(opening);
    player.tap("skip");
    EXPECT_TRUE(player.until([&] { return find("WAVE 1") != nullptr; }, 120));
    EXPECT_EQ(gameMaster().bgm->filename, music);
}
