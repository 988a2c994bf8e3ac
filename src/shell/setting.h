// setting: the build's fixed values: version, edition, addresses, fonts and colours. Host names, pages and
// keys come from one readable file, data/setting.json.
#pragma once

#include "engine/geometry.h"
#include "engine/value.h"

#include <string>
#include <vector>

struct Setting {
    // A build for the test servers. In the simulator it also has the tools of a developer.
    bool sandbox = false;
    bool debug = false, iapTest = false;  // simulated purchases
    std::string AppVersion;
    bool login_skip = true;   // no choice of servers
    bool fileDLurlAM = true;  // the master record tells where downloads lie
    int appType = 1;
    bool iapDataCheckFlag = false;
    std::string serverLoad, deviceCase;  // kind of server list; edition: "Google", "iOS", "vude", "tester"

    std::string url_main_name;  // host of the game server, which stands in the addresses below
    std::string url_php, url_main, url_main_sql, url_login, url_dlfile;
    std::string url_sub, url_subex, url_sub_sql, url_subex_sql;  // without a host: tables that no server has
    std::string originURL, officialURL, officialTwitterURL, appRuleURL, tokushohoURL, kessaiURL;
    std::string supportMail;  // address for players whose account is in disorder
    std::string analyticsId;
    std::string roomKey, roomSecret;           // of the room service, where the server names none
    std::string store;                         // that the build is for: "google", "amazon", "apple"
    std::string storeURL;                      // of the simulated store
    std::string productPrefix, amazonAppCode;  // what the stores' product ids begin with

    Color fontColor = {73, 24, 0};        // outlines of labels
    Color fontColorUp = {10, 10, 220};    // a value that rises
    Color fontColorDown = {220, 10, 10};  // a value that falls
    int equipSaleMax = 10;
    double HEADER_HEIGHT = 0, FOOTER_HEIGHT = 0;  // known once the header and footer were built

    std::vector<std::string> equipskey;  // the columns of the table `equips`
    std::string equipsFields;            // the same for a statement, joined by ", "

    // For developers only. On the device with this identifier the title leads straight to the equipment.
    std::string quickStartDevice;
    // Which tables have variants in other languages, the hosts that share the load, and which server holds
    // each table. The game itself goes by the master record.
    Value langLDB, loadserver, server;
};

Setting& setting();
// Once, when the game starts. A server given here takes the place of all hosts in the file.
void readSetting(const std::string& server = "");
