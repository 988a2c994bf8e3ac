/*
 * Puts pictures on the stage that strike nobody, each kind drawn by one function and found by name
 * in the table at the end. A function builds its StagePicture as a local value and sets place,
 * scale and alpha before it hands it to show or fly. What happens afterwards must go through the
 * reference that show gives back, since the local copy is not the one on stage. Callbacks copy the
 * Cast, because they run long after the caller's own is gone.
 */
#include "battle/skills/scenery.h"

#include "battle/skills/stagecraft.h"
#include "chara/character_data.h"

namespace {

// The removal hangs on the end of the tween, so the picture must stay on stage until then, and
// nobody may use the reference afterwards.
void fadeAway(const Cast& cast, StagePicture& picture, double ms) {
    animate(cast, picture,
            {.time = ms, .alpha = 0, .onEnd = [cast, &picture] { cast.scene.remove(picture); }});
}

// Light above the caster's head.
void showCure(const Cast& cast, Actor& at, double above, double scale) {
    StagePicture light = animated("image/document/bullet/cureA", 3, 1, 20, 1);
    light.xScale = light.yScale = scale;
    // Down is positive, so the height is handed over negated; the ground stays at his own y,
    // however high the light hangs.
    standBefore(light, at, 0, -above);
    light.ground = at.y;
    show(cast, light);
}

void cure(const Cast& cast, Actor& at) { showCure(cast, at, 50, 1.5); }

void blessing(const Cast& cast, Actor& at) { showCure(cast, at, 100, 2); }

// A whip that winds itself round somebody.
void bind(const Cast& cast, Actor& at) {
    StagePicture whip = animated("image/document/bullet/bindA", 4, 1, 6, 1);
    // Starts twice as wide and half as high again, and tightens to its plain size in 100 ms. Both
    // widths carry the sign of cd(), or the whip would turn over on the way.
    whip.xScale = 2 * at.cd();
    whip.yScale = 1.5;
    whip.rotation = at.cd() > 0 ? 0 : 180;
    standBefore(whip, at, 0, 0);
    animate(cast, show(cast, whip), {.time = 100, .xScale = at.cd(), .yScale = 1});
}

// A mark closes on the rearmost opponent, whom the next number shoots at.
void aim(const Cast& cast, Actor&) {
    // The victim is looked for here, and the actor handed in is not used. Without an opponent
    // there is no mark and no sound.
    Actor* victim = rearmostOpponent(cast);
    if (!victim) return;
    StagePicture mark = animated("image/document/bullet/scopeA", 4, 1, 1);
    mark.xScale = mark.yScale = 3;
    mark.alpha = 0;
    // Facing right, 90 - 90 * 1 gives 0 degrees; facing left, 90 + 90 gives 180.
    mark.rotation = 90 - 90 * victim->cd();
    standBefore(mark, *victim, 0, 0);
    StagePicture& shown = show(cast, mark);
    // Shrinks from 3 to 0.5 while it appears, sounds when it has closed, and is taken away 500 ms
    // later: 1300 ms in all.
    animate(cast, shown, {.time = 800, .xScale = 0.5, .yScale = 0.5, .alpha = 1, .onEnd = [cast, &shown] {
                              cast.scene.se("common/bow_askill");
                              after(cast, 500, shown, [cast, &shown] { cast.scene.remove(shown); });
                          }});
}

// Rocks that grow out of the ground and fade away. `root`: the share of their height that they rise by while
// they grow, so that their foot stays where it is.
struct Rock {
    double ahead, size, delay;  // points, times its picture, ms
};

void raise(const Cast& cast, StagePicture rock, const Rock& place, double root, std::string_view sound) {
    const Actor& actor = cast.actor;
    // Taken off twice, here for the start at half height and again while it grows to full height.
    // With a root of 0.25 and a picture placed by its middle, the foot is at actor.y + 25 both
    // times.
    double rise = root * rock.height * place.size;
    rock.x = actor.x + place.ahead * actor.cd();
    rock.y = actor.y + 25 - rise;
    rock.yScale = place.size / 2;
    rock.alpha = 0;
    rock.adjY = actor.y;
    rock.ground = actor.y;
    StagePicture& shown = show(cast, rock);
    // `place` lives only as long as the caller's loop, so its size is copied. `sound` is copied as
    // a view: its text must outlast the delay, as a literal does.
    after(cast, place.delay, shown, [=, &shown, size = place.size] {
        if (!sound.empty()) cast.scene.se(sound);
        animate(cast, shown,
                {.time = 100, .y = shown.y - rise, .yScale = size, .alpha = 1, .onEnd = [=, &shown] {
                     fadeAway(cast, shown, 1000);
                 }});
    });
}

void spikes(const Cast& cast, Actor&) {
    for (const Rock& place : {Rock{70, 1, 10}, Rock{100, 1.5, 20}, Rock{150, 2, 30}}) {
        StagePicture rock = animated("image/document/bullet/rockB", 4, 1, 8, 1);
        rock.xScale = 2 * cast.actor.cd();
        raise(cast, rock, place, 0.2, {});
    }
}

void pillars(const Cast& cast, Actor&) {
    // 200 ms lie between one pillar and the next, so each is heard by itself.
    for (const Rock& place :
         {Rock{70, 1, 10}, Rock{100, 1.5, 210}, Rock{150, 2.1, 410}, Rock{200, 2.75, 610}}) {
        StagePicture rock = still("image/document/bullet/rockA1.png");
        rock.xScale = 2;
        raise(cast, rock, place, 0.25, "common/cannon");
    }
}

void wave(const Cast& cast, Actor&) {
    const Actor& actor = cast.actor;
    StagePicture sound = animated("image/document/bullet/bulletF", 2, 1, 8);
    sound.xScale = 1.25 * actor.cd();
    sound.yScale = 1.25;
    standBefore(sound, actor, 30, -10);
    fly(cast, sound, 8, {sound.x + 400 * actor.cd(), sound.y}, -90 * actor.cd());
}

void mist(const Cast& cast, Actor& at) {
    // The pictures are those of the caster's kind, even when the cloud hangs on somebody else.
    StagePicture cloud = animated(pictureFolder(cast.actor.sheet.figure.kind.id) + "/mist", 5, 0, 10, 1);
    cloud.x = at.x;
    cloud.y = SkillScene::targetY(at);
    cloud.adjY = at.y + 1;
    show(cast, cloud);
}

// Three clouds, one above the other, that rise under somebody.
void blast(const Cast& cast, Actor& at) {
    for (int i = 0; i < 3; i++) {
        StagePicture cloud = animated(pictureFolder(cast.actor.sheet.figure.kind.id) + "/99_effect", 2, 1, 3);
        cloud.x = at.x;
        cloud.y = at.y;
        cloud.xScale = i == 1 ? -1 : 1;
        cloud.yScale = 0.01;
        cloud.adjY = 40 - cloud.height / 2;
        cloud.ground = at.y;
        StagePicture& shown = show(cast, cloud);
        // The clouds start flat at one spot and end 40, 90 and 140 points above it; the middle one
        // is mirrored.
        animate(cast, shown, {.time = 1000, .y = at.y - 40 - 50 * i, .yScale = 1, .onEnd = [cast, &shown] {
                                  fadeAway(cast, shown, 500);
                              }});
    }
}

constexpr std::pair<std::string_view, Scenery> sceneries[] = {
    {"aim", aim},   {"bind", bind},       {"blast", blast},   {"blessing", blessing}, {"cure", cure},
    {"mist", mist}, {"pillars", pillars}, {"spikes", spikes}, {"wave", wave},
};

}  // namespace

// Compares whole names from first to last, so the rows may stand in any order. The caller must
// test for null before calling.
Scenery findScenery(std::string_view name) {
    auto found = std::ranges::find(sceneries, name, &std::pair<std::string_view, Scenery>::first);
    return found == std::end(sceneries) ? nullptr : found->second;
}
