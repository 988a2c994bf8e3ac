/*
 * Gathers helpers for words, numbers, touch shields, analytics, web pages and stored player data.
 * Most stand alone; the two shield functions share one invisible rectangle maker, and
 * removeLocalData resets download stamps through forgetDownloads before it closes and deletes the
 * player's tables.
 */
#include "shell/utilities.h"

#include "engine/clock.h"
#include "engine/database.h"
#include "engine/files.h"
#include "engine/log.h"
#include "engine/system.h"
#include "shell/game_state.h"
#include "shell/services.h"
#include "shell/small_files.h"

namespace {

// An entry without a short form keeps "" there, so getWord("exp", 1) is empty.
struct Word {
    const char* key;
    const char* full;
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

// Shows nothing, but takes touches: on the stage, above all layers.
Ref<Rectangle> shield() {
    auto area = Rectangle::make(stage(), 0, 0, screenWidth, screenHeight, {0, 0, 0, 1});
    touchOff(area);
    return area;
}

}  // namespace

std::string getWord(const std::string& key, int form) {
    // Here the form is an index into the attributes, and one out of range gives "".
    if (key == "attribute") return form >= 0 && form < int(std::size(attributes)) ? attributes[form] : "";
    for (const Word& each : words)
        if (key == each.key) return form == 0 ? each.full : each.brief;
    return "";
}

std::string number_format(double number, int decimals, const std::string& prefix,
                          const std::string& negative) {
    // Adding 0.5 before floor sends halves upwards for negative numbers too: 2.5 becomes 3, -2.5
    // becomes -2.
    double unit = std::pow(10, decimals), rounded = std::floor(number * unit + 0.5) / unit;
    char written[400];
    std::snprintf(written, sizeof written, "%.*f", decimals, std::abs(rounded));
    std::string digits = written;
    // Goes leftwards from the decimal point, or from the end without one: "1234567" becomes
    // "1234,567", then "1,234,567", and stops as `place` is 1.
    for (std::size_t place = std::min(digits.find('.'), digits.size()); place > 3;)
        digits.insert(place -= 3, ",");
    digits = prefix + digits;
    // The sign comes from the rounded value, so -0.4 without decimals is "0", not "-0". The prefix
    // stays inside: -1234 with "$" gives "-$1,234" or "($1,234)".
    if (rounded >= 0) return digits;
    return negative == "()" ? "(" + digits + ")" : negative + digits;
}

bool ngWordCheck(const std::string& name) {
    // Looks for the ordinary and the full-width blank; an empty name passes.
    return name.find(' ') != name.npos || name.find("\u3000") != name.npos;
}

bool sendKPI(const std::string& eventType, const std::string& category, const std::string& name,
             double value) {
    // For "useGem" the caller's category is dropped: the event goes out as "items" under "ジェイル使用".
    bool isSpending = eventType == "useGem";
    Value event = Value::object({{"eventType", isSpending ? "items" : eventType},
                                 {"category", isSpending ? getWord("gem") + "使用" : category},
                                 {"name", name},
                                 {"value", value}});
    print(event.dump());
    if (!services.sendAnalytics) return false;
    services.sendAnalytics(event);
    return true;
}

void touchOff(const Ref<DisplayObject>& object) {
    object->onTouch = object->onTap = [](TouchEvent&) { return true; };
}

void frontRect(std::function<void()> onTap) {
    auto area = shield();
    area->onTap = [onTap = std::move(onTap)](TouchEvent& event) {
        // The copy outlives the rectangle, whose handler holds the original.
        auto next = onTap;
        event.target->remove();
        if (next) next();
        return true;
    };
}

void setTouchOffRect() {
    auto area = shield();
    after(150, area, [area] { area->remove(); });
}

void openURL(const std::string& url) {
    if (url.empty()) return;
    callIf(services.showAlert, "ブラウザを起動して\n外部サイトへアクセスします。\n\nよろしいですか？",
           std::vector<std::string>{"はい", "いいえ"}, [url](int selected) {
               // 0 is the first button, "はい".
               if (selected == 0) openAddress(url);
           });
}

void forgetDownloads(int set) {
    dataSaveSys("loadfilesCheck" + std::to_string(set), "");
    dataSaveSys("loadfilesTime" + std::to_string(set), "0");
}

void removeLocalData() {
    // Pictures and sounds that are here already stay; the master tables come anew.
    if (dataLoadSys("loadfilesCheck5").empty())
        for (int set = 5; set <= 9; set++)
            forgetDownloads(set);
    // Set 12 is forgotten in either case, unlike sets 5 to 9, which keep their stamps while set 5
    // has one.
    forgetDownloads(12);
    // Kept for each server, so only the present one's is cleared; the two below are shared by all
    // servers.
    dataSaveSys("lastChap", "", true);
    dataSaveSys("lastPartyMember", "");
    dataSaveSys("sortSetting", "");
    // A real folder, unlike the names with a backslash that dataSaveSys writes.
    auto folder = folders().documents / ("server_" + std::to_string(game.SERVER_NO.value_or(0))) / "dbdata";
    for (const char* table :
         {"advChecks", "eventChecks", "tutoChecks", "items", "heroes", "equips", "parties"}) {
        if (auto open = game.LOCALDB.find(table); open != game.LOCALDB.end()) {
            // Closed and dropped before its file is deleted, so no open handle in LOCALDB points
            // at a removed table.
            open->second->close();
            game.LOCALDB.erase(open);
        }
        // With an error code, remove does not throw, and the loop goes on to the next table.
        std::error_code missing;
        std::filesystem::remove(folder / table, missing);
    }
}
