// The tab with 3,000 pieces of equipment: from the rows in the local table to the first picture, and while a
// finger pulls it.
#include "bench/measure.h"
#include "bench/scenes.h"
#include "tests/harness.h"

namespace {

double longestFrame(Harness& player, int count) {
    double longest = 0;
    for (int i = 0; i < count; i++) {
        double start = threadMs();
        player.frames(1);
        longest = std::max(longest, threadMs() - start);
    }
    return longest;
}

}  // namespace

void possessions() {
    constexpr int sword = 10002, pieces = 3000;
    Harness player;
    player.play("mode_hero", {.items = std::vector(pieces, std::pair(sword, 1)),
                              .set = Value::object({{"equipMax", pieces}})});
    player.frames(60);
    double start = threadMs();
    player.tap("装備");
    print("list-3000", threadMs() - start, "ms");  // with the ten frames of the tap
    double longest = 0;
    for (int pull = 0; pull < 20; pull++) {
        player.drag(160, 370, 160, 120, 60);
        longest = std::max(longest, longestFrame(player, 30));
    }
    print("list-3000-scroll", longest, "ms");
}
