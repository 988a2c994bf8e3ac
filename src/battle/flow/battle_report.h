// BattleReport: tells the server how a fight has ended and takes over what it gives for it. The report is
// repeated until it has arrived; until then nothing on the device changes.
#pragma once

#include "battle/battle_plan.h"
#include "battle/flow/battle_post.h"
#include "engine/life.h"
#include "server/reply.h"

#include <functional>

class BattleReport : public std::enable_shared_from_this<BattleReport> {
public:
    // `members`: account and hero of those who share the fight. `leave`: out of it without a result.
    BattleReport(BattlePost post, int replayId, std::vector<std::pair<int, int>> members, Owner visit,
                 std::function<void()> leave)
        : post_(std::move(post)),
          replayId_(replayId),
          members_(std::move(members)),
          visit_(std::move(visit)),
          leave_(std::move(leave)) {}

    // `onDone` hears the server's reply once it is accepted and its rewards are in the tables.
    void clearCheck(const BattlePlan& plan, const BattleOutcome& outcome,
                    std::function<void(const Value&)> onDone);
    // Only some modes report a defeat; all others go on at once.
    void loseCheck(const BattlePlan& plan, const BattleOutcome& outcome,
                   std::function<void(const Value&)> onDone);

    // A fight that the story wants lost.
    void loseEventCheck(int stageRule, std::function<void()> onDone);

    // Heroes who have joined or risen, to be presented when the player leaves the fight.
    const std::vector<Value>& staging() const { return staging_; }

private:
    std::string report(const std::string& kills, const std::string& drops, int stars, const BattlePlan& plan,
                       const BattleOutcome& outcome) const;
    std::string comrades(const std::vector<Fighter>& party) const;
    void send(std::string request, std::function<void(const Value&)> onAccepted);
    void hear(const std::string& request, const ReplyEvent& event,
              std::function<void(const Value&)> onAccepted);
    void takeRewards(const Value& reply, const BattleOutcome& outcome);
    void takeHeroes(const Value& reply);
    void takeHeroRank(const Value& risen);
    void thankHelper();
    void tellMatch();

    const BattlePost post_;
    const int replayId_;
    const std::vector<std::pair<int, int>> members_;
    const Owner visit_;
    const std::function<void()> leave_;
    int failures_ = 0;  // of all reports of this fight
    std::vector<Value> staging_;
};
