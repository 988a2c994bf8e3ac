// mode_gacha: the lobby. The player chooses a gacha, sees what it gives and costs, and draws.
#include "server/player_story.h"
#include "shell/bgm.h"
#include "shell/deed.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/leaving.h"
#include "shell/now_loading.h"
#include "shell/outside.h"
#include "shell/setting.h"
#include "shell/words.h"
#include "shop/gacha/drawn.h"
#include "shop/gacha/gacha_detail.h"
#include "shop/gacha/gacha_page.h"
#include "shop/shortage.h"
#include "ui/general_button.h"
#include "ui/lateral_scroller.h"
#include "ui/main_screen.h"
#include "ui/menu.h"
#include "ui/message.h"
#include "ui/notice.h"
#include "ui/title.h"
#include "windows/guide/guidance.h"

#include <ranges>

namespace {

// The tutorial's own draws, by their flags; "" when both are done.
std::string tutorialDraw() {
    // Once the tutorial has ended the flags no longer count, even if one of them is missing.
    if (tutorialEndCheck()) return "";
    for (const char* draw : {"gacha1st", "gacha2nd"})
        if (!checkPlayerFlags(draw)) return draw;
    return "";
}

// Wider than tutorialDraw() having a draw: it also holds while the tutorial goes on after both
// draws, and after its end as long as the second draw's flag is missing.
bool isGuided() { return !tutorialEndCheck() || !checkPlayerFlags("gacha2nd"); }

// open() asks the server for the gachas, and topPage() makes a tab for each and chooses one
// through pusuFunc(), which has gachaMainView() build the page. From there a tap on a price runs
// through askToDraw() to gachaProc(), and the reply ends in showDrawn() or refuse(). The server's
// list has to be in before anything reads gachaMasters_.
class GachaLobby final : public MainScreen {
public:
    GachaLobby() : MainScreen({.tab = "gacha", .music = "gacha", .ground = "image/ui/bg/gacha.png"}) {}

    void open(const Value& post) override;
    void leave() override { game.BUTTONCASE.clear(); }

private:
    void topPage(const Value& reply);
    Ref<GeneralButton> addTab(std::size_t index);
    void letTabsScroll();
    void pusuFunc(std::size_t index);
    void gachaMainView();
    void showTheWay();

    void askToDraw(const Gacha::Price& price);
    void gachaProc(const Gacha& gacha, const Gacha::Price& price);
    void showDrawn(const Gacha& gacha, const Gacha::Price& price, const Value& reply);
    void refuse(const Value& reply);
    bool isUndisturbed() const;

    // The same number travels in the posts as `currentGachaIndex`; take 1 off before using it on
    // gachaMasters_ or tabs_.
    std::size_t currentGachaIndex_ = 1;  // from 1
    std::vector<Gacha> gachaMasters_;
    // In step with gachaMasters_: the same index means the same gacha.
    std::vector<Ref<GeneralButton>> tabs_;
    Ref<Group> pageLayer_, strip_;
    // Built in place with emplace, since its const members rule out assignment and its handlers
    // hold its address.
    std::optional<GachaPage> page_;
    std::size_t frameLayers_ = 0;  // of header and footer: what lies over them is a window
};

void GachaLobby::open(const Value& post) {
    // A missing number means the first tab, and 0 or less is raised to 1. The upper end can't be
    // checked until the list has come.
    currentGachaIndex_ = std::size_t(std::max(1, post["currentGachaIndex"].whole(1)));
    // Counted before this screen opens any window, so that isUndisturbed() can tell the frame's
    // own layers from later ones.
    frameLayers_ = gm.front_ui->children().size();
    pageLayer_ = Group::make(listGroup);
    std::string draw = tutorialDraw();
    bool isTutorial = !draw.empty();
    // A tutorial draw that is still due gets its list from tutorial.php, by a command of its own;
    // otherwise the usual list is asked for.
    ask(isTutorial ? "tutorial.php" : "gacha_proc.php",
        command(draw == "gacha1st" ? "tutoGacha1"
                : isTutorial       ? "tutoGacha2"
                                   : "check"),
        [this](const Value& reply) { topPage(reply); });
    if (tutorialEndCheck()) return;
    // The menu brings the present value of the story, by which another screen may be due.
    after(500, visit, [] { checkTutorial(); });
}

void GachaLobby::topPage(const Value& reply) {
    gachaMasters_.clear();
    tabs_.clear();
    for (const Value& record : reply["data"].items())
        gachaMasters_.push_back(Gacha::of(record));
    // Ahead of the check for an empty list, so that the player can go back from an empty lobby
    // too.
    setBackButton(listGroup, [this](PressEvent&) { gm.setView("mode_home"); });
    if (gachaMasters_.empty()) {
        setTitle(listGroup, "gacha");
        newLabel(listGroup, "開催中のガチャはありません", screenWidth / 2, screenHeight / 2, 16);
        return;
    }
    strip_ = Group::make(listGroup);
    // Hidden during the tutorial but still filled, because pusuFunc() reaches into tabs_ whatever
    // is shown.
    strip_->visible = tutorialEndCheck();
    for (std::size_t i = 0; i < gachaMasters_.size(); i++)
        tabs_.push_back(addTab(i));
    // The list may have become shorter since the tab was chosen.
    pusuFunc(currentGachaIndex_ <= gachaMasters_.size() ? currentGachaIndex_ - 1 : 0);
    // After pusuFunc(), which has brought currentGachaIndex_ into range; letTabsScroll() uses it
    // as an index.
    if (gachaMasters_.size() > 3) letTabsScroll();
    setTitle(listGroup, "gacha");
}

Ref<GeneralButton> GachaLobby::addTab(std::size_t index) {
    auto tab = makeGeneralButton(strip_, "image/ui/button/button_y_l.png", 0, setting().HEADER_HEIGHT + 17,
                                 withPresentWords(gachaMasters_[index].title), {.size = 9});
    double width = tab->img->shownWidth(), place = double(index);
    bool hasRoom = gachaMasters_.size() < 3;
    // With tabs 100 wide, two stand at -10 and 115 from the middle. Three or more are set closer,
    // at -35, 67, 169 and so on.
    tab->x = screenWidth / 2 + (hasRoom ? place * (width + 25) - 10 : place * (width + 2) - 35);
    Push(tab, [this, index](PressEvent&) { pusuFunc(index); });
    return tab;
}

void GachaLobby::letTabsScroll() {
    double rightEnd = tabs_.back()->x + tabs_.back()->img->shownWidth() / 2;
    // The strip's position at which the last tab ends 5 before the screen's right edge. On a
    // screen 320 wide, with tabs ending at 500, it is -185.
    double leftLimit = screenWidth - 5 - rightEnd;
    auto area = Rectangle::make(listGroup, -screenWidth / 2, setting().HEADER_HEIGHT + 2, 2 * screenWidth, 30,
                                {0, 0, 0, 1});
    setScrollLateral(area, strip_, leftLimit);
    // Brings the chosen tab to where the first one stood, but no further than the end of the
    // strip. With a limit of -185, a tab 306 to the right of the first moves the strip by 185.
    strip_->x = std::max(leftLimit, tabs_.front()->x - tabs_[currentGachaIndex_ - 1]->x);
}

// Takes an index from 0. The effect is put on all tabs and then taken off the chosen one, so it
// doesn't matter which was chosen before.
void GachaLobby::pusuFunc(std::size_t index) {
    currentGachaIndex_ = index + 1;
    for (const auto& tab : tabs_)
        tab->changeEffect();
    tabs_[index]->resetEffect();
    gachaMainView();
}

void GachaLobby::gachaMainView() {
    const Gacha& gacha = gachaMasters_[currentGachaIndex_ - 1];
    // A copy, because a guided draw isn't offered as a free one, and the list should keep what the
    // server said.
    Gacha shown = gacha;
    if (isGuided()) shown.free = 0;
    // Destroys the former page and builds the new one, which clears the layer and with it the old
    // buttons.
    page_.emplace(pageLayer_, shown, isGuided(),
                  GachaPage::Actions{
                      .draw = [this](const Gacha::Price& price) { askToDraw(price); },
                      .showDetail = [this, shown] { gachaDetailWindow(Group::make(gm.front_ui), shown); },
                      .reload =
                          [this] {
                              // A free draw that comes due must not pull the screen away from
                              // under a window or a payment.
                              if (isUndisturbed()) gm.setView("mode_gacha");
                          },
                  });
    showTheWay();
}

void GachaLobby::showTheWay() {
    std::string draw = tutorialDraw();
    // A gacha without prices has no button to point at.
    if (draw.empty() || !page_->firstButton()) return;
    makeTutoPointCiecle(page_->firstButton());
    makeLocalNavi(draw, {.y = screenHeight / 2 - 80});
}

// No window is open and nothing is being paid. Closed windows leave empty groups behind.
bool GachaLobby::isUndisturbed() const {
    auto isWindow = [](const Ref<DisplayObject>& object) {
        auto group = std::dynamic_pointer_cast<Group>(object);
        // A group counts as a window while it has children; an object that isn't a group counts at
        // once.
        return !group || !group->children().empty();
    };
    auto overFrame = gm.front_ui->children() | std::views::drop(frameLayers_);
    return !isDeedUnderWay() && !alive(game.Message) && std::ranges::none_of(overFrame, isWindow) &&
           std::ranges::none_of(gm.window_ui->children(), isWindow) &&
           std::ranges::none_of(windows()->children(), isWindow);
}

void GachaLobby::askToDraw(const Gacha::Price& price) {
    // A copy, since the answer to the alert comes later and must mean the gacha that was asked
    // about.
    Gacha gacha = gachaMasters_[currentGachaIndex_ - 1];
    // Guided draws go ahead without the question and are never sent as free.
    if (isGuided()) {
        gacha.free = 0;
        return gachaProc(gacha, price);
    }
    showAlert(gacha.question(price), {"はい", "いいえ"}, [this, gacha, price](int selected) {
        if (selected == 0) gachaProc(gacha, price);
    });
}

void GachaLobby::gachaProc(const Gacha& gacha, const Gacha::Price& price) {
    // Noted before the request, so that the reply is judged by the draw it belongs to even if the
    // flags change meanwhile.
    std::string tutorial = tutorialDraw();
    // Captures just the name of the tutorial's draw and nothing of the lobby, so storing the
    // prizes doesn't depend on this screen.
    auto keep = [tutorial](const Value& reply) {
        keepDrawn(reply);
        // The story moves on only if something was drawn; an empty reply leaves the same tutorial
        // draw due.
        if (tutorial.empty() || reply["get"].empty()) return;
        setPlayerStory(tutorial == "gacha1st" ? StoryStep::weapon : StoryStep::lastDownload, true);
    };
    Value::Members wish = {{"gid", gacha.id}, {"cnt", price.count}};
    if (gacha.isFree(price)) wish.emplace_back("free", 1);  // else another device has used it, and this costs
    // Ordinary draws send the gacha, the count and perhaps the free mark; a tutorial draw sends
    // nothing but its own name.
    ask(tutorial.empty() ? "gacha_proc.php" : "tutorial.php",
        tutorial.empty() ? command("roll", wish) : command(tutorial),
        [this, gacha, price](const Value& reply) { showDrawn(gacha, price, reply); },
        {.keep = keep, .onRefusal = [this](const Value& reply) { refuse(reply); }, .isDeed = true});
}

void GachaLobby::showDrawn(const Gacha& gacha, const Gacha::Price& price, const Value& reply) {
    setTopValue();
    // Without an item there is nothing to reveal, so the player stays in the lobby.
    if (reply["get"].empty()) return makeNotice("獲得アイテムがありませんでした");
    std::string name = gacha.drawName(price);
    bool isFree = gacha.isFree(price);
    // Gems are reported as used only when they were paid; the event below is sent for free draws
    // too, with "無料" before the name.
    if (gacha.gachatype == Gacha::Currency::gem && !isFree) sendKPI("useGem", "", name, price.qty);
    sendKPI("event", "ガチャ", (isFree ? "無料" : "") + name);
    Value post = revealPost(reply);
    post.set("backMode", "mode_gacha");
    // Handed back by the reveal when it ends, so that open() chooses the same tab again.
    post.set("backPost", Value::object({{"currentGachaIndex", currentGachaIndex_}}));
    gm.nowLoading->playFunc();
    gm.bgm->stop(50);
    gm.bgm->filename.clear();  // so that it begins again when the player comes back
    removeMenu();
    leaveFor("mode_gacha_play", post);
}

void GachaLobby::refuse(const Value& reply) {
    std::string missing = reply["info"].text("");
    // A lack of gems is dealt with wholly over there; the other reasons end in the notice below.
    if (missing == "gem") return refuseForGems(*this, reply);
    if (missing == "money") setTopValue();
    // The lobby showed a free draw that is gone, so it is opened again on the same tab to fetch
    // the present state.
    if (missing == "free")
        gm.setView("mode_gacha", Value::object({{"currentGachaIndex", currentGachaIndex_}}));
    // The last entry uses the reason itself as its key, so a reason that has no line here still
    // finds words.
    makeNotice(refusalText(reply, {{"ticket", "チケットが足りません"},
                                   {"free", "本日の無料ガチャは使用済みです"},
                                   {"money", getWord("money") + "が足りません"},
                                   {missing, "通信エラー"}}));
}

}  // namespace

std::unique_ptr<View> makeGacha() { return std::make_unique<GachaLobby>(); }
