// setting: the build's fixed values: version, edition, addresses, fonts and colours. Host names, pages and
// keys come from one readable file, data/setting.json.
#pragma once

#include "engine/geometry.h"

#include <string>
#include <vector>

struct Setting {
    bool sandbox = false, debug = false, iapTest = false;
    std::string AppVersion;
    bool login_skip = true, fileDLurlAM = true;
    int appType = 1;
    bool iapDataCheckFlag = false;
    std::string serverLoad, deviceCase;

    std::string url_main_name, url_php, url_main, url_main_sql, url_sub, url_subex, url_login, url_dlfile;
    std::string originURL, officialURL, officialTwitterURL, appRuleURL, tokushohoURL, kessaiURL;
    std::string analyticsId;

    Color fontColor = {73, 24, 0};        // outlines of labels
    Color fontColorUp = {10, 10, 220};    // a value that rises
    Color fontColorDown = {220, 10, 10};  // a value that falls
    int equipSaleMax = 10;
    double HEADER_HEIGHT = 0, FOOTER_HEIGHT = 0;  // known once the header and footer were built

    std::vector<std::string> equipskey;  // the columns of the table `equips`
};

// Read at first use; the two heights are written by the header and footer.
Setting& setting();
void forgetSetting();
