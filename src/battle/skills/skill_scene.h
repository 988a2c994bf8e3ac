// SkillScene: all that a skill script can see of a fight and do in it. A script is called at each numbered
// frame of its motion, keeps no state of its own, and leaves everything else to the rules.
#pragma once

#include "battle/actor.h"
#include "battle/stage.h"

#include <string_view>

class Battle;

// `target`: the one who is given, whatever his side.
enum class Whom { opponents, allies, players, enemies, target };
enum class Shape {
    range,
    all,
    straightLine,
    around,
    front,
    middle,
    back,
    males,
    females,
    flying,
    walking,
    high
};

// A frame tween: counted in steps, so it follows the speed of the fight.
struct FrameTween {
    double time = 0;  // ms
    std::optional<double> x = {}, y = {}, xScale = {}, yScale = {}, alpha = {}, rotation = {};
    bool holdsInSpecials = false;  // stands still while a special has stopped the fight
    std::function<void()> onEnd = {};
};

struct Shot {
    enum class Way { liner, stop, parabola };
    enum class Hits { nothing, opponents, one, shots };

    Hits hits = Hits::opponents;
    Way way = Way::liner;
    double hp = 1;  // how many it hits before it goes
    double speed = 0;
    double x = 0, y = 0;          // where it is aimed; it flies on
    double rotation = 0;          // added to its heading
    double angle = -45, g = 9.8;  // of a parabola: degrees, upwards below 0
    Actor* pointa = nullptr;      // for `one`
    std::function<void(Actor&)> onHit = {};
    std::function<void(StagePicture&)> onHitShot = {};
};

struct Abnormal {
    double time = 0;  // ms
    double power = 0;
    std::optional<Stat> stat = {};       // of a buff
    StatusType type = StatusType::none;  // of a stop or a damage over time
    double par = 0;
    double maxbarrier = 0;
    std::string barrierType = {};
    bool absorbsIntoEN = false;
};

enum class StatusGroup { buffs, debuffs };

// A copy of an actor that fights for a limited time. A shadow keeps at its master's side and does what he
// does.
struct Clone {
    bool isShadow = false;
    double hp = 1, time = 0;               // ms
    std::optional<double> x = {}, y = {};  // or from the master, ahead of him:
    std::optional<double> px = {}, py = {};
    std::function<void(Fighter&)> change = {};  // of his values
};

// What a script is called with when its fighter falls, in place of a frame's number.
inline constexpr int numberOnDeath = 99;

class SkillScene {
public:
    explicit SkillScene(Battle& battle) : battle_(battle) {}

    void se(std::string_view sound);
    void voice(Actor& actor, std::string_view key);

    static double targetY(const Actor& actor) { return actor.y - CHARA_HEIGHT / 2; }
    double getCharaParams(const Actor& actor, Stat stat) const;
    // Whom he fights: his own side while he is confused.
    static Side opponents(const Actor& actor);
    // Always living ones, in the order of the side's list.
    std::vector<Actor*> getInRangeTarget(Actor& actor, Whom whom, Shape shape, Actor* pointa = nullptr) const;
    // What flies or stands there on behalf of a side.
    std::vector<StagePicture*> getInRangeShots(Actor& actor, Whom whose) const;
    // Makes the nearest opponent the actor's target, or nobody.
    Actor* getNearTarget(Actor& actor);
    // Widens his reach by 40 until it is called with false.
    void specialRange(Actor& actor, bool wider);

    // Judged in the next pass over the attacks; `onHit` comes for everybody who lost health. Without a power
    // the blow is as strong as the attacker.
    void attackFunc(Actor& attacker, std::vector<Actor*> targets, std::optional<double> power, BlowType type,
                    int atb, std::function<void(Actor&)> onHit = {});
    bool hpUpdateFunc(Actor& actor, double change);
    void numEffFunc(Actor& actor, double amount);
    void healEffect(Actor& actor);
    void deadFunc(Actor& actor);

    void setAbnormal(Actor& target, const StatusKey& status, const Abnormal& values);
    void removeAbnormal(Actor& actor, StatusGroup group);
    bool checkAbn(const Actor& actor, const StatusKey& status) const;
    // Whether a status takes hold: by chance, or since the target's level is at most `lv`.
    bool checkLvPar(double percent, double lv, Actor& target, BlowType type);

    // Puts a picture on the stage. What stands there is moved and animated only as a shot.
    StagePicture& add(StagePicture picture);
    void moveFunc(Actor& owner, StagePicture& picture, Shot shot);
    void ownTransSet(StageObject& object, FrameTween tween);
    void remove(StageObject& object);
    // Whether a picture exists, for shots that have one of their own for some weapons.
    bool hasPicture(std::string_view file) const;
    void createClon(Actor& actor, Clone clone);

    int random(int min, int max);
    void changeMotion(Actor& actor, std::string_view name, std::function<void()> onEnd = {});
    void specialEndFunc(Actor& actor);
    // The actor goes on in his second body, or comes back from it.
    void changeBody(Actor& actor, bool second);

private:
    Battle& battle_;
};
