/*
 * Looks up display words by a plain search through a constant table, and writes numbers by
 * rounding first and adding commas, prefix and sign afterwards. The last function looks for blanks
 * in a name. Nothing here keeps state between calls.
 */
#include "shell/words.h"

namespace {

struct Word {
    const char* key;
    const char* full;
    // Stays "" for a word without a short form, so getWord("exp", 1) gives "".
    const char* brief = "";
};

constexpr Word words[] = {
    {"gem", "ジェイル", "G"},
    {"dia", "ジェイル", "G"},
    {"gold", "銀貨", "J"},
    {"money", "銀貨", "J"},
    {"stamina", "スタミナ", "HP"},
    {"exp", "EXP"},
    {"team", "パーティ"},
    {"party", "パーティ"},
    {"teamlv", "パーティLv"},
    {"partylv", "パーティLv"},
    {"skill", "技"},
    {"power", "総合力", "総合力"},
    {"lv", "熟練度", "Lv"},
    {"lvup", "LvUP"},
    {"mix", "鍛錬"},
    {"evoname", "昇華"},
    {"evo", "昇華"},
    {"crusadeCoin", "討伐P"},
    {"friend", "助っ人"},
    {"potion", "ハンマー"},
};

constexpr const char* attributes[] = {"無", "炎", "水", "雷", "土", "光", "闇"};

}  // namespace

std::string getWord(const std::string& key, int form) {
    if (key == "attribute") return form >= 0 && form < int(std::size(attributes)) ? attributes[form] : "";
    for (const Word& each : words)
        if (key == each.key) return form == 0 ? each.full : each.brief;
    return "";
}

std::string number_format(double number, int decimals, const std::string& prefix,
                          const std::string& negative) {
    // Adding 0.5 before floor sends halves upwards below 0 too: 2.5 becomes 3, but -2.5 becomes
    // -2.
    double unit = std::pow(10, decimals), rounded = std::floor(number * unit + 0.5) / unit;
    char written[400];
    std::snprintf(written, sizeof written, "%.*f", decimals, std::abs(rounded));
    std::string digits = written;
    // Without a decimal point find gives npos, which min turns into the length. For 1234567 place
    // runs 7, 4, 1, and commas go in at 4 and 1.
    for (std::size_t place = std::min(digits.find('.'), digits.size()); place > 3;)
        digits.insert(place -= 3, ",");
    digits = prefix + digits;
    // Tested after rounding, so -0.4 is written "0" and not "-0".
    if (rounded >= 0) return digits;
    return negative == "()" ? "(" + digits + ")" : negative + digits;
}

bool ngWordCheck(const std::string& name) {
    return name.find(' ') != name.npos || name.find("\u3000") != name.npos;
}
