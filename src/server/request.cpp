#include "server/request.h"

#include "engine/log.h"
#include "engine/network.h"
#include "engine/random.h"
#include "server/app_masters.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/now_loading.h"
#include "shell/setting.h"
#include "shell/text_helpers.h"
#include "text/rvt_text_data.h"
#include "ui/notice.h"

namespace {

constexpr int mostPosts = 10, mostSqlPosts = 5, mostAttempts = 6;

const std::pair<std::string, std::string> formType = {"Content-Type", "application/x-www-form-urlencoded"};
const std::pair<std::string, std::string> english = {"Accept-Language", "en-US"};

bool holds(const std::string& text, std::string_view part) { return text.find(part) != std::string::npos; }

// To the chosen server instead of the default one, or to one of the hosts that share its load.
std::string withHost(std::string url) {
    std::string host = setting().url_main_name;
    if (!game.SERVER_MAIN_NAME.empty()) {
        replaceAll(url, host, game.SERVER_MAIN_NAME);
        host = game.SERVER_MAIN_NAME;
    }
    Value loadHosts = Value::parse(game.APPMASTERS["loadserver"].text(""));
    if (loadHosts.items().empty()) return url;
    replaceAll(url, host, loadHosts[showRandom().between(0, int(loadHosts.size()) - 1)].text(""));
    return url;
}

// Raised only while no other alert is open.
void announce(const std::string& title, int text) {
    if (!isOpen(game.ALERT)) game.ALERT = nativeAlert(title, getTextData(text), {getTextData(10001)});
}

// The two replies that stand above every command.
bool isVerdict(const std::string& reply) {
    if (holds(reply, "maintenanceMode")) {
        announce(getTextData(600002), 600003);
        return true;
    }
    if (holds(reply, "BAN")) {
        announce("ERROR", 600167);
        return true;
    }
    return false;
}

void post(const std::string& wantedUrl, const std::string& requestString, const ReplyHandler& onResponse,
          int posts) {
    maintenanceCheck(wantedUrl, requestString);
    std::string body = escape(requestString) + (game.UDID.empty() ? "" : "=" + game.UDID);
    std::string url = withHost(wantedUrl);
    print("POST " + url + "\n" + withoutSecrets(requestString));
    WebRequest request = {.url = url,
                          .post = true,
                          .headers = {formType, english, {"Content-Length", std::to_string(body.size())}},
                          .body = body};
    send(std::move(request), [=](const WebReply& reply) {
        if (!onResponse) return;
        if (reply.isError && posts < mostPosts) return post(url, requestString, onResponse, posts + 1);
        if (!reply.isError && isVerdict(reply.text)) return;
        onResponse({reply.isError, reply.text});
    });
}

void postSql(const std::string& url, const std::string& sqlText, const ReplyHandler& onResponse, int posts) {
    WebRequest request = {.url = url,
                          .post = true,
                          .headers = {formType, english},
                          .body = "sql=" + sqlText + "&val=" + game.UDID};
    send(std::move(request), [=](const WebReply& reply) {
        if (reply.isError && posts < mostSqlPosts) return postSql(url, sqlText, onResponse, posts + 1);
        onResponse({reply.isError, reply.text});
    });
}

struct Question {
    std::string url, requestString;
    std::function<void(const Value&)> onReply;
    Services::RetryOptions options;
};

void giveUp(const Question& question) {
    makeNoticeWindow(160, 240, 260, 50, {0, 0, 0, 200}, getTextData(600004));
    callIf(question.options.onGiveUp);
}

void ask(const std::shared_ptr<const Question>& question, int attempt) {
    NowLoading& overlay = *gameMaster().nowLoading;
    if (question->options.loading) overlay.playFunc();
    getDBdata(question->url, question->requestString, [=, &overlay](const ReplyEvent& event) {
        Value reply = Value::parse(event.response);
        // A refusal is an object with a `result`; the word alone is a script that broke.
        bool isUsable = !event.isError && (!holds(event.response, "error") || reply.has("result"));
        if (!isUsable) print("[[ ERROR getDBdata ]]\n" + event.response);
        if (!isUsable && attempt < mostAttempts) return ask(question, attempt + 1);
        if (question->options.loading) overlay.stopFunc();
        isUsable ? question->onReply(reply) : giveUp(*question);
    });
}

// What opens an account or proves a purchase never stands in a log, a device's identity only by its
// beginning.
std::string masked(const std::string& name, const std::string& value) {
    constexpr std::string_view secrets[] = {"code", "pass", "data", "sig"};
    constexpr std::string_view identities[] = {"oudid", "boudid", "aoudid", "udid1", "udid2"};
    auto isAmong = [&](const auto& names) { return std::ranges::find(names, name) != std::end(names); };
    if (isAmong(secrets)) return "***";
    return isAmong(identities) ? value.substr(0, 8) : value;
}

// "name@value" or "name=value"
std::string maskedPair(const std::string& pair, char sign) {
    std::size_t end = pair.find(sign);
    if (end == std::string::npos) return pair;
    return pair.substr(0, end + 1) + masked(pair.substr(0, end), pair.substr(end + 1));
}

}  // namespace

void getDBdata(const std::string& url, const std::string& requestString, ReplyHandler onResponse) {
    post(url, requestString, onResponse, 1);
}

void retryGetDBdata(const std::string& url, const std::string& requestString,
                    std::function<void(const Value&)> onReply, Services::RetryOptions options) {
    ask(std::make_shared<Question>(url, requestString, std::move(onReply), std::move(options)), 1);
}

void getDBdataSQL(const std::string& url, const std::string& sqlText, ReplyHandler onResponse) {
    postSql(url, sqlText, onResponse, 1);
}

const std::string& getServerURL(const std::string& table) {
    std::string kind = game.APPMASTERS["server"][table].text("main");
    const Setting& urls = setting();
    const std::string& url = kind == "sub" ? urls.url_sub : kind == "subex" ? urls.url_subex : urls.url_main;
    print(table + ": " + url);
    return url;
}

std::string getServerErrorMessage() { return getTextData(600001); }

void NetworkErrorMessage() {
    game.ALERT = nativeAlert(getTextData(10056), getTextData(10017), {getTextData(10001)}, [](int) {
        // Before a server was chosen there is no title to go to.
        gameMaster().setView(game.SERVER_NO ? "mode_title" : "mode_title_server");
    });
}

std::string withoutSecrets(const std::string& requestString) {
    std::vector<std::string> pairs = split(requestString, "&");
    for (std::string& pair : pairs) {
        if (pair.starts_with("key@") && !pair.starts_with("key@`id`=")) {
            pair = "key@***";
        } else if (pair.starts_with("values@")) {
            std::vector<std::string> columns = split(pair.substr(7), ";");
            for (std::string& column : columns)
                column = maskedPair(column, '=');
            pair = "values@" + joined(columns, ";");
        } else {
            pair = maskedPair(pair, '@');
        }
    }
    return joined(pairs, "&");
}
