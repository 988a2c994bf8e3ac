/*
 * Lists every difference between what the client holds and what the server answers, as lines of
 * text. Injected faults are ended and open requests get time to finish first, so that work still
 * under way is not taken for a disagreement. Then single numbers of the game state are held
 * against one status answer, and the owned rows of three local tables against the server's rows.
 * One Comparison gathers the findings in the order of the checks. An empty list means agreement,
 * or that nobody is logged in.
 */
#include "tests/agreement.h"

#include "engine/network.h"
#include "localserver/server.h"
#include "server/local_store.h"
#include "server/remote_table.h"
#include "shell/command.h"
#include "shell/game_state.h"
#include "tests/harness.h"

namespace {

// What is used up or sold may be missing on one side.
bool isOwned(const Value& row) { return row["qty"].num(1) > 0 && row["viewflag"].num(1) > 0; }

// Pairs rows by the text of their key, whatever order each side lists them in. Of two owned rows
// with the same key the later one stays.
std::map<std::string, Value> byKey(const Value::Items& rows, const char* key) {
    std::map<std::string, Value> sorted;
    for (const Value& row : rows)
        if (isOwned(row)) sorted[row[key].text("")] = row;
    return sorted;
}

class Comparison {
public:
    // The texts decide, while the message shows both values as dumped.
    void compare(const std::string& name, const Value& here, const Value& there) {
        if (here.text("") != there.text(""))
            found.push_back(name + " " + here.dump() + ", on the server " + there.dump());
    }

    void compare(const std::string& table, const char* key, const Value& answer) {
        auto here = byKey(getDBdataSQLite(table), key), there = byKey(answer.items(), key);
        for (const auto& [number, row] : there) {
            if (here.contains(number))
                compareRows(table + " " + number, here[number], row);
            else
                found.push_back(table + " " + number + " only on the server");
        }
        for (const auto& [number, row] : here)
            if (!there.contains(number)) found.push_back(table + " " + number + " only here");
    }

    std::vector<std::string> found;

private:
    void compareRows(const std::string& name, const Value& here, const Value& there) {
        // Columns that the server doesn't send are passed over, and so is id. For equips id is the
        // key, so it is equal already.
        for (const auto& [column, value] : here.members())
            if (column != "id" && there.has(column)) compare(name + " " + column, value, there[column]);
    }
};

}  // namespace

std::vector<std::string> disagreements(Harness& player) {
    // No request may fail from here on, or the questions below would meet the fault that a test
    // has left switched on.
    player.server().fail({.requests = 0});
    SuspendtimeCheckFnc();  // who missed the time after a sleep counts his stamina late
    player.frames(120);
    player.until([] { return openRequests() == 0; });
    if (!game.LEVEL) return {};  // nobody has logged in
    Comparison comparison;
    Value status = player.askElsewhere("playerdata_proc.php", command("mainStatus"));
    const std::pair<const char*, const char*> numbers[] = {
        {"MONEY", "money"}, {"GEM", "gem"}, {"CRUSADECOIN", "crusadeCoin"}, {"STAMINA", "stamina"},

        {"LEVEL", "lv"},    {"EXP", "exp"}, {"EQUIPMAX", "equipMax"}};
    for (const auto& [member, field] : numbers)
        comparison.compare(member, player.get(member), status[field]);
    comparison.compare("items", "no", player.askElsewhere("localdbgetfunc.php", command("getItems")));
    comparison.compare("heroes", "no", player.askElsewhere("localdbgetfunc.php", command("getHeros")));
    comparison.compare("equips", "id", player.askElsewhere("localdbgetfunc.php", command("getEquips")));
    return comparison.found;
}
