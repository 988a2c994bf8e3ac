// mode_adventure: where adventures begin. Alone, the player goes to the campaign's map or to the special
// quests; together with others, to those special quests that several can fight.
#include "engine/clock.h"
#include "quest/festival.h"
#include "quest/inn.h"
#include "quest/quest_list.h"
#include "server/local_store.h"
#include "server/request.h"
#include "server/special_quest.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/leaving.h"
#include "shell/motions.h"
#include "shell/screen_pages.h"
#include "shell/scroll_view.h"
#include "ui/countdown.h"
#include "ui/general_button.h"
#include "ui/label.h"
#include "ui/main_screen.h"
#include "ui/menu.h"
#include "ui/message.h"
#include "ui/notice.h"
#include "ui/popup.h"
#include "ui/title.h"
#include "windows/fight_gate.h"
#include "windows/quest_detail.h"

namespace {

// Beneath a row of buttons the list starts at 120 with a height of 295; otherwise the options keep
// their own defaults.
QuestListOptions listOf(const Value& rows, bool isBeneathButtons) {
    if (!isBeneathButtons) return {.listDatas = rows};
    return {.top = 120, .height = 295, .listDatas = rows};
}

// Shows one page at a time, each rebuilt from nothing in page_. Alone the way leads from the
// choice to the quests, the levels and the detail; together it starts at the quests. What the
// player has picked travels between pages in tab_, quest_, level_ and prepared_, so a page's
// builder may rely on those being set before show() is called. Most pages wait for a server reply
// before they draw their contents.
class Adventure final : public MainScreen {
public:
    Adventure()
        : MainScreen({.tab = "camp", .music = "home", .musicFade = 300, .ground = "image/ui/bg/home.png"}) {}

    void open(const Value& post) override;
    void leave() override;

private:
    // This word goes with each request to ordeal.php, so the server can answer differently for a
    // party and for a lone player.
    std::string modeWord() const { return isTogether_ ? "multi" : "solo"; }
    // Without its difficulty.
    Value::Members naming(const Value& quest) const;

    void load(int page);
    void show(int page);
    void showChoice();
    void addChoice(const std::string& picture, int place, std::function<void()> action);
    void showQuests();
    void addTabs(const Value& tabs);
    void chooseQuest(const Value& quest);
    void unlock(const Value& quest, const std::string& by);
    void showLevels();
    void prepare(const Value& level, Asking::Take show, Asking::Take onRefusal);
    void chooseLevel(const Value& level);
    void loadDetail();
    void showDetail();
    void start();
    void addPartyButton();
    void addPost();

    bool isTogether_ = false;
    // Kept while the player looks into a quest, so that the way back leads to the same tab.
    std::string tab_;
    // quest_ and level_ are the rows the player picked. prepared_ is the server's later answer
    // about level_, and the start works with that one.
    Value quest_, level_, prepared_;
    Ref<Group> page_;
    Inn inn_{*this};
};

void Adventure::open(const Value& post) {
    // The presence of "multi" decides, not its value.
    isTogether_ = post["multi"].isGiven();
    tab_ = post["stage"].text("stage1");
    // With these empty, a post that asks for levels or detail ends at the list of quests; see
    // show().
    quest_ = level_ = {};
    if (isTogether_) {
        game.BUTTONCASE = "multi";
        // The new picture must be the first child, because the tint below is laid on whatever
        // stands at the front of this group.
        bgGroup->clear();
        setImage(bgGroup, "image/ui/bg/multi.png", screenWidth / 2, screenHeight / 2, 0.5);
        showFooterBG(bgGroup);
    }
    bgGroup->children().front()->fill = {140, 140, 140};  // the ground, not the plate behind the tabs
    if (isTogether_) inn_.enter();
    load(post["phase"].whole(isTogether_ ? HubPage::quests : HubPage::choice));
}

void Adventure::leave() {
    // A lone player has no business with the room link, so it is left untouched.
    if (isTogether_) inn_.leave();
}

Value::Members Adventure::naming(const Value& quest) const {
    return {{"type", quest["type"]}, {"no", quest["no"]}, {"mode", modeWord()}};
}

// The server hears first that the player is here.
void Adventure::load(int page) {
    // The same handler serves success and refusal: the page is shown whatever the server answers.
    auto go = [=, this](const Value&) { show(page); };
    ask("home_main.php", command("check"), go, {.onRefusal = go});
}

// Levels need a chosen quest and the detail a chosen level. Without them the last line falls
// through to the quests, as does any page number other than the choice.
void Adventure::show(int page) {
    del(page_);
    page_ = Group::make(listGroup);
    if (page == HubPage::levels && !quest_.isAbsent()) return showLevels();
    if (page == HubPage::detail && !level_.isAbsent()) return loadDetail();
    page == HubPage::choice ? showChoice() : showQuests();
}

// --- alone: the campaign, or the special quests ----------------------------------------------------------

void Adventure::showChoice() {
    setTitle(page_, "camp");
    addChoice("main", 0, [this] { gm.setView("mode_map"); });
    addChoice("event", 1, [this] { show(HubPage::quests); });
    setBackButton(page_, [this](PressEvent&) { gm.setView("mode_home"); });
}

// One beneath the other, and neither in the other's time.
void Adventure::addChoice(const std::string& picture, int place, std::function<void()> action) {
    auto button = setImage(page_, "image/ui/adventure/" + picture + ".png", 160, 150 + 150 * place, 0.5);
    // Place 0 sits at 150 and pulses every 2000, place 1 at 300 every 2200, so the two drift
    // apart. The pulse starts only when the entrance tween has ended, as both change the scale.
    double period = 2000 + 200 * place;
    tweenFrom(button, {.time = 350,
                       .delay = 50.0 * place,
                       .ease = Ease::outBack,
                       .xScale = 0.3,
                       .yScale = 0.3,
                       .alpha = 0,
                       .onEnd = [=] { repeatMotionB(button, period, {.xScale = 0.52, .yScale = 0.51}); }});
    Push(button, [action = std::move(action)](PressEvent&) { action(); });
}

// --- special quests --------------------------------------------------------------------------------------

// Who goes alone reads the requests beside it; in the inn somebody stands there.
void Adventure::addPost() {
    if (!isTogether_) setImage(page_, "image/ui/adventure/post.png", 37, 252, 0.5);
}

void Adventure::addPartyButton() {
    if (!isTogether_) return;
    auto button = setImage(page_, "image/ui/button/multi.png", 40, 345, 0.5);
    Push(button, [this](PressEvent&) { gm.setView("mode_multi"); });
}

void Adventure::showQuests() {
    addQuestTitle(page_, "特別クエスト");
    setTitle(page_, isTogether_ ? "multi" : "camp");
    // Undoes the dimming left by the detail page.
    inn_.dimPortrait(1);
    // Also used for a refusal. What counts is whether the reply holds a list under the current
    // tab; if not, the player is told of an error and sent home.
    auto showList = [this](const Value& reply) {
        if (!reply.has(tab_)) {
            makeNotice("通信エラー");
            return leaveFor("mode_home");
        }
        addPost();
        addTabs(reply["tab"]);
        page_->insert(
            makeCampainListWindow(*this, listOf(reply[tab_], true),
                                  [this](const QuestChoice& chosen) { chooseQuest(chosen.selectData); }));
        addPartyButton();
        // Comes after the list and the party button are in place, because the guide's spotlights
        // point at them.
        if (isTogether_) inn_.introduceOnce();
        setBackButton(page_, [this](PressEvent&) {
            // Alone, the way back goes through load(), so the server is asked again before the
            // choice appears. The cast gives both branches the type void, which the conditional
            // needs.
            isTogether_ ? void(gm.setView("mode_home")) : load(HubPage::choice);
        });
    };
    ask("ordeal.php", command("check", {{"mode", modeWord()}}), showList, {.onRefusal = showList});
}

void Adventure::addTabs(const Value& tabs) {
    constexpr double distance = 80;
    // The server numbers its tabs from 1. A missing one leaves a gap and the others do not move
    // up: tab 3 stands at 40 + 80 * 2 = 200 even without a tab 2.
    for (int i = 1; i <= 5; i++) {
        const Value& tab = tabs[std::to_string(i)];
        if (!tab.has("key")) continue;
        auto button = makeGeneralButton(page_, "image/ui/button/button_b_l.png", 40 + distance * (i - 1), 98,
                                        tab["name"].text(""), {.size = 11});
        bool isOpen = tab["open"].num(0) >= 1;
        std::string key = tab["key"].text("");
        // Three looks: closed, the one being shown, and open but not shown.
        if (!isOpen)
            button->changeEffect();
        else if (key == tab_)
            flashing(button->img);
        else
            button->changeEffect("blue");
        // A closed tab can still be pressed and then says why, in the server's words or in the
        // default ones.
        Push(button, [=, this, words = messageOf(tab, "今は開催されていません")](PressEvent&) {
            if (!isOpen) return makeNotice(words);
            // Must change before show(), since the new page looks up its list in the reply by this
            // key.
            tab_ = key;
            show(HubPage::quests);
        });
    }
}

// State 1 goes straight to the levels. State 2 asks the player first and then sends "open". In any
// other state a quest whose view is "open" is put to the server with "openCheck", and the rest
// only get a notice.
void Adventure::chooseQuest(const Value& quest) {
    int state = quest["open"].whole();
    if (state == 1) {
        quest_ = quest;
        return show(HubPage::levels);
    }
    if (state == 2) {
        std::string time = quest["opentime"].text("");
        showAlert("「" + quest["name"].text("") + "」\n" +
                      (time.empty() ? "クエストを開放しますか？" : time + "\n\n開放しますか？"),
                  {"はい", "いいえ"}, [=, this](int selected) {
                      // 0 is the first button, the yes. Any other answer changes nothing.
                      if (selected == 0) unlock(quest, "open");
                  });
        return;
    }
    if (quest["view"].text("") == "open") return unlock(quest, "openCheck");
    makeNotice("まだいけません");
}

// `by` is the command itself. Only "open" is marked as a deed; "openCheck" merely asks. quest_ is
// set on success alone, so after a refusal the earlier choice stands.
void Adventure::unlock(const Value& quest, const std::string& by) {
    ask("ordeal.php", command(by, naming(quest)),
        [=, this](const Value&) {
            quest_ = quest;
            show(HubPage::levels);
        },
        {.keep = [](const Value&) { localDBreload("items", {}, false); },  // it may have taken a key
         .onRefusal =
             [](const Value& reply) {
                 // The server's message comes first, then its cooling time, and a fixed sentence
                 // when it sent neither.
                 makeNotice(reply["messe"].text(reply["cooltime"].text("今はいけません")));
             },
         .isDeed = by == "open"});
}

// --- one quest and its difficulties ----------------------------------------------------------------------

void Adventure::showLevels() {
    inn_.dimPortrait(1);
    ask("ordeal.php", command("info", naming(quest_)), [this](const Value& reply) {
        // A reply without "last" belongs to a quest with no end, which gets no countdown. A time
        // of 0 or less means that it ended before the page could be drawn, and the screen is
        // opened anew.
        bool isTimed = reply.has("last");
        if (isTimed && reply["last"].num(0) <= 0) {
            makeNotice("イベントは終了しました");
            gm.setView("mode_adventure");
            return;
        }
        Festival festival = Festival::of(quest_, reply);
        // Banner and heading exclude each other, and the line with the limit belongs to the
        // heading only.
        if (!festival.addBanner(page_)) {
            // Between the screen's title and the time that is left.
            auto heading = addQuestTitle(page_, festival.name);
            heading->x = 154;
            fitWords(heading, 118);
            festival.addLimit(page_);
        }
        setTitle(page_, isTogether_ ? "multi" : "camp");
        addPost();
        festival.addDetails(page_, [this] {
            gm.setView("mode_shop",
                       Value::object(
                           {{"startPage", "ordeal"}, {"ordtype", quest_["type"]}, {"ordno", quest_["no"]}}));
        });
        if (isTimed) addFestivalCountdown(page_, reply["last"].num(0));
        // hasDetails() is true exactly when addDetails() has drawn something in its row at 104, so
        // the list moves down only when there is something to make room for.
        page_->insert(
            makeCampainListWindow(*this, listOf(reply["stage"], festival.hasDetails()),
                                  [this](const QuestChoice& chosen) { chooseLevel(chosen.selectData); }));
        addPartyButton();
        setBackButton(page_, [this](PressEvent&) { show(HubPage::quests); });
    });
}

// Sent twice on the way to a fight: when a level is picked, and again when its detail page is
// built. Each caller brings its own answer to success and refusal.
void Adventure::prepare(const Value& level, Asking::Take show, Asking::Take onRefusal) {
    Value::Members pairs = SpecialQuest::of(level).pairs();
    pairs.emplace_back("mode", modeWord());
    ask("ordeal.php", command("prepare", pairs), std::move(show), {.onRefusal = std::move(onRefusal)});
}

// The server is asked while the list still stands, so a refusal leaves the player where he was.
// The reply itself is dropped here, because the detail page asks for it again.
void Adventure::chooseLevel(const Value& level) {
    prepare(
        level,
        [=, this](const Value&) {
            level_ = level;
            show(HubPage::detail);
        },
        [this](const Value& reply) {
            // The stamina window appears only if the server gave no message of its own; otherwise
            // its words are shown.
            if (reply["info"].text("") == "stamina" && !reply.has("messe")) return tellOfStamina(*this);
            makeNotice(messageOf(reply, "なんかいけません"));
        });
}

// A quest may have closed meanwhile.
void Adventure::loadDetail() {
    prepare(
        level_,
        [this](const Value& reply) {
            prepared_ = reply;
            showDetail();
        },
        [this](const Value& reply) {
            // The level may be out of date by now, so the way leads back to the quests and not to
            // the levels.
            makeNotice(messageOf(reply, "なんかいけません"));
            show(HubPage::quests);
        });
}

void Adventure::showDetail() {
    inn_.dimPortrait(0.4);
    // The mark has to be there before the window is built. It is set on prepared_ itself, so
    // start() passes it on as well.
    prepared_.set("notLoad", true);
    auto window = makeCampainDetailWindow(
        *this, prepared_,
        {.isSpecial = true, .background = false, .backFunc = [this] { show(HubPage::levels); }});
    page_->insert(window);
    // Made after the window was inserted, so that the button lies above it.
    auto button =
        setImage(page_, isTogether_ ? "image/ui/button/start_multi.png" : "image/ui/button/start_camp.png",
                 160, 340, 0.5);
    Push(button, [this](PressEvent&) { start(); });
}

// Stamina is checked first and the room for equipment second; the way on lies in the second
// check's callback, so failing either keeps the player on this page.
void Adventure::start() {
    if (!hasStaminaFor(*this, prepared_)) return;
    checkEquipRoom(*this, [this] {
        // In company the whole prepared reply goes to the inn, which makes a room for it and
        // returns to the quests if that fails. Alone, only the quest's reference travels to the
        // party screen.
        if (isTogether_) return inn_.gather(prepared_, [this] { show(HubPage::quests); });
        gm.setView("mode_set_party", PartyPost{"ordeal", SpecialQuest::of(prepared_).reference()}.list());
    });
}

}  // namespace

std::unique_ptr<View> makeAdventure() { return std::make_unique<Adventure>(); }
