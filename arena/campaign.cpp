// campaign                 twenty players go through the whole campaign (traveller.h); it tells how hard
//                          each stage is
// campaign 101-160         these do, each known by his number
// campaign 101-160 2       no further than chapter 2
// campaign --worth         what each hero and each kind of weapon is good for (worth.h)
// campaign --weeks 1-3     how the days of these players go, and what they run out of (weeks.h)
//
// For every stage: how many first tries of a hundred were won, the party's level and power by then, the
// length of a fight, the health that winners keep, and how often a player fought elsewhere before he won.
// Words at the end say what is wrong. Everybody fights his first battle five times, so that chance weighs
// less. Tune with some players, and judge by others.
#include "localserver/campaign.h"

#include "arena/traveller.h"
#include "arena/weeks.h"
#include "arena/worth.h"
#include "engine/files.h"
#include "engine/strings.h"

#include <cstdio>
#include <stdexcept>

namespace {

constexpr int lastChapter = 5;

struct Players {
    unsigned first = 1, last = 20;
};

// What has come out at one stage, summed up over all tries.
struct Record {
    int tries = 0, won = 0, visits = 0;
    double seconds = 0, health = 0, level = 0, power = 0;
    int repeats = 0, mostRepeats = 0;
};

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
Fought tryOut(BattlePlan plan, Record& record) {
    constexpr int tries = 5;
    std::optional<Fought> first;
    for (int i = 0; i < tries; i++, plan.seed++) {
        Fought fought = fightOut(plan);
        record.tries++;
        record.seconds += fought.seconds;
        if (fought.isWon()) {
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
    while (!last.isWon() && repeats < patience) {
        traveller.leave(last.outcome, int(last.seconds));
        if (int easier = traveller.trainingStage(lost)) {
            Fought training = fightOut(traveller.enter(easier));
            traveller.leave(training.outcome, int(training.seconds));
            lost += !training.isWon();
        }
        repeats++;
        last = fightOut(traveller.enter(no));
    }
    traveller.leave(last.outcome, int(last.seconds));
    if (!last.isWon()) traveller.giveUp(no);
    return repeats;
}

void play(unsigned seed, int chapter, std::map<int, Record>& records) {
    Traveller traveller(seed);
    while (int no = traveller.nextStage()) {
        const Value& stage = traveller.content().table("stages")[no];
        if (stage["chapter"].whole() > chapter) return;
        Record& record = records[no];
        BattlePlan plan = traveller.enter(no);
        record.visits++;
        record.level += traveller.level();
        record.power += traveller.power();
        Fought first = tryOut(plan, record);
        if (localserver::isMeantToBeLost(stage)) {
            traveller.leave(first.outcome, int(first.seconds));
            continue;
        }
        int repeats = trainFor(traveller, stage, std::move(first));
        record.repeats += repeats;
        record.mostRepeats = std::max(record.mostRepeats, repeats);
    }
}

// What a stage should be: those of the tutorial are won by anyone, the others by most.
std::string faultsOf(const Value& stage, const Record& record) {
    constexpr int lastEasyStage = 51, mostRepeats = 5, shortest = 40, longest = 120;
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
    std::puts("stage  level  party  power  won  seconds  HP left  repeats  most");
    for (const auto& [no, record] : records) {
        const Value& stage = content.table("stages")[no];
        std::printf("%5d  %5d  %5.0f  %5.0f  %3.0f%%  %7.0f  %6.0f%%  %7.1f  %4d%s\n", no,
                    stage["lv"].whole(), record.level / record.visits, record.power / record.visits,
                    100.0 * record.won / record.tries, record.seconds / record.tries,
                    record.health / std::max(1, record.won), double(record.repeats) / record.visits,
                    record.mostRepeats, faultsOf(stage, record).c_str());
    }
}

// "101-160", or "7" for one alone.
Players playersIn(const std::string& text) {
    std::vector<std::string> ends = split(text, '-');
    return {unsigned(std::stoul(ends.front())), unsigned(std::stoul(ends.back()))};
}

}  // namespace

int main(int count, char** arguments) {
    setFolders({{}, OUTPUT_FOLDER "/app", {}});
    std::vector<std::string> words(arguments + 1, arguments + count);
    std::string order = !words.empty() && words[0].starts_with("--") ? words[0] : "";
    if (!order.empty()) words.erase(words.begin());
    try {
        Players players = words.empty() ? Players() : playersIn(words[0]);
        if (order == "--worth") {
            printWorth(localserver::Content(CONTENT_FOLDER));
        } else if (order == "--weeks") {
            printWeeks(players.first, players.last);
        } else {
            std::map<int, Record> records;
            int chapter = words.size() > 1 ? std::stoi(words[1]) : lastChapter;
            for (unsigned seed = players.first; seed <= players.last; seed++)
                play(seed, chapter, records);
            print(records);
        }
    } catch (const std::exception& fault) {
        std::fprintf(stderr, "%s\n", fault.what());
        return 1;
    }
}
