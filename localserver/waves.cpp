/*
 * Reads the short notation for waves and builds from it the numbered objects that the client gets.
 * readWaves does the parsing for battles and quest descriptions alike. makeWaves then writes the
 * common fields of each enemy and lets its caller change the entry: plainWaves leaves it alone,
 * while dealWaves draws chests and gold. Lists go out as objects with the keys "1", "2" and so on,
 * made from the size before the new entry is in.
 */
#include "localserver/waves.h"

#include "localserver/form.h"

namespace localserver {

namespace {

// `deal` may change each entry.
template <typename Deal>
Value makeWaves(const std::string& text, int level, Deal deal) {
    // At level 10 an enemy gets 8 + 3 * 10 = 38 gold and a boss 380. The deal runs before the
    // entry is put into its wave, so its changes go along.
    Value waves = Value::object();
    for (const auto& enemies : readWaves(text)) {
        Value wave = Value::object();
        for (const Enemy& enemy : enemies) {
            Value entry = Value::object({{"no", enemy.no},
                                         {"lv", level},
                                         {"color", 1},
                                         {"rank", 1},
                                         {"drop", Value::list()},
                                         {"gold", goldOf(level) * (enemy.isBoss ? 10 : 1)}});
            // Without "fix" the health follows from the level, so a zero must not be sent as
            // maxhp.
            if (enemy.health) entry.set("fix", Value::object({{"maxhp", enemy.health}}));
            deal(entry, enemy);
            wave.set(std::to_string(wave.size() + 1), entry);
        }
        waves.set(std::to_string(waves.size() + 1), wave);
    }
    return waves;
}

}  // namespace

std::vector<std::vector<Enemy>> readWaves(const std::string& text) {
    // Begins with one open wave, so "|" only has to add the next, and an empty text still gives
    // one empty wave.
    std::vector<std::vector<Enemy>> waves(1);
    for (std::string word : split(text, ' ')) {
        // The mark goes before the word is split, so that "20501=900!" leaves a clean 900 for the
        // health.
        bool isBoss = word.ends_with('!');
        if (isBoss) word.pop_back();
        std::vector<std::string> parts = split(word, '=');
        if (word == "|")
            waves.emplace_back();
        else if (!word.empty())
            waves.back().push_back({.no = wholeNumber(parts[0]),
                                    .health = parts.size() > 1 ? wholeNumber(parts[1]) : 0,
                                    .isBoss = isBoss});
    }
    return waves;
}

Value plainWaves(const std::string& text, int level) {
    return makeWaves(text, level, [](Value&, const Enemy&) {});
}

Value dealWaves(Draws& draws, const std::string& text, int level, const std::vector<int>& drops) {
    return makeWaves(text, level, [&](Value& entry, const Enemy& enemy) {
        // A boss takes no draw here, others do even when there is nothing to drop. With a seed,
        // the order of draws (chest, items, gold) decides every later result.
        int chests = enemy.isBoss ? 2 : draws.percent(dropChance) ? 1 : 0;
        for (int i = 0; i < chests && !drops.empty(); i++)
            entry.member("drop").push(drops[std::size_t(draws.between(0, int(drops.size()) - 1))]);
        // Up to a tenth more or less, in whole numbers: 38 gives 34 to 41.
        int gold = entry["gold"].whole();
        entry.set("gold", draws.between(gold * 9 / 10, gold * 11 / 10));
    });
}

Value waveOfHeroes(const std::vector<Value>& heroes, int level) {
    Value wave = Value::object();
    for (const Value& hero : heroes)
        wave.set(std::to_string(wave.size() + 1), Value::object({{"no", hero["no"]},
                                                                 {"lv", level},
                                                                 {"color", 1},
                                                                 {"rank", 1},
                                                                 {"drop", Value::list()},
                                                                 {"gold", goldOf(level)}}));
    return Value::object({{"1", wave}});
}

Value describeEnemies(const std::string& waves) {
    constexpr std::size_t most = 5;  // the window has room for so many
    // The map keeps each number once and sorted; a kind counts as a boss if it is one anywhere.
    // Walking it backwards shows the highest numbers first, so when there are more than five, the
    // lowest are left out.
    std::map<int, bool> kinds;
    for (const auto& wave : readWaves(waves))
        for (const Enemy& enemy : wave)
            kinds[enemy.no] |= enemy.isBoss;
    Value shown = Value::object();
    for (auto kind = kinds.rbegin(); kind != kinds.rend() && shown.size() < most; ++kind) {
        Value fix = Value::object();
        if (kind->second) fix.set("icon", "boss");
        shown.set(std::to_string(shown.size() + 1),
                  Value::object({{"no", kind->first}, {"rank", 1}, {"color", 1}, {"fix", fix}}));
    }
    return shown;
}

Value describeDrops(const std::vector<int>& drops) {
    // Order and repeats are kept: drops 7, 7 give "1": 7 and "2": 7.
    Value shown = Value::object();
    for (int item : drops)
        shown.set(std::to_string(shown.size() + 1), item);
    return shown;
}

}  // namespace localserver
