/*
 * Shows a hero's portrait rushing from right to left, with two light copies and flickering rays
 * behind it, and the name of his special. The tweens take their pace from BattleTime but have the
 * tag "cutin", so they go on while a special holds those of the fight. Each picture removes itself
 * when its last tween ends.
 */
#include "battle/view/cutin.h"

#include "engine/clock.h"
#include "server/master_rows.h"
#include "shell/images.h"
#include "ui/label.h"

namespace {

std::string portraitOf(const Actor& actor) {
    std::string no = std::to_string(actor.sheet.no);
    return actor.sheet.figure.kind.hasUniqueWeapon ? "image/document/chara_cutin/" + no + ".png"
                                                   : "image/document/chara_b/" + no + "@ika.png";
}

void addRays(const Ref<Group>& layer, const BattleTime& time) {
    auto rays = setImage(layer, "image/battle/cutin_bg1.png", 160, 200);
    rays->xScale = screenWidth / rays->width();
    rays->yScale = 0.9 * rays->xScale;
    rays->alpha = 0;
    rays->blend = Blend::additive;
    rays->filter = Filter::exposure(1.2);
    time.tr(rays, {.time = 200, .alpha = 1, .tag = "cutin"});
    time.tr(rays,
            {.time = 300, .delay = 500, .alpha = 0, .tag = "cutin", .onEnd = [rays] { rays->remove(); }});
    // Turned upside down and moved by 20 each time, the rays seem to flicker.
    every(50 / time.speed, rays, [rays] {
        rays->yScale = -rays->yScale;
        rays->y = rays->yScale < 0 ? 180 : 200;
    });
}

struct Copy {
    double lead, alpha, fadeIn, slide;
    bool isLight;
};

void addPortrait(const Ref<Group>& layer, const std::string& file, const Copy& copy, const BattleTime& time) {
    auto portrait = setImage(layer, file, 0, 240);
    portrait->xScale = portrait->yScale = 480 / portrait->height();
    // The way is the same on both sides of the middle: a portrait 300 wide with a lead of 80 runs
    // from 540 to -220.
    double way = portrait->shownWidth() + copy.lead;
    portrait->x = 160 + way;
    portrait->alpha = 0;
    if (copy.isLight) {
        portrait->blend = Blend::additive;
        portrait->filter = Filter::duotone({1, 0.8, 1, 1}, {1, 0.8, 1, 1});
    }
    time.tr(portrait, {.time = copy.fadeIn, .alpha = copy.alpha, .tag = "cutin"});
    time.tr(
        portrait,
        {.time = copy.slide, .ease = Ease::outInExpo, .x = 160 - way, .tag = "cutin", .onEnd = [portrait] {
             portrait->remove();
         }});
}

}  // namespace

void cutinFunc(const Ref<Group>& layer, const Actor& actor, const BattleTime& time) {
    // Before the question about monsters, so that their special also ends a hero's cut-in.
    layer->clear();
    if (actor.sheet.no >= firstMonster) return;
    addRays(layer, time);
    // The plain portrait comes last and lies over its light copies, which start further out and
    // take longer.
    for (const Copy& copy :
         {Copy{80, 0.5, 100, 1000, true}, Copy{40, 0.8, 100, 900, true}, Copy{0, 1, 200, 800, false}})
        addPortrait(layer, portraitOf(actor), copy, time);
}

void showSpecialName(const Ref<Group>& layer, const std::string& name, const BattleTime& time) {
    if (name.empty()) return;
    auto text = newLabel(layer, name, 160, 25, 12);
    time.tr(text,
            {.time = 200, .delay = 1000, .alpha = 0, .tag = "cutin", .onEnd = [text] { text->remove(); }});
}
