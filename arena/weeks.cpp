/*
 * Lets players live through 21 simulated days and prints what they had and did on each, as a mean.
 * One player goes through all the days before the next is made, and all add to the same sums, so
 * the lines can be printed only when the last is through. Within a sitting, play calls fight until
 * it refuses or the sitting is full, and the fights end in finish, which counts them. Courage
 * starts afresh each day, while the row of defeats runs on overnight.
 */
#include "arena/weeks.h"

#include "arena/traveller.h"

#include <cstdio>

namespace {

constexpr int days = 21, sittings = 3;
constexpr int fightsOfSitting = 20;  // about half an hour

// Sums of one day over all players.
struct Day {
    int players = 0, stages = 0, level = 0, fights = 0, lost = 0, firstVictories = 0;
    int defeatsInARow = 0;  // the longest row of any player
    double gold = 0, gems = 0, skills = 0;
};

class KeenPlayer {
public:
    explicit KeenPlayer(unsigned seed) : traveller_(seed, {.fightsADay = 0}) {}

    void play(Day& day) {
        // Three pauses of 5 hours leave 24 - 15 = 9 hours for the night.
        constexpr int hour = 3600, pause = 5 * hour, night = 24 * hour - sittings * pause;
        courage_ = mostDefeats;
        for (int i = 0; i < sittings; i++) {
            // day.fights already holds the fights of earlier players and sittings, so the limit is
            // counted from here: with 140 fights so far this sitting ends at 160, or at 161 when a
            // training fight follows the last defeat.
            int last = day.fights + fightsOfSitting;
            while (day.fights < last && fight(day)) {
            }
            traveller_.rest(pause);
        }
        Value purse = traveller_.purse();
        day.players++;
        day.level += traveller_.level();
        day.stages += stages_;
        day.gold += purse["money"].num(0);
        day.gems += purse["gem"].num(0);
        day.skills += traveller_.skillsLearnt();
        traveller_.rest(night);
    }

private:
    static constexpr int mostDefeats = 3;

    // One fight of whatever he likes best now; false when he can't or won't.
    bool fight(Day& day) {
        if (auto opponents = traveller_.enterCrusade()) return finish(*opponents, day), true;
        // Without courage the stage is 0, as when no stage is left, and he turns to special
        // quests. A stage that he dares but lacks the stamina for ends the sitting instead.
        int stage = courage_ > 0 ? traveller_.nextStage() : 0;
        if (stage) return fightAt(stage, day);
        Traveller::SpecialQuest quest = traveller_.specialQuest();
        if (quest.id.empty() || stamina() < quest.stamina) return false;
        if (finish(traveller_.enter(quest), day)) day.firstVictories += quest.isNew;
        return true;
    }

    // After a defeat he trains at a stage that he knows.
    bool fightAt(int stage, Day& day) {
        if (stamina() < traveller_.content().table("stages")[stage]["stamina"].whole()) return false;
        if (finish(traveller_.enter(stage), day)) {
            courage_ = mostDefeats;
            stages_++;
            day.firstVictories++;
            return true;
        }
        // Three defeats without a new stage between them take courage_ from 3 to 0, which closes
        // the campaign until play resets it. A victory in training gives none back.
        courage_--;
        int easier = traveller_.trainingStage();
        if (easier && stamina() >= traveller_.content().table("stages")[easier]["stamina"].whole())
            finish(traveller_.enter(easier), day);
        return true;
    }

    bool finish(const BattlePlan& plan, Day& day) {
        Fought fought = fightOut(plan);
        traveller_.leave(fought.outcome, int(fought.seconds));
        // Fights under these two rules count as won whatever their outcome, so that they add
        // neither to the share lost nor to the row of defeats. The traveller himself still gets
        // the real outcome.
        bool isWon = fought.isWon() || plan.stageRule == StageRule::toldFight ||
                     plan.stageRule == StageRule::lostFight;
        day.fights++;
        day.lost += !isWon;
        defeats_ = isWon ? 0 : defeats_ + 1;
        day.defeatsInARow = std::max(day.defeatsInARow, defeats_);
        return isWon;
    }

    int stamina() { return traveller_.purse()["stamina"].whole(); }

    Traveller traveller_;
    int stages_ = 0;
    int courage_ = 0;  // for the campaign, until tomorrow
    int defeats_ = 0;  // in a row
};

// Who has spent all his gold on skills has not missed any.
std::string wantsOf(const Day& day, const Day& before) {
    constexpr int fewFights = 9, manyDefeats = 6;
    constexpr double priceOfDraw = 1000;
    std::string wants;
    if (!day.firstVictories) wants += "  nothing new";
    if (day.fights < fewFights * day.players) wants += "  stamina";
    // Both must hold: less than 1000 gold a player, and no gain in skills since the day before.
    // The sums of two days can be compared directly because the same players lived them.
    if (day.gold < priceOfDraw * day.players && day.skills <= before.skills) wants += "  gold";
    if (day.defeatsInARow >= manyDefeats) wants += "  hope";
    return wants;
}

}  // namespace

void printWeeks(unsigned firstPlayer, unsigned lastPlayer) {
    std::vector<Day> calendar(days);
    for (unsigned seed = firstPlayer; seed <= lastPlayer; seed++) {
        KeenPlayer player(seed);
        for (Day& day : calendar)
            player.play(day);
    }
    std::puts("day  party  stages  fights  lost  first victories  skills  gold  gems  out of");
    for (std::size_t i = 0; i < calendar.size(); i++) {
        const Day& day = calendar[i];
        auto mean = [&](double sum) { return sum / day.players; };
        std::printf("%3zu  %5.0f  %6.0f  %6.0f  %3.0f%%  %15.1f  %5.0f%%  %4.0f  %4.0f%s\n", i + 1,
                    mean(day.level), mean(day.stages), mean(day.fights),
                    100.0 * day.lost / std::max(1, day.fights), mean(day.firstVictories), mean(day.skills),
                    mean(day.gold), mean(day.gems), wantsOf(day, i ? calendar[i - 1] : Day()).c_str());
    }
}
