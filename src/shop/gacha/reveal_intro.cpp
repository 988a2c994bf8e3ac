/*
 * Plays the way in, from closed doors to a closed chest. playIntro sets up stage, mascot and
 * doors, loads later pictures, and then works through a timetable: doors and speed lines at 400
 * ms, the chest and the mascot's exit at 2400, onEnd at 3600. Doors and speed lines belong to the
 * layer and keep to the screen, while the rest stands on the stage and grows with it as the view
 * moves in.
 */
#include "shop/gacha/reveal_intro.h"

#include "shell/images.h"
#include "shell/particles.h"

namespace {

const std::string folder = "image/ui/gacha/anim/";

constexpr double overlap = 3;  // of each door over the middle

struct Doors {
    Ref<Group> group;
    Ref<FreeImage> left = {}, right = {};
};

Doors addDoors(const Ref<Group>& layer) {
    Doors doors = {.group = Group::make(layer, screenWidth / 2, screenHeight / 2)};
    auto roof = setImage(doors.group, folder + "roof.png", 0, 0, 0.5);
    roof->fill = {130, 122, 150};  // in the same dusk as the doors
    doors.left = freeImage(doors.group, folder + "Ldoor.png", 0, 40, 0.5);
    doors.right = freeImage(doors.group, folder + "Rdoor.png", 0, 40, 0.5);
    // Each door reaches 3 points past the middle, so they overlap by 6 and leave no gap.
    placeRight(doors.left, overlap);
    placeLeft(doors.right, -overlap);
    placeTop(roof, -screenHeight / 2);
    roof->toFront();
    return doors;
}

// They rush past on both sides.
void openDoors(const Doors& doors) {
    constexpr double way = 200 / 0.5;  // in the picture's own points
    // The corners are offsets in the order top left, bottom left, bottom right, top right. The
    // inner edge of a door moves outwards while the outer one stays, as if on hinges. 400 of the
    // picture's points at a scale of 0.5 make 200.
    tweenTo(doors.left, {.time = 400, .corners = {{0, 0, 0, 0, -way, 0, -way, 0}}, .tag = showTag});
    tweenTo(doors.right, {.time = 400, .corners = {{way, 0, way, 0, 0, 0, 0, 0}}, .tag = showTag});
    tweenTo(doors.group,
            {.time = 400, .xScale = 5, .yScale = 5, .tag = showTag, .onEnd = [group = doors.group] {
                 group->remove();
             }});
}

void addSpeedLines(const Ref<Group>& layer, const Ref<RevealStage>& stage) {
    auto lines = stage->setFrameAnime("line", 3, 2, 0, 1);
    // Taken out of the stage, whose zoom would otherwise add to a scale that is reckoned from the
    // screen.
    layer->insert(lines);
    lines->x = screenWidth / 2;
    lines->y = screenHeight / 2;
    lines->xScale = screenWidth / lines->width();
    lines->yScale = screenHeight / lines->height();
    tweenTo(lines, {.time = 5000,
                    .ease = Ease::inQuad,
                    .xScale = 1.2 * lines->xScale,
                    .yScale = 1.2 * lines->yScale,
                    .alpha = 0,
                    .tag = showTag,
                    .onEnd = [=] { lines->remove(); }});
}

void runOff(const Ref<RevealStage>& stage) {
    auto runner = stage->setFrameAnime("pellyn", 2, 3, -15, 0.25, 3);
    // Mirrored, to face the way it runs.
    runner->xScale = -runner->xScale;
    tweenTo(runner, {.time = 1000, .x = -200, .tag = showTag, .onEnd = [=] { runner->remove(); }});
}

// White-hot at first; it cools while it takes shape.
void callChest(const Ref<RevealStage>& stage) {
    auto light = stage->setFrameAnime("flash1/circlelight", 3, 2, -100, 0.25);
    light->yScale = 0.4;
    light->alpha = 0;
    // Made after the light and before the sparks, so it stands between them. It stays hidden until
    // the light is up, and gets its small starting size only then.
    stage->addChest(RevealStage::Chest::closed);
    stage->addChestSparks(false);
    auto box = stage->box;
    box->alpha = 0;
    tweenTo(light, {.time = 200, .alpha = 1, .tag = showTag});
    stage->at(200, [=] {
        playSound("ui/gacha4");
        tweenTo(light, {.time = 2500, .alpha = 0, .tag = showTag, .onEnd = [=] { light->remove(); }});
        box->xScale = box->yScale = 0.2;
        box->filter = Filter::exposure(10);
        // Full size is reached 200 + 1000 = 1200 ms after the call, 3600 ms into the intro, just
        // when onEnd is due.
        tweenTo(box, {.time = 1000,
                      .xScale = chestScale,
                      .yScale = chestScale,
                      .alpha = 1,
                      .filter = 0,
                      .tag = showTag,
                      .onEnd = [=] { box->filter.reset(); }});
        stage->sparks->start();
    });
}

// Pictures of later moments: nobody shall wait for one in the middle of the show.
void prepare(const Ref<RevealStage>& stage) {
    auto behindTheScene = Group::make(stage);
    behindTheScene->visible = false;
    // The names must match the files asked for later: runOff, for one, takes two pictures from
    // number 3 on, pellyn3 and pellyn4.
    for (const char* name :
         {"pellyn3", "pellyn4", "chest0", "chest1", "flash1/circlelight1", "flash1/circlelight2",
          "flash1/circlelight3", "flash2/chestlight1", "flash2/chestlight2", "flash2/chestlight3",
          "flash3/cardlight1", "flash3/cardlight2", "flash3/cardlight3", "star", "heaven", "wheel"})
        setImage(behindTheScene, folder + name + ".png");
}

}  // namespace

void playIntro(const Ref<Group>& layer, const Ref<RevealStage>& stage, const std::string& say,
               std::function<void()> onEnd) {
    stage->place(350, 1);
    stage->yScale = 0.85;
    auto motes = Emitter::make(stage, loadParticles(folder + "pex1/"));
    auto mascot = stage->setFrameAnime("pellyn", 2, 0, -15, 0.25);
    Doors doors = addDoors(layer);
    prepare(stage);

    tweenTo(doors.group,
            {.time = 200, .ease = Ease::thereAndBack, .xScale = 0.96, .yScale = 0.96, .tag = showTag});
    stage->at(200, [] { playSound("ui/gacha1"); });
    stage->at(400, [=] {
        addSpeedLines(layer, stage);
        openDoors(doors);
        tweenTo(stage,
                {.time = 500, .ease = Ease::inCirc, .y = 340, .xScale = 1.7, .yScale = 1.7, .tag = showTag});
    });
    // Starts at 400 + 500 = 900, where the fast approach ends, as both tweens move the same
    // values. This slow one is over at 2900, before the next scene.
    stage->at(
        900, [=] { tweenTo(stage, {.time = 2000, .y = 350, .xScale = 1.8, .yScale = 1.8, .tag = showTag}); });
    stage->at(1900, [=] {
        playSound("ui/gacha2");
        mascot->stopAtFrame(2);
    });
    stage->at(2400, [=] {
        playSound(say);
        mascot->remove();
        callChest(stage);
        runOff(stage);
    });
    stage->at(2600, [=] {
        // Fades until 4000, beyond onEnd, as the speed lines do until 5400: the next scene begins
        // while they are still going.
        tweenTo(motes, {.time = 1400, .ease = Ease::inQuad, .alpha = 0, .tag = showTag, .onEnd = [=] {
                            motes->remove();
                        }});
    });
    stage->at(3600, std::move(onEnd));
}
