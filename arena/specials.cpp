/*
 * Prints what the special of each weapon is worth at several levels. For every weapon
 * printSpecials looks for a hero, trialOf builds a fight in which he alone acts, and tryOut lets
 * him strike plainly for a while and then calls his special again and again. Scales turns the hits
 * into multiples of a plain blow, or the healing into a share of full health.
 */
#include "arena/specials.h"

#include "arena/drawn_fight.h"
#include "battle/battle.h"
#include "battle/stage.h"
#include "chara/motion_names.h"
#include "localserver/own.h"
#include "localserver/sheets.h"

#include <cstdio>

using localserver::Content;

namespace {

constexpr std::array levels = {1, 6, 14, 24, 33};
constexpr int people = 3;  // on either side

// Watches the first of the party; the others only stand there.
class Scales final : public BattleWatcher {
public:
    // One special that is over by now.
    void weigh() {
        // Damage of 50, 80 and 30 on three foes adds 80 to onOne_ and 160 to onAll_. Clearing
        // hurt_ keeps the next special apart from this one.
        double most = 0;
        for (const auto& [who, damage] : hurt_) {
            most = std::max(most, damage);
            onAll_ += damage;
        }
        onOne_ += most;
        hurt_.clear();
        isInSpecial_ = false;
    }

    void print() const {
        // The lower bounds avoid division by zero. With 600 damage in 20 plain hits a blow is 30;
        // 960 by eight specials is 120 each and prints as 4.0.
        double blow = std::max(1.0, plain_ / std::max(1, blows_)), times = std::max(1, specials_);
        // Any healing switches the column to percent and leaves the damage out. Shares that add up
        // to 12 over eight specials and three people give 50%.
        if (given_ > 0)
            std::printf("  %8.0f%%", 100 * given_ / times / people);
        else
            std::printf("  %4.1f %4.1f", onOne_ / times / blow, onAll_ / times / blow);
    }

private:
    void onAction(Actor& actor, std::string_view motion) override {
        if (actor.type == Side::player) isPlain_ = motion == MotionName::attack;
    }
    void onSpecial(Actor&) override {
        specials_++;
        isInSpecial_ = true;
    }
    void onHit(const Hit& hit) override {
        double damage = hit.critical ? hit.damage / 2 : hit.damage;  // luck doesn't count
        // From the call of a special until weigh, every hit belongs to it, even a plain blow in
        // between. Outside, only hits after a plain attack count, one for each target struck.
        if (isInSpecial_) {
            hurt_[&hit.who] += damage;
        } else if (isPlain_) {
            plain_ += damage;
            blows_++;
        }
    }
    void onHp(Actor& actor, double change) override {
        if (isInSpecial_ && change > 0) given_ += change / actor.sheet.maxhp;
    }

    bool isPlain_ = false, isInSpecial_ = false;
    int blows_ = 0, specials_ = 0;
    double plain_ = 0, onOne_ = 0, onAll_ = 0, given_ = 0;
    std::map<const Actor*, double> hurt_;
};

Fighter standing(Fighter fighter) {
    fighter.startCycle = fighter.loopCycle = {-1};
    return fighter;
}

BattlePlan trialOf(const Content& content, int hero, int weapon, int level) {
    constexpr int guard = 20025;
    constexpr double endless = 1e9;
    BattlePlan plan;
    plan.timeLimit = 3600;
    Fighter foe = standing(fighterOf(content, sheetOf(content, {.no = guard, .lv = level})));
    // Health that no trial uses up, so the foes stay alive for all the specials.
    foe.hp = foe.maxhp = endless;
    foe.atbs.emplace();
    Fighter fighter = fighterOf(content, sheetOf(content, {.no = hero, .lv = level, .weapon = weapon}));
    plan.waves.emplace_back();
    for (int i = 1; i <= people; i++) {
        plan.party.push_back(i == 1 ? fighter : standing(fighter));
        // The fighters of a side are copies, so each gets a dataIndex of his own.
        plan.party.back().dataIndex = std::to_string(i);
        plan.waves.back().push_back(foe);
        plan.waves.back().back().dataIndex = "1_" + std::to_string(i);
    }
    return plan;
}

void tryOut(const BattlePlan& plan) {
    constexpr int specials = 8, secondsBefore = 20, secondsAfter = 3;
    Battle battle(plan);
    Scales scales;
    battle.watch(scales);
    auto goOn = [&](int seconds) {
        for (int steps = seconds * fps; steps > 0; steps--)
            battle.step();
    };
    // Measures the plain blows, which must happen before the first special gives them something to
    // be compared with.
    goOn(secondsBefore);
    for (int i = 0; i < specials; i++) {
        // Healing can only show where health is missing, so everybody is put back to a tenth
        // before each special.
        for (Actor* each : battle.party())
            each->hp = 0.1 * each->sheet.maxhp;
        battle.fillGauge(*battle.party().front());
        // A refused call is tried again after every step. The test for the end keeps this from
        // going on forever once the battle is over.
        while (!battle.callSpecial(*battle.party().front()) && !battle.isOver())
            battle.step();
        goOn(secondsAfter);
        scales.weigh();
    }
    scales.print();
}

// The hero whose favourite it is, or anybody who can carry it.
int wearerOf(const Content& content, int weapon) {
    int wearer = 0;
    for (const Value& hero : content.table("heroes").rows) {
        int no = hero["no"].whole();
        if (!canWear(content, no, weapon)) continue;
        // spWeapon holds a type, so the weapon's number is cut down to its type. A match wins at
        // once; otherwise the first hero who can carry the weapon is kept.
        if (content.table("masters/heroMasters")[no]["spWeapon"].whole() == weapon / 10000) return no;
        if (!wearer) wearer = no;
    }
    return wearer;
}

}  // namespace

void printSpecials(const Content& content) {
    std::printf("weapon   hero");
    for (int level : levels)
        std::printf("   level %2d", level);
    std::puts("");
    for (const Value& item : content.table("masters/itemMasters").rows) {
        int weapon = item["no"].whole();
        if (localserver::slotOf(weapon) != 1) continue;
        int hero = wearerOf(content, weapon);
        std::printf("%6d  %5d", weapon, hero);
        for (int level : levels)
            tryOut(trialOf(content, hero, weapon, level));
        std::puts("");
    }
}
