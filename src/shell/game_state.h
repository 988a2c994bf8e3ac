// What the whole game knows: the player, the clock, the server, and the marks that screens leave for one
// another. `game` is the only state that screens share; a new run begins with `game = {}`.
#pragma once

#include "engine/clock.h"
#include "engine/display.h"
#include "engine/system.h"
#include "engine/value.h"

#include <map>
#include <memory>
#include <set>
#include <string>
#include <unordered_map>

class Database;
class WebPage;

struct GameState {
    // The player, as the server tells; reset at each login, refreshed by the header.
    std::string UDID;  // this device's identity on the chosen server, "" before it is known
    int AID = 0;       // account number, 0 before the login
    std::string NAME;
    int LEVEL = 1, LEVEL_MAX = 0;
    int UNITLV = 0;  // the highest proficiency level that his equipment can reach
    double EXP = 0, NEXTEXP = 0;
    double MONEY = 0, GEM = 0, CRUSADECOIN = 0;
    double STAMINA = 0, STAMINA_MAX = 0, STAMINA_TIME = 0;
    int EQUIPMAX = 0;
    std::string AVATAR = "10001";  // hero number, or hero and helmet number joined by "-"
    bool INVITE_VISIBLE = true;    // for the screen that offers invitations, once there is one
    int DEVELOPER = 0;
    std::string IDS_FIRST = "0";  // the account's first-login stamp

    // The tutorial: how far the story has come, and the marks "[...]" of what was shown.
    int PLAYERSTORY = 0;
    std::string PLAYERFLAG;
    std::set<std::string> unsavedFlags;  // are on their way to the server

    // The server and its clock, in epoch seconds, 0 before the login.
    std::optional<int> SERVER_NO;
    std::string SERVER_MAIN_NAME, SERVER_SQL_NAME;
    Value SERVER_LIST;  // the servers to choose from; empty when nobody is asked
    double TimeMaster = 0;
    TimerId tmObj = 0;
    Value APPMASTERS;  // the application master record, absent before the login

    // Local tables by name, and the master rows of items and heroes by number.
    std::map<std::string, std::shared_ptr<Database>> LOCALDB;
    std::unordered_map<int, Value> ITEMMASTER, HEROMASTER;
    // The packs of the gem shop by number; emptied by whoever wants them anew.
    std::optional<std::map<int, Value>> IAP_DATA;

    // Locks: what they name may vanish in any way, so nobody has to open them again.
    AlertId ALERT = 0;  // the native alert of a screen or request: ask `isOpen(game.ALERT)`
    Ref<DisplayObject>
        Message;  // the message window or in-game alert: while it is alive, no second one opens

    // Marks that screens leave for one another.
    std::string BUTTONCASE;   // the footer's tab that is lit
    bool MULTI_MODE = false;  // in a co-op party: leaving the screen asks first
    bool TOUCH_EFF = true;    // taps sparkle
    Ref<WebPage> webView;     // the page that is open inside the game
    bool FIRST_START_NEWS_CHECK = false;

    // A purchase waits for the platform's store, whose own questions may lie over the game: no alert opens
    // over them, and nobody counts how long it takes.
    bool isStoreBusy = false;
    // The visit in which a deed got no answer: the server may have carried it out, so what the player owns is
    // fetched anew when he has left that screen.
    std::shared_ptr<const Life> unansweredDeed;

    std::string LangMaster = "ja";
    bool ISJAPAN = false;
    Ref<Group> gameFrontFrame;  // the ornamental frame over everything
    Ref<DisplayObject> SuspendRect;
};

extern GameState game;
