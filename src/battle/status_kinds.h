// What a fighter can carry: each status, whether it helps or harms, whether it holds the mind, and how it is
// seen. Whoever adds one gives it a name here and a row in status_kinds.cpp; what it does stands where it
// acts.
#pragma once

#include "battle/battle_plan.h"

#include <cassert>
#include <limits>

// What statuses can change, under the names of the sheet.
enum class Stat {
    maxhp,
    STR,
    AGI,
    INT,
    atk,
    matk,
    def,
    mr,
    eva,
    hit,
    passAtk,
    passMatk,
    atkCritical,
    magicCritical,
    criticalPlus,
    hpAbsorption,
    hpRecover,
    energyRecover,
    energyRecoverPlus,
    speed,
    animSpeed,
    maxatkInterval,
    maxac,
};

// Nothing for a name that is none.
std::optional<Stat> statNamed(std::string_view name);
std::string_view nameOf(Stat stat);

enum class Status {
    // These need more than a time.
    knockBack,  // over as soon as it has pushed
    buff,       // of a stat, upwards or downwards
    stop,
    continuedDamage,

    launch,

    confusion,
    physicsIntercept,
    magicIntercept,
    skillIntercept,
    NoRecovery,
    fallHit,  // can't hit a gender

    invincible,
    noFlinch,
    evaEnergy,
    defAlone,
    attackAddM,
    atbKiller,

    physicsAbsorption,
    magicAbsorption,
    physicsDisabled,
    magicDisabled,
    atbDisabled,
    atbReduction,
    atbOnly,
    lineDisabled,
    lineReduction,
    maleDisabled,
    maleReduction,
    femaleDisabled,
    femaleReduction,
    continueDisabled,
};

// What a stop is or, from `poison` on, what damage or healing over time is.
enum class StatusType {
    none,
    stun,
    freeze,
    crackGround,
    stone,

    poison,
    fire,
    aroundFire,
    hpHeal,
    hpDecrease,
    hpDecreaseB,
    hpDecreaseC,
    hpDecrease209,
};
constexpr bool isOverTime(StatusType type) { return type >= StatusType::poison; }
std::optional<StatusType> statusTypeNamed(std::string_view name);
std::string_view nameOf(StatusType type);

// One of a family has a member: "atbKiller_3", "lineDisabled_back". Attributes are 0 to 6: whoever comes into
// a fight is checked before.
struct StatusKey {
    constexpr StatusKey(Status itsStatus, std::string_view itsMember = {})
        : status(itsStatus), member(itsMember) {}
    constexpr StatusKey(Status family, int attribute)
        : status(family), member(std::string_view("0123456").substr(std::size_t(attribute), 1)) {
        assert(!member.empty());
    }
    StatusKey(Status itsStatus, StatusType type) : status(itsStatus), member(nameOf(type)) {}

    Status status;
    std::string_view member;  // a piece of this program's own text
    bool operator==(const StatusKey&) const = default;
};
std::string nameOf(const StatusKey& name);
// As scripts and tables write those that need a time alone; nothing for a name that is none.
std::optional<StatusKey> statusNamed(std::string_view name);

// One that an actor carries.
struct StatusEntry {
    static constexpr double forWholeBattle = std::numeric_limits<double>::infinity();

    // Without a member: any of the family.
    bool is(const StatusKey& name) const {
        return key.status == name.status && (name.member.empty() || key.member == name.member);
    }
    // Of those that are the same a fighter carries one.
    bool isSameAs(const StatusEntry& other) const {
        return key == other.key && stat == other.stat && (!stat || (power < 0) == (other.power < 0));
    }

    StatusKey key = Status::buff;
    StatusType type = StatusType::none;
    std::optional<Stat> stat = {};  // of a buff
    double time = 0;                // steps left
    double power = 0;               // what a buff adds to its stat
    double par = 0;                 // share of the greatest health that each step takes
    std::string sprite = {};        // the pictures that show it; none: unseen
};

// For logs, check sums and pictures: "atkplus", "stop", "continuedDamagepoison".
std::string nameOf(const StatusEntry& entry);

struct StatusKind {
    enum class Nature { neutral, helps, harms };
    enum class Place {
        above,
        high,
        before,
        around,
        small
    };  // over his head, in front of him, about his body

    Status status;
    std::string_view name;    // of a family its beginning
    std::string_view sprite;  // its pictures; "" for one that is unseen, "=" for those of its own name
    Place place = Place::above;
    bool isInRow = true;  // its icon stands side by side with others
    Nature nature = Nature::neutral;
    bool isOfMind = false;  // a clear mind shakes it off sooner
};
const StatusKind& kindOf(Status status);

// Cleansing ends what harms; some skills end what helps.
StatusKind::Nature natureOf(const StatusEntry& entry);
