// Traveller: a sensible player of the whole campaign. He speaks with the local server as the client does:
// takes what his heroes find, draws when it is free or when he can pay, puts on the best gear and lets it
// grow. The server's clock goes on by the length of his fights, and by a night's sleep when he is tired.
//
//     Traveller traveller(1);
//     while (int stage = traveller.nextStage()) {
//         BattlePlan plan = traveller.enter(stage);
//         ... fight it ...
//         traveller.leave(outcome, seconds);
//     }
#pragma once

#include "battle/battle_plan.h"
#include "localserver/content.h"
#include "localserver/server.h"

class Traveller {
public:
    explicit Traveller(unsigned seed);
    ~Traveller();

    // The easiest open stage that he has not won yet, 0 when there is none.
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

    const localserver::Content& content() const { return content_; }
    int level() const { return level_; }
    int power() const { return power_; }  // of the party in its last fight

private:
    std::string send(const std::string& script, const std::string& request);
    Value ask(const std::string& script, const std::string& request);
    void pass(int seconds);
    void signUp();

    bool mayEnter(const Value& stage);
    std::vector<Value> heroes();  // the strongest first
    std::vector<Value> partyFor(const Value& stage);
    Fighter sheetOf(int no, const std::string& place, const Value& levels = {});

    void report(const BattleOutcome& outcome);
    void sleep();

    int gold();
    void visitTown();
    void claimMissions();
    void draw();
    void putOnTheBest();
    void buyMissingGear();
    void sellOldGear();
    void tendGear();
    void tendPiece(const Value& piece);

    const std::filesystem::path folder_;
    localserver::Content content_;
    LocalServer server_;
    int account_ = 0, level_ = 1, power_ = 0;
    int stage_ = 0;  // of the open fight
    int fightsToday_ = 0;
    std::set<int> won_, givenUp_;
};
