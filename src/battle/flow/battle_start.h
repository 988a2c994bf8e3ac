// BattleStart: asks the server for a fight and gathers everybody who takes part. Nothing is on the screen yet
// but the waiting player; at the end stands a plan, or one word why there is no fight.
#pragma once

#include "battle/battle_plan.h"
#include "battle/flow/battle_post.h"
#include "engine/life.h"
#include "server/reply.h"

#include <functional>

// What the start reply allows and tells beside the plan.
struct BattleTerms {
    std::vector<std::string> grounds;
    std::string music = "M2";
    bool mayReplay = false, mayAuto = false, showsStars = true;
    bool hasSpeed = true, hasPause = true;
    int replayId = 0;  // of the record that the server keeps
    // Account and hero for each place of the party, in a fight that several share.
    std::vector<std::pair<int, int>> members = {};
};

class BattleStart : public std::enable_shared_from_this<BattleStart> {
public:
    using Ready = std::function<void(BattlePlan plan, BattleTerms terms)>;

    // `leave`: back to where the player came from, after a refusal in the server's words.
    BattleStart(BattlePost post, Owner visit, Ready onReady, std::function<void()> leave);
    void begin();

private:
    void takeReply(const ReplyEvent& event);
    void refuse(const Value& reply);
    void readPlan(const Value& reply);
    void readTerms(const Value& reply);
    void readViewpoint(const Value& reply);
    // A fight to be shown again brings its fighters and their luck.
    void takeReplay(const Value& reply);
    // A demonstration: its enemies come with the game, its hero from the server, and much stronger.
    void beginDemo();
    void beginScriptedDemo(const Value& party);
    void gatherTeams(const Value& reply);

    struct Asked {
        std::string request;
        std::string dataIndex;  // of the party's members; enemies have their wave and place
        int no;
        Value entry;   // of the wave, for enemies; else what it changes in his sheet
        int wave = 0;  // 0: the party
        std::size_t place;
    };
    void gather(const Value& reply);
    void askMembers(const Value& firstEnemy, const std::string& guest);
    void gatherMembers(const Value& room);
    void addGuest(const std::string& guest, const Value& firstEnemy);
    void addHero(std::string request, std::string dataIndex, int no, Value changes = {});
    void addEnemy(std::string request, const Value& entry);
    void gatherParty(const Value& firstEnemy, const std::string& guest);
    void gatherWaves(const Value& waves);
    std::string enemyRequest(const Value& entry) const;
    void askAll();
    void ask(Asked asked);
    void take(const Asked& asked, const ReplyEvent& event);
    void finish();
    void keepFighters() const;
    void fail();

    const BattlePost post_;
    const Owner visit_;
    const Ready onReady_;
    const std::function<void()> leave_;

    BattlePlan plan_;
    BattleTerms terms_;
    Value souls_ = Value::object();  // dragons' souls, which only the server's records know
    std::vector<Asked> questions_;
    std::size_t unanswered_ = 0;
    bool hasFailed_ = false;
    std::vector<std::optional<Fighter>> party_;
    std::vector<std::vector<std::optional<Fighter>>> waves_;
};
