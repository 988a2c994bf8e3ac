#include "battle/skills/preparation.h"

#include "battle/skills/stagecraft.h"

namespace {

constexpr const char* stepsLeft = "preparation";  // a note of his
constexpr int pause = 3;                          // steps between two looks, which come a step later

struct Watch {
    std::string motion;
    StagePicture* dial;
    double hp;
    int sinceSpecial;  // looks
};

// Above his head, but not among the buttons.
double signY(const Actor& who) { return who.y - 40 - CHARA_HEIGHT * std::min(1.2, std::abs(who.imgYScale)); }

StagePicture& showSign(const Cast& cast, const Actor& who, StagePicture sign) {
    sign.x = who.x;
    sign.y = signY(who);
    sign.adjY = STAGE_MAX_Y;
    return show(cast, sign);
}

void forget(const Cast& cast, Actor& who) {
    constexpr double confused = 4000, shareOfHealth = 0.1;
    cast.scene.se("common/break");
    cast.scene.setAbnormal(who, "stop", {.time = confused, .type = "stun"});
    payWithHealth(cast.scene, who, std::ceil(shareOfHealth * who.sheet.maxhp));
    StagePicture& sign = showSign(cast, who, animated("image/document/bullet/forgotten", 6, 1, 8));
    after(cast, confused, sign, [cast, &sign] { cast.scene.remove(sign); });
}

bool isSpecialOn(const Cast& cast, Actor& who) {
    return std::ranges::any_of(cast.scene.getInRangeTarget(who, Whom::opponents, Shape::all),
                               [](const Actor* foe) { return foe->motion->name() == "a.skill"; });
}

void look(const Cast& cast, Actor& who, Watch watch) {
    constexpr int late = 6;  // looks; arrows are still on their way when their archer is done
    watch.sinceSpecial = isSpecialOn(cast, who) ? 0 : watch.sinceSpecial + 1;
    if (watch.sinceSpecial) who.notes[stepsLeft] -= pause + 1;
    bool isDisturbed = who.aliveFlag && who.hp < watch.hp && watch.sinceSpecial < late;
    if (isDisturbed || !who.aliveFlag || who.motion->name() != watch.motion || !isPreparing(who)) {
        who.notes[stepsLeft] = 0;
        who.ac = who.maxac;
        if (watch.dial->isOnStage) cast.scene.remove(*watch.dial);
        if (isDisturbed) forget(cast, who);
        return;
    }
    watch.hp = who.hp;
    watch.dial->x = who.x;
    watch.dial->y = signY(who);
    cast.scene.ownTransSet(who, {.time = pause / MS_TO_STEPS, .onEnd = [cast, &who, watch] {
                                     if (who.isOnStage) look(cast, who, watch);
                                 }});
}

}  // namespace

void prepare(const Cast& cast, Actor& who, double ms) {
    constexpr double unshakable = 1000;
    constexpr int pictures = 20, longAgo = 1000;
    who.ac = unshakable;
    who.notes[stepsLeft] = inSteps(ms);
    int steps = std::max(1, int(std::lround(inSteps(ms) / pictures)));
    StagePicture& dial =
        showSign(cast, who, animated("image/document/bullet/preparation", steps, 1, pictures, 1));
    look(cast, who, {std::string(who.motion->name()), &dial, who.hp, longAgo});
}

bool isPreparing(const Actor& actor) {
    auto found = actor.notes.find(stepsLeft);
    return found != actor.notes.end() && found->second > 0;
}
