#include "ui/description.h"

#include "shell/words.h"
#include "text/rvt_text_data.h"

namespace {

constexpr int lastEquipType = 203;  // without accessories

std::string bonusLines(const Value& row) {
    std::string lines;
    for (const auto& [key, label] : descriptionTable()) {
        double value = row[key].num(0);
        if (value != 0) lines += label + "+" + numberText(value) + "\n";
    }
    return lines;
}

}  // namespace

std::vector<std::pair<std::string, std::string>> descriptionTable() {
    return {{"STR", getTextData(600125)},
            {"AGI", getTextData(600126)},
            {"INT", getTextData(600127)},
            {"maxhp", getTextData(600128)},
            {"atk", getTextData(600129)},
            {"matk", getTextData(600130)},
            {"def", getTextData(600131)},
            {"mr", getTextData(600132)},
            {"eva", getTextData(600133)},
            {"ac", "強靭度"},
            {"acBreak", "強靭削り"},
            {"atkCritical", getTextData(600135)},
            {"magicCritical", getTextData(600136)},
            {"hpRecover", getTextData(600137)},
            {"energyRecover", getTextData(600138)},
            {"hpAbsorption", getTextData(600139)},
            {"passAtk", getTextData(600140)},
            {"passMatk", getTextData(600141)},
            {"hit", getTextData(600142)},
            {"speed", getTextData(600143)},
            {"atkInterval", getTextData(600144)},
            {"animSpeed", getTextData(600145)},
            {"range", getTextData(600146)}};
}

std::string statLabel(const std::string& key) {
    if (key == "ac") return getTextData(600134);
    for (const auto& [stat, label] : descriptionTable())
        if (stat == key) return label;
    return "";
}

std::string makeDescription(const Value& row) {
    if (!row.has("type")) return "";
    int type = row["type"].whole();
    auto isWithin = [type](int first, int last) { return type >= first && type <= last; };
    std::string forEvolution = "の" + getWord("evo") + "に必要となる専用素材";
    std::string givesExp = "に使用すると" + number_format(row["value"].num(0)) + "EXP獲得する";
    if (type <= lastEquipType) return bonusLines(row);
    if (isWithin(301, 303)) return "様々な追加効果がある";
    if (isWithin(1001, 1009)) return "武器" + forEvolution;
    if (isWithin(1101, 1106)) return "鎧" + forEvolution;
    if (isWithin(1201, 1203)) return "兜" + forEvolution;
    if (type == 2401) return getWord("mix") + "に必要となる素材";
    if (type == 2402) return "謎のアイテム";
    if (type == 2501)
        return "商人に" + number_format(std::floor(row["price"].num(0) / 2)) + getWord("money") +
               "で売却ができる";
    if (type == 2601) return "装備" + givesExp;
    if (type == 2701) return getWord("mix") + "素材" + givesExp;
    if (type == 2901) return "バトルを省略できるチケット";
    return "";
}
