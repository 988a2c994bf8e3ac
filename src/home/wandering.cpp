/*
 * Runs a chain of small acts for a figure: one state is played, and the end of its timer or tween
 * calls the next step. Only "die" breaks the chain, by fading the group out and removing it.
 */
#include "home/wandering.h"

#include "engine/clock.h"
#include "engine/random.h"
#include "engine/tween.h"

namespace {

bool happens(int inThousand) { return showRandom().between(1, 1000) <= inThousand; }

// The draws come one after another, so the chances fall: "wait" gets about 25 in 100, "attack"
// 18.75, and "walk" the 23.7 that all five leave.
std::string chooseState() {
    for (const char* state : {"wait", "attack", "victory", "damage", "die"})
        if (happens(250)) return state;
    return "walk";
}

void stroll(const Ref<Group>& spot, const Ref<CharacterObject>& figure) {
    double x = showRandom().between(-120, 120), y = showRandom().between(-15, 20);
    figure->changeAnim("walk");
    // Turns the figure towards its goal and keeps the size of its scale.
    figure->xScale = std::copysign(figure->xScale, x - spot->x);
    tweenTo(spot, {.time = 500.0 + showRandom().between(800, 1600), .x = x, .y = y, .onEnd = [=] {
                       wanderStep(spot, figure, happens(400) ? "wait" : "");
                   }});
}

void fall(const Ref<Group>& spot, const Ref<CharacterObject>& figure) {
    figure->changeAnim("die");
    tweenTo(spot, {.time = 1000, .delay = 2000, .alpha = 0, .onEnd = [spot] { spot->remove(); }});
}

}  // namespace

void wanderStep(const Ref<Group>& spot, const Ref<CharacterObject>& figure, std::string state) {
    if (state.empty()) state = chooseState();
    if (state == "walk") return stroll(spot, figure);
    if (state == "die") return fall(spot, figure);
    bool waits = state == "wait";
    figure->changeAnim(waits ? "idle" : state);
    double time = waits ? 800 + showRandom().between(0, 3200) : 1000 + showRandom().between(500, 1000);
    after(time, spot, [=] { wanderStep(spot, figure); });
}
