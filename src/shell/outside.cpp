/*
 * Passes events and addresses on to the analytics service or the system, and puts a question or a
 * notice to the player where a page is concerned.
 */
#include "shell/outside.h"

#include "engine/log.h"
#include "engine/system.h"
#include "shell/services.h"
#include "shell/words.h"

bool sendKPI(const std::string& eventType, const std::string& category, const std::string& name,
             double value) {
    bool isSpending = eventType == "useGem";
    // Spending gems goes out as "items", and the caller's category gives way to one made from the
    // word for gems.
    Value event = Value::object({{"eventType", isSpending ? "items" : eventType},
                                 {"category", isSpending ? getWord("gem") + "使用" : category},
                                 {"name", name},
                                 {"value", value}});
    print(event.dump());
    if (!services.sendAnalytics) return false;
    services.sendAnalytics(event);
    return true;
}

void openPage(const std::string& url) {
    bool isMail = url.starts_with("mailto:");
    openAddress(url, [=] {
        // The recipient begins after the 7 characters of "mailto:" and ends before a "?"; without
        // one, npos - 7 still reaches past the end and substr takes the rest.
        callIf(services.makeNotice,
               isMail ? "メールを開けませんでした\n宛先：" + url.substr(7, url.find('?') - 7)
                      : "ページを開けませんでした");
    });
}

void openURL(const std::string& url) {
    if (url.empty()) return;
    callIf(services.showAlert, "ブラウザを起動して\n外部サイトへアクセスします。\n\nよろしいですか？",
           std::vector<std::string>{"はい", "いいえ"}, [url](int selected) {
               if (selected == 0) openPage(url);
           });
}
