#include "battle/skills/preparation.h"

#include "battle/skills/stagecraft.h"
#include "chara/motion_names.h"

namespace {

constexpr const char* state = "preparation";  // a note of his
constexpr double isAtIt = 1, isDisturbed = 2;
constexpr int dialPictures = 20;

// From one frame of a motion to another.
struct Span {
    const Motion* motion;
    int first, last;
};

// Specials don't hold it up.
void lookAgain(const Cast& cast, Actor& who, std::function<void()> look) {
    constexpr double pause = 50;
    cast.scene.ownTransSet(who, {.time = pause, .onEnd = std::move(look)});
}

// Above his head, before everybody. That of a boss is among the buttons: there it hangs before his face.
void hang(StagePicture& sign, const Actor& who) {
    sign.x = who.x + (who.sheet.bigUnit ? 55 * who.cd() : 0);
    sign.y = who.y - 128;
    sign.ground = who.y;
    sign.adjY = STAGE_MAX_Y;
}

bool isShaken(const Cast& cast, const Actor& who) {
    return cast.scene.checkAbn(who, Status::stop) || who.motion->name() == MotionName::damage;
}

// What was it that he wanted? `looks`: how long he wonders at least.
void wonder(const Cast& cast, Actor& who, StagePicture& sign, int looks) {
    if (!sign.isOnStage) return;
    if (!who.aliveFlag || (looks <= 0 && !isShaken(cast, who))) return cast.scene.remove(sign);
    hang(sign, who);
    lookAgain(cast, who, [cast, &who, &sign, looks] { wonder(cast, who, sign, looks - 1); });
}

void loseTheThread(const Cast& cast, Actor& who) {
    constexpr double confused = 4000, shareOfHealth = 0.1;
    cast.scene.se("common/break");
    cast.scene.setAbnormal(who, Status::stop, {.time = confused, .type = StatusType::stun});
    payWithHealth(cast.scene, who, std::ceil(shareOfHealth * who.sheet.maxhp));
}

void look(const Cast& cast, Actor& who, StagePicture& dial, Span span) {
    int frame = who.motion->frame();
    bool goesOn = who.aliveFlag && who.motion->motion() == span.motion && frame < span.last;
    if (goesOn && who.notes[state] == isAtIt && dial.isOnStage) {
        dial.frame = dialPictures * (frame - span.first) / (span.last - span.first);
        hang(dial, who);
        return lookAgain(cast, who, [cast, &who, &dial, span] { look(cast, who, dial, span); });
    }
    if (dial.isOnStage) cast.scene.remove(dial);
    who.ac = who.maxac;
    if (std::exchange(who.notes[state], 0) == isDisturbed && who.aliveFlag) loseTheThread(cast, who);
    constexpr int leastLooks = 20;
    if (who.aliveFlag && isShaken(cast, who))
        wonder(cast, who, show(cast, animated("image/document/bullet/forgotten", 6, 1, 8)), leastLooks);
}

}  // namespace

void prepare(const Cast& cast, Actor& who, int blow) {
    constexpr double unshakable = 1000;
    const Motion& motion = *who.motion->motion();
    auto end = std::ranges::find(motion.actions, blow, &std::pair<int, int>::second);
    if (end == motion.actions.end() || end->first <= who.motion->frame()) return;
    who.ac = unshakable;
    who.notes[state] = isAtIt;
    // No shot, which others could break; its pictures are turned here.
    StagePicture& dial = cast.scene.add(animated("image/document/bullet/preparation", 1, 1, dialPictures));
    look(cast, who, dial, {&motion, who.motion->frame(), end->first});
}

bool isPreparing(const Actor& actor) {
    auto found = actor.notes.find(state);
    return found != actor.notes.end() && found->second > 0;
}

void disturb(Actor& who) {
    if (isPreparing(who)) who.notes[state] = isDisturbed;
}
