/*
 * Sets a battlefield's air moving: particle effects that run from the start, and birds that cross
 * the sky from time to time. What appears depends on which pictures lie in the field's folder, and
 * a field without them gets an empty group. Everything hangs in that one group, so mirroring it
 * mirrors all at once.
 */
#include "battle/view/field_life.h"

#include "engine/random.h"
#include "shell/motions.h"
#include "shell/particles.h"

namespace {

constexpr double betweenFlights = 11000, crossing = 9000;

// From one edge to the other, high up and far away.
void flyPast(const Ref<Group>& sky, const std::vector<std::string>& wings) {
    auto bird = newAnim(sky, wings);
    bool isEastbound = showRandom().share() < 0.5;
    double size = 0.3 + 0.2 * showRandom().share(), height = 62 + 50 * showRandom().share(), margin = 20;
    bird->xScale = isEastbound ? size : -size;
    bird->yScale = size;
    bird->x = isEastbound ? -margin : screenWidth + margin;
    bird->y = height;
    bird->fps = 7;
    transSimpleAnimationFunc(bird);
    // The goal mirrors the start: from -20 to screenWidth + 20, or back. It ends between 30 higher
    // and 10 lower.
    tweenTo(bird, {.time = crossing,
                   .x = screenWidth - bird->x,
                   .y = height - 30 + 40 * showRandom().share(),
                   .onEnd = [bird] { bird->remove(); }});
}

}  // namespace

void addFieldLife(const Ref<Group>& ground, const std::string& field, bool isMirrored) {
    std::string folder = "image/document/battle_bg/" + field + "/";
    auto air = Group::make(ground);
    if (isMirrored) {
        air->x = screenWidth;
        air->xScale = -1;
    }
    for (const std::string& effect : {folder + "spot/", folder})
        if (pictureExists(effect + "texture.png"))
            Emitter::make(air, loadParticles(effect), screenWidth / 2, 200);
    std::vector<std::string> wings;
    // Once bird.png is found the size is 1, so bird1.png comes next; a gap ends the list.
    for (std::string file = folder + "bird.png"; pictureExists(file);
         file = folder + "bird" + std::to_string(wings.size()) + ".png")
        wings.push_back(file);
    if (wings.empty()) return;
    after(betweenFlights / 4, air, [air, wings] { flyPast(air, wings); });
    every(betweenFlights, air, [air, wings] { flyPast(air, wings); });
}
