/*
 * Looks for the stage at which each hero and each kind of weapon raises the share of victories
 * most. For each stage printWorth first finds a level where the fights are fairly even, since a
 * difference hardly shows where nearly all are won or lost. Contest then lets random parties fight
 * there and tallies the results by what was in them. The weights are gathered by name over all
 * stages, and printBest fights again at the most promising ones before it prints a line.
 */
#include "arena/worth.h"

#include "arena/stage_trial.h"
#include "battle/battle.h"
#include "engine/random.h"
#include "localserver/campaign.h"

#include <cmath>
#include <cstdio>

using localserver::Content;

namespace {

// Victories of parties with and without something.
struct Tally {
    int with = 0, wonWith = 0, without = 0, wonWithout = 0;

    double shareWith() const { return double(wonWith) / std::max(1, with); }
    double shareWithout() const { return double(wonWithout) / std::max(1, without); }
    // The difference in units of what chance does.
    double weight() const {
        if (!with || !without) return 0;
        // Both groups are taken as one to estimate what chance alone would do. With 36 of 60 won
        // with it and 24 of 60 without, all is 0.5, chance is about 0.091 and the weight 0.2 /
        // 0.091, about 2.2. If all or none were won, chance is 0 and so is the weight.
        double all = double(wonWith + wonWithout) / (with + without);
        double chance = std::sqrt(all * (1 - all) * (1.0 / with + 1.0 / without));
        return chance > 0 ? (shareWith() - shareWithout()) / chance : 0;
    }
};

using Tallies = std::map<std::string, Tally>;  // by hero number and by weapon type

// At each stage drawn parties fight, at a level where they win about half the time.
class Contest {
public:
    explicit Contest(const Content& content) : content_(content) {}

    Tallies fight(const Value& stage, int level, int fights) {
        BattlePlan plan = stagePlan(content_, stage);
        std::vector<std::set<std::string>> parties;
        std::vector<bool> victories;
        std::set<std::string> everything;
        for (; fights > 0; fights--) {
            plan.party = drawParty(stage["no"].whole(), level);
            // The plan is reused for all fights of this call, so the seed has to move on with
            // each.
            plan.seed++;
            Battle battle(plan);
            while (!battle.isOver())
                battle.step();
            std::set<std::string>& party = parties.emplace_back();
            // A set, so two heroes with the same type of weapon count it once for the party.
            for (const Fighter& hero : plan.party)
                party.insert({std::to_string(hero.no), std::string(hero.figure.kind.weaponType)});
            everything.insert(party.begin(), party.end());
            victories.push_back(battle.outcome().end == BattleEnd::won);
        }
        // Counted after the last fight, because a hero who first turns up in fight 50 must still
        // count as absent in the 49 before. So with + without is the number of fights for each
        // name, and shareWon may read any one tally.
        Tallies tallies;
        for (const std::string& name : everything)
            for (std::size_t i = 0; i < parties.size(); i++) {
                Tally& tally = tallies[name];
                bool isThere = parties[i].contains(name);
                (isThere ? tally.with : tally.without)++;
                (isThere ? tally.wonWith : tally.wonWithout) += victories[i];
            }
        return tallies;
    }

private:
    std::vector<Fighter> drawParty(int stage, int level) {
        std::vector<int> heroes;
        for (const Value& hero : content_.table("heroes").rows)
            if (hero["stage"].whole() < stage) heroes.push_back(hero["no"].whole());
        // Somebody always stays at home.
        std::size_t places = std::clamp<std::size_t>(heroes.size() - 1, 1, 5);
        std::vector<Fighter> party;
        while (party.size() < places) {
            auto hero = heroes.begin() + random_.between(0, int(heroes.size()) - 1);
            party.push_back(drawHero(*hero, level));
            party.back().dataIndex = std::to_string(*hero);
            // Drawn without putting back, so nobody is in a party twice. Erasing ends the life of
            // the iterator and has to follow its last use.
            heroes.erase(hero);
        }
        return party;
    }

    const Fighter& drawHero(int no, int level) {
        constexpr int weaponKinds = 9;
        const std::string kinds = content_.table("masters/heroMasters")[no]["weaponType"].text("");
        int kind = 0;
        // Draws until it hits a kind that he can carry, which gives his kinds equal chances. The
        // brackets keep 1 from matching inside 11. His text must name at least one kind within the
        // range, or the loop has no end.
        while (kinds.find("[" + std::to_string(kind) + "]") == std::string::npos)
            kind = random_.between(1, weaponKinds);
        // heroFor runs once for each number, level and kind. The reference stays good while the
        // map grows, and drawParty changes just its own copy.
        auto [known, isNew] = heroes_.try_emplace({no, level, kind});
        if (isNew) known->second = heroFor(content_, no, level, kind);
        return known->second;
    }

    const Content& content_;
    Random random_{1};
    std::map<std::array<int, 3>, Fighter> heroes_;
};

double shareWon(const Tallies& tallies) {
    if (tallies.empty()) return 0;
    const Tally& any = tallies.begin()->second;
    return double(any.wonWith + any.wonWithout) / (any.with + any.without);
}

struct Place {
    const Value* stage = nullptr;
    int level = 1;
    double weight = 0;
};

// From the level that was right for the last stage on, in small steps.
int evenLevel(Contest& contest, const Value& stage, int level) {
    constexpr int fights = 24, most = 6;
    for (int i = 0; i < most; i++) {
        double share = shareWon(contest.fight(stage, level, fights));
        // Of 24 fights, 8 to 16 victories are even enough. With 20 won at level 30 the next try is
        // at 28; after six tries the level is taken as it stands.
        if (share > 0.3 && share < 0.7) break;
        level = std::max(1, level + (share > 0.5 ? -2 : 2));
    }
    return level;
}

// What looked best may have been luck, so the best few are fought again.
void printBest(Contest& contest, const std::string& name, std::vector<Place> places) {
    constexpr std::size_t chances = 4;
    constexpr int fights = 300;
    constexpr double certain = 2;
    std::ranges::sort(places, std::ranges::greater(), &Place::weight);
    places.resize(std::min(places.size(), chances));
    for (const Place& place : places) {
        // If nobody with this name was drawn, the brackets make an empty tally, whose weight of 0
        // is below certain. The first place that passes is printed, in the order of the earlier
        // weights.
        Tally tally = contest.fight(*place.stage, place.level, fights)[name];
        if (tally.weight() < certain) continue;
        std::printf("%-14s  %5d  %7.0f%%  %6.0f%%\n", name.c_str(), (*place.stage)["no"].whole(),
                    100 * tally.shareWith(), 100 * tally.shareWithout());
        return;
    }
    std::printf("%-14s  helps nowhere\n", name.c_str());
}

}  // namespace

void printWorth(const Content& content) {
    constexpr int fights = 120, lastLesson = 41;
    Contest contest(content);
    std::map<std::string, std::vector<Place>> places;
    // Carries the distance from one stage to the next: if a stage of level 20 was even at 24,
    // ahead is 4, and the search for a stage of level 22 starts at 26.
    int ahead = 0;  // of the stage's level
    for (const Value& stage : content.table("stages").rows) {
        if (stage["no"].whole() <= lastLesson || localserver::isMeantToBeLost(stage)) continue;
        int level = evenLevel(contest, stage, std::max(1, stage["lv"].whole() + ahead));
        ahead = level - stage["lv"].whole();
        for (const auto& [name, tally] : contest.fight(stage, level, fights))
            places[name].push_back({&stage, level, tally.weight()});
    }
    std::puts("hero or weapon  stage  won with  without");
    for (const auto& [name, found] : places)
        printBest(contest, name, found);
}
