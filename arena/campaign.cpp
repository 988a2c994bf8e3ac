// campaign          twenty players go through the whole campaign (traveller.h); it tells how hard each stage
// is campaign SEED     one of them, who fights his first battle at each stage twenty times
//
// For every stage: how many first tries of twenty were won, the party's level and power by then, the length
// of a fight, the health that winners keep, and how often a player fought elsewhere before he won. Words at
// the end say what is wrong. The same player meets a stage that suits him or one that doesn't: judge the
// content by all.
#include "localserver/campaign.h"

#include "arena/traveller.h"
#include "arena/worth.h"
#include "battle/battle.h"
#include "battle/stage.h"
#include "engine/files.h"

#include <cstdio>
#include <stdexcept>

namespace {

constexpr int triesOfAll = 20;

struct Fought {
    BattleOutcome outcome;
    double seconds = 0;
};

// What has come out at one stage, summed up over all tries.
struct Record {
    int tries = 0, won = 0, visits = 0;
    double seconds = 0, health = 0, level = 0, power = 0;
    int repeats = 0, mostRepeats = 0;
};

Fought fight(const BattlePlan& plan) {
    Battle battle(plan);
    while (!battle.isOver())
        battle.step();
    return {battle.outcome(), double(battle.steps()) / fps};
}

double healthLeft(const BattlePlan& plan, const BattleOutcome& outcome) {
    double left = 0, whole = 0;
    for (const Fighter& hero : plan.party) {
        whole += hero.maxhp;
        if (auto found = outcome.partyLeft.find(hero.dataIndex); found != outcome.partyLeft.end())
            left += found->second.hp;
    }
    return 100 * left / whole;
}

// The first fight is the one that counts for the player.
Fought tryOut(BattlePlan plan, int tries, Record& record) {
    std::optional<Fought> first;
    for (int i = 0; i < tries; i++, plan.seed++) {
        Fought fought = fight(plan);
        record.tries++;
        record.seconds += fought.seconds;
        if (fought.outcome.end == BattleEnd::won) {
            record.won++;
            record.health += healthLeft(plan, fought.outcome);
        }
        if (!first) first = std::move(fought);
    }
    return *first;
}

// Fights elsewhere until the stage is won; gives how often. A way round is not worth as much trouble.
int trainFor(Traveller& traveller, const Value& stage, Fought last) {
    int no = stage["no"].whole(), patience = stage["type"].whole() == localserver::normalStage ? 30 : 6;
    int repeats = 0, lost = 0;
    while (last.outcome.end != BattleEnd::won && repeats < patience) {
        traveller.leave(last.outcome, int(last.seconds));
        if (int easier = traveller.trainingStage(lost)) {
            Fought training = fight(traveller.enter(easier));
            traveller.leave(training.outcome, int(training.seconds));
            lost = training.outcome.end == BattleEnd::won ? 0 : lost + 1;
        }
        repeats++;
        last = fight(traveller.enter(no));
    }
    traveller.leave(last.outcome, int(last.seconds));
    if (last.outcome.end != BattleEnd::won) traveller.giveUp(no);
    return repeats;
}

void play(unsigned seed, int tries, std::map<int, Record>& records) {
    Traveller traveller(seed);
    while (int no = traveller.nextStage()) {
        const Value& stage = traveller.content().table("stages")[no];
        Record& record = records[no];
        BattlePlan plan = traveller.enter(no);
        record.visits++;
        record.level += traveller.level();
        record.power += traveller.power();
        Fought first = tryOut(plan, tries, record);
        if (localserver::isMeantToBeLost(stage)) {
            traveller.leave(first.outcome, int(first.seconds));
            continue;
        }
        int repeats = trainFor(traveller, stage, std::move(first));
        record.repeats += repeats;
        record.mostRepeats = std::max(record.mostRepeats, repeats);
    }
}

// What a stage should be: the first three are won by anyone, the others by most.
std::string faultsOf(const Value& stage, const Record& record) {
    constexpr int lastEasyStage = 41, mostRepeats = 5, shortest = 40, longest = 120;
    bool isEasy = stage["no"].whole() <= lastEasyStage;
    bool isBoss = stage["waves"].text("").find('!') != std::string::npos;
    double won = double(record.won) / record.tries, seconds = record.seconds / record.tries;
    if (localserver::isMeantToBeLost(stage)) return "  meant to be lost";
    std::string faults;
    if (won < (isEasy ? 1 : isBoss ? 0.4 : 0.6)) faults += "  hard";
    if (won > (isEasy ? 1 : isBoss ? 0.7 : 0.9)) faults += "  easy";
    if (seconds < shortest && !isEasy) faults += "  short";
    if (seconds > longest) faults += "  long";
    if (double(record.repeats) / record.visits > mostRepeats) faults += "  repeats";
    return faults;
}

void print(const std::map<int, Record>& records) {
    localserver::Content content(CONTENT_FOLDER);
    std::puts("stage  level  party  power  won of 20  seconds  HP left  repeats  most");
    for (const auto& [no, record] : records) {
        const Value& stage = content.table("stages")[no];
        std::printf("%5d  %5d  %5.0f  %5.0f  %9.0f  %7.0f  %6.0f%%  %7.1f  %4d%s\n", no, stage["lv"].whole(),
                    record.level / record.visits, record.power / record.visits,
                    double(triesOfAll) * record.won / record.tries, record.seconds / record.tries,
                    record.health / std::max(1, record.won), double(record.repeats) / record.visits,
                    record.mostRepeats, faultsOf(stage, record).c_str());
    }
}

}  // namespace

int main(int count, char** arguments) {
    setFolders({{}, OUTPUT_FOLDER "/app", {}});
    try {
        if (count > 1 && arguments[1] == std::string_view("--worth")) {
            printWorth(localserver::Content(CONTENT_FOLDER));
            return 0;
        }
        std::map<int, Record> records;
        if (count > 1)
            play(unsigned(std::stoul(arguments[1])), triesOfAll, records);
        else
            for (unsigned seed = 1; seed <= triesOfAll; seed++)
                play(seed, 1, records);
        print(records);
    } catch (const std::exception& fault) {
        std::fprintf(stderr, "%s\n", fault.what());
        return 1;
    }
}
