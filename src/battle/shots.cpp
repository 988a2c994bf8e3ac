// Shots, zones and shields: pictures that fly, stand or fall, and hit what they touch.
#include "battle/fight.h"

namespace {

constexpr double longestFlight = 90 * fps;
constexpr double leftEnd = -320, rightEnd = 640;
constexpr double degrees = 180 / M_PI;

void launchLiner(FlyingPicture& picture, const Shot& shot) {
    double heading = std::atan2(shot.y - picture.y, shot.x - picture.x);
    // y grows downwards, so a flight straight to the right has heading 0 and turns the picture by
    // 90 degrees.
    picture.rotation = heading * degrees + 90 + shot.rotation;
    picture.spX = shot.speed * std::cos(heading);
    picture.spY = shot.speed * std::sin(heading);
}

// So that it comes down at the place aimed at.
void launchParabola(FlyingPicture& picture, const Shot& shot) {
    double speed = shot.speed ? shot.speed : 0.5, pull = shot.g * speed, dt = 0.05 * speed;
    double angle = shot.angle / degrees, dx = shot.x - picture.x, height = picture.y - shot.y;
    // The steps until it is down again. A level throw over 100 points at -45 degrees with 0.1 pull
    // a step takes the root of 2000, about 44.7 steps; both speeds then begin at about 2.24, spY
    // upwards.
    double flight = std::sqrt(std::abs(-2 * std::abs(dx) * std::sin(angle) / (std::cos(angle) * pull * dt) +
                                       2 * height / (pull * dt)));
    // At least one step, because spX divides by it and an aim straight at the own place would give
    // 0.
    flight = std::clamp(flight, 1.0, longestFlight);
    picture.time = picture.landingTime = std::ceil(flight) + 20;
    picture.spX = dx / flight;
    picture.spY = std::abs(picture.spX) / std::cos(angle) * std::sin(angle);
    picture.pull = pull * dt;
}

bool touches(const StagePicture& shot, const Actor& target) {
    // Both reaches come from the target's width, and the size of the shot doesn't count: a width
    // of 100 is hit within 20 points sideways and 40 up or down.
    return std::abs(shot.x - target.x) <= 0.2 * target.sizeWidth &&
           std::abs(shot.y - SkillScene::targetY(target)) <= 0.4 * target.sizeWidth;
}

bool touches(const StagePicture& shot, const StagePicture& other) {
    // Half the drawn size. The scale of a mirrored picture is negative, hence std::abs. Widths of
    // 40 and 20 at full scale meet when they are less than 30 apart.
    auto reach = [](double size, double scale) { return size * std::abs(scale) / 2; };
    return std::abs(shot.x - other.x) < reach(shot.width, shot.xScale) + reach(other.width, other.xScale) &&
           std::abs(shot.y - other.y) < reach(shot.height, shot.yScale) + reach(other.height, other.yScale);
}

}  // namespace

StagePicture& Fight::add(StagePicture picture) {
    auto& added = *pictures.emplace_back(std::make_unique<FlyingPicture>(std::move(picture)));
    insert(added);
    tell([&](BattleWatcher& watcher) { watcher.onPicture(added); });
    return added;
}

void Fight::moveFunc(Actor& owner, StagePicture& object, Shot shot) {
    // The cast relies on add, which makes each of its pictures a FlyingPicture.
    auto& picture = static_cast<FlyingPicture&>(object);
    if (!isRunning()) return remove(picture);
    Side side = opponents(owner);
    // Whatever an earlier launch left is cleared, so that a picture launched again can hit the
    // same targets once more.
    picture.targets.clear();
    picture.targetShots.clear();
    picture.hitIndex.clear();
    picture.hasLanded = false;
    if (shot.hits == Shot::Hits::one && shot.pointa) {
        picture.targets = {shot.pointa};
        // The aim is where the target stands at launch; the shot doesn't follow him afterwards.
        shot.x = shot.pointa->x;
        shot.y = SkillScene::targetY(*shot.pointa);
    } else if (shot.hits == Shot::Hits::opponents) {
        picture.targets = sideList(side);
    } else if (shot.hits == Shot::Hits::shots) {
        picture.targetShots = shotsOf(side);
    }
    picture.hp = shot.hp;
    picture.index = bulletSerial++;
    picture.master = &owner;
    picture.motionPlayFlag = true;
    // Before the launch, because launchParabola puts its own time in its place.
    picture.time = longestFlight;
    if (shot.way == Shot::Way::liner) launchLiner(picture, shot);
    if (shot.way == Shot::Way::parabola) launchParabola(picture, shot);
    // Moved only now, since the launches above still read it.
    picture.shot = std::move(shot);
    rebuildSideLists();
}

void Fight::stepShot(FlyingPicture& picture) {
    if (picture.hasLanded) return;
    picture.time--;
    bool canHit = true;
    switch (picture.shot->way) {
        case Shot::Way::stop:
            break;
        case Shot::Way::liner:
            picture.x += picture.spX;
            picture.y += picture.spY;
            if (picture.shot->hits == Shot::Hits::shots)
                picture.targetShots = shotsOf(opponents(*picture.master));
            break;
        case Shot::Way::parabola:
            canHit = descend(picture);
            break;
    }
    playPictures(picture);
    if (canHit) hitWhatItTouches(picture);
    bool isSpent = picture.hp <= 0 || picture.time <= 0;
    // playPictures or a hit may have taken it off the stage already; then it isn't removed a
    // second time.
    if (picture.isOnStage && (isSpent || picture.x <= leftEnd || picture.x >= rightEnd)) {
        remove(picture);
        rebuildSideLists();
    }
}

// Whether it has come so low that it can hit.
bool Fight::descend(FlyingPicture& picture) {
    const Shot& shot = *picture.shot;
    picture.spY += picture.pull;
    picture.rotation = std::atan2(picture.spY, picture.spX) * degrees + 90;
    picture.x += picture.spX;
    picture.y += picture.spY;
    // It can hit only in the last fifth of its time: with a landingTime of 65, once 13 steps or
    // fewer are left.
    if (picture.time > picture.landingTime * 0.2) return false;
    bool isBeyond = picture.spX > 0 ? picture.x >= shot.x : picture.x <= shot.x;
    if (isBeyond && picture.y >= shot.y) {
        picture.hasLanded = true;
        fadeAway(picture);
    } else {
        // Makes up for the step that stepShot has just taken off, so that its time can't run out
        // before it lands.
        picture.time++;
    }
    // True in the step of landing as well, so it can still hit then; afterwards stepShot leaves it
    // alone.
    return true;
}

// Each one only once.
void Fight::hitWhatItTouches(FlyingPicture& picture) {
    auto meets = [&](auto& target) {
        // Asked anew for each target, because the hit before may have ended the fight, removed the
        // picture or used up its hp.
        return isRunning() && picture.isOnStage && picture.hp > 0 && target.isOnStage &&
               touches(picture, target) &&
               std::ranges::find(picture.hitIndex, target.index) == picture.hitIndex.end();
    };
    auto strike = [&](auto& target, const auto& onHit) {
        picture.hitIndex.push_back(target.index);
        if (onHit) onHit(target);
        // hp is the number of hits left: a picture with 2 strikes two targets at most.
        picture.hp--;
    };
    // Pointers to shots that have left the stage are dropped before the loop below goes through
    // them.
    std::erase_if(picture.targetShots, [](const StagePicture* shot) { return !shot->isOnStage; });
    for (Actor* target : picture.targets)
        if (target != picture.master && target->aliveFlag && meets(*target))
            strike(*target, picture.shot->onHit);
    for (StagePicture* target : picture.targetShots)
        if (target != &picture && meets(*target)) strike(*target, picture.shot->onHitShot);
}

// A run of pictures ends the object after its last pass.
void Fight::playPictures(FlyingPicture& picture) {
    PictureRun& run = picture.run;
    if (run.prefix.empty()) return;
    picture.runSteps += picture.speed;
    // With speed 1 and a run.fps of 4, the picture changes with every fourth step.
    if (picture.runSteps < run.fps) return;
    picture.runSteps = 0;
    if (++picture.frame <= run.last - run.first) return;
    picture.frame = 0;
    // A loop of 3 counts down to 1 in two passes, and the third removes the picture. With 0 it
    // runs on without end.
    if (run.loop == 1) return remove(picture);
    if (run.loop > 1) run.loop--;
}

void Fight::fadeAway(FlyingPicture& picture) {
    // Landing and fadePictures can both ask for this; the flag keeps a second fade from starting.
    if (std::exchange(picture.isFading, true)) return;
    // Until the fade is over the picture stays on the stage. If something else removes it sooner,
    // FrameTweens drops the tween and this end never runs.
    tweens.ownTransSet(picture, {.time = 500, .alpha = 0, .onEnd = [this, &picture] {
                                     remove(picture);
                                     rebuildSideLists();
                                 }});
}
