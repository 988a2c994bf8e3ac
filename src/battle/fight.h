// Fight: the state of a fight and all its rules, file by file. Only the rules themselves include this header;
// whoever shows a fight or starts one uses Battle, skills use SkillScene.
#pragma once

#include "battle/battle_watcher.h"
#include "battle/fight_mode.h"
#include "battle/frame_tweens.h"
#include "battle/recorded_random.h"
#include "battle/skills/skill_choice.h"
#include "battle/stage.h"

struct Fight;
class SharedFight;

// An actor, and what only the rules know of him.
struct FightingActor final : Actor, MotionHost {
    FightingActor(Fight& aFight, Fighter fighter)
        : Actor(std::move(fighter)), fight(&aFight), skills(skillsOf(sheet)) {}

    void beginBlend(MotionClock& clock, std::uint32_t start) override;
    void onAction(MotionClock& clock, const Motion& motion, int number) override;
    void run(const SkillScript& script, int number);

    Fight* fight;
    FighterSkills skills;
    std::optional<double> defRange;  // before a script widened it
};

// A picture, and how it flies and hits when it is a shot.
struct FlyingPicture final : StagePicture {
    explicit FlyingPicture(StagePicture picture) : StagePicture(std::move(picture)) {}

    std::optional<Shot> shot;
    std::vector<Actor*> targets;
    std::vector<StagePicture*> targetShots;
    std::vector<int> hitIndex;  // whom it has hit
    double spX = 0, spY = 0;    // points a step
    double pull = 0, landingTime = 0;
    bool hasLanded = false, isFading = false;
    double runSteps = 0;
    std::uint64_t removedAt = 0;
};

struct Fight {
    Fight(Battle& battle, BattlePlan plan);

    BattlePlan plan;
    BattleOutcome outcome;
    SkillScene scene;
    RecordedRandom random;
    FrameTweens tweens;
    std::vector<BattleWatcher*> watchers;

    FightMode mode = FightMode::setup;
    int wave = 1;
    std::uint64_t steps = 0;
    double masterSpeed = 1;
    int waiting = 0;          // steps until the mode changes by itself
    bool isWaveLost = false;  // and begins anew, since that was paid for
    int timeLeft = 0, secondSteps = 0;
    bool autoFlag = false;
    bool walkOut = false;  // the party goes on to the next wave
    bool isArrowShown = false, isContinueOffered = false, isDecided = false;
    bool isPartyDown = false;  // of a shared fight
    bool isHeld = false, isSpawning = false;

    // The stage, front-most first; and its living ones by side, as they stood when the lists were last made.
    std::vector<StageObject*> mainGroup, stageNow;
    struct {
        std::vector<Actor*> players, enemies;
        std::vector<StagePicture*> playerShots, enemyShots;
    } sideLists;
    std::vector<Actor*> party;  // in its places
    std::vector<Actor*> runningSpecials;
    std::vector<std::unique_ptr<FightingActor>> actors, lastActors;
    std::vector<std::unique_ptr<FlyingPicture>> pictures, removedPictures;
    int serials = 0, bulletSerial = 0;
    int playerIndex = 1, enemyIndex = 1;

    // Health and gauge that the fighters take into the next wave, by index; nobody there has fallen.
    using Carried = std::map<int, BattleOutcome::Left>;
    std::optional<Carried> carriedPlayers, carriedEnemies;

    struct CloneWish {
        Actor* chara;
        Clone clone;
    };
    struct Attack {
        Actor* chara;
        std::vector<Actor*> list;
        std::optional<double> power;
        BlowType type;
        int atb;
        std::function<void(Actor&)> onHit;
    };
    struct HpChange {
        Actor* chara;
        double damage;  // below 0; what heals stands above
        bool isTick;    // of a damage over time
    };
    struct EnergyChange {
        Actor* chara;
        double add;
    };
    std::vector<CloneWish> cloneQueue;
    std::vector<Attack> attackQueue;
    std::vector<HpChange> hpQueue;
    std::vector<EnergyChange> enQueue;
    SharedFight* shared = nullptr;  // agrees with other devices on health and gauges

    // Nobody hears of fighters before all of them stand at their places.
    template <typename Told>
    void tell(Told&& told) {
        if (isSpawning) return;
        for (std::size_t i = 0; i < watchers.size(); i++)
            told(*watchers[i]);
    }

    // fight.cpp: the order of a step
    // While the player is asked whether he goes on, bodies finish what they do, and nothing is decided.
    bool isRunning() const { return mode == FightMode::running && !isContinueOffered; }
    bool skip() const { return masterSpeed > 5; }
    void step();
    void playStage();
    void updateActors();
    void applyQueues();
    void playMotions();
    void passTime();
    void wait(double ms) { waiting = int(std::lround(inSteps(ms))); }
    void breakOff(std::string message);
    int battleRandom(double min, double max) { return random.draw(min, max); }
    void se(std::string_view sound);
    void effectFunc(Actor& actor, EffectKind kind);

    // stage_objects.cpp: who stands there, and in what order
    void insert(StageObject& object);
    void remove(StageObject& object);
    void sortByDepth();
    void rebuildSideLists();
    void clearStage();
    const std::vector<Actor*>& sideList(Side side) const;
    const std::vector<StagePicture*>& shotsOf(Side side) const;

    // actors.cpp
    FightingActor& createChara(Side side, const Fighter& fighter);
    std::shared_ptr<const MotionSet> motionsFor(const FigureKind& kind) const;
    // A motion that plays already goes on, unless it shall begin again. Without `onEnd` he holds its last
    // pose.
    void changeMotion(Actor& actor, std::string_view name, std::function<void()> onEnd, bool again = false);
    void changeMotion(Actor& actor, std::string_view name);  // and back to "idle"
    void changeBody(Actor& actor, bool second);
    void voice(Actor& actor, std::string_view key);

    // stats.cpp
    double getCharaParams(const Actor& actor, Stat stat) const;
    static bool checkAtb(const Actor& actor, int attribute);

    // targets.cpp
    static double aimX(const Actor& actor, const Actor& candidate);
    static Side opponents(const Actor& actor);  // his own side while he is confused
    static Side resolveSide(const Actor& actor, Whom whom);
    std::vector<Actor*> getInRangeTarget(const Actor& actor, Whom whom, Shape shape,
                                         Actor* pointa = nullptr) const;
    Actor* nearestOpponent(const Actor& actor) const;
    // Among equally near ones the last. Who is `farAway` is nobody's nearest.
    static constexpr double farAway = std::numeric_limits<double>::infinity();
    template <typename DistanceTo>
    static Actor* nearestOf(const std::vector<Actor*>& candidates, DistanceTo&& distanceTo) {
        Actor* nearest = nullptr;
        double best = farAway;
        for (Actor* candidate : candidates) {
            double distance = candidate->aliveFlag ? distanceTo(*candidate) : farAway;
            if (distance == farAway || distance > best) continue;
            best = distance;
            nearest = candidate;
        }
        return nearest;
    }

    // fighters_mind.cpp
    enum class Decision { approach, act, leaveFarEdge, spread, backAway };
    void behave(Actor& actor, bool wasSpecialRunning);
    Actor* chooseTarget(const Actor& actor) const;
    Actor* crowdingMate(const Actor& actor) const;
    Decision decide(const Actor& actor, const Actor& target) const;
    void followDecision(Actor& actor, Actor& target);
    static bool losesPatience(Actor& actor, Decision decision);
    void beginOpeningSkill(Actor& actor);
    void act(Actor& actor);
    bool wantsSpecial(const Actor& actor) const;
    void playCycle(Actor& actor);
    void beginAction(Actor& actor, std::string_view motion);
    void announceAction(Actor& actor, std::string_view motion);

    // footwork.cpp
    void walkOffStage(Actor& actor);
    void move(Actor& actor, Actor& target, Decision decision);

    // damage.cpp
    struct Impact {  // of a blow on one target
        double damage;
        bool isCritical = false, isEvaded = false;
        double factor = 1;  // of the attributes
        BlowType type = 0;
        int atb = 0;
    };
    void attackFunc(Attack attack);         // asks for the blow
    void attackResultFunc(Attack& attack);  // strikes it, when the step comes to it
    double strike(const Attack& attack, double power, Actor& target);
    double criticalChance(const Attack& attack, const Actor& target) const;
    Impact judge(const Attack& attack, double power, Actor& target);
    static bool isDisabledFor(const Actor& target, BlowType type);
    bool isImmune(const Actor& attacker, BlowType type, Actor& target);
    bool isDodged(const Actor& attacker, const Actor& target);
    void weaken(Impact& impact, const Attack& attack, Actor& target);
    static void applyAttributes(Impact& impact, const Attack& attack, const Actor& target);
    void dodge(Actor& attacker, Actor& target);
    static bool isBarrierAgainst(const Actor& target, BlowType type);
    bool hitBarrier(Impact& impact, Actor& attacker, Actor& target);
    bool applyImpact(const Impact& impact, Actor& attacker, Actor& target);
    void flinch(Actor& attacker, Actor& target, const Impact& impact);
    void shake(Actor& actor, bool again = false);
    void stealLife(Actor& attacker, double total);

    // health.cpp
    bool hpUpdateFunc(Actor& actor, double change, bool isTick = false);
    void hpUpdateResultFunc(const HpChange& change);  // does what the one above only asks for
    bool isRecoveryForbidden(const Actor& actor) const;
    void addEN(Actor& actor, double add);
    void gainEnergy(Actor& actor, double add, bool isCritical = false);  // with its number
    // What an event is worth to an actor's gauge.
    struct GaugeGain {
        double points = 0;     // to everybody
        double ownShare = 0;   // of his own spirit
        double most = 200;     // of both
        double gearShare = 0;  // of what his gear adds
    };
    double gaugeFor(const Actor& actor, const GaugeGain& gain) const;
    void addENResultFunc(Actor& actor, double add);
    void iconFlashCheck(Actor& actor);
    void numEffFunc(Actor& actor, double amount, NumberKind kind = NumberKind::plain,
                    bool isCritical = false);

    // deaths.cpp
    enum class Death { loud, silent, carriedOver };
    void deadFunc(Actor& actor, Death how = Death::loud);
    void castDeathSkill(Actor& actor);
    void count(Actor& actor, Death how);
    void fall(Actor& actor);

    // statuses.cpp
    void setAbnormal(Actor& target, const StatusKey& status, const Abnormal& values);
    void giveStatus(Actor& target, StatusEntry entry);
    void knockBack(Actor& target, const Abnormal& values);
    void launch(Actor& target, const Abnormal& values);
    void giveBuff(Actor& target, const Abnormal& values);
    void stop(Actor& target, const Abnormal& values);
    void giveBarrier(Actor& target, Status kind, const Abnormal& values);
    void intercept(Actor& target, Status kind);
    static bool checkAbn(const Actor& actor, const StatusKey& status);
    void countDownStatuses(Actor& actor);
    void endStatus(Actor& actor, std::size_t place);
    void endStatuses(Actor& actor);
    void removeAbnormal(Actor& actor, StatusGroup group);
    bool checkLvPar(double percent, double lv, Actor& target, BlowType type);

    // continued_damage.cpp
    void giveContinuedDamage(Actor& target, const Abnormal& values);
    double burningTime(const Actor& target, StatusType type, double time) const;
    void tickContinuedDamage(Actor& actor, StatusEntry& entry);
    void bite(Actor& actor, double damage);
    void burnAround(const Actor& actor, double par);
    bool doesRuleSpare(const Actor& actor) const;

    // specials.cpp
    bool canActivate(const Actor& actor) const;
    bool activateSpecial(Actor& actor);
    void followWithSpecials(Side side);
    void specialEndFunc(Actor& actor);
    void endRunningSpecial(Actor& actor);
    bool stopsTheFight(const Actor& caster) const;
    bool isSpecialRunning() const;
    static bool isIntercepted(const Actor& actor, BlowType type);
    static bool canCast(const Actor& actor, int skill);
    void pauseAll();
    void resumeAll();

    // shots.cpp
    StagePicture& add(StagePicture picture);
    void moveFunc(Actor& owner, StagePicture& object, Shot shot);
    void stepShot(FlyingPicture& picture);
    bool descend(FlyingPicture& picture);
    void hitWhatItTouches(FlyingPicture& picture);
    void playPictures(FlyingPicture& picture);
    void fadeAway(FlyingPicture& picture);

    // revival.cpp
    void revive(std::size_t place);

    // clones.cpp
    void createClonResult(Actor& master, const Clone& clone);

    // waves.cpp, formation.cpp
    void setupWave();
    void spawnWaveActors(const std::vector<Fighter>& enemies);
    Actor& enter(Side side, const Fighter& fighter, const std::optional<Carried>& carried);
    void beginWave();
    void formUp(Side side);

    // stage_rules.cpp
    void setRuleBarrier(Actor& actor);
    bool rulesBindPlayers() const;
    void applyStageRule(Impact& impact, Actor& attacker, Actor& target);
    bool isLostFight() const { return plan.stageRule == StageRule::lostFight; }
    bool fallsForTheStory(const Actor& actor) const { return isLostFight() && actor.type == Side::player; }
    bool cannotFall(const Actor& actor) const;
    void raiseWhoCannotFall(Actor& actor);
    void giveInToLostFight();
    bool isHalfHealthy(const Actor& actor) const;

    // outcome.cpp
    void winCheckFunc();
    void countDown();
    void goOn();
    void nextWaveFunc();
    void waveAutoRecovery(Actor& actor);
    void win();
    void winInitFunc();
    void lose(bool isTimeUp);
    void loseInitFunc();
    void continueFight();
    void giveUp();
    void finish(BattleEnd end);
    void fadePictures();

    // checksum.cpp
    std::uint64_t checksum() const;
};
