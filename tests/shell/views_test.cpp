/*
 * Follows a change of view frame by frame, from the request to setView() through the fade or named
 * transition to the swap and the moment when touches pass again. Each test starts on "a", settled
 * by show(), with the list of calls emptied. Tests that count frames rely on a plain switch taking
 * 15 of them, and on isTouchable() spending two more on its tap. Others disturb a switch with a
 * second request, a question to the player, lost pictures or an unknown name.
 */
#include "engine/system.h"
#include "engine/tween.h"
#include "shell/fade.h"
#include "shell/game_state.h"
#include "shell/services.h"
#include "tests/faults.h"
#include "tests/shell/small_game.h"

namespace {

class Views : public SmallGame {
protected:
    Views() { show("a"); }

    void show(const std::string& name) {
        gm->setView(name);
        // Fifteen frames are a whole plain switch; after fewer, the next setView() would be
        // refused.
        frames(15);
        NotingView::calls.clear();
    }
    // What a finger on the screen would reach.
    bool isTouchable() {
        int before = a().touches + b().touches;
        tap(160, 240);
        return a().touches + b().touches > before;
    }
};

using Calls = std::vector<std::string>;

}  // namespace

TEST_F(Views, APlainSwitchTakesEightFramesAndSevenMore) {
    ASSERT_TRUE(gm->setView("b", Value::object({{"no", 3}})));
    // The veil gains 0.2 a frame from the third on, is full from the seventh to the ninth and
    // clear again at the 14th. The views are swapped beneath it in frame 8.
    const double alphas[] = {0, 0, 0.2, 0.4, 0.6, 0.8, 1, 1, 1, 0.8, 0.6, 0.4, 0.2, 0, 0};
    for (int frame = 1; frame <= 15; frame++) {
        frames(1);
        EXPECT_NEAR(gm->fade->veil()->alpha, alphas[frame - 1], 1e-9) << frame;
        EXPECT_EQ(gm->nowViewName(), frame < 8 ? "a" : "b") << frame;
        EXPECT_EQ(gm->fade->isFading(), frame < 15) << frame;
        // In frame 15 the first half is true and setView() is not called; otherwise a new switch
        // would begin here.
        EXPECT_TRUE(frame == 15 || !gm->setView("a")) << frame;
    }
    // Frame 8 still plays "a" before the swap, so 8 and 7 plays make up the 15 frames.
    Calls expected(8, "a play");
    expected.insert(expected.end(), {"a final", "b init"});
    expected.insert(expected.end(), 7, "b play");
    EXPECT_EQ(NotingView::calls, expected);
    EXPECT_EQ(b().post["no"].whole(), 3);
    EXPECT_TRUE(isTouchable());
}

TEST_F(Views, WithoutTheVeilASwitchIsDoneAtOnce) {
    gm->fade->procOff = true;
    gm->setView("b");
    frames(1);
    EXPECT_EQ(gm->nowViewName(), "b");
    gm->fade->fadeOn();
    EXPECT_FALSE(gm->fade->veil()->visible);
    gm->fade->procOff = false;
    show("a");
    EXPECT_EQ(gm->nowViewName(), "a");
    EXPECT_TRUE(gm->fade->veil()->visible);
}

TEST_F(Views, TheLaterOfTwoRequestsWinsAndKeepsThePost) {
    gm->setView("b", Value::object({{"no", 3}}));
    gm->setView("a");
    frames(15);
    EXPECT_EQ(gm->nowViewName(), "a");
    // The second request brought no post, so the first one's stayed. It is used up by this switch:
    // the next show() delivers an empty object.
    EXPECT_EQ(a().post["no"].whole(), 3);
    show("a");
    EXPECT_TRUE(a().post.isObject() && a().post.empty());
}

TEST_F(Views, ARequestFreesTheLockOfTheMessageThatItRemoves) {
    game.Message = Group::make(gm->front_message);
    for (const auto& layer : {gm->window_ui, gm->now_front, gm->front_ui})
        Group::make(layer);
    gm->setView("b");
    // No frame has run yet: setView() itself clears these layers, while front_ui keeps its child.
    EXPECT_FALSE(alive(game.Message));
    EXPECT_TRUE(gm->window_ui->children().empty() && gm->now_front->children().empty());
    EXPECT_EQ(gm->front_ui->children().size(), 1u);
}

TEST_F(Views, AViewMayLeaveAgainFromItsInit) {
    for (const char* fadeCase : {"", "left", "slash"}) {
        show("a");
        b().onInit = [this] { gm->setView("a"); };
        gm->setView("b", {}, fadeCase);
        EXPECT_LT(framesUntil([this] { return gm->nowViewName() == "b"; }), 60) << fadeCase;
        EXPECT_LT(framesUntil([this] { return gm->nowViewName() == "a"; }), 60) << fadeCase;
        frames(10);
        EXPECT_TRUE(isTouchable()) << fadeCase;
    }
}

TEST_F(Views, ANamedTransitionAskedForAtTheEndOfAFadeStarts) {
    bool asked = false;
    b().onPlay = [&] {
        // exchange() is reached only in the complete state, so the request goes out once, in the
        // first play that sees that state.
        if (gm->fade->cased == Fade::State::complete && !std::exchange(asked, true))
            gm->setView("a", {}, "left");
    };
    gm->setView("b");
    frames(50);
    EXPECT_TRUE(asked);
    EXPECT_EQ(gm->nowViewName(), "a");
}

TEST_F(Views, LeavingAPartyAsksFirst) {
    std::function<void(int)> answer;
    services.showAlert = [&](const std::string&, const std::vector<std::string>&,
                             std::function<void(int)> onSelect) { answer = std::move(onSelect); };
    game.MULTI_MODE = true;
    // True says that the request was taken, not that the switch has begun: that waits for the
    // answer, where 1 stays and 0 leaves.
    EXPECT_TRUE(gm->setView("b"));
    answer(1);
    frames(20);
    EXPECT_EQ(gm->nowViewName(), "a");
    EXPECT_TRUE(game.MULTI_MODE);
    gm->setView("b");
    answer(0);
    frames(20);
    EXPECT_EQ(gm->nowViewName(), "b");
    EXPECT_FALSE(game.MULTI_MODE);
}

TEST_F(Views, AnUnknownViewLeadsHome) {
    mayReport("no such view");
    registerView("mode_home", [] { return std::make_unique<NotingView>("home", white); });
    gm->setView("mode_grandArena", Value::object({{"no", 3}}));
    frames(15);
    EXPECT_EQ(gm->nowViewName(), "mode_home");
}

TEST_F(Views, MovementsOfTheDeviceReachTheViewButNotWithinAFade) {
    class Moved final : public View {
    public:
        std::string heard;
        void init(const Value&) override {}
        void final() override {}
        void onOrientationChange(const Value&) override { heard += 'o'; }
        void onTilt(const Value&) override { heard += 't'; }
        void onCollision(const Value&) override { heard += 'c'; }
        void onShake(const Value&) override { heard += 's'; }
    };
    registerView("moved", [] { return std::make_unique<Moved>(); });
    auto tellAll = [this] {
        gm->onOrientationChange({});
        gm->onTilt({});
        gm->onCollision({});
        gm->onShake({});
    };
    show("moved");
    tellAll();
    gm->setView("a");
    frames(3);
    tellAll();
    // One letter for each movement of the first round; the second round came three frames into the
    // fade and adds nothing.
    EXPECT_EQ(static_cast<Moved&>(*findView("moved")).heard, "otcs");
}

TEST_F(Views, OnlyTouchesOfTheScreenSparkle) {
    auto sparkles = [this] { return gm->touch_effect->children().size(); };
    tap(100, 100);
    EXPECT_EQ(sparkles(), 1u);
    frames(95);
    EXPECT_EQ(sparkles(), 0u);
    auto button = Rectangle::make(gm->front_ui, 0, 0, 320, 50);
    button->onTouch = [](TouchEvent&) { return true; };
    tap(100, 20);
    game.TOUCH_EFF = false;
    EXPECT_TRUE(isTouchable());
    game.TOUCH_EFF = true;
    gm->setView("b");
    frames(3);
    EXPECT_FALSE(isTouchable());
    // One count for three taps: on the button, with the effect switched off, and within a fade.
    EXPECT_EQ(sparkles(), 0u);
}

// When the views are switched and when touches pass again, in frames from the request.
struct NamedTransition {
    const char* name;
    int swap, end;
};
constexpr NamedTransition transitions[] = {
    {"radialWipe", 47, 91}, {"iris", 46, 91}, {"slash", 49, 79},  {"left", 19, 37},      {"right", 19, 37},
    {"up", 19, 37},         {"down", 19, 37}, {"downup", 19, 37}, {"fade away", 19, 37},
};

TEST_F(Views, NamedTransitionsSwapInTheMiddleAndHoldTouchesToTheEnd) {
    for (const auto& [name, swap, end] : transitions) {
        show("a");
        gm->setView("b", {}, name);
        EXPECT_EQ(framesUntil([this] { return gm->nowViewName() == "b"; }), swap) << name;
        // For "slash", 49 + 28 frames make 77. The tap that must fail takes frames 78 and 79, the
        // last of the transition, and the next tap passes.
        frames(end - swap - 2);
        EXPECT_FALSE(isTouchable()) << name;
        EXPECT_TRUE(isTouchable()) << name;
        const Group& camera = *gm->camera;
        EXPECT_TRUE(camera.x == 0 && camera.y == 0 && camera.xScale == 1 && camera.alpha == 1) << name;
    }
}

TEST_F(Views, ATransitionEndsWhateverHappensToItsPictures) {
    for (const auto& [name, swap, end] : transitions) {
        show("a");
        gm->setView("b", {}, name);
        frames(5);
        gm->scene_move_effect->clear();
        cancelTweens(gm->camera);
        // The camera's tweens are cancelled once more after the swap, so the way back is disturbed
        // as well as the way out.
        b().onInit = [this] { after(100, b().visit, [this] { cancelTweens(gm->camera); }); };
        frames(end);
        EXPECT_EQ(gm->nowViewName(), "b") << name;
        EXPECT_TRUE(isTouchable()) << name;
        EXPECT_EQ(gm->camera->alpha, 1) << name;
    }
}

TEST_F(Views, ARequestBetweenSwapAndEndWaitsForTheEnd) {
    gm->setView("b", {}, "slash");
    frames(55);
    ASSERT_EQ(gm->nowViewName(), "b");
    EXPECT_TRUE(gm->setView("a"));
    // 55 + 24 = 79 is the end of "slash". The plain switch that waited for it needs 15 frames
    // more, up to 94, and the 16 below reach 95.
    frames(24);
    EXPECT_EQ(gm->nowViewName(), "b");
    frames(16);
    EXPECT_EQ(gm->nowViewName(), "a");
    EXPECT_TRUE(isTouchable());
}
