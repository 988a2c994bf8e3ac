/*
 * Turns a row of a constant table into a picture that flies. findShotLook gives a pointer to the
 * row, and launch uses it: makeShot sets up the picture with the file that fileOf chose, the stage
 * takes it in, and moveFunc gets the course. Changes of width and spinning are tweens of their own
 * on the same picture. What depends on the shooter, such as his facing, weapon and size, is worked
 * out at each launch, so the rows never change.
 */
#include "battle/skills/shot_looks.h"

#include "battle/skills/stagecraft.h"
#include "chara/character_data.h"

namespace {

using Images = ShotLook::Images;

// Also what "arrow" and "weapon" fall back on when the shooter's weapon has no picture of its own.
constexpr std::string_view arrow = "weapon/arrow.png";

// The notes differ in nothing but their name, which is their file as well. They leave him narrow,
// 0.2 across, and widen to 0.5, which is their height.
constexpr ShotLook note(std::string_view name) {
    return {.name = name,
            .file = name,
            .images = Images{0, 2, 15},
            .isOwn = true,
            .from = {20, -15},
            .scale = 0.5,
            .widths = Point{0.2, 0.5},
            .isUpright = true};
}

// Fields must be named in the order in which ShotLook declares them, or the row doesn't compile;
// those left out keep its defaults.
constexpr ShotLook looks[] = {
    {.name = "arrow",
     .file = arrow,
     .ofWeapon = "_a.png",
     .from = {20, 0},
     .scale = 0.5,
     .isBeforeAll = true},
    {.name = "weapon", .file = arrow, .ofWeapon = ".png", .from = {20, 0}, .scale = 0.5, .isBeforeAll = true},
    {.name = "longarrow", .file = "bullet/bulletD1.png", .from = {20, -8}, .isBeforeAll = true},
    // The whip in his hand is long enough to be seen.
    {.name = "lash", .file = arrow, .from = {20, -8}, .scale = 0.5, .isBeforeAll = true, .isUnseen = true},
    {.name = "bolt",
     .file = "bullet/bulletH",
     .images = Images{1, 8},
     .isColoured = true,
     .from = {10, -50},
     .isMirrored = true},
    {.name = "chime",
     .file = "bullet/bulletI",
     .images = Images{1, 4},
     .isColoured = true,
     .from = {20, -20},
     .isMirrored = true},

    {.name = "bigarrow",
     .file = "bullet/koboldarrowA.png",
     .from = {10, 20},
     .growsWithBody = true,
     .nearer = -10},
    {.name = "powder", .file = "bullet/powderA", .images = Images{1, 23}, .from = {0, -20}, .turn = 0},
    {.name = "fist",
     .file = "bullet/rocketpunchA",
     .images = Images{1, 2},
     .from = {10, -20},
     .scale = 0.25,  // drawn twice as large as the others
     .growsWithBody = true,
     .nearer = 10},

    {.name = "coin",
     .file = "14_coin1.png",
     .isOwn = true,
     .from = {20, 0},
     .scale = 0.75,
     .turn = 0,
     .spins = true},
    {.name = "gust", .file = "updraft2.png", .isOwn = true, .turn = 0},
    {.name = "fire",
     .file = "firecrawl",
     .images = Images{0, 9, 10},
     .isOwn = true,
     .from = {20, 0},
     .scale = 1.5,
     .widths = Point{1.5, 0.5},
     .isMirrored = true},
    note("noteA"),
    note("noteB"),
};

// The first case that fits wins: pictures of the body, then of the weapon, then the common file.
// Weapon 17 with "_a.png" gives "image/document/weapon/17_a.png" if there is such a picture. A
// coloured look gets "_" and the attribute's name, but for attribute 0 it keeps the plain file.
std::string fileOf(const Cast& cast, const ShotLook& look, int atb) {
    const FigureKind& body = cast.actor.sheet.figure.kind;
    const std::string documents = "image/document/";
    if (look.isOwn) return pictureFolder(body.id) + "/" + std::string(look.file);
    if (!look.ofWeapon.empty()) {
        std::string own = documents + "weapon/" + std::to_string(body.weapon) + std::string(look.ofWeapon);
        if (cast.scene.hasPicture(own)) return own;
    }
    std::string file = documents + std::string(look.file);
    return look.isColoured && atb ? file + "_" + std::string(attributeNames.at(std::size_t(atb))) : file;
}

StagePicture makeShot(const Cast& cast, const ShotLook& look, double lower, int atb) {
    const Actor& actor = cast.actor;
    std::string file = fileOf(cast, look, atb);
    StagePicture shot =
        look.images ? animated(file, look.images->steps, look.images->first, look.images->last) : still(file);
    // The body's scale may be negative, so only its size counts here; the facing comes in below,
    // and only for mirrored looks.
    double scale = look.scale * (look.growsWithBody ? std::abs(actor.imgXScale) : 1);
    shot.x = actor.x + look.from.x * actor.cd();
    shot.y = SkillScene::targetY(actor) + look.from.y + lower;
    // `widths` takes the place of the scale across, growth with the body included; the height
    // still follows `scale`.
    shot.xScale = (look.widths ? look.widths->x : scale) * (look.isMirrored ? actor.cd() : 1);
    shot.yScale = scale;
    if (look.isUnseen) shot.alpha = 0;
    // How near it is drawn depends on the shooter, not on `from.y` or `lower`. A look before all
    // sets adjY afterwards, so that its own value stays.
    standBefore(shot, SkillScene::targetY(actor) + look.nearer);
    if (look.isBeforeAll) shot.adjY = actor.sizeWidth;
    return shot;
}

}  // namespace

// The row lasts as long as the program, so the pointer may be kept.
const ShotLook* findShotLook(std::string_view name) {
    auto look = std::ranges::find(looks, name, &ShotLook::name);
    return look == std::end(looks) ? nullptr : look;
}

void launch(const Cast& cast, const ShotLook& look, double lower, int atb, Shot shot) {
    int facing = cast.actor.cd();
    StagePicture& flying = cast.scene.add(makeShot(cast, look, lower, atb));
    // A picture drawn to the right is turned by -90. An upright or mirrored one that flies to the
    // left gets 90 instead.
    shot.rotation = look.turn * (look.isUpright || look.isMirrored ? facing : 1);
    // From x = 500 and facing left, it flies to 180 at the height where it started. A shot with an
    // aim keeps both its values.
    if (!shot.x) {  // straight on
        shot.x = flying.x + 320 * facing;
        shot.y = flying.y;
    }
    cast.scene.moveFunc(cast.actor, flying, std::move(shot));
    if (look.widths)
        animate(cast, flying, {.time = 300, .xScale = look.widths->y * (look.isMirrored ? facing : 1)});
    // 10800 degrees in 10 seconds are three turns a second, forwards as he faces.
    if (look.spins) animate(cast, flying, {.time = 10000, .rotation = flying.rotation + 10800 * facing});
}
