/*
 * Boils the state of a fight down to 64 bits, so that two runs can be compared by one number.
 * Fight::checksum adds the fight's own counters first, then the objects of mainGroup in their
 * order, each with further values for an actor or a picture. Values and their order both count, so
 * runs are comparable only if they add the same things in the same sequence.
 */
#include "battle/fight.h"

namespace {

class Sum {
public:
    void add(std::uint64_t bits) {
        // Multiplying carries a difference only towards the higher bits; the shift below brings it
        // down again.
        sum_ = (sum_ ^ bits) * 0x9e3779b97f4a7c15ULL;
        sum_ ^= sum_ >> 29;
    }
    // Takes the exact bits, so even the smallest rounding difference changes the sum.
    void add(double number) { add(std::bit_cast<std::uint64_t>(number)); }
    void add(std::string_view text) {
        for (char letter : text)
            add(std::uint64_t(letter));
    }
    template <typename... Numbers>
    void addAll(Numbers... numbers) {
        (add(double(numbers)), ...);
    }
    std::uint64_t value() const { return sum_; }

private:
    std::uint64_t sum_ = 1;
};

void addObject(Sum& sum, const StageObject& object) {
    sum.addAll(object.x, object.y, object.xScale, object.yScale, object.rotation, object.alpha,
               object.motionPlayFlag, object.serial, object.depth);
}

void addActor(Sum& sum, const Actor& actor) {
    sum.addAll(int(actor.type), actor.index, actor.direction, actor.startXpos, actor.aliveFlag, actor.hp,
               actor.energy, actor.special, actor.specialFlag, actor.actionMotion, actor.noDamage,
               actor.atkInterval, actor.stepsReady, actor.stepsOutOfReach, actor.isInStartCycle,
               actor.cycleIndex, actor.atk, actor.matk, actor.def, actor.mr, actor.hit, actor.passAtk,
               actor.range, actor.ac, actor.barrier, actor.damageCount, actor.isChanged, actor.motionFrame,
               actor.imgXScale, actor.imgY, actor.motion->frame());
    sum.add(actor.motion->name());
    // The serial stands for the target, as a pointer would differ from run to run.
    if (actor.attackTarget) sum.addAll(actor.attackTarget->serial);
    for (const StatusEntry& entry : actor.abn) {
        sum.add(nameOf(entry));
        sum.addAll(entry.time, entry.power, entry.par);
    }
    for (const auto& [name, note] : actor.notes) {
        sum.add(name);
        sum.add(note);
    }
}

}  // namespace

std::uint64_t Fight::checksum() const {
    Sum sum;
    sum.addAll(mode, wave, waiting, timeLeft, secondSteps, autoFlag, walkOut, isArrowShown, isContinueOffered,
               isDecided, random.count(), tweens.size(), runningSpecials.size(), outcome.survivorStars,
               outcome.goldEarned, attackQueue.size(), hpQueue.size(), enQueue.size(), cloneQueue.size());
    for (const StageObject* object : mainGroup) {
        addObject(sum, *object);
        // The cast is unchecked: whatever isn't of the actor kind must be a StagePicture.
        if (object->objtype == StageObject::Kind::actor) {
            addActor(sum, static_cast<const Actor&>(*object));
        } else {
            const auto& picture = static_cast<const StagePicture&>(*object);
            sum.addAll(picture.hp, picture.time, picture.frame);
        }
    }
    return sum.value();
}
