#include "battle/skills/deeds.h"

#include "battle/skills/formula.h"
#include "battle/skills/scenery.h"
#include "battle/skills/stagecraft.h"

namespace {

constexpr std::string_view stops[] = {"stun", "freeze"};
constexpr std::string_view damagesOverTime[] = {"poison", "fire", "aroundFire", "hpDecreaseB"};
constexpr std::string_view plainStatuses[] = {
    "attackAddM",     "confusion",       "invincible",       "magicDisabled",
    "magicIntercept", "physicsDisabled", "physicsIntercept", "skillIntercept",
};

template <typename Names>
bool isOneOf(const Names& names, std::string_view name) {
    return std::ranges::find(names, name) != std::end(names);
}

class Reader {
public:
    Reader(Words& words, Slot slot) : words_(words), slot_(slot) {}

    Deeds readAll() {
        std::vector<Deeds> deeds;
        do {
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
        if (words_.accept("self"))
            return [deed = read()](const Cast& cast, Actor&) { deed(cast, cast.actor); };
        std::string name = words_.take("a deed");
        if (name == "sound")
            return [sound = readSound(words_)](const Cast& cast, Actor&) { cast.scene.se(sound); };
        if (name == "show") return readScenery(words_);
        if (name == "heal")
            return [power = formula()](const Cast& cast, Actor& who) {
                heal(cast.scene, who, cast.healing(power(cast)));
            };
        if (name == "cleanse")
            return [](const Cast& cast, Actor& who) { cast.scene.removeAbnormal(who, true); };
        if (name == "kill") return kill;
        if (name == "push")
            return [points = formula()](const Cast& cast, Actor& who) {
                cast.scene.setAbnormal(who, "knockBack",
                                       {.time = 200, .power = points(cast) * cast.actor.cd()});
            };
        return status(name);
    }

    // A moment later, so that nobody dies twice of one blow.
    static void kill(const Cast& cast, Actor& who) {
        after(cast, 10, who, [cast, &who] {
            if (who.aliveFlag && cast.actor.aliveFlag) cast.scene.deadFunc(who);
        });
    }

    Deeds status(const std::string& name) {
        if (findStat(name)) {
            Formula power = formula(), time = duration();
            return [=](const Cast& cast, Actor& who) {
                cast.scene.setAbnormal(who, "buff", {.time = time(cast), .power = power(cast), .name = name});
            };
        }
        if (name == "barrier") {  // against what his skill is made of, or against everything
            bool stopsAll = words_.accept("all");
            Formula points = formula(), time = duration();
            return [=](const Cast& cast, Actor& who) {
                cast.scene.setAbnormal(who, "magicAbsorption",
                                       {.time = time(cast),
                                        .maxbarrier = points(cast),
                                        .barrierType = stopsAll ? "all" : std::string(1, cast.kind()),
                                        .absorbsIntoEN = true});
            };
        }
        if (name == "launch") {
            Formula height = formula(), time = duration();
            return [=](const Cast& cast, Actor& who) {
                cast.scene.setAbnormal(who, "launch", {.time = time(cast), .power = -height(cast)});
            };
        }
        if (isOneOf(damagesOverTime, name) || name == "hpHeal") {
            Formula share = formula(), time = duration();
            double sign = name == "hpHeal" ? -1 : 1;
            return [=](const Cast& cast, Actor& who) {
                cast.scene.setAbnormal(who, "continuedDamage",
                                       {.time = time(cast), .type = name, .par = share(cast) * sign});
            };
        }
        bool isStop = isOneOf(stops, name);
        if (!isStop && !isOneOf(plainStatuses, name)) words_.fail("\"" + name + "\" is no deed");
        return [=, time = duration()](const Cast& cast, Actor& who) {
            cast.scene.setAbnormal(who, isStop ? "stop" : name,
                                   {.time = time(cast), .type = isStop ? name : std::string()});
        };
    }

    Words& words_;
    Slot slot_;
};

}  // namespace

std::string readSound(Words& words) {
    std::string name = words.take("a sound");
    return name.find('/') == name.npos ? "common/" + name : name;
}

Deeds readScenery(Words& words) {
    std::string name = words.take("a scenery");
    Scenery scenery = findScenery(name);
    if (!scenery) words.fail("there is no scenery \"" + name + "\"");
    return scenery;
}

Deeds readDeeds(Words& words, Slot slot) {
    if (!words.accept("chance")) {
        words.expect(":");
        return Reader(words, slot).readAll();
    }
    Formula chance = readFormula(words, slot);
    bool countsLevel = words.accept("or");
    if (countsLevel) words.expect("level");
    words.expect(":");
    return [=, deeds = Reader(words, slot).readAll()](const Cast& cast, Actor& who) {
        double level = countsLevel ? cast.skill().lv : 1;
        if (cast.scene.checkLvPar(chance(cast), level, who, cast.kind())) deeds(cast, who);
    };
}
