/*
 * Checks the header with money and stamina and the footer with its tabs, from makeMenu to
 * removeMenu. makeMenu sends requests such as mainStatus and makeMenu; the tests answer them by
 * hand, with good, broken or late replies, and let frames pass for counting, timers and changes of
 * view. Game state, the tabs and the texts of the front layer are then compared.
 */
#include "ui/menu.h"

#include "shell/game_state.h"
#include "tests/faults.h"
#include "tests/ui/toolkit.h"
#include "ui/push.h"

namespace {

// Some numbers come as texts and some as numbers, and both must be read.
constexpr const char* status =
    R"({"money":"1500","gem":20,"stamina":"7","staminaMax":30,"staminaTime":1000,"lv":3,"exp":4,)"
    R"("teamlv":3,"equipMax":50,"crusadeCoin":6,"story":10000,"flags":"[a]"})";

class Menus : public Toolkit {
protected:
    Menus() {
        game.AID = 12;
        game.TimeMaster = 1001;
    }
    // The timer is not tied to a screen, so it must be stopped before the next test.
    ~Menus() override { stopStaminaTimer(); }

    // Every text that the front layers show, from back to front.
    std::vector<std::string> texts() const {
        std::vector<std::string> all;
        collect(*gm->front_ui, all);
        return all;
    }
    static void collect(const Group& group, std::vector<std::string>& all) {
        for (const auto& child : group.children()) {
            if (auto text = dynamic_cast<Text*>(child.get())) all.push_back(text->text());
            if (auto inner = dynamic_cast<Group*>(child.get())) collect(*inner, all);
        }
    }
    bool shows(const std::string& text) const {
        auto all = texts();
        return std::find(all.begin(), all.end(), text) != all.end();
    }
};

}  // namespace

TEST_F(Menus, TheHeaderCountsToWhatTheServerSays) {
    makeMenu(a());
    EXPECT_TRUE(shows("0"));
    request("mainStatus").answer(status);
    EXPECT_EQ(game.MONEY, 1500);
    EXPECT_EQ(game.LEVEL, 3);
    EXPECT_EQ(game.PLAYERFLAG, "[a]");
    EXPECT_NE(requests.back().text.find("table@appMasters"), std::string::npos);
    frames(30);
    // The money counts up instead of jumping: it is under way after 30 frames and done after 90.
    EXPECT_FALSE(shows("1,500"));
    frames(60);
    EXPECT_TRUE(shows("1,500"));
    EXPECT_TRUE(shows("20"));
    EXPECT_TRUE(shows("7/30"));
    // A point takes 360 seconds. The clock stands at 1001 and the last point came at 1000, so 359
    // seconds are left.
    EXPECT_TRUE(shows("あと05:59"));
}

// A page may cover the screen for a while, and a story the whole game.
TEST_F(Menus, TheScreensPlateIsBehindTheTabsAgain) {
    makeMenu(a());
    auto ground = Group::make(gm->camera), page = Group::make(gm->camera);
    showFooterBG(ground);
    showFooterBG(page);
    // The plate made last goes away with its page; the earlier one must still be hidden and shown
    // along with the menu.
    page->remove();
    removeMenu();
    ASSERT_EQ(ground->children().size(), 1u);
    EXPECT_FALSE(ground->children()[0]->visible);
    makeMenu(a());
    EXPECT_TRUE(ground->children()[0]->visible);
}

TEST_F(Menus, AnErrorInPlaceOfTheStatusChangesNothing) {
    makeMenu(a());
    request("mainStatus").answer(status);
    request("mainStatus").answer(R"({"result":"error"})");
    EXPECT_EQ(game.MONEY, 1500);
    EXPECT_EQ(game.PLAYERFLAG, "[a]");
}

TEST_F(Menus, AStatusThatNeverCameIsAskedForAgain) {
    makeMenu(a());
    request("mainStatus").answer("[{}]");
    // A little over five seconds at 60 frames a second, time enough for the status to be asked for
    // again.
    frames(320);
    request("mainStatus").answer(status);
    EXPECT_EQ(game.MONEY, 1500);
}

TEST_F(Menus, TheServerGivesEachPointOfStamina) {
    makeMenu(a());
    request("mainStatus").answer(status);
    // 1000 plus the 360 seconds of one point, so the countdown is at zero when the timer next
    // runs.
    game.TimeMaster = 1360;
    frames(61);
    EXPECT_EQ(request("stamina").text, "t@stamina&mid@12&tm@1360");
    EXPECT_TRUE(shows("あと00:00"));
    // A page of HTML is no answer: the stamina stays, and the time of the server is asked for
    // next.
    request("stamina").answer("<html>502</html>");
    EXPECT_EQ(game.STAMINA, 7);
    requests.back().answer("2000");
    EXPECT_EQ(game.TimeMaster, 2000);
    request("stamina").answer(R"({"stamina":8,"staminaTime":"1360","status":"recover"})");
    EXPECT_EQ(game.STAMINA, 8);
    EXPECT_EQ(game.STAMINA_TIME, 1360);
    requests.back().answer("<html>502</html>");
    EXPECT_EQ(game.TimeMaster, 2000);
}

TEST_F(Menus, TheServerLocksTabsAndGivesThemBadges) {
    // No view is registered for "camp", which is opened at the end.
    mayReport("no such view");
    game.BUTTONCASE = "home";
    makeMenu(a());
    // Called before the reply, and it must still hold when the reply locks this tab with flag 0.
    enableFooterTab("gacha");
    // The outer flags are for the badges, those within "open" for the locks. The lock of "camp"
    // comes as the text "0" and counts all the same.
    request("makeMenu")
        .answer(R"({"home":{"flag":1},"party":{"flag":1},"gacha":{"flag":"1"},"open":{"home":{"flag":1},)"
                R"("camp":{"flag":"0"},"party":{"flag":1},"gacha":{"flag":0}}})");
    EXPECT_FALSE(footerTab("party")->filter);
    EXPECT_FALSE(footerTab("gacha")->filter) << "the tutorial needs it";
    EXPECT_TRUE(footerTab("camp")->filter);
    EXPECT_TRUE(shows("▲"));
    int badges = 0;
    // Badges are siblings of the tabs, so they are searched for in the common parent.
    for (const auto& child : footerTab("home")->parent()->children())
        if (auto image = dynamic_cast<Image*>(child.get()))
            badges += image->visible && image->file().ends_with("notice.png");
    EXPECT_EQ(badges, 1);  // neither on the present tab nor for a text "1"

    pressOn(footerTab("camp"));
    EXPECT_EQ(game.BUTTONCASE, "home");
    enableFooterTab("camp");
    pressOn(footerTab("camp"));
    EXPECT_EQ(game.BUTTONCASE, "camp");
}

TEST_F(Menus, ATabLeadsToItsScreen) {
    registerView("mode_adventure", [] { return std::make_unique<NotingView>("quests", white); });
    makeMenu(a());
    request("makeMenu").answer("{}");
    pressAt(134, 430);  // the picture, above its word
    frames(15);
    EXPECT_EQ(gm->nowViewName(), "mode_adventure");
    EXPECT_EQ(static_cast<NotingView*>(gm->nowView())->post["phase"].whole(), 30);
}

TEST_F(Menus, NoShopOpensOverAScreenThatIsBeingLeft) {
    int shops = 0;
    services.makeGemChargeView = [&](View&, const std::function<void()>&) { shops++; };
    makeMenu(a());
    request("makeMenu").answer("{}");
    frames(15);
    tap(155, 15);
    EXPECT_EQ(shops, 1);
    gm->setView("b");
    // Two frames in, the change of view is still running and the header is still there to be
    // tapped.
    frames(2);
    tap(155, 15);
    EXPECT_EQ(shops, 1);
}

TEST_F(Menus, NothingBeneathHeaderAndFooterHearsOfTouches) {
    makeMenu(a());
    // The home tab is locked, yet it must still keep the touch from the screen below.
    request("makeMenu").answer(R"({"open":{"home":{"flag":0}}})");
    pressAt(160, 5);
    pressAt(30, 430);
    EXPECT_EQ(a().touches, 0);
    removeMenu();
    // The same press now arrives, which shows that the header had stopped it before.
    pressAt(160, 5);
    EXPECT_GT(a().touches, 0);
    EXPECT_EQ(footerTab("home"), nullptr);
}

TEST_F(Menus, ANewHeaderOutlivesTheRepliesToTheOldOne) {
    makeMenu(a());
    // Kept before the second menu sends a request with the same name.
    auto old = request("makeMenu");
    makeMenu(a());
    // This reply would lock the home tab of the old menu; the new one must keep its look.
    old.answer(R"({"open":{"home":{"flag":0}}})");
    EXPECT_EQ(footerTab("home")->alpha, 0.7);
    removeMenu();
    // A status that comes after the menu has gone must not build any texts again.
    request("mainStatus").answer(status);
    frames(120);
    EXPECT_TRUE(texts().empty());
}
