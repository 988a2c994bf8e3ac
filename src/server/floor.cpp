/*
 * Connects the server functions and screens with code that reaches them through the `Services`
 * table or by the name of a view. `fillServices` stores a function directly where it fits and
 * wraps the others in small adapters. Both functions have to run before one of these services is
 * called or one of these views is opened.
 */
#include "server/floor.h"

#include "server/app_masters.h"
#include "server/downloader.h"
#include "server/loaders.h"
#include "server/player_story.h"
#include "server/remote_table.h"
#include "server/request.h"
#include "server/start_views.h"
#include "shell/view.h"

namespace {

std::vector<Value> readLocal(const std::string& table, const std::vector<Condition>& conditions, int limit,
                             const std::string& order) {
    std::vector<Fragment> fragments;
    // The value is bound to the "?", but the column's name goes into the SQL as it stands, so it
    // must come from the code.
    for (const Condition& condition : conditions)
        fragments.push_back({condition.column + " = ?", {condition.value}});
    return getDBdataSQLite(table, {.conditions = std::move(fragments), .limit = limit, .order = order});
}

}  // namespace

void fillServices(Services& services) {
    forgetBrokenArchives();
    services.getDBdata = getDBdata;
    services.retryGetDBdata = retryGetDBdata;
    services.getDBtime = getDBtime;
    services.loadDB = [](const std::string& table, const Value& condition, ReplyHandler onResponse) {
        loadDB(table, "first", {.condition = condition}, std::move(onResponse));
    };
    services.saveDB = saveDB;
    services.loadAppMasters = loadAppMasters;
    services.readLocal = readLocal;
    services.loadCampaingMaster = [](int campaignNo) -> std::optional<Value> {
        // Callers of the service get an optional, so an absent row has to become nullopt here.
        Value row = loadCampaingMaster(campaignNo);
        return row.isAbsent() ? std::nullopt : std::optional(row);
    };
    services.tutorialEndCheck = tutorialEndCheck;
    services.checkTutorial = [](View*, bool onlyAsk) { return checkTutorial(onlyAsk); };
    services.setPlayerStory = setPlayerStory;
    services.setPlayerFlags = setPlayerFlags;
}

void registerServerViews() {
    registerView("mode_logo", makeLogo);
    registerView("mode_title_message", makeTitleMessage);
    registerView("mode_title_server", makeTitleServer);
    registerView("mode_title", makeTitle);
    registerView("mode_title_name", makeTitleName);
    registerView("mode_maintenance", makeMaintenance);
}
