/*
 * Builds the ground on which the reveal plays, with its backdrop and turning magic circle, and
 * offers the scenes their props and their clock. That clock is `at`, which carries the same
 * showTag as the circle, the flash and the prompts, so that waiting and moving can be stopped
 * together. What is added later lies in front, so the order of calls decides what dim covers and
 * what stays bright.
 */
#include "shop/gacha/reveal_stage.h"

#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/particles.h"
#include "shell/sound_effects.h"

#include <numbers>

namespace {

const std::string folder = "image/ui/gacha/anim/";

constexpr double turnTime = 3600;

// Where a corner of the circle's square lies on the ground after so many degrees of its way.
Point onGround(double degrees) {
    constexpr double depth = 0.4386087;
    // Dividing by the nearness gives the perspective: at 90 degrees it is 0.561 and y is 164, at
    // 270 it is 1.439 and y is -64, so the front half looks larger than the back.
    double angle = degrees * std::numbers::pi / 180, nearness = 1 - depth * std::sin(angle);
    return {-193.9266 * std::cos(angle) / nearness, 92.09275 * std::sin(angle) / nearness};
}

void turn(const Ref<FreeImage>& circle) {
    // A turn ends at 360 degrees, the same place as 0, so the next one joins without a jump.
    tweenNumber(circle, 0, 360, {.time = turnTime, .tag = showTag, .onEnd = [=] { turn(circle); }},
                [=](double degrees) {
                    double right = circle->width() / 2, bottom = circle->height() / 2;
                    Point topLeft = onGround(degrees), topRight = onGround(degrees + 90),
                          bottomRight = onGround(degrees + 180), bottomLeft = onGround(degrees + 270);
                    // Offsets from where the corners rest, half a picture from the centre: the top
                    // left one rests at (-right, -bottom), so adding both gives its way to the
                    // goal. The bottom and right corners take the opposite signs.
                    circle->corners = {topLeft.x + right,     topLeft.y + bottom,      //
                                       bottomLeft.x + right,  bottomLeft.y - bottom,   //
                                       bottomRight.x - right, bottomRight.y - bottom,  //
                                       topRight.x - right,    topRight.y + bottom};
                });
}

}  // namespace

Ref<RevealStage> RevealStage::make(const Ref<Group>& layer) {
    auto stage = std::make_shared<RevealStage>();
    stage->x = screenWidth / 2;
    layer->insert(stage);
    setImage(stage, folder + "bg.png", 0, -60, 0.4);
    stage->magicCircle();
    return stage;
}

void RevealStage::at(double ms, std::function<void()> act) {
    // A tween without a goal, used as a timer on the stage.
    tweenTo(shared_from_this(), {.time = ms, .tag = showTag, .onEnd = std::move(act)});
}

void RevealStage::place(double atY, double scale) {
    y = atY;
    xScale = yScale = scale;
}

void RevealStage::magicCircle() { turn(freeImage(self(), folder + "magiccircle.png", 0, 0, 1)); }

void RevealStage::addChest(Chest chest) {
    bool isOpen = chest == Chest::open;
    // Read before the old box is deleted, so that the open chest takes over the size of the closed
    // one.
    double scale = box ? box->xScale : chestScale;
    double foot = chestY + 180 * chestScale;  // of the closed one, which is 360 high
    del(box);
    box = setImage(self(), folder + (isOpen ? "chest1.png" : "chest0.png"), 0, chestY, scale);
    // The two pictures may differ in height; set on the same foot, the chest does not jump when it
    // opens.
    placeBottom(box, foot);
}

void RevealStage::addChestSparks(bool isRunning) {
    sparks = Emitter::make(self(), loadParticles(folder + "pex2/"));
    if (!isRunning) sparks->pause();
}

Ref<FrameAnimation> RevealStage::setFrameAnime(const std::string& name, int pictures, double ticks,
                                               double atY, double scale, int first) {
    std::vector<std::string> files;
    // Files are numbered from `first`: "pellyn" with two pictures from 3 gives pellyn3.png and
    // pellyn4.png.
    for (int i = 0; i < pictures; i++)
        files.push_back(folder + name + std::to_string(first + i) + ".png");
    auto animation = newAnim(self(), files);
    animation->y = atY;
    animation->xScale = animation->yScale = scale;
    animation->fps = ticks;
    if (ticks > 0) transSimpleAnimationFunc(animation);
    return animation;
}

void RevealStage::dim(double alpha) {
    auto dusk = Rectangle::make(self(), -200, -420, 400, 640, {10, 6, 36});
    dusk->alpha = 0;
    tweenTo(dusk, {.time = 300, .alpha = alpha, .tag = showTag});
}

void RevealStage::openSky() {
    constexpr double middle = -61, full = 0.278;
    auto sky = setImage(self(), folder + "heaven.png", 0, middle, 1.12 * full);
    sky->alpha = 0;
    tweenTo(sky, {.time = 500, .alpha = 1, .tag = showTag});
    // Shrinks from 1.12 times its full size, about 0.311, to 0.278. Unlike the fade it has no tag,
    // so it does not belong to what ends with the show.
    tweenTo(sky, {.time = 8000, .ease = Ease::outQuad, .xScale = full, .yScale = full});
    Emitter::make(self(), loadParticles(folder + "pex3/"));
}

void RevealStage::addOrbit() {
    constexpr double orbitY = -90, full = 0.34;
    auto wheel = setImage(self(), folder + "wheel.png", 0, orbitY, 0.22);
    wheel->alpha = 0;
    tweenTo(wheel, {.time = 900, .ease = Ease::outQuad, .xScale = full, .yScale = full, .alpha = 1});
    repeatMotion(wheel, 60000, {.rotation = 360});
}

void RevealStage::addPrompts(std::function<bool()> isOver) {
    constexpr double pitch = 20, below = 24;
    // At most one set exists at a time.
    removePrompts();
    prompts_ = Group::make(self());
    for (int i = 1; i <= 4; i++) {
        auto sign =
            setImage(prompts_, folder + "touch" + std::to_string(i) + ".png", (i - 2.5) * pitch, below, 0.25);
        sign->alpha = 0;
        at(10 + 100 * i, [=] {
            // The signs come at 110, 210, 310 and 410 ms. By then removePrompts may have deleted
            // them, or the caller may be done, so both are asked at each sign's turn.
            if (!alive(sign) || isOver()) return;
            sign->alpha = 1;
            tweenTo(sign, {.time = 200, .ease = Ease::outQuad, .y = below - 10, .tag = showTag, .onEnd = [=] {
                               tweenTo(sign, {.time = 400, .ease = Ease::inQuad, .y = below, .tag = showTag});
                           }});
        });
    }
}

void RevealStage::removePrompts() { del(prompts_); }

void flashWhite(const Ref<Group>& layer, double alpha) {
    // Reaches 50 points beyond the screen on every side, so no edge shows when burstOpen shifts
    // the layer by 20.
    auto light = Rectangle::make(layer, -50, -50, screenWidth + 100, screenHeight + 100);
    light->alpha = 0;
    tweenTo(light, {.time = 100, .alpha = alpha, .tag = showTag, .onEnd = [=] {
                        tweenTo(light,
                                {.time = 500, .alpha = 0, .tag = showTag, .onEnd = [=] { light->remove(); }});
                    }});
}

Ref<FreeImage> freeImage(const Ref<Group>& parent, const std::string& file, double x, double y,
                         double scale) {
    // A picture that does not exist is replaced by a plain one, so the caller gets an image to
    // move either way.
    auto image = FreeImage::make(parent, pictureExists(file) ? file : "image/ui/white.png", x, y);
    image->xScale = image->yScale = scale;
    return image;
}

// Names come without folder and ending: "ui/gacha5" plays sound/ui/gacha5.wav.
void playSound(const std::string& name) { gameMaster().sound->play("sound/" + name + ".wav"); }
