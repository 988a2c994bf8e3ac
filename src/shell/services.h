// Services: what the lower floors need from the floors above them. `app` fills the record at start; each
// entry has a plain default, so that a floor also works without those above.
#pragma once

#include "engine/display.h"
#include "engine/value.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

class View;

// What comes of a request: a transport failure, or the reply as it was sent.
struct ReplyEvent {
    bool isError = false;
    std::string response = {};

    // Plain scripts refuse with this word, wherever it stands in their reply.
    bool saysError() const { return isError || response.find("error") != std::string::npos; }
};
using ReplyHandler = std::function<void(const ReplyEvent&)>;

// Which rows of a local table: every given column must have its value.
struct Condition {
    std::string column;
    Value value;
};

struct Services {
    // Requests to the game server.
    std::function<void(const std::string& url, const std::string& requestString, ReplyHandler onResponse)>
        getDBdata;
    struct RetryOptions {
        bool loading = true;                  // shows the now-loading overlay
        std::function<void()> onGiveUp = {};  // after the last attempt
    };
    std::function<void(const std::string& url, const std::string& requestString,
                       std::function<void(const Value&)> onReply, RetryOptions options)>
        retryGetDBdata;
    std::function<void(ReplyHandler onResponse)> getDBtime;
    std::function<void(const std::string& table, const Value& condition, ReplyHandler onResponse)> loadDB;
    std::function<void(const std::string& table, const Value& key, const Value& values,
                       ReplyHandler onResponse, bool autoTime)>
        saveDB;
    std::function<void(std::function<void()> onDone)> loadAppMasters;

    // Local tables: the rows that match, in the table's order or that of a column; none when nothing matches.
    std::function<std::vector<Value>(const std::string& table, const std::vector<Condition>& conditions,
                                     int limit, const std::string& order)>
        readLocal;
    std::function<std::optional<Value>(int campaignNo)> loadCampaingMaster;

    // The story and the tutorial.
    std::function<void()> endStory;  // ends a running story scene without its end callback
    std::function<bool()> tutorialEndCheck = [] { return true; };
    struct TutorialShows {
        bool header = true, footer = true, mapView = true;
    };
    std::function<TutorialShows(View* view, bool onlyAsk)> checkTutorial = [](View*, bool) {
        return TutorialShows{};
    };
    std::function<void()> removeTutorialOverlay;
    std::function<void(int story, bool save, std::function<void()> onDone)> setPlayerStory;
    std::function<void(const std::string& flag, bool save)> setPlayerFlags;

    // Windows of later floors that the header opens.
    std::function<void(View& view, std::function<void()> onClose)> makeGemChargeView;
    std::function<void(View& view)> makeStaminaChargeView;

    // The header and footer, and toasts, for the shell.
    std::function<void()> removeMenu;
    std::function<void()> deleteNoticeWindow;
    std::function<void(const std::string& text)> makeNotice;
    std::function<void(const std::string& message, const std::vector<std::string>& labels,
                       std::function<void(int selected)> onSelect)>
        showAlert;

    std::function<void()> cancelLongPress;  // a list begins to scroll under the finger
    std::function<void()> startStore;       // sets up the shop of the platform

    // Missing in builds without such a service.
    std::function<void(const std::string& application, const std::string& id)> startAnalytics;
    std::function<void(const Value& event)> sendAnalytics;
};

extern Services services;

// Calls a service that may be missing.
template <typename Function, typename... Arguments>
void callIf(const Function& function, Arguments&&... arguments) {
    if (function) function(std::forward<Arguments>(arguments)...);
}
