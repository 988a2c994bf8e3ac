/*
 * Keeps one header and one footer as state of the whole program and holds the player's values in
 * `game` up to date. Each `makeMenu` rebuilds both and asks for a status; `takeTopValue` stores
 * the answer, restarts the stamina timer and redraws the header. The timer ticks on across screens
 * until it is stopped. Answers and ticks can arrive after the menu was replaced or removed, so
 * what they reach tests the header, the asking footer or `guidance` first.
 */
#include "ui/menu.h"

#include "engine/clock.h"
#include "engine/tween.h"
#include "server/app_masters.h"
#include "server/local_store.h"
#include "server/master_rows.h"
#include "server/player_story.h"
#include "server/remote_table.h"
#include "server/request.h"
#include "shell/fade.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/services.h"
#include "shell/shields.h"
#include "shell/view.h"
#include "ui/countdown.h"
#include "ui/footer.h"
#include "ui/header.h"

namespace {

constexpr double tickTime = 990;
constexpr double nextStatusTime = 5000;  // after an answer that never came
constexpr double pointTime = 360;        // seconds of the server from one stamina point to the next

// Can be false while a header still stands, when `removeMenu` came during the fade; `tickStamina`
// then blanks the countdown.
bool isMenuSet = false;  // what the last makeMenu asked for
std::unique_ptr<Header> header;
std::unique_ptr<Footer> footer;
// Lies in `front_ui` and goes when that is cleared, so its being alive tells that a menu is up.
Ref<Group> guidance;
std::vector<Ref<Image>> plates;  // behind the tabs: one on the screen's ground, and on each that covers it
TimerId TimeFnc = 0;

constexpr const char* playerScript = "playerdata_proc.php";

void clearLayers() {
    GameMaster& gm = gameMaster();
    for (const auto& layer : {gm.front_ui, gm.button_ui, gm.back_ui})
        layer->clear();
    // What happens on the map fades header and footer out; whoever is called away meanwhile needs them again.
    cancelTweens(gm.front_ui);
    gm.front_ui->alpha = 1;
    header = nullptr;
    footer = nullptr;
}

// Drops plates that went with their screens. The other functions reach the list through here, so
// they handle only living plates, and what they add lands in the list itself.
std::vector<Ref<Image>>& presentPlates() {
    std::erase_if(plates, [](const Ref<Image>& plate) { return !alive(plate); });
    return plates;
}

void hideForTutorial() {
    if (services.tutorialEndCheck()) return;
    auto shows = services.checkTutorial(false);
    if (header) header->group()->visible = shows.header;
    if (footer) footer->group()->visible = shows.footer;
}

void askForTabs() {
    if (!game.AID) return;
    // The answer counts only for the footer that asked. If another has replaced it or none is
    // left, `asked` is dead and `footer` isn't touched.
    retryGetDBdata(scriptURL("home_main.php"), command("makeMenu"),
                   [asked = footer->group()](const ReplyEvent& event) {
                       if (event.reply.isObject() && alive(asked)) footer->show(event.reply);
                   });
}

void takeStatus(const Value& reply) {
    // A field that is missing or no number keeps its present value, which is passed as the
    // default; the cast restores the variable's own type.
    auto take = [&](auto& value, const char* field) {
        value = std::decay_t<decltype(value)>(reply[field].num(value));
    };
    take(game.MONEY, "money");
    take(game.GEM, "gem");
    take(game.LEVEL_MAX, "teamlv");
    take(game.STAMINA, "stamina");
    take(game.STAMINA_MAX, "staminaMax");
    take(game.STAMINA_TIME, "staminaTime");
    take(game.LEVEL, "lv");
    take(game.EXP, "exp");
    take(game.EQUIPMAX, "equipMax");
    take(game.CRUSADECOIN, "crusadeCoin");
    game.NEXTEXP = getNextExp();
    // Either field is enough to go on; an answer with neither leaves story and flags as they are.
    if (!reply.has("flags") && !reply.has("story")) return;
    if (reply["story"].num()) setPlayerStory(reply["story"].whole());
    renewPlayerFlags(reply["flags"].text(""));
}

void takeStamina(const ReplyEvent& event) {
    const Value& reply = event.reply;
    auto stamina = reply["stamina"].num(), time = reply["staminaTime"].num();
    // Points and their time are taken together or not at all, since the countdown is reckoned from
    // the pair.
    if (event.isAnswered() && stamina && time) {
        game.STAMINA = *stamina;
        game.STAMINA_TIME = *time;
        if (reply["status"].text("") == "recover") drawTopValue();
    }
    SuspendtimeCheckFnc();
}

void tickStamina() {
    // With the last point at 1000, this asks from 1360 on. One try is enough: as long as no new
    // time is stored, the next tick asks again. It happens without a header too.
    if (game.STAMINA_TIME + pointTime <= game.TimeMaster)
        getDBdata(scriptURL(playerScript), command("stamina", {{"tm", game.TimeMaster}}), takeStamina,
                  {.tries = 1});
    if (!header) return;
    bool isWaiting = isMenuSet && game.STAMINA < game.STAMINA_MAX;
    // With the last point at 1000 and the clock at 1100, 260 seconds are left.
    double left = pointTime - (game.TimeMaster - game.STAMINA_TIME);
    header->showCountdown(isWaiting ? "あと" + makeCountDown(left) : "");
}

// The server may have carried out what got no answer on the screen before.
void doubtAfterLostDeed() {
    // A deed that hasn't ended stays for the next `makeMenu`. One that has is forgotten first, so
    // it raises doubt only once.
    if (!game.unansweredDeed || !game.unansweredDeed->ended()) return;
    game.unansweredDeed = nullptr;
    doubtPossessions();
}

void startStaminaTimer() {
    // Otherwise each status answer would add another timer. The tick at the end fills the
    // countdown at once instead of 990 ms later.
    stopStaminaTimer();
    // Without an owner: the points come whatever screen is shown.
    TimeFnc = every(tickTime, nobody, tickStamina);
    tickStamina();
}

// Declared ahead because it and `takeTopValue` call each other.
void askForStatusLater();

void takeTopValue(const Value& reply, bool redraw) {
    // An answer without "money" isn't taken as a status, and nothing in `game` changes.
    if (!reply.has("money")) return askForStatusLater();
    loadAppMasters();
    // Must precede the timer, whose first tick reads the stamina and its time at once.
    takeStatus(reply);
    settleDoubts({}, false);
    startStaminaTimer();
    if (redraw) drawTopValue();
}

// The header would go on showing what the player had before he bought or sold something. Another screen asks
// anyway.
void askForStatusLater() {
    // Tied to `guidance`, so the wait ends with the menu. A failed answer leads back here, which
    // repeats the question every five seconds while the menu stands. The repeat redraws the header
    // whatever the first call wanted.
    if (!alive(guidance)) return;
    after(nextStatusTime, guidance, [] {
        getDBdata(scriptURL(playerScript), command("mainStatus"),
                  [](const ReplyEvent& event) { takeTopValue(event.reply, true); });
    });
}

}  // namespace

void makeMenu(View& view) {
    isMenuSet = true;
    GameMaster& gm = view.gm;
    clearLayers();
    if (game.BUTTONCASE.empty()) game.BUTTONCASE = "home";
    touchOff(gm.front_ui);
    // Undoes the hiding by `removeMenu` for plates whose screens still exist.
    for (const auto& plate : presentPlates())
        plate->visible = true;
    // Made before header and footer so that it lies beneath them.
    guidance = Group::make(gm.front_ui);
    header = std::make_unique<Header>(gm.front_ui, view);
    footer = std::make_unique<Footer>(gm.front_ui, view);
    askForTabs();
    doubtAfterLostDeed();
    setTopValue();
    hideForTutorial();
}

void removeMenu() {
    isMenuSet = false;
    GameMaster& gm = gameMaster();
    // Header, footer and timer stay during the fade; only the flag above has changed.
    if (gm.fade->isFading()) return;
    for (const auto& plate : presentPlates())
        plate->visible = false;
    clearLayers();
    // These handlers sit on the layer itself, not on the children just cleared.
    gm.front_ui->onTouch = gm.front_ui->onTap = nullptr;
    stopStaminaTimer();
}

void setTopValue(bool redraw) {
    retryGetDBdata(scriptURL(playerScript), command("mainStatus"),
                   [redraw](const ReplyEvent& event) { takeTopValue(event.reply, redraw); },
                   {.loading = false, .onGiveUp = askForStatusLater});
}

void drawTopValue(double money, double gem, double stamina, double staminaMax) {
    if (header) header->draw(money, gem, stamina, staminaMax);
}

void drawTopValue() { drawTopValue(game.MONEY, game.GEM, game.STAMINA, game.STAMINA_MAX); }

void stopStaminaTimer() { cancel(TimeFnc); }

void fadeMenu(double alpha, double ms) {
    tweenTo(gameMaster().front_ui, {.time = ms, .alpha = alpha});
    for (const auto& plate : presentPlates())
        tweenTo(plate, {.time = ms, .alpha = alpha});
}

void showFooterBG(const Ref<Group>& background) {
    auto plate = setImage(background, "image/globalnavi/footer/bg.png", screenWidth / 2, 0, 0.5);
    placeBottom(plate, screenHeight);
    plate->onTap = [](TouchEvent&) { return true; };
    presentPlates().push_back(plate);
}

Ref<Group> tutoGroup() { return alive(guidance) ? guidance : nullptr; }

Ref<Image> footerTab(const std::string& name) {
    Footer::Tab* tab = footer ? footer->tab(name) : nullptr;
    return tab ? tab->image : nullptr;
}

void enableFooterTab(const std::string& name) {
    if (Footer::Tab* tab = footer ? footer->tab(name) : nullptr) tab->enable();
}
