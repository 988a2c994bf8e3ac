// What there is to fight for beside the campaign: special quests and the crusade.
#include "arena/traveller.h"
#include "localserver/form.h"

namespace {

constexpr const char* crusade = "main_crusade.php";

// Rounded up, so that a trace of health never becomes 0: 3 of 1000 is 0.3 percent and is told as
// 1.
int percent(double value, double whole) { return int(std::ceil(100 * value / whole)); }

// "10001-50-100": number, health and gauge in percent.
std::string leftOf(const Fighter& fighter, const BattleOutcome::Left& left) {
    constexpr double fullGauge = 1000;
    // With 450 of 900 health and a gauge of 250, hero 10001 gives "10001-50-25". One who has
    // fallen is told with 0 for both, whatever his gauge held.
    return std::to_string(fighter.no) + "-" + std::to_string(percent(std::max(0.0, left.hp), fighter.maxhp)) +
           "-" + std::to_string(left.hp > 0 ? percent(left.energy, fullGauge) : 0);
}

}  // namespace

// Collects the quests within his reach, sorts them by worth and takes the first that the server
// agrees to open. Asking in this order matters, because the request itself may open a closed
// quest.
Traveller::SpecialQuest Traveller::specialQuest() {
    constexpr int courage = 2;  // levels above his own
    struct Choice {
        bool isNew = false;
        int level = 0;
        std::string quest;  // "&type@2&no@3"
        SpecialQuest itself;
    };
    std::vector<Choice> choices;
    for (const Value& stage : content_.table("ordealStages").rows) {
        // Number 2031 is taken apart into type 2, number 3 and last digit 1, which makes the id
        // "2.3.1".
        int no = stage["no"].whole(), level = stage["lv"].whole();
        std::string type = std::to_string(no / 1000), number = std::to_string(no / 10 % 100),
                    id = type + "." + number + "." + std::to_string(no % 10);
        auto lost = lostSpecials_.find(id);
        // At level 10 he dares quests up to level 12. One that he lost is skipped while he still
        // has the level of that defeat.
        if (level > level_ + courage || (lost != lostSpecials_.end() && lost->second == level_)) continue;
        bool isNew = !wonSpecials_.contains(id);
        choices.push_back(
            {isNew, level, "&type@" + type + "&no@" + number, {id, stage["stamina"].whole(), isNew}});
    }
    // Pairs are compared from the left, so any quest never won stands before all others, and the
    // higher level decides only within each group.
    std::ranges::stable_sort(choices, std::greater(),
                             [](const Choice& choice) { return std::pair(choice.isNew, choice.level); });
    for (const Choice& choice : choices)  // a key opens what is closed
        if (does("ordeal.php", "t@open&mid@MID" + choice.quest)) return choice.itself;
    return {};
}

BattlePlan Traveller::enter(const SpecialQuest& quest) {
    // Puts the number together again: "2.3.1" gives 2 * 1000 + 3 * 10 + 1 = 2031. The id must have
    // its three parts, so an empty quest may not be passed.
    std::vector<std::string> id = split(quest.id, '.');
    int rules = content_
                    .table("ordealStages")[localserver::wholeNumber(id[0]) * 1000 +
                                           localserver::wholeNumber(id[1]) * 10 +
                                           localserver::wholeNumber(id[2])]["rules"]
                    .whole();
    return begin({"ordeal", "ordeal.php", quest.id, rules}, partyFor(rules));
}

// He stops when too few of his heroes stand.
std::optional<BattlePlan> Traveller::enterCrusade() {
    constexpr std::size_t fewest = 3;
    constexpr int courage = 2;
    send("home_main.php", "t@kingdom&mid@MID");  // a cleared stage is left there
    Value state = ask(crusade, "t@mapcheck&mid@MID")["state"];
    bool isOnTheWay = state["map"].whole() > 0;
    // Without a run under way he tries the maps from his best one downwards and takes the first
    // within his courage that the server grants. Maps count from 1, the list of stages from 0.
    for (int map = state["bestmap"].whole(); map > 0 && !isOnTheWay; map--) {
        int level = content_.page("crusade")["stages"][map - 1]["level"].whole();
        isOnTheWay =
            level <= level_ + courage && does(crusade, "t@mapdecide&mid@MID&map@" + std::to_string(map));
    }
    if (!isOnTheWay) return {};

    Value run = ask(crusade, "t@check&mid@MID"), node = run["map"][run["state"]["no"].text("")];
    // The state is read anew after each chest, since his position may have changed and the next
    // node can be a chest too.
    while (node["type"].text("") == "treasure" && does(crusade, "t@treasure&mid@MID")) {
        run = ask(crusade, "t@check&mid@MID");
        node = run["map"][run["state"]["no"].text("")];
    }
    if (node.isAbsent()) return {};
    std::vector<Value> party = heroes();
    // A hero whom the run does not list counts as having full health.
    std::erase_if(party,
                  [&](const Value& hero) { return run["hero"][hero["no"].text("")]["hp"].num(100) <= 0; });
    // With fewer than three left he asks for a reset and starts over from the top. If it is
    // refused, there is no fight.
    if (party.size() < fewest)
        return does(crusade, "t@reset&mid@MID") ? enterCrusade() : std::optional<BattlePlan>();
    party.resize(std::min(party.size(), places));
    // The opponent's account serves as the id, which begin uses to fetch the sheets of rival
    // heroes.
    return begin({"crusade", crusade, node["data"]["mid"].text("1")}, party);
}

// Told after a defeat too: what both sides have lost stays lost.
void Traveller::reportCrusade(const BattleOutcome& outcome) {
    std::string left;
    // Fighters are numbered from 1 in the order of the plan. One without an entry in the outcome
    // is told with the values of a fresh Left.
    for (std::size_t i = 0; i < plan_.party.size(); i++) {
        auto found = outcome.partyLeft.find(plan_.party[i].dataIndex);
        left +=
            "&pt" + std::to_string(i + 1) + "@" +
            leftOf(plan_.party[i], found == outcome.partyLeft.end() ? BattleOutcome::Left{} : found->second);
    }
    // Only the first wave is told, so the plan must have at least one.
    const std::vector<Fighter>& enemies = plan_.waves.front();
    for (std::size_t i = 0; i < enemies.size(); i++)
        left += "&en" + std::to_string(i + 1) + "@" +
                leftOf(enemies[i],
                       i < outcome.firstWaveLeft.size() ? outcome.firstWaveLeft[i] : BattleOutcome::Left{});
    takeRewards(ask(quest_.script, victory(outcome) + left));
}
