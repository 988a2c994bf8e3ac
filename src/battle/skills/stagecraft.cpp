/*
 * Gives skills their common steps on top of SkillScene: choosing fighters, dealing and healing,
 * waiting, and showing pictures. Delays are tweens on a stage object, so what should follow is
 * dropped once that object has left the stage. Pictures are built and measured first, then placed,
 * then handed to show or fly, which return the stage's own object for further tweens.
 */
#include "battle/skills/stagecraft.h"

#include "battle/skills/preparation.h"
#include "chara/character_data.h"

namespace {

constexpr double leastX = 10;     // where leaps may end: nearer to the edge than on foot
constexpr double surely = 99999;  // a hit that nobody dodges

// In pixels that are points on the stage.
void measure(StagePicture& picture, const std::string& file) {
    Point size = pictureSize(file);
    picture.width = size.x;
    picture.height = size.y;
}

}  // namespace

// More than a question: when the target is missing or has fallen, getNearTarget also gives the
// actor a new one.
Actor* targetOrNearest(const Cast& cast) {
    return cast.target && cast.target->aliveFlag ? cast.target : cast.scene.getNearTarget(cast.actor);
}

std::vector<Actor*> allOpponents(const Cast& cast) {
    return cast.scene.getInRangeTarget(cast.actor, Whom::opponents, Shape::all);
}

std::optional<Point> middleOfOpponents(const Cast& cast) {
    std::vector<Actor*> all = allOpponents(cast);
    Point sum;
    for (const Actor* actor : all) {
        sum.x += actor->x;
        sum.y += actor->y;
    }
    // With nobody in the list the sum stays 0, so this also keeps the division below from a count
    // of 0. Opponents at (300, 200) and (500, 300) give (400, 250).
    if (sum.x <= 0) return {};
    return Point{sum.x / double(all.size()), sum.y / double(all.size())};
}

Actor* rearmostOpponent(const Cast& cast) {
    bool isRightmost = SkillScene::opponents(cast.actor) == Side::enemy;
    std::vector<Actor*> all = allOpponents(cast);
    // Either order makes the rearmost the least element: enemies at 300 and 420 give the one at
    // 420, players at 60 and 150 the one at 60.
    auto last = std::ranges::min_element(
        all, [&](Actor* a, Actor* b) { return isRightmost ? a->x > b->x : a->x < b->x; });
    return last == all.end() ? nullptr : *last;
}

Actor* anyOpponent(const Cast& cast) {
    std::vector<Actor*> all = allOpponents(cast);
    return all.empty() ? nullptr : all[std::size_t(cast.scene.random(1, int(all.size())) - 1)];
}

std::vector<Actor*> firstFilledLine(const Cast& cast) {
    for (Shape line : {Shape::front, Shape::middle, Shape::back}) {
        std::vector<Actor*> there = cast.scene.getInRangeTarget(cast.actor, Whom::allies, line);
        if (!there.empty()) return there;
    }
    return {};
}

void strike(const Cast& cast, std::vector<Actor*> targets, double power, std::function<void(Actor&)> onHit) {
    strike(cast, std::move(targets), power, cast.kind(), cast.actor.sheet.atb, std::move(onHit));
}

void strike(const Cast& cast, std::vector<Actor*> targets, double power, BlowType kind, int element,
            std::function<void(Actor&)> onHit) {
    // Disturbing comes before the skill's own callback, which is tested because calling an empty
    // std::function throws.
    if (cast.slot == Slot::special)
        onHit = [next = std::move(onHit)](Actor& who) {
            disturb(who);
            if (next) next(who);
        };
    cast.scene.attackFunc(cast.actor, std::move(targets), power, kind, element, std::move(onHit));
}

void heal(SkillScene& scene, Actor& actor, double amount) {
    scene.hpUpdateFunc(actor, amount);
    scene.numEffFunc(actor, amount);
    scene.healEffect(actor);
}

void payWithHealth(SkillScene& scene, Actor& actor, double cost) {
    // With 50 health a cost of 80 becomes 49; with 1 left it becomes 0 and nothing is shown.
    if (actor.hp <= cost) cost = actor.hp - 1;
    if (cost <= 0) return;
    scene.hpUpdateFunc(actor, -cost);
    scene.numEffFunc(actor, -cost);
}

void shareLife(const Cast& cast, double amount, double times) {
    auto allies = cast.scene.getInRangeTarget(cast.actor, Whom::allies, Shape::all);
    // Need is the filled share, not the points: 90 of 400 goes before 30 of 100.
    auto share = [](const Actor* actor) { return actor->hp / actor->sheet.maxhp; };
    auto weakest = std::ranges::min_element(allies, {}, share);
    if (weakest == allies.end()) return;
    // A caster who is himself the neediest pays nothing and gets the plain amount. For another,
    // 100 with `times` 2 costs him at most 100 and heals 200, even when his payment was cut.
    if (*weakest != &cast.actor) {
        payWithHealth(cast.scene, cast.actor, amount);
        amount *= times;
    }
    heal(cast.scene, **weakest, amount);
}

void animate(const Cast& cast, StageObject& object, FrameTween tween) {
    tween.holdsInSpecials = cast.waitsForSpecials();
    // The object is held by reference and asked at the end, so it must outlive the tween even when
    // it leaves the stage earlier.
    if (tween.onEnd)
        tween.onEnd = [&object, next = std::move(tween.onEnd)] {
            if (object.isOnStage) next();
        };
    cast.scene.ownTransSet(object, std::move(tween));
}

void after(const Cast& cast, double ms, StageObject& object, std::function<void()> next) {
    animate(cast, object, {.time = ms, .onEnd = std::move(next)});
}

void leap(const Cast& cast, double x, double y, double ms, std::function<void()> onLanding) {
    Actor& actor = cast.actor;
    actor.noDamage = true;
    animate(cast, actor,
            {.time = ms,
             .x = std::clamp(x, leastX, STAGE_MAX_X),
             .y = std::clamp(y, STAGE_MIN_Y, STAGE_MAX_Y),
             .onEnd = [&actor, onLanding] {
                 actor.noDamage = false;
                 if (onLanding) onLanding();
             }});
}

void endPresentation(const Cast& cast) {
    cast.scene.specialEndFunc(cast.actor);
    // Set after specialEndFunc, since the end of a special clears this flag.
    cast.actor.actionMotion = true;  // he is still busy with it
}

void makeHitsSure(const Cast& cast) {
    Actor& actor = cast.actor;
    // A second call within the 100 ms finds the raised value and must not store it as his real
    // one.
    if (actor.hit != surely) actor.notes["hit"] = actor.hit;
    actor.hit = surely;
    // Only the timer of the latest call restores. With calls at 0 and 60 ms, the first timer finds
    // a count of 2 instead of 1 and does nothing; the second gives the old value back at 160 ms.
    double latest = ++actor.notes["sureHits"];
    after(cast, 100, actor, [&actor, latest] {
        if (actor.notes["sureHits"] == latest) actor.hit = actor.notes["hit"];
    });
}

StagePicture still(std::string_view file) {
    StagePicture picture;
    picture.picture = file;
    measure(picture, picture.picture);
    return picture;
}

StagePicture animated(std::string_view prefix, int stepsPerImage, int first, int last, int loop) {
    StagePicture picture;
    picture.run = {std::string(prefix), stepsPerImage, first, last, loop};
    // An image numbered 0 has no number in its file name: first 1 measures "bulletC1.png", first 0
    // "suckbloodB.png".
    measure(picture, picture.run.prefix + (first ? std::to_string(first) : "") + ".png");
    return picture;
}

void standBefore(StagePicture& picture, double targetY) {
    // Makes y + height / 2 + adjY equal targetY, so y and height must be final before. For targetY
    // 200, y 150 and height 60 it is 20.
    picture.adjY = targetY - picture.y - picture.height / 2;
}

void standBefore(StagePicture& picture, const Actor& actor, double ahead, double down) {
    picture.x = actor.x + ahead * actor.cd();
    picture.y = SkillScene::targetY(actor) + down;
    standBefore(picture, SkillScene::targetY(actor));
}

StagePicture& show(const Cast& cast, StagePicture picture) {
    StagePicture& shown = cast.scene.add(std::move(picture));
    cast.scene.moveFunc(cast.actor, shown, {.hits = Shot::Hits::nothing, .way = Shot::Way::stop});
    return shown;
}

StagePicture& fly(const Cast& cast, StagePicture picture, double speed, Point aim, double rotation) {
    StagePicture& shown = cast.scene.add(std::move(picture));
    cast.scene.moveFunc(
        cast.actor, shown,
        {.hits = Shot::Hits::nothing, .speed = speed, .x = aim.x, .y = aim.y, .rotation = rotation});
    return shown;
}
