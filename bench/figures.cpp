// A hundred living figures on one screen.
#include "bench/measure.h"
#include "bench/scenes.h"
#include "chara/new_chara.h"
#include "engine/steps.h"

namespace {

constexpr int crowd = 100;

// Eleven heroes with their weapons; they walk or stand, each at a moment of his own.
std::vector<Ref<CharacterObject>> gather() {
    std::vector<Ref<CharacterObject>> figures;
    for (int i = 0; i < crowd; i++) {
        auto chara = newChara(stage(), std::to_string(10001 + i % 11), i % 2 ? "walk" : "idle");
        chara->setFrame(1 + i % 15);
        chara->x = 3 * i;
        chara->y = 200 + 2 * i;
        figures.push_back(chara);
    }
    return figures;
}

}  // namespace

void figures() {
    Engine engine(withAssets());
    auto figures = gather();
    steps::resetClock(true);
    for (auto& each : figures)
        each->remove();
    figures = gather();

    constexpr int count = 600;
    double start = threadMs();
    for (int i = 0; i < count; i++) {
        steps::advanceClock(1000.0 / 60);
        steps::runTimersAndTweens();
    }
    print("figures-100", (threadMs() - start) / count, "ms");
    print("figure-appears", typical(101, [] { newChara(stage(), "10001", "idle"); }), "ms");
}
