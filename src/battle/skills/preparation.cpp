#include "battle/skills/preparation.h"

#include "battle/skills/stagecraft.h"

namespace {

constexpr const char* stepsLeft = "preparation";  // a note of his
constexpr int pause = 4;                          // steps between two looks at him
constexpr int dialPictures = 20;

struct Watch {
    std::string motion;
    StagePicture* dial;
    double steps;  // of the whole preparation
    double hp;
    int sinceSpecial;  // looks
};

// Specials don't hold it up.
void lookAgain(const Cast& cast, Actor& who, std::function<void()> look) {
    cast.scene.ownTransSet(who, {.time = (pause - 1) / MS_TO_STEPS, .onEnd = std::move(look)});
}

// Above his head, before everybody. That of a boss is among the buttons: there it hangs before his face.
void hang(StagePicture& sign, const Actor& who) {
    sign.x = who.x + (who.sheet.bigUnit ? 75 * who.cd() : 0);
    sign.y = who.y - 128;
    sign.ground = who.y;
    sign.adjY = STAGE_MAX_Y;
}

void wonder(const Cast& cast, Actor& who, StagePicture& sign) {
    if (!sign.isOnStage || !cast.scene.checkAbn(who, "stop")) return cast.scene.remove(sign);
    hang(sign, who);
    lookAgain(cast, who, [cast, &who, &sign] { wonder(cast, who, sign); });
}

void forget(const Cast& cast, Actor& who) {
    constexpr double confused = 4000, shareOfHealth = 0.1;
    cast.scene.se("common/break");
    cast.scene.setAbnormal(who, "stop", {.time = confused, .type = "stun"});
    payWithHealth(cast.scene, who, std::ceil(shareOfHealth * who.sheet.maxhp));
    wonder(cast, who, show(cast, animated("image/document/bullet/forgotten", 6, 1, 8)));
}

bool isSpecialOn(const Cast& cast) {
    return std::ranges::any_of(allOpponents(cast),
                               [](const Actor* foe) { return foe->motion->name() == "a.skill"; });
}

void look(const Cast& cast, Actor& who, Watch watch) {
    constexpr int late = 6;  // looks; arrows are still on their way when their archer is done
    watch.sinceSpecial = isSpecialOn(cast) ? 0 : watch.sinceSpecial + 1;
    double& left = who.notes[stepsLeft];
    if (who.motionPlayFlag) left -= pause * cast.scene.getCharaParams(who, Stat::animSpeed);
    bool isDisturbed = who.aliveFlag && who.hp < watch.hp && watch.sinceSpecial < late;
    bool isBusy = who.aliveFlag && who.motion->name() == watch.motion && watch.dial->isOnStage;
    if (isDisturbed || !isBusy || left <= 0) {
        left = 0;
        who.ac = who.maxac;
        cast.scene.remove(*watch.dial);
        if (isDisturbed) forget(cast, who);
        return;
    }
    watch.hp = who.hp;
    watch.dial->frame = int(dialPictures * (1 - left / watch.steps));
    hang(*watch.dial, who);
    lookAgain(cast, who, [cast, &who, watch] { look(cast, who, watch); });
}

}  // namespace

void prepare(const Cast& cast, Actor& who, double ms) {
    constexpr double unshakable = 1000;
    constexpr int longAgo = 1000;
    who.ac = unshakable;
    double steps = who.notes[stepsLeft] = inSteps(ms);
    // No shot, which others could break; its pictures are turned here.
    StagePicture& dial = cast.scene.add(animated("image/document/bullet/preparation", 1, 1, dialPictures));
    look(cast, who, {std::string(who.motion->name()), &dial, steps, who.hp, longAgo});
}

bool isPreparing(const Actor& actor) {
    auto found = actor.notes.find(stepsLeft);
    return found != actor.notes.end() && found->second > 0;
}
