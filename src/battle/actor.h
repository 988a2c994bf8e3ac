// Actor: one fighter on the stage, and StagePicture: whatever else stands or flies there. Both are plain
// state; the rules change them, whoever watches the fight draws them.
#pragma once

#include "battle/status_kinds.h"
#include "chara/motion_clock.h"

#include <functional>

struct Actor;

// What all things on the stage have, so that frame tweens can move them. Feet at x, y; the stage's own
// points.
struct StageObject {
    enum class Kind { actor, picture };
    Kind objtype = Kind::picture;
    double x = 0, y = 0;
    double xScale = 1, yScale = 1, rotation = 0, alpha = 1;
    bool isOnStage = true;
    bool motionPlayFlag = true;  // its motion, or its run of pictures, goes on
    int serial = 0;              // never given twice in a fight
    double depth = 0;            // the greater, the nearer to us
};

// Pictures that follow each other: prefix, nothing or a number, ".png".
struct PictureRun {
    std::string prefix;
    int fps = 1;              // steps that each of them shows
    int first = 0, last = 0;  // 0 stands for no number
    int loop = 0;             // passes, after which the object goes; 0: without end
};

struct StagePicture : StageObject {
    std::string picture;           // one file, or
    PictureRun run;                // several
    int frame = 0;                 // of the run, from 0
    double speed = 1;              // of the run
    double adjY = 0;               // stands nearer to us than its place says
    double width = 0, height = 0;  // of the picture, from the table of sizes
    std::optional<double> ground;  // where the feet are at which it stands; nothing for what flies

    // A shot (`moveFunc`) has an owner, hits left and steps left.
    Actor* master = nullptr;
    int index = 0;
    double hp = 0;
    double time = 0;
    bool breaksShots = false;
};

struct Actor : StageObject {
    explicit Actor(Fighter fighter) : sheet(std::move(fighter)) { objtype = Kind::actor; }

    Fighter sheet;  // as he entered; what changes in the fight stands below
    Side type = Side::player;
    int index = 1;      // his place in his side and wave
    int direction = 1;  // -1: turned back
    int d() const { return int(type); }
    int cd() const { return d() * direction; }  // 1: faces right

    double startXpos = 0;  // how far he walks in; 0: he has arrived
    bool aliveFlag = true;
    double hp = 1, energy = 0;
    bool special = true;        // he has one
    bool specialFlag = false;   // and it is ready
    bool actionMotion = false;  // busy with a blow, a skill or a hit
    bool noDamage = false;      // nothing touches him
    bool noAction = false;      // stands and waits
    double atkInterval = 140, maxatkInterval = 140;
    int stepsReady = 0, stepsOutOfReach = 0;  // without striking, and without being able to
    bool isInStartCycle = true;
    int cycleIndex = 0;
    Actor* attackTarget = nullptr;  // may be dead

    int openSkill = 0, deadSkill = 0;  // still due

    // Values that scripts and stage rules may lay over those of the sheet, and two that no sheet has.
    double atk = 0, matk = 0, def = 0, mr = 0, hit = 0, passAtk = 0;
    double animSpeed = 1, criticalPlus = 0;
    std::array<int, 4> atbs = {};  // of his blows, then three that defend
    double range = 80, rangeAX = 1, rangeAY = 0.5, sizeWidth = 120;
    double ac = 5, maxac = 5;
    double barrier = 0, maxbarrier = 0;
    std::string barrierType;         // "p", "m", "all"
    bool barrierAbsorption = false;  // what it takes fills his gauge
    int damageCount = 0;
    std::vector<StatusEntry> abn;

    std::unique_ptr<MotionClock> motion;
    std::shared_ptr<const MotionSet> subMotion;  // of the body that he can change into
    bool isChanged = false;                      // into that one
    double motionFrame = 0;                      // counts up to the next frame of the motion
    // Mirroring and size class, and how high a blow has thrown him.
    double imgXScale = 1, imgYScale = 1, imgY = 0;

    bool clon = false, isShadow = false;
    Actor* master = nullptr;
    double px = 0, py = 0;  // from his master, whom a shadow follows
    std::vector<Actor*> clonPointa;

    // What a script must remember between two of its numbers.
    std::map<std::string, double> notes;
};

// Nothing for a picture.
inline Actor* asActor(StageObject* object) {
    return object->objtype == StageObject::Kind::actor ? static_cast<Actor*>(object) : nullptr;
}
