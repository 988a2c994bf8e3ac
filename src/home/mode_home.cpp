// mode_home: the screen to which every road of the game leads back.
#include "home/banner_carousel.h"
#include "home/developer_panel.h"
#include "home/greetings.h"
#include "home/mission_window.h"
#include "home/news_window.h"
#include "home/player_menu.h"
#include "home/present.h"
#include "home/present_box.h"
#include "home/side_icon.h"
#include "home/standing_party.h"
#include "home/status_panel.h"
#include "server/master_rows.h"
#include "server/player_story.h"
#include "server/request.h"
#include "shell/game_state.h"
#include "shell/motions.h"
#include "shell/particles.h"
#include "ui/account_check.h"
#include "ui/notice.h"
#include "windows/gem_recheck.h"
#include "windows/guide/mascot.h"
#include "windows/support.h"

namespace {

// Its windows and greetings last as long as the object, while the groups, icons and status panel
// belong to one visit: open() asks the server, build() makes them from the reply, and leave()
// empties the optionals. Whatever reads `missions_`, `presents_` or `status_` must therefore run
// after addSideIcons(), which fills all three. Smaller requests for the party, the missions and,
// if need be, the presents fill in the rest.
class Home final : public HomeScreen {
public:
    Home() : HomeScreen({.tab = "home", .music = "home", .musicFade = 1, .ground = "image/ui/bg/home.png"}) {
        // leave() empties `status_` but this hook stays set, so a call between visits must find
        // nothing to do.
        makePlayerStatus = [this] {
            if (status_) status_->show();
        };
        loginBonusWindow = [this] { showBothCalendars(); };
    }

    void open(const Value&) override;
    void leave() override;

private:
    void build(const Value& reply);
    void takeLevel(const Value& reply);
    void addSideIcons(const Value& reply);
    void showParty();
    void addSunlight();
    void addPetals();

    void markMissions();
    void showCount(double count, const Value& most);
    void countPresents();

    void checkAccount();
    void greet(const Value& reply);
    void lookForNews();
    void showBothCalendars();

    MissionWindow missionWindow_{*this, [this] {
                                     makePlayerStatus();
                                     markMissions();
                                 }};
    PresentBox presentBox_{*this, [this] { countPresents(); }};
    LoginBonus loginBonus_{*this, [this] { countPresents(); }};
    Greetings greetings_{*this, loginBonus_};

    // Of the present visit.
    Ref<Group> party_, page_;
    std::optional<SideIcon> missions_, presents_;
    std::optional<StatusPanel> status_;
};

void Home::open(const Value&) {
    keepScreenOn(true);
    auto show = [this](const Value& reply) { build(reply); };
    // A refusal is drawn by the same build() as an answer, so build() and what it calls must bear
    // a reply that lacks the usual fields.
    ask("home_main.php", command("check"), show, {.onRefusal = show});
}

void Home::leave() {
    keepScreenOn(false);
    missions_.reset();
    presents_.reset();
    status_.reset();
}

// addSideIcons() must come before every step that touches the icons or the status panel. `party_`
// gets its place in `listGroup` ahead of `page_`, though its figures come with a later answer.
void Home::build(const Value& reply) {
    takeLevel(reply);
    addSunlight();
    party_ = Group::make(listGroup);
    page_ = Group::make(listGroup);
    addSideIcons(reply);
    showParty();
    status_->show();
    if (reply["banner"].isList()) BannerCarousel::make(page_, reply["banner"]);
    if (reply["tips"].size() > 0) makeTips(windows(), reply["tips"]);
    addPetals();
    if (reply.has("present"))
        showCount(reply["present"].num(0), reply["presentMax"]);
    else
        countPresents();
    addDeveloperPanel(*this);
    getDBdata(scriptURL("playerdata_proc.php"), command("getSupportMail"));
    checkAccount();
    if (tutorialEndCheck()) greet(reply);
}

void Home::takeLevel(const Value& reply) {
    // Each default is the value already held, so a reply without these fields leaves level and
    // experience alone; the next threshold is worked out again either way.
    game.LEVEL = reply["master"]["lv"].whole(game.LEVEL);
    game.EXP = reply["player"]["exp"].num(game.EXP);
    game.NEXTEXP = getNextExp();
}

void Home::addSunlight() {
    auto light = Emitter::make(bgGroup, loadParticles("data/particle/particleD/"), screenWidth - 57, 90);
    light->xScale = light->yScale = 0.6;
    light->alpha = 0.35;
    repeatMotionB(light, 3000, {.alpha = 0.2});
}

void Home::addPetals() {
    Emitter::make(page_, loadParticles("data/particle/particleE/"), screenWidth / 2, screenHeight / 2);
}

// What the server closes is grey; the menu also opens from the player's face.
void Home::addSideIcons(const Value& reply) {
    auto add = [&](const std::string& name, const std::string& caption, double y,
                   std::function<void()> onTap) {
        SideIcon icon(page_, "icon_" + name, caption, y, std::move(onTap));
        // Only an explicit 0 closes an icon: num() without a default is empty for a missing flag,
        // and empty doesn't equal 0.
        if (reply["open"][name]["flag"].num() == 0) icon.close();
        return icon;
    };
    int newestNews = reply["news"]["id"].whole();
    add("news", "おしらせ", 55, [=, this] { makeInfomationWindow(*this, {.newest = newestNews}); });
    std::function<void()> openMenu = [this] { makeSettingWindow(*this); };
    // A closed menu icon shuts the other way into the menu too: `openMenu` is emptied before the
    // panel gets it.
    if (!add("setting", "メニュー", 105, openMenu).isOpen()) openMenu = nullptr;
    status_.emplace(page_, openMenu);
    missions_ = add("mission", "ミッション", 155, [this] { missionWindow_.openMissionTab(); });
    presents_ = add("present", "プレゼント", 205, [this] { presentBox_.open(); });
    markMissions();
}

void Home::showParty() {
    ask("home_main.php", command("party"),
        [this](const Value& reply) { placeHomeParty(party_, reply["chara"]); },
        {.onRefusal =
             [](const Value& reply) {
                 if (std::string words = reply["messe"].text(""); !words.empty()) makeNotice(words);
             },
         .loading = false});
}

void Home::markMissions() {
    if (!missions_->isOpen()) return;
    missionWindow_.askWhetherAnyWaits([this](bool waits) { missions_->setMark(waits); });
}

void Home::showCount(double count, const Value& most) {
    if (!presents_->isOpen()) return;
    // With a `presentMax` of 100, a count of 99 shows as "99", and 100 or 120 as "100+". Without a
    // maximum the count is shown as it is.
    bool isMore = most.num() && count >= *most.num();
    presents_->setBadge(isMore ? most.text("") + "+" : numberText(count));
}

void Home::countPresents() {
    // Cleared first, since neither an empty list nor a refusal sets the badge again.
    presents_->setBadge("");
    ask("present.php", command("check"),
        [this](const Value& reply) {
            if (std::size_t count = presentsOf(reply).size()) showCount(double(count), reply["presentMax"]);
        },
        {.onRefusal = [](const Value&) {}, .loading = false});
}

// Another device may have taken the account over.
void Home::checkAccount() {
    // Holds the visit and not the screen, so an answer that comes after the player has left opens
    // no support window.
    checkIdsFirst([visit = visit](bool agrees) {
        if (!agrees && !visit->ended()) askToContactSupport();
    });
}

void Home::greet(const Value& reply) {
    // lookForNews() is the last step either way: called at once when the flag is set, else handed
    // to the greetings as what follows them.
    if (game.FIRST_START_NEWS_CHECK) return lookForNews();
    greetings_.begin(reply["news"]["id"].whole(), [this] { lookForNews(); });
}

// Gems that were paid and never came, and newer master data.
void Home::lookForNews() {
    callIf(services.iapDataCheck, [] { ipaRecheck(); });
    checkLoadFileTime();
}

void Home::showBothCalendars() {
    // The closing of the first calendar opens the second, which gets no `onClose` of its own, so
    // the chain ends there.
    loginBonus_.loginBonusWindow(
        {.onClose = [this] { loginBonus_.loginBonusWindow({.kind = LoginBonus::Kind::special}); }});
}

}  // namespace

std::unique_ptr<View> makeHome() { return std::make_unique<Home>(); }
