/*
 * Fills one shared record from data/setting.json. readSetting first finds out whether the build is
 * for the test servers, then picks the matching hosts, builds the script addresses on them and
 * copies the other entries. It gathers everything in a fresh Setting and moves that into the
 * shared one at the end, so until then setting() shows the defaults.
 */
#include "shell/setting.h"

#include "engine/device.h"
#include "engine/files.h"
#include "engine/log.h"
#include "engine/strings.h"

namespace {

// An edition named in the file wins; otherwise Android and "Win" count as "Google", and other
// platforms as "iOS".
std::string edition(const Value& file) {
    std::string own = file["edition"].text("");
    if (!own.empty()) return own;
    return device().isAndroid() || device().platform == "Win" ? "Google" : "iOS";
}

std::vector<std::string> equipColumns() {
    std::vector<std::string> columns = {"id",    "mid",      "heroId",   "heroNo",  "heroEquip",
                                        "no",    "lv",       "exp",      "star",    "color",
                                        "power", "skill1lv", "skill2lv", "skill3lv"};
    for (int slot = 1; slot <= 6; slot++)
        for (const char* part : {"no", "lv", "exp"})
            columns.push_back("slot" + std::to_string(slot) + part);
    // Gives each stat twice, as STR and add_STR. With 14 fixed columns, 6 * 3 for the slots, 2 *
    // 19 from here and viewflag, the list has 71 names.
    for (const std::string prefix : {"", "add_"})
        for (const char* stat : {"STR", "AGI", "INT", "maxhp", "atk", "matk", "def", "mr", "eva", "ac",
                                 "acBreak", "atkCritical", "magicCritical", "hpRecover", "energyRecover",
                                 "hpAbsorption", "passAtk", "passMatk", "attribute"})
            columns.push_back(prefix + stat);
    columns.push_back("viewflag");
    return columns;
}

std::string withoutScheme(const std::string& address) {
    auto end = address.find("://");
    return end == address.npos ? address : address.substr(end + 3);
}

}  // namespace

Setting& setting() {
    // Made at the first call and kept in the same place: readSetting assigns into it, so
    // references taken earlier stay valid.
    static Setting values;
    return values;
}

void readSetting(const std::string& server) {
    Value file = Value::parse(readFile(assetPath("data/setting.json")).value_or(""));
    // A damaged file is reported but doesn't stop the start: the rest runs on with empty texts.
    if (!file.isObject()) report("data/setting.json is missing or damaged");

    Setting made;
    made.sandbox = file["sandbox"].isGiven();
    made.debug = made.iapTest = made.sandbox && device().simulator;
    made.AppVersion = file[made.sandbox ? "sandboxVersion" : "AppVersion"].text("");
    made.serverLoad = made.sandbox ? "sandbox" : "official";
    made.deviceCase = edition(file);

    // A server passed in wins over both keys, so the game and login scripts then share one host.
    auto host = [&](const char* official, const char* test) {
        return server.empty() ? file[made.sandbox ? test : official].text("") : server;
    };
    std::string scripts = host("server", "sandboxServer") + "/php/";
    std::string login = host("loginServer", "sandboxLoginServer") + "/php/";
    // Decides the script for url_main: dbio.php for test builds and the edition "tester",
    // dbioa.php otherwise.
    bool hasPlainTables = made.sandbox || made.deviceCase == "tester";
    made.url_main_name = withoutScheme(host("server", "sandboxServer"));
    made.url_php = scripts;
    made.url_main = scripts + (hasPlainTables ? "dbio.php" : "dbioa.php");
    made.url_main_sql = scripts + "dbiosql.php";
    made.url_login = login + "login.php";
    made.url_dlfile = login + "filedl.php";
    if (!made.sandbox) {
        made.url_sub = made.url_subex = ".../dbio.php";
        made.url_sub_sql = made.url_subex_sql = ".../dbiosql.php";
    }

    const std::pair<const char*, std::string Setting::*> pages[] = {
        {"originURL", &Setting::originURL},
        {"officialURL", &Setting::officialURL},
        {"officialTwitterURL", &Setting::officialTwitterURL},
        {"appRuleURL", &Setting::appRuleURL},
        {"tokushohoURL", &Setting::tokushohoURL},
        {"kessaiURL", &Setting::kessaiURL},
        {"storeURL", &Setting::storeURL},
    };
    for (const auto& [name, member] : pages) {
        std::string address = file[name].text("");
        // An entry that begins with a slash gets the game server put in front; a full address is
        // taken as it is, and a missing one stays empty.
        made.*member = address.starts_with('/') ? host("server", "sandboxServer") + address : address;
    }
    made.store = file["store"].text("");
    made.supportMail = file["supportMail"].text("");
    made.analyticsId = file["analyticsId"].text("");
    made.roomKey = file["roomKey"].text("");
    made.roomSecret = file["roomSecret"].text("");
    made.productPrefix = file["productPrefix"].text("");
    made.amazonAppCode = file["amazonAppCode"].text("");
    made.equipskey = equipColumns();
    made.equipsFields = joined(made.equipskey, ", ");
    made.quickStartDevice = file["quickStartDevice"].text("");
    made.langLDB = file["langLDB"];
    std::string gameServer = host("server", "sandboxServer");
    made.loadserver = Value::list({gameServer, gameServer, gameServer});
    // The file lists tables under their kind; this turns it round, so that a table's name leads to
    // its kind: {"a": ["x", "y"]} gives x: a and y: a.
    for (const auto& [kind, tables] : file["serverTables"].members())
        for (const Value& table : tables.items())
            made.server.set(table.text(""), kind);
    if (made.sandbox) print("----- sandbox setting -----");
    // Replaces the whole record, with HEADER_HEIGHT and FOOTER_HEIGHT back at 0, so this has to
    // come before the header and footer are built.
    setting() = std::move(made);
}
