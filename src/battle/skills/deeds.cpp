/*
 * Turns the words after a row's colon into one function that acts on a given person. Everything is
 * parsed once, in the order of the words, while formulas are kept and worked out anew for each
 * cast and person. Most deeds end in give, which sets a status with the values of that moment. An
 * unknown word fails during reading.
 */
#include "battle/skills/deeds.h"

#include "battle/skills/formula.h"
#include "battle/skills/preparation.h"
#include "battle/skills/scenery.h"
#include "battle/skills/stagecraft.h"

namespace {

using Values = std::function<Abnormal(const Cast&)>;

// The values are worked out for each person, so a "random" in the formula can differ between two
// who are hit by the same blow.
Deeds give(StatusKey status, Values values) {
    return [status, values = std::move(values)](const Cast& cast, Actor& who) {
        cast.scene.setAbnormal(who, status, values(cast));
    };
}

// A moment later, so that nobody dies twice of one blow.
void kill(const Cast& cast, Actor& who) {
    after(cast, 10, who, [cast, &who] {
        // Both are looked at again after the delay: the blow itself may have killed him, and a
        // fighter who has died meanwhile kills nobody.
        if (who.aliveFlag && cast.actor.aliveFlag) cast.scene.deadFunc(who);
    });
}

// Takes words as it goes, so the order of its calls is the grammar. It refers to the Words of its
// caller and is meant for the time of reading; the deeds it returns keep their own formulas and
// not the reader.
class DeedReader {
public:
    DeedReader(Words& words, Slot slot) : words_(words), slot_(slot) {}

    Deeds readAll() {
        std::vector<Deeds> deeds;
        do {
            // At least one deed is required; each comma calls for another, and they are carried
            // out in the order written.
            deeds.push_back(read());
        } while (words_.accept(","));
        if (deeds.size() == 1) return deeds[0];
        return [deeds](const Cast& cast, Actor& who) {
            for (const Deeds& deed : deeds)
                deed(cast, who);
        };
    }

private:
    Formula formula() { return readFormula(words_, slot_); }

    // "for 10": seconds.
    Formula duration() {
        words_.expect("for");
        return [seconds = formula()](const Cast& cast) { return seconds(cast) * 1000; };
    }

    Deeds read() {
        // Covers just the next deed: in "self heal 5, stun for 2" the fighter heals himself, and
        // the stun goes to the other.
        if (words_.accept("self"))
            return [deed = read()](const Cast& cast, Actor&) { deed(cast, cast.actor); };
        std::string name = words_.take("a deed");
        if (name == "sound")
            return [sound = readSound(words_)](const Cast& cast, Actor&) { cast.scene.se(sound); };
        if (name == "show") return readScenery(words_);
        if (name == "kill") return kill;
        if (name == "cleanse")
            return [](const Cast& cast, Actor& who) { cast.scene.removeAbnormal(who, StatusGroup::debuffs); };
        if (name == "prepare") return prepareBlow();
        if (name == "heal")
            return [power = formula()](const Cast& cast, Actor& who) {
                // The formula is merely the power; a tenth of matk and hpRecover are added to it
                // by healing.
                heal(cast.scene, who, cast.healing(power(cast)));
            };
        return status(name);
    }

    Deeds status(const std::string& name) {
        if (name == "push") return push();
        if (name == "launch") return launch();
        if (name == "barrier") return barrier();
        // Stats are looked up before types and statuses, so a name known to several of them is
        // read as a stat. All that is left are plain statuses with nothing but a duration.
        if (auto stat = statNamed(name)) return buff(*stat);
        if (auto type = statusTypeNamed(name)) return isOverTime(*type) ? overTime(*type) : stop(*type);
        auto status = statusNamed(name);
        if (!status) words_.fail("\"" + name + "\" is no deed");
        return give(*status, [time = duration()](const Cast& cast) { return Abnormal{.time = time(cast)}; });
    }

    Deeds stop(StatusType type) {
        return give(Status::stop, [=, time = duration()](const Cast& cast) {
            return Abnormal{.time = time(cast), .type = type};
        });
    }

    // "until 4": the number of the blow.
    Deeds prepareBlow() {
        words_.expect("until");
        return [blow = int(words_.takeNumber())](const Cast& cast, Actor& who) { prepare(cast, who, blow); };
    }

    Deeds push() {
        // Away from the fighter: 30 points become -30 when he faces -1. The time is fixed, so the
        // row has no "for".
        return give(Status::knockBack, [points = formula()](const Cast& cast) {
            return Abnormal{.time = 200, .power = points(cast) * cast.actor.cd()};
        });
    }

    Deeds launch() {
        // The two are read from left to right, height first and then "for"; swapping them would
        // change what a row must look like.
        Formula height = formula(), time = duration();
        // Up is negative: a height of 50 gives a power of -50.
        return give(Status::launch,
                    [=](const Cast& cast) { return Abnormal{.time = time(cast), .power = -height(cast)}; });
    }

    // Against what his skill is made of, or against everything.
    Deeds barrier() {
        // Has to be tried before the points, or the formula would take "all" for the name of a
        // value.
        bool stopsAll = words_.accept("all");
        Formula points = formula(), time = duration();
        return give(Status::magicAbsorption, [=](const Cast& cast) {
            return Abnormal{.time = time(cast),
                            .maxbarrier = points(cast),
                            .barrierType = stopsAll ? "all" : std::string(1, cast.kind()),
                            .absorbsIntoEN = true};
        });
    }

    // The sign belongs to the formula: in "def - lv for 10" a fighter of lv 30 gives -30 on def
    // for 10000 ms.
    Deeds buff(Stat stat) {
        Formula power = formula(), time = duration();
        return give(Status::buff, [=](const Cast& cast) {
            return Abnormal{.time = time(cast), .power = power(cast), .stat = stat};
        });
    }

    Deeds overTime(StatusType type) {
        Formula share = formula(), time = duration();
        return give(Status::continuedDamage,
                    [=, sign = type == StatusType::hpHeal ? -1 : 1](const Cast& cast) {
                        return Abnormal{.time = time(cast), .type = type, .par = share(cast) * sign};
                    });
    }

    Words& words_;
    Slot slot_;
};

}  // namespace

std::string readSound(Words& words) {
    std::string name = words.take("a sound");
    // "slash" becomes "common/slash"; a name with a folder, such as "10010/skill2", is left alone.
    return name.find('/') == name.npos ? "common/" + name : name;
}

Deeds readScenery(Words& words) {
    std::string name = words.take("a scenery");
    Scenery scenery = findScenery(name);
    if (!scenery) words.fail("there is no scenery \"" + name + "\"");
    return scenery;
}

Deeds readDeeds(Words& words, Slot slot) {
    // Without "chance" there is no check at all, so the target's level plays no part.
    if (!words.accept("chance")) {
        words.expect(":");
        return DeedReader(words, slot).readAll();
    }
    Formula chance = readFormula(words, slot);
    bool countsLevel = words.accept("or");
    if (countsLevel) words.expect("level");
    // Reported here because cast.skill() has no entry for the attack slot to take a level from.
    if (countsLevel && slot == Slot::attack) words.fail("basic attacks have no level");
    words.expect(":");
    // The deeds are read here, after the colon, as the closure is made. One check decides for the
    // whole row: all of its deeds happen or none.
    return [=, deeds = DeedReader(words, slot).readAll()](const Cast& cast, Actor& who) {
        // Without "or level" the check is made as if the skill were of level 1.
        double level = countsLevel ? cast.skill().lv : 1;
        if (cast.scene.checkLvPar(chance(cast), level, who, cast.kind())) deeds(cast, who);
    };
}
