// BattlePlan: everything that a fight needs to know before it begins; BattleOutcome: all that is left of it.
// Records from the server and from files become plans at the door (battle_records.h) and are checked there;
// inside, values are what their types say.
#pragma once

#include "chara/character_body.h"

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

enum class Side { player = 1, enemy = -1 };
constexpr Side otherSide(Side side) { return Side(-int(side)); }
enum class Line { front, middle, back };
inline constexpr std::string_view lineNames[] = {"front", "middle", "back"};
// Attributes ("atb"), by their numbers in sheets and statuses ("atbReduction_1"); 0 is none.
namespace Attribute {
inline constexpr int fire = 1, water = 2, wind = 3, earth = 4, light = 5, dark = 6;
inline constexpr std::array all = {fire, water, wind, earth, light, dark};
}  // namespace Attribute
// What a blow is made of: 'p' physical, 'm' magical, 0 neither.
using BlowType = char;
// What the pictures of an attribute are called, by its number; 0 has none.
inline constexpr std::array<std::string_view, 7> attributeNames = {"",      "fire", "water", "wind",
                                                                   "earth", "sun",  "moon"};

// One fighter as he enters: his values with all that he wears and has learnt.
struct Fighter {
    int no = 0;             // hero, or monster from 20000 on, boss from 20500
    int masterNo = 0;       // whom the report of kills names
    std::string dataIndex;  // his place in the party, "helper", "guest"; for enemies wave and number
    std::string name;       // shown over helpers and members of a room
    char gender = 'n';
    int lv = 1, color = 0, rank = 0;

    double STR = 0, AGI = 0, INT = 0;
    double hp = 1, maxhp = 1, energy = 0;
    double atk = 0, matk = 0, def = 0, mr = 0, eva = 0, hit = 0, passAtk = 0, passMatk = 0;
    double atkCritical = 0, magicCritical = 0, hpAbsorption = 0;
    double hpRecover = 0, energyRecover = 0, energyRecoverPlus = 0;
    double ac = 0;
    double speed = 15, atkInterval = 140;

    int atb = 0;                             // of his blows
    std::optional<std::array<int, 4>> atbs;  // atb1 to atb4; the last three defend
    double range = 80;
    Line line = Line::front;

    // -1 waits, 0 attacks, 2 and 3 are skills.
    std::vector<int> startCycle, loopCycle = {0};
    BlowType attackType = 'p';
    struct Skill {
        std::array<double, 4> power = {1, 1, 1, 1};
        int lv = 1;
        BlowType type = 0;
    };
    std::array<Skill, 3> skills;  // the special, then motion "skill1", then "skill2"
    int openSkill = 0;            // begins each wave with it: 2 or 3; 0 none
    int deadSkill = 0;            // and falls with it: 1 to 3
    int weaponSkillID = 0;        // 0: the weapon type's own skills
    std::string specialName;

    Figure figure;
    std::string voiceFolder;

    std::string size;      // enemies: "b" big, "h" huge, other words small
    bool bigUnit = false;  // twice as broad
    bool fly = false;
    std::string resist;     // "p", "m", "a", or a status that he has for good
    std::vector<int> drop;  // item numbers, a chest each
    double gold = 0;
};

// What a stage adds to the rules, by the number in its record. Most rules give everybody of a side a status
// (stage_rules.cpp); these do more.
namespace StageRule {
inline constexpr int noRecovery = 23;
inline constexpr int demo = 50;
inline constexpr int lessonOnFire = 95, lessonOnGuard = 96, lessonOnHealing = 97, lessonOnSpecials = 98;
// The first enemy of the third wave is far too strong. The story goes on whatever the end of the first fight,
// and when the party falls in the second.
inline constexpr int toldFight = 99, lostFight = 100;
inline constexpr int oneDamage = 200;    // no blow costs an enemy more
inline constexpr int stopFirst = 208;    // only stopped enemies can be hurt
inline constexpr int painfulHits = 209;  // only what enemies lose by striking heroes hurts them
inline constexpr int strongBuffs = 210;
}  // namespace StageRule

struct BattlePlan {
    std::string mode = "campaign";  // "crusade", "arena", "demo", ... as the post names it
    std::uint64_t seed = 0;
    int stageRule = 0;
    int timeLimit = 90;  // seconds a wave
    std::vector<Fighter> party;
    std::vector<std::vector<Fighter>> waves;
    bool isAuto = false;               // specials of the party fire by themselves
    bool enemySpecialStaging = false;  // specials of enemies stop the fight as well
    bool canContinue = false;          // a lost fight waits for an answer before it ends
    // Several players on several devices (coop/): nobody fires a special by himself, the party walks on at
    // once, and when all are down it waits for somebody who comes back.
    bool isShared = false;
    Side watched = Side::player;  // whose victory it would be
    bool doesTimeWin = false;     // whoever holds out until the time is up has won

    // A recorded fight: values by range ("1.100"), handed out in their order.
    std::map<std::string, std::vector<int>> draws;
    bool drawsMustSuffice = false;  // a range that runs out ends the fight with a message
    bool keepsDraws = false;        // for a fight that will be shown again
    // In place of the game's own, for fights that must stay the same when a motion is drawn anew.
    std::map<std::string, std::shared_ptr<const MotionSet>> motions;  // by weapon type or body number
    std::map<std::string, std::map<std::string, int>> voices;         // number of clips by folder and key
};

enum class BattleEnd { none, won, lost, timeUp, gaveUp, broken };

struct BattleOutcome {
    BattleEnd end = BattleEnd::none;
    int wave = 1;  // the last one that was fought
    int survivorStars = 3;
    int timeLeft = 0;
    int continues = 0;
    std::map<int, int> killTally, dropTally;  // by master number, by item number
    double goldEarned = 0;
    // By `dataIndex`: damage dealt in each wave's count, health and gauge that are left.
    std::map<std::string, double> damagePlayer, damageEnemy;
    struct Left {
        double hp = 0, energy = 0;
    };
    std::map<std::string, Left> partyLeft;
    std::vector<Left> firstWaveLeft;  // in the order of the wave
    // For a replay, when the plan asks for them: by range, and in one row.
    std::map<std::string, std::vector<int>> draws;
    std::vector<int> drawList;
    std::string message;  // why a fight was broken off
};
