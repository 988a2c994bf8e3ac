// Traveller: a sensible player. He speaks with the local server as the client does: takes a helper along and
// what his heroes find, draws when it is free or when he can pay, puts on the best gear and lets it grow. The
// server's clock goes on by the length of his fights, and by a night's sleep when he is tired. A loner takes
// no helper along. Who is guided does no more than the game tells him: he follows the tutorial and the road,
// takes what is given, puts on what is recommended, and does after a defeat what its screen advises, or wins
// an older stage once more when he has nothing to do it with. Who goes by power takes the five with the
// highest one, the strongest helper of the whole list among them, whether or not somebody can heal.
//
//     Traveller traveller(1);
//     while (int stage = traveller.nextStage()) {
//         BattlePlan plan = traveller.enter(stage);
//         ... fight it ...
//         traveller.leave(outcome, seconds);
//     }
//
// traveller.cpp has his way through the campaign, traveller_quests.cpp the other fights, traveller_town.cpp
// what he does in between.
#pragma once

#include "arena/hand.h"
#include "localserver/content.h"
#include "localserver/server.h"

class Traveller {
public:
    struct Habits {
        int fightsADay = 8;  // then he has other things to do; 0: he is never tired
        bool isLoner = false;
        bool isGuided = false;
        bool goesByPower = false;
    };

    explicit Traveller(unsigned seed) : Traveller(seed, Habits{}) {}
    Traveller(unsigned seed, Habits habits);
    ~Traveller();

    // The next open stage that he has not won yet, 0 when there is none.
    int nextStage();
    // Where he goes after a defeat to grow: the last stage that he has won on the main road, or the one so
    // many before it. 0 when he has won none.
    int trainingStage(int before = 0);
    // Begins a fight there, with the party that suits it best.
    BattlePlan enter(int stage);
    // Reports the fight, takes what it brings and tends his gear. A lost fight brings nothing.
    void leave(const BattleOutcome& outcome, int seconds);
    // He never comes back there.
    void giveUp(int stage) { givenUp_.insert(stage); }
    bool isGuided() const { return habits_.isGuided; }
    // Forges and evolves what his heroes wear. False when there was nothing for one of both.
    bool heedAdvice();

    // The special quest that is worth most to him now: one that he has never won, the hardest within his
    // strength; else any, for what it leaves. `id` is empty when none is open.
    struct SpecialQuest {
        std::string id;
        int stamina = 0;
        bool isNew = false;
    };
    SpecialQuest specialQuest();
    BattlePlan enter(const SpecialQuest& quest);
    // The next opponents of the crusade, after the chests on the way; none when it is over for today.
    std::optional<BattlePlan> enterCrusade();

    // Does something else for so long.
    void rest(int seconds);
    // Gold, gems and stamina as the game shows them.
    Value purse() { return ask("playerdata_proc.php", "t@mainStatus&mid@MID"); }
    // How much of what the party's weapons can learn at their proficiency he has paid for, in percent.
    double skillsLearnt();

    const localserver::Content& content() const { return content_; }
    int level() const { return level_; }
    int power() const { return power_; }  // of the party in its last fight

private:
    static constexpr std::size_t places = 5;  // in a party
    static constexpr int victoriesAWalk = 2;  // to town

    // A fight as the scripts of the server know it.
    struct Quest {
        std::string mode, script, id;
        int rules = 0;
    };

    std::string send(const std::string& script, const std::string& request);
    Value ask(const std::string& script, const std::string& request);
    // Whether the server did what he asked for.
    bool does(const std::string& script, const std::string& request);
    void pass(int seconds);
    void signUp();

    bool mayEnter(const Value& stage);
    std::vector<Value> heroes();  // the strongest first
    std::vector<Value> partyFor(int rules);
    Value::Items firstHelpers();
    Value helperFor(int rules);
    BattlePlan begin(Quest quest, const std::vector<Value>& party);
    Value sheetOf(int owner, int no, const Value& levels = {});
    Fighter memberOf(int owner, int no, const std::string& place, const Value& levels = {});

    void report(const BattleOutcome& outcome);
    std::string victory(const BattleOutcome& outcome) const;
    void reportCrusade(const BattleOutcome& outcome);
    void takeRewards(const Value& reply);
    void sleep();

    void followTutorial();
    bool forge(const std::string& piece);
    int gold();
    void visitTown();
    void claimMissions();
    void draw();
    void putOnTheBest();
    void putOnWhatIsNew();
    void buyMissingGear();
    void sellOldGear();
    void raiseNewWeapons();
    void hammer(const std::string& weapon);
    void tendGear();
    void tendPiece(const Value& piece);
    void learnSkills(const std::vector<Value>& party);

    const std::filesystem::path folder_;
    localserver::Content content_;
    LocalServer server_;
    const Habits habits_;
    int account_ = 0, level_ = 1, power_ = 0;
    Quest quest_;     // of the open fight
    int helper_ = 0;  // whose hero is with him there
    BattlePlan plan_;
    int fightsToday_ = 0;
    int newestPiece_ = 0, victories_ = 0;
    std::set<int> won_, givenUp_;
    std::map<std::string, int> wonSpecials_, lostSpecials_;  // by id: how often; his level then
};

struct Fought {
    BattleOutcome outcome;
    double seconds = 0;

    bool isWon() const { return outcome.end == BattleEnd::won; }
};
// From the first step to the last, with AUTO or by hand.
Fought fightOut(const BattlePlan& plan);
Fought fightOut(BattlePlan plan, const Hand& hand);
