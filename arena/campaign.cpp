// campaign [SEED]   plays the whole campaign as a sensible player would (traveller.h) and tells how hard it
// is
//
// For every stage, in the order in which he comes there: how often he would win with the party that he has,
// how long a fight lasts, the health that the party keeps, and how often he trained elsewhere before he won.
// A word at the end says what is wrong with it.
#include "arena/traveller.h"
#include "battle/battle.h"
#include "battle/stage.h"
#include "engine/files.h"
#include "localserver/battles.h"

#include <cstdio>
#include <stdexcept>

namespace {

constexpr int tries = 20;

struct Trial {
    BattleOutcome first;  // the fight that counts
    int firstSeconds = 0;
    int won = 0;
    double seconds = 0, health = 0;  // of those that were won: on average, and percent
};

BattleOutcome fight(const BattlePlan& plan, double& seconds) {
    Battle battle(plan);
    while (!battle.isOver())
        battle.step();
    seconds = double(battle.steps()) / fps;
    return battle.outcome();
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

Trial tryOut(BattlePlan plan, int times) {
    Trial trial;
    for (int i = 0; i < times; i++, plan.seed++) {
        double seconds;
        BattleOutcome outcome = fight(plan, seconds);
        if (i == 0) trial.firstSeconds = int(seconds);
        trial.seconds += seconds / times;
        if (outcome.end == BattleEnd::won) {
            trial.won++;
            trial.health += healthLeft(plan, outcome);
        }
        if (i == 0) trial.first = std::move(outcome);
    }
    if (trial.won) trial.health /= trial.won;
    return trial;
}

// What a stage should be. The first three are won by anyone.
std::string faultOf(const Value& stage, int place, const Trial& trial, int repeats) {
    constexpr int mostRepeats = 5, shortest = 40, longest = 120;
    bool isBoss = stage["waves"].text("").find('!') != std::string::npos;
    int least = place <= 3 ? tries : isBoss ? tries * 4 / 10 : tries * 6 / 10;
    int most = place <= 3 ? tries : isBoss ? tries * 7 / 10 : tries * 9 / 10;
    std::string fault;
    if (trial.won < least) fault += " hard";
    if (trial.won > most) fault += " easy";
    if (trial.seconds < shortest && place > 3) fault += " short";
    if (trial.seconds > longest) fault += " long";
    if (repeats > mostRepeats) fault += " repeats";
    return fault;
}

// Fights elsewhere until the stage is won; gives how often.
int trainFor(Traveller& traveller, int stage, Trial trial) {
    constexpr int mostRepeats = 30;
    int repeats = 0, lost = 0;
    while (trial.first.end != BattleEnd::won && repeats < mostRepeats) {
        traveller.leave(trial.first, trial.firstSeconds);
        if (int easier = traveller.trainingStage(lost)) {
            Trial training = tryOut(traveller.enter(easier), 1);
            traveller.leave(training.first, training.firstSeconds);
            lost = training.first.end == BattleEnd::won ? 0 : lost + 1;
        }
        repeats++;
        trial = tryOut(traveller.enter(stage), 1);
    }
    traveller.leave(trial.first, trial.firstSeconds);
    if (trial.first.end != BattleEnd::won) traveller.giveUp(stage);
    return repeats;
}

void play(unsigned seed) {
    Traveller traveller(seed);
    std::puts("stage  level  party  power  heroes  won of 20  seconds  HP left  repeats");
    int place = 0;
    while (int no = traveller.nextStage()) {
        const Value& stage = traveller.content().table("stages")[no];
        BattlePlan plan = traveller.enter(no);
        int level = traveller.level(), power = traveller.power();
        bool isStory = localserver::isMeantToBeLost(stage);
        Trial trial = tryOut(plan, tries);
        int repeats = 0;
        if (isStory)
            traveller.leave(trial.first, trial.firstSeconds);
        else
            repeats = trainFor(traveller, no, trial);
        std::string fault = isStory ? " story" : faultOf(stage, ++place, trial, repeats);
        std::printf("%5d  %5d  %5d  %5d  %6zu  %9d  %7.0f  %6.0f%%  %7d %s\n", no, stage["lv"].whole(), level,
                    power, plan.party.size(), trial.won, trial.seconds, trial.health, repeats, fault.c_str());
        std::fflush(stdout);
    }
}

}  // namespace

int main(int count, char** arguments) {
    setFolders({{}, OUTPUT_FOLDER "/app", {}});
    try {
        play(count > 1 ? unsigned(std::stoul(arguments[1])) : 1);
    } catch (const std::exception& fault) {
        std::fprintf(stderr, "%s\n", fault.what());
        return 1;
    }
}
