// What shows a new player the way: the spotlight, the navigator's lines, guides of several pages, and the
// tips on the home screen.
#include "windows/guide/guidance.h"

#include "engine/clock.h"
#include "engine/files.h"
#include "server/player_story.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/view.h"
#include "tests/harness.h"
#include "windows/guide/mascot.h"
#include "windows/guide/tutorial_overlay.h"

#include <gtest/gtest.h>

namespace {

class Guidance : public testing::Test {
protected:
    // The tests reach for the current view, the camera and the front layer, so the home screen has
    // to be up before a test body starts.
    Guidance() {
        player.play("mode_home", {});
        player.frames(60);
    }
    // Counts whole texts only: a longer text that contains the words adds nothing.
    int count(const std::string& text) const {
        int found = 0;
        for (const Seen& each : player.seen())
            found += each.text == text;
        return found;
    }

    Harness player;
};

// The point is the centre of a 40 by 40 button: 100, 200 gives a square from 80 to 120 across and
// 180 to 220 down. The handler keeps a reference to the counter, so the counter must live as long
// as the button can be tapped. It returns true on every tap, since the count is raised before it
// is compared.
Ref<Rectangle> addButton(double x, double y, int& taps) {
    auto button = Rectangle::make(gameMaster().camera, x - 20, y - 20, 40, 40);
    button->onTap = [&taps](TouchEvent&) { return ++taps > 0; };
    return button;
}

}  // namespace

TEST_F(Guidance, OnlyTheHoleCanBeTappedAndItFollowsItsButton) {
    int inside = 0, outside = 0;
    auto button = addButton(100, 200, inside);
    addButton(200, 300, outside);
    makeTutoPointCiecle(Spotlight{.x = 300, .y = 100});
    // A second spotlight replaces the first, which is why a single arrow is expected afterwards.
    makeTutoPointCiecle(button);
    EXPECT_EQ(count("▼"), 1);
    player.frames(2);
    player.tapAt(100, 200);
    player.tapAt(100, 183);
    player.tapAt(200, 300);
    EXPECT_EQ(inside, 2) << "the tip of the arrow hangs over the button and catches no finger";
    EXPECT_EQ(outside, 0);

    // The spotlight was given the button and not a fixed point, so after two frames the hole has
    // to be where the button is now.
    button->x = 60;
    player.frames(2);
    player.tapAt(60, 200);
    EXPECT_EQ(inside, 3);

    // With its button gone the spotlight has nothing to point at. It must vanish by itself, and
    // the other button, blocked until now, must hear its tap.
    button->remove();
    player.frames(2);
    EXPECT_EQ(count("▼"), 0) << "the way out must not stay dark";
    player.tapAt(200, 300);
    EXPECT_EQ(outside, 1);
}

TEST_F(Guidance, EveryLineHasItsSpeakerAndFitsIntoTheBubble) {
    Value lines = Value::parse(readFile(folders().application / "data/guide_lines.json").value_or(""));
    // The count is fixed, so whoever adds or removes a line in the data has to change it here too.
    ASSERT_EQ(lines.size(), 61u);
    for (const auto& [key, line] : lines.members()) {
        auto navigator = makeLocalNavi(key);
        const auto& parts = navigator->children();
        ASSERT_GE(parts.size(), 3u);
        // The first child is taken for the speaker's picture without a check of its type, and
        // white.png there counts as no speaker. The last child holds the words: they may not be
        // squeezed in width at all, and in height by less than a twentieth.
        EXPECT_NE(std::static_pointer_cast<Image>(parts.front())->file(), "image/ui/white.png") << key;
        EXPECT_EQ(parts.back()->xScale, 1) << key << " is too long";
        EXPECT_GT(parts.back()->yScale, 0.95) << key << " has too many lines";
    }
}

TEST_F(Guidance, GuidesGoOnByTapsAndEndWithTheirScreen) {
    bool isOver = false;
    showGuide({{"one"}, {"two", {}, Spotlight{100, 100}}, {"three"}}, [&] { isOver = true; });
    for (const char* line : {"one", "two", "three"}) {
        player.frames(2);
        EXPECT_TRUE(player.sees(line));
        // The comparison adds 1 on the second page only, so the marks expected are 1, 2 and 1. The
        // tap at 300, 20 lies far from the light at 100, 100 and still turns the page. The end is
        // checked before each tap, so only the tap on the third page may bring it.
        EXPECT_EQ(count("▼"), 1 + (line == std::string("two")))
            << "the mark for a tap, the arrow of the light";
        EXPECT_FALSE(isOver);
        player.tapAt(300, 20);
    }
    player.frames(2);
    EXPECT_TRUE(isOver);

    // A guide whose screen is left before its last tap is dropped: a later tap must not run its
    // callback.
    isOver = false;
    showGuide({{"one"}}, [&] { isOver = true; });
    player.open("mode_hero");
    player.frames(30);
    player.tapAt(160, 240);
    EXPECT_FALSE(isOver);
}

// The callback belongs to the moment the last line appears, not to its dismissal. The first tap
// brings up that line and raises the count to 1; the second neither removes the line nor calls
// again.
TEST_F(Guidance, TheLastLineOfASceneLeavesTheWayFree) {
    int last = 0;
    makeNaviADV("map1-7_2", 2, [&] { last++; });
    player.frames(20);
    EXPECT_EQ(last, 0);
    player.tapAt(160, 100);
    player.frames(20);
    EXPECT_EQ(last, 1);
    EXPECT_TRUE(player.sees("お祝い"));
    player.tapAt(160, 100);
    player.frames(20);
    EXPECT_EQ(last, 1);
    EXPECT_TRUE(player.sees("お祝い"));
}

TEST_F(Guidance, TellsOfImprovementOnce) {
    int opened = 0, done = 0;
    View& view = *gameMaster().nowView();
    // The hook is called on the way through the pages, apart from the callback for the end. It
    // refers to a local counter, so it has to be emptied before the test returns, because the view
    // outlives the test body.
    view.tutoMaterialRare3 = [&] { opened++; };
    auto tell = [&] { makeLocalTutorial(view, "materialRare3", [&] { done++; }); };
    // At 1900 the player is not far enough in the story and nothing is shown; at 10000 the guide
    // opens.
    game.PLAYERSTORY = 1900;
    tell();
    EXPECT_EQ(count("▼"), 0);
    game.PLAYERSTORY = 10000;
    tell();
    for (int page = 0; page < 4; page++) {
        // The hook runs with the second tap: opened is 0 on pages 0 and 1, and 1 on pages 2 and 3.
        // A second call would fail here too.
        EXPECT_EQ(opened, page >= 2);
        player.frames(2);
        player.tapAt(160, 100);
    }
    player.frames(5);
    EXPECT_EQ(done, 1);
    // The flag is the key "materialRare3" followed by "1st". Once it is set, the same call shows
    // nothing.
    EXPECT_TRUE(checkPlayerFlags("materialRare31st"));
    tell();
    player.frames(2);
    EXPECT_FALSE(player.sees("tips2"));
    view.tutoMaterialRare3 = {};
}

TEST_F(Guidance, AnOverlayThatFadesCallsItsOwnEnd) {
    TutorialOverlay overlay(Group::make(gameMaster().front_ui));
    std::string ends;
    overlay.set({}, 1, {}, [&] { ends += "first "; });
    // While the overlay is shown, a second set is ignored together with its callback.
    overlay.set({}, 1, {}, [&] { ends += "never "; });
    player.frames(20);
    overlay.remove();
    // During the fade a new set is accepted, but the fade still has to call the end it began with.
    // If it looked up the callback only when finished, "second" would be told too early.
    overlay.set({}, 1, {}, [&] { ends += "second "; });
    player.frames(20);
    EXPECT_EQ(ends, "first ");
    // With 0 there is no fade, so the end is called within the call and no frame is needed.
    overlay.remove(0);
    EXPECT_EQ(ends, "first second ");
}

TEST_F(Guidance, AnOverlayThatIsClosedWhileItOpensLeavesNoWords) {
    auto layer = Group::make(gameMaster().front_ui);
    TutorialOverlay overlay(layer);
    // The builder puts an empty group into the overlay. The tap comes after two frames, while it
    // is still opening, and whatever the builder adds must be gone from the layer as well.
    overlay.set({}, 1, [](const Ref<Group>& group) { Group::make(group); }, {});
    player.frames(2);
    player.tapAt(160, 240);
    player.frames(20);
    EXPECT_FALSE(overlay.isShown());
    EXPECT_TRUE(layer->children().empty());
}

TEST_F(Guidance, TipsTakeTurns) {
    makeTips(gameMaster().front_ui, Value::list({"old", "older"}));
    player.frames(100);
    // New tips replace the ones already running, so "old" must not turn up between them.
    makeTips(gameMaster().front_ui, Value::list({"one", "two"}));
    for (const char* tip : {"one", "two", "one"}) {
        // A tip lasts about 210 frames and is looked at halfway, at frames 105, 315 and 525, which
        // leaves room for the change between two tips. The third look proves that the list starts
        // over.
        player.frames(105);
        EXPECT_TRUE(player.sees(tip));
        player.frames(105);
    }
    EXPECT_FALSE(player.sees("old"));
}
