#include "engine/system.h"
#include "shell/fade.h"
#include "shell/game_state.h"
#include "shell/services.h"
#include "tests/shell/small_game.h"

namespace {

class Views : public SmallGame {
protected:
    // The calls since the last look, without the frames in which a view only plays.
    std::vector<std::string> switches() {
        std::vector<std::string> found;
        for (const std::string& call : std::exchange(NotingView::calls, {}))
            if (!call.ends_with("play")) found.push_back(call);
        return found;
    }
};

using Calls = std::vector<std::string>;

}  // namespace

TEST_F(Views, APlainSwitchTakesEightFramesAndSevenMore) {
    gm->setView("a");
    frames(15);
    NotingView::calls.clear();
    ASSERT_EQ(gm->fade->cased, Fade::State::stop);

    ASSERT_TRUE(gm->setView("b", Value::object({{"no", 3}})));
    auto veil = gm->fade->veil();
    const double alphas[] = {0, 0, 0.2, 0.4, 0.6, 0.8, 1, 1, 1, 0.8, 0.6, 0.4, 0.2, 0, 0};
    for (int frame = 1; frame <= 15; frame++) {
        frames(1);
        EXPECT_NEAR(veil->alpha, alphas[frame - 1], 1e-9) << frame;
        EXPECT_EQ(gm->fade->isFading(), frame < 15) << frame;
        EXPECT_EQ(gm->nowViewName(), frame < 8 ? "a" : "b") << frame;
        EXPECT_EQ(gm->setView("a"), frame == 15) << frame;
    }
    Calls expected(8, "a play");
    expected.insert(expected.end(), {"a final", "b init"});
    expected.insert(expected.end(), 7, "b play");
    EXPECT_EQ(NotingView::calls, expected);
    EXPECT_EQ(b().post["no"].whole(), 3);
}
