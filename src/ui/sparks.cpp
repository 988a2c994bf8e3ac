/*
 * Picks one random centre, scatters ten tinted pictures around it and lets each fly off on its own
 * tween, which removes it at the end. Nothing is kept here, so bursts may overlap.
 */
#include "ui/sparks.h"

#include "engine/random.h"
#include "engine/tween.h"
#include "shell/images.h"

#include <numbers>

void burstOfSparks(const Ref<Group>& layer, std::size_t place) {
    Random& chance = showRandom();
    double x = chance.between(50, 270), y = chance.between(50, 270);
    for (int i = 0; i < 10; i++) {
        auto spark = setImage(layer, "image/effect/fever_screenB.png", x + chance.between(-10, 10),
                              y + chance.between(-10, 10), 0.1 * chance.between(1, 5));
        layer->insertAt(place, spark);
        // Starting at 110 keeps each colour channel bright.
        auto channel = [&] { return double(chance.between(110, 255)); };
        spark->fill = {channel(), channel(), channel()};
        // A random direction and distance; cosine and sine turn them into the end point, relative
        // to the spark's own start.
        double way = chance.between(35, 45), angle = chance.share() * 2 * std::numbers::pi;
        tweenTo(spark, {.time = 500,
                        .ease = Ease::outSine,
                        .x = spark->x + way * std::cos(angle),
                        .y = spark->y + way * std::sin(angle),
                        .xScale = 0.01,
                        .yScale = 0.01,
                        .rotation = 360.0 * chance.between(-2, 2),
                        .onEnd = [spark] { spark->remove(); }});
    }
}
