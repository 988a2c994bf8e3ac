// The ways between the screens: how long the game stands still on each.
#include "bench/measure.h"
#include "bench/scenes.h"
#include "engine/network.h"
#include "shell/fade.h"
#include "shell/game_master.h"
#include "shell/view.h"

#include <algorithm>

namespace {

struct Way {
    std::string from, to;
    double longest;  // frame, ms
};

// From the tap until the screen has stood there for two seconds.
Way go(Engine& engine, const std::string& to, const Value& post = Value::object()) {
    Way way = {gameMaster().nowViewName(), to, 0};
    constexpr int patience = 3000;  // frames; a message may bar the way
    for (int i = 0; i < patience && !gameMaster().setView(to, post); i++)
        way.longest = std::max(way.longest, stopForFrame(engine));
    for (int left = 120, i = 0; left > 0 && i < patience; i++) {
        way.longest = std::max(way.longest, stopForFrame(engine));
        bool isThere = gameMaster().nowViewName() == to && !gameMaster().fade->isFading();
        if (isThere && openRequests() == 0) left--;
    }
    return way;
}

}  // namespace

void measureWays(Engine& engine) {
    std::vector<Way> ways;
    for (const char* screen : {"mode_hero", "mode_adventure", "mode_map", "mode_gacha", "mode_kingdom",
                               "mode_shop", "mode_friend", "mode_crusade"}) {
        if (!findView(screen)) continue;  // not in this build
        ways.push_back(go(engine, screen));
        ways.push_back(go(engine, "mode_home"));
    }
    ways.push_back(go(engine, "mode_set_party", Value::list({"campaign", 111})));
    Value demo = Value::object(
        {{"mode", "demo"}, {"demoCase", 2}, {"endScene", "mode_home"}, {"endScenePost", Value::object()}});
    Way battle = go(engine, "mode_battle", demo);
    std::ranges::sort(ways, std::greater(), &Way::longest);
    for (std::size_t i = 0; i < 5; i++)
        print(ways[i].from + "-to-" + ways[i].to, ways[i].longest, "ms");
    print("battle-open", battle.longest, "ms");
}
