// campaign                 twenty players go through the whole campaign (traveller.h); it tells how hard
//                          each stage is
// campaign 101-160         these do, each known by his number
// campaign 101-160 2       no further than chapter 2
// campaign --alone 1-20    they take no helpers along
// campaign --guided 1-20   they do no more than the game tells them
// campaign --strongest     they go by the highest power alone, and take nobody along because he can heal
// campaign --hand 1-20     how players fare who call the specials themselves, with an idea in mind (hand.h):
//                          where that is worth much, the right second counts. Habits add up:
//                          --hand --guided 1-20
// campaign --worth         what each hero and each kind of weapon is good for (worth.h)
// campaign --specials      how much more a special does than a plain blow (specials.h)
// campaign --weeks 1-3     how the days of these players go, and what they run out of (weeks.h)
//
// For every stage: the share of first tries that were won, the party's level and power by then, the length of
// a fight, the health that winners keep, and how often a player fought elsewhere before he won. Words at the
// end say what is wrong. `fair` is the level at which as many would win as should: who gives it to all stages
// and looks again once or twice has a campaign of even weight. Everybody fights his first battle five times,
// so that chance weighs less; twenty players still tell a share only to some ten points, a hundred to four.
// Tune with some players, and judge by others.
#include "localserver/campaign.h"

#include "arena/specials.h"
#include "arena/stage_trial.h"
#include "arena/traveller.h"
#include "arena/weeks.h"
#include "arena/worth.h"
#include "engine/files.h"
#include "engine/strings.h"
#include "tools/folders.h"

#include <cstdio>
#include <stdexcept>
#include <sys/wait.h>
#include <unistd.h>

namespace {

constexpr int lastChapter = 5;

struct Players {
    unsigned first = 1, last = 20;
};

struct Party {
    int level = 0, power = 0;
    std::array<int, 5> heroes = {}, weapons = {};  // his own
};

// The levels at which a party also tries a stage, as parts of the stage's own.
constexpr std::array otherLevels = {0.7, 0.85, 1.2, 1.4};
constexpr int triesElsewhere = 2, firstTries = 5;

int levelAt(const Value& stage, std::size_t i) {
    return std::max(1, int(std::lround(stage["lv"].num(1) * otherLevels[i])));
}

// The first tries that he won, and what they left him.
struct Tries {
    int won = 0, stars = 0;
    double health = 0;

    void operator+=(const Tries& more) {
        won += more.won;
        stars += more.stars;
        health += more.health;
    }
};

struct Idea {
    const char* name;
    Hand hand;
};
constexpr std::array ideas = {
    Idea{"saves specials", {.isSaving = true}},
    Idea{"saves prayers", {.isWaiting = true}},
    Idea{"saves both", {.isSaving = true, .isWaiting = true}},
    Idea{"breaks off", {.isWatching = true}},
};

// How a player fared at one stage, until he won or gave up. Travels between processes as it stands.
struct Visit {
    int stage = 0;
    Party party;
    Tries tries;
    std::array<Tries, ideas.size()> byHand = {};
    double seconds = 0;
    std::array<int, otherLevels.size()> wonElsewhere = {};
    int repeats = 0;
    int vain = 0;  // defeats after which nobody could do what the game advises
    bool hasGivenUp = false;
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

void count(const BattlePlan& plan, const Fought& fought, Tries& tries) {
    if (fought.isWon())
        tries += {1, std::max(1, fought.outcome.survivorStars), healthLeft(plan, fought.outcome)};
}

Party partyOf(const Traveller& traveller, const BattlePlan& plan) {
    Party party = {traveller.level(), traveller.power()};
    std::size_t place = 0;
    for (const Fighter& hero : plan.party) {
        if (hero.dataIndex == "helper" || hero.dataIndex == "guest") continue;
        party.heroes[place] = hero.no;
        party.weapons[place++] = hero.figure.kind.weapon;
    }
    return party;
}

// The first fight is the one that counts for the player.
Fought tryOut(BattlePlan plan, Visit& visit) {
    std::optional<Fought> first;
    for (int i = 0; i < firstTries; i++, plan.seed++) {
        Fought fought = fightOut(plan);
        visit.seconds += fought.seconds / firstTries;
        count(plan, fought, visit.tries);
        if (!first) first = std::move(fought);
    }
    return *first;
}

void tryByHand(BattlePlan plan, Visit& visit) {
    for (int i = 0; i < firstTries; i++, plan.seed++)
        for (std::size_t idea = 0; idea < ideas.size(); idea++)
            count(plan, fightOut(plan, ideas[idea].hand), visit.byHand[idea]);
}

void tryOtherLevels(const localserver::Content& content, const Value& stage, BattlePlan plan, Visit& visit) {
    for (std::size_t i = 0; i < otherLevels.size(); i++) {
        plan.waves = stagePlan(content, stage, levelAt(stage, i)).waves;
        for (int tries = 0; tries < triesElsewhere; tries++, plan.seed++)
            visit.wonElsewhere[i] += fightOut(plan).isWon();
    }
}

// Fights elsewhere until the stage is won. A way round is not worth as much trouble.
void trainFor(Traveller& traveller, const Value& stage, Fought last, Visit& visit) {
    int patience = stage["type"].whole() == localserver::normalStage ? 30 : 6, lost = 0;
    while (!last.isWon() && visit.repeats < patience) {
        traveller.leave(last.outcome, int(last.seconds));
        bool isHelped = traveller.isGuided() && traveller.heedAdvice();
        visit.vain += traveller.isGuided() && !isHelped;
        if (int easier = isHelped ? 0 : traveller.trainingStage(lost)) {
            Fought training = fightOut(traveller.enter(easier));
            traveller.leave(training.outcome, int(training.seconds));
            lost += !training.isWon();
        }
        visit.repeats++;
        last = fightOut(traveller.enter(visit.stage));
    }
    traveller.leave(last.outcome, int(last.seconds));
    visit.hasGivenUp = !last.isWon();
    if (visit.hasGivenUp) traveller.giveUp(visit.stage);
}

void play(Traveller traveller, int chapter, bool isByHand, const std::function<void(const Visit&)>& tell) {
    while (int no = traveller.nextStage()) {
        const Value& stage = traveller.content().table("stages")[no];
        if (stage["chapter"].whole() > chapter) return;
        Visit visit;
        visit.stage = no;
        BattlePlan plan = traveller.enter(no);
        visit.party = partyOf(traveller, plan);
        Fought first = tryOut(plan, visit);
        if (localserver::isMeantToBeLost(stage)) {
            traveller.leave(first.outcome, int(first.seconds));
        } else {
            isByHand ? tryByHand(plan, visit) : tryOtherLevels(traveller.content(), stage, plan, visit);
            trainFor(traveller, stage, std::move(first), visit);
        }
        tell(visit);
    }
}

using Visits = std::map<int, std::vector<Visit>>;  // by stage

// A few processes share the players and write down every visit.
Visits playAll(Players players, int chapter, Traveller::Habits habits, bool isByHand) {
    constexpr unsigned processes = 3;
    int line[2];
    if (pipe(line)) throw std::runtime_error("no pipe");
    for (unsigned part = 0; part < processes; part++) {
        if (fork()) continue;
        try {
            for (unsigned seed = players.first + part; seed <= players.last; seed += processes)
                play(Traveller(seed, habits), chapter, isByHand, [&](const Visit& visit) {
                    if (write(line[1], &visit, sizeof visit) != sizeof visit) _exit(1);
                });
        } catch (const std::exception& fault) {
            std::fprintf(stderr, "%s\n", fault.what());
            _exit(1);
        }
        _exit(0);
    }
    close(line[1]);
    Visits visits;
    for (Visit visit; read(line[0], &visit, sizeof visit) == sizeof visit;)
        visits[visit.stage].push_back(visit);
    close(line[0]);
    for (int status; wait(&status) > 0;)
        if (status) throw std::runtime_error("not all players came through");
    return visits;
}

// The means of all visits to a stage.
struct Record {
    explicit Record(const std::vector<Visit>& visits) {
        Tries tries;
        for (const Visit& visit : visits) {
            tries += visit.tries;
            seconds += visit.seconds / double(visits.size());
            level += double(visit.party.level) / double(visits.size());
            power += double(visit.party.power) / double(visits.size());
            repeats += double(visit.repeats) / double(visits.size());
            mostRepeats = std::max(mostRepeats, visit.repeats);
            vain += visit.vain;
            givenUp += visit.hasGivenUp;
        }
        won = double(tries.won) / firstTries / double(visits.size());
        health = tries.health / std::max(1, tries.won);
    }

    double won = 0, seconds = 0, health = 0, level = 0, power = 0, repeats = 0;
    int mostRepeats = 0, vain = 0, givenUp = 0;
};

bool isEasy(const Value& stage) {
    constexpr int lastEasyStage = 51;
    return stage["no"].whole() <= lastEasyStage;
}

struct Span {
    double least, most;
};

// The share of first tries that should be won: all in the tutorial, most elsewhere.
Span wishFor(const Value& stage) {
    bool isBoss = stage["waves"].text("").find('!') != std::string::npos;
    return isEasy(stage) ? Span{1, 1} : isBoss ? Span{0.4, 0.7} : Span{0.6, 0.9};
}

// The level at which the middle of the wish would come true. Chances fall with the logarithm of the level:
// log(won / lost) = height - slope * log(level), fitted to all tries.
double fairLevel(const Value& stage, const std::vector<Visit>& visits) {
    struct Point {
        double level, tries, won;
    };
    std::vector<Point> points = {{stage["lv"].num(1), double(firstTries * visits.size()), 0}};
    for (std::size_t i = 0; i < otherLevels.size(); i++)
        points.push_back({double(levelAt(stage, i)), double(triesElsewhere * visits.size()), 0});
    for (const Visit& visit : visits) {
        points[0].won += visit.tries.won;
        for (std::size_t i = 0; i < otherLevels.size(); i++)
            points[i + 1].won += visit.wonElsewhere[i];
    }
    double height = 1, slope = 5, middle = std::log(stage["lv"].num(1));
    for (int round = 0; round < 20; round++) {
        // One step of Newton's method; a little doubt keeps the slope finite when all won or all lost.
        double a = 0.01, b = 0, c = 0.01, up = 0.01 * (1 - height), steeper = 0.01 * (5 - slope);
        for (const Point& point : points) {
            double x = middle - std::log(point.level), chance = 1 / (1 + std::exp(-height - slope * x));
            double weight = point.tries * chance * (1 - chance), rest = point.won - point.tries * chance;
            a += weight, b += weight * x, c += weight * x * x;
            up += rest, steeper += rest * x;
        }
        double det = a * c - b * b;
        height += std::clamp((c * up - b * steeper) / det, -2.0, 2.0);
        slope = std::clamp(slope + (a * steeper - b * up) / det, 1.0, 30.0);
    }
    Span wish = wishFor(stage);
    double wished = (wish.least + wish.most) / 2;
    return std::exp(middle + (height - std::log(wished / (1 - wished))) / slope);
}

std::string faultsOf(const Value& stage, const Record& record) {
    constexpr int mostRepeats = 5, shortest = 40, longest = 120;
    if (localserver::isMeantToBeLost(stage)) return "  meant to be lost";
    std::string faults;
    Span wish = wishFor(stage);
    if (record.won < wish.least) faults += "  hard";
    if (record.won > wish.most) faults += "  easy";
    if (record.seconds < shortest && !isEasy(stage)) faults += "  short";
    if (record.seconds > longest) faults += "  long";
    if (record.repeats > mostRepeats) faults += "  repeats";
    if (record.vain) faults += "  " + std::to_string(record.vain) + " advised in vain";
    if (record.givenUp) faults += "  " + std::to_string(record.givenUp) + " gave up";
    return faults;
}

// Whom players take along, and with what: nobody should stay at home for good, no draw be in vain.
void printUse(const Visits& visits) {
    std::map<int, std::set<int>> stagesOfWeapon;
    std::map<int, int> fightsOfHero;
    int fights = 0;
    for (const auto& [no, all] : visits)
        for (const Visit& visit : all) {
            fights++;
            for (std::size_t i = 0; i < visit.party.heroes.size() && visit.party.heroes[i]; i++) {
                fightsOfHero[visit.party.heroes[i]]++;
                stagesOfWeapon[visit.party.weapons[i]].insert(no);
            }
        }
    std::printf("\nIn so many of 100 fights:");
    for (auto [hero, times] : fightsOfHero)
        std::printf("  %d %d", hero, 100 * times / fights);
    std::printf("\nWeapons, and at how many stages somebody carried them:");
    for (const auto& [weapon, stages] : stagesOfWeapon)
        std::printf("  %d %zu", weapon, stages.size());
    std::puts("");
}

void print(const Visits& visits) {
    localserver::Content content(contentFolder());
    std::puts("stage  level  fair  party  power  won  seconds  HP left  repeats  most");
    for (const auto& [no, all] : visits) {
        const Value& stage = content.table("stages")[no];
        Record record(all);
        std::printf("%5d  %5d  %4.1f  %5.0f  %5.0f  %3.0f%%  %7.0f  %6.0f%%  %7.1f  %4d%s\n", no,
                    stage["lv"].whole(), isEasy(stage) ? stage["lv"].num(0) : fairLevel(stage, all),
                    record.level, record.power, 100 * record.won, record.seconds, record.health,
                    record.repeats, record.mostRepeats, faultsOf(stage, record).c_str());
    }
    printUse(visits);
}

void printTries(const Tries& tries, std::size_t players) {
    int won = std::max(1, tries.won);
    std::printf("  %4.0f%% %5.1f %5.0f%%", 100.0 * tries.won / firstTries / double(players),
                double(tries.stars) / won, tries.health / won);
}

void printByHand(const Visits& visits) {
    std::printf("       %18s", "AUTO");
    for (const Idea& idea : ideas)
        std::printf("  %18s", idea.name);
    std::puts("\nstage    won stars  HP left   ...");
    for (const auto& [no, all] : visits) {
        Tries withAuto;
        std::array<Tries, ideas.size()> byHand = {};
        for (const Visit& visit : all) {
            withAuto += visit.tries;
            for (std::size_t i = 0; i < ideas.size(); i++)
                byHand[i] += visit.byHand[i];
        }
        std::printf("%5d", no);
        printTries(withAuto, all.size());
        for (const Tries& tries : byHand)
            printTries(tries, all.size());
        std::puts("");
    }
}

// "101-160", or "7" for one alone.
Players playersIn(const std::string& text) {
    std::vector<std::string> ends = split(text, '-');
    return {unsigned(std::stoul(ends.front())), unsigned(std::stoul(ends.back()))};
}

}  // namespace

int main(int count, char** arguments) {
    setFolders({{}, outputFolder() / "app", {}});
    std::vector<std::string> words(arguments + 1, arguments + count), numbers;
    std::ranges::copy_if(words, std::back_inserter(numbers),
                         [](const std::string& word) { return !word.starts_with("--"); });
    auto has = [&](const char* order) { return std::ranges::find(words, order) != words.end(); };
    try {
        Players players = numbers.empty() ? Players() : playersIn(numbers[0]);
        if (has("--specials")) {
            printSpecials(localserver::Content(contentFolder()));
        } else if (has("--worth")) {
            printWorth(localserver::Content(contentFolder()));
        } else if (has("--weeks")) {
            printWeeks(players.first, players.last);
        } else {
            int chapter = numbers.size() > 1 ? std::stoi(numbers[1]) : lastChapter;
            bool isByHand = has("--hand");
            Traveller::Habits habits = {
                .isLoner = has("--alone"), .isGuided = has("--guided"), .goesByPower = has("--strongest")};
            Visits visits = playAll(players, chapter, habits, isByHand);
            isByHand ? printByHand(visits) : print(visits);
        }
    } catch (const std::exception& fault) {
        std::fprintf(stderr, "%s\n", fault.what());
        return 1;
    }
}
