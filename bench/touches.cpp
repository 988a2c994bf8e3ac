// A finger on five thousand objects that listen.
#include "bench/measure.h"
#include "bench/scenes.h"
#include "engine/display.h"
#include "engine/layers.h"
#include "engine/touching.h"

void touches() {
    // 25 rows of 20 groups cover 320 x 475. With nine shapes each, that makes 500 groups and 4500
    // shapes, and the shapes carry the listeners.
    for (int i = 0; i < 500; i++) {
        auto group = Group::make(stage(), i % 20 * 16, i / 20 * 19);
        for (int k = 0; k < 9; k++) {
            auto shape = Rectangle::make(group, k * 2, 0, 16, 19);
            shape->rotation = k;
            shape->onTouch = [](TouchEvent&) { return false; };
        }
    }
    auto touch = [] {
        touching::handle(TouchEvent::Phase::began, {160, 240});
        // Lets the next of the 101 runs begin with no touch left over.
        touching::reset();
    };
    print("touch-5000", typical(101, touch), "ms");
    layers::reset();
}
