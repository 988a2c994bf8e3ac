// mode_map: the campaign's map. A chapter at a time, several screens wide; its places open lists of stages.
#include "quest/chapter_dial.h"
#include "quest/map_event.h"
#include "quest/map_lessons.h"
#include "quest/stage_list.h"
#include "server/loaders.h"
#include "server/player_story.h"
#include "server/request.h"
#include "shell/bgm.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/leaving.h"
#include "shell/motions.h"
#include "shell/now_loading.h"
#include "shell/setting.h"
#include "text/rvt_text_data.h"
#include "ui/label.h"
#include "ui/menu.h"
#include "ui/notice.h"
#include "ui/title.h"
#include "ui/unlock_toast.h"
#include "ui/window.h"
#include "windows/fight_gate.h"
#include "windows/guide/mascot.h"
#include "windows/quest_detail.h"

namespace {

// Each chapter passes through load, lookForEvent and draw, and draw rebuilds whatever belongs to
// the chapter. A turn of the dial and the end of an event both lead back to load. A tap on a place
// runs its event, leaves for the party screen, or fetches the stages that stages_ then shows.
class CampaignMap final : public MainScreen {
public:
    CampaignMap() : MainScreen({.tab = "camp", .music = "", .ground = ""}) {}

    void open(const Value& post) override;
    void leave() override;

private:
    void load(int chapter);
    void lookForEvent(const Value& reply);
    void draw(const Value& reply);
    void addControls(const Value& reply);
    void addTitle();
    void addArrows();
    void addSwipe();
    void addHint();
    void showBeneathList(bool isShown) const;
    void changeChapter(int chapter, double rotation);
    void setScreen(int screen);

    void tap(const MapNode& node);
    void askForStages(const MapNode& node);
    void showStages(const MapNode& node, const ReplyEvent& event);
    void run(MapEvent event);

    // What the screen was opened with. Entries that open something by themselves are taken out
    // when used, so a redraw doesn't repeat them.
    Value post_;
    int screenNo_ = 1;
    int shownChapter_ = 0;  // 0: none yet
    std::string chapterName_;
    std::optional<double> dialRotation_;
    // Waits here for a tap on its node. It is emptied before the event runs, so a second tap can't
    // start it again.
    std::optional<MapEvent> event_;
    // True from the moment an event is found, so also while it still waits for its tap; meanwhile
    // the map gets neither swipe nor hint.
    bool isEventRunning_ = false;
    int eventRun_ = 0;  // the last one of this visit
    // chapter_ holds controls_ and hint_, controls_ holds choice_, and choice_ holds title_, so
    // deleting chapter_ in draw takes them along. flash_ and stagesLayer_ hang on listGroup and
    // outlive a redraw.
    Ref<Group> chapter_, controls_, choice_, title_, hint_, flash_, stagesLayer_;
    Ref<Image> backButton_, leftArrow_, rightArrow_;
    std::unique_ptr<ChapterMap> map_;
    std::unique_ptr<ChapterDial> dial_;
    std::unique_ptr<StageList> stages_;
};

void CampaignMap::open(const Value& post) {
    post_ = post;
    // After "once more" the stage that was fought opens by itself.
    const Value& again = post["replayPost"];
    for (auto [from, to] : {std::pair("replayChapterNo", "startChapterNo"),
                            {"replayStartMapNo", "startMapNo"},
                            {"replayStartStageNo", "startStageNo"}})
        if (post.has(from)) post_.set(to, again[from]);
    // Nothing of an earlier visit may remain. With shownChapter_ at 0 the first draw sets the
    // screen and starts the music.
    shownChapter_ = 0;
    eventRun_ = 0;
    dialRotation_.reset();
    event_.reset();
    isEventRunning_ = false;
    flash_ = Group::make(listGroup);
    stagesLayer_ = Group::make(listGroup);
    // While a stage's own window is open the list is hidden, not cleared, so the way back finds it
    // unchanged.
    stages_ = std::make_unique<StageList>(
        *this, stagesLayer_,
        StageList::Actions{.choose =
                               [this](const Value& stage) {
                                   stagesLayer_->visible = false;
                                   makeCampainDetailWindow(
                                       *this, stage, {.backFunc = [this] { stagesLayer_->visible = true; }});
                               },
                           .onClose = [this] { showBeneathList(true); }});
    int chapter = 0;
    // The later key wins: with lastChapterNo 2 and startChapterNo 5 the map opens at 5.
    for (const char* key : {"lastChapterNo", "startChapterNo"})
        if (post_.has(key)) chapter = post_[key].whole();
    for (const char* key : {"lastChapterNo", "startChapterNo"})
        post_.remove(key);
    load(chapter);
}

void CampaignMap::leave() {
    // These three hold callbacks into this screen, so they go when it is left.
    dial_.reset();
    map_.reset();
    stages_.reset();
}

// 0: the chapter in which the player is.
void CampaignMap::load(int chapter) {
    Value::Members pairs;
    if (chapter) pairs.push_back({"cno", chapter});
    ask("main_campaign.php", command("map", pairs), [this](const Value& reply) { lookForEvent(reply); },
        // The home sends back whoever is still learning.
        {.onRefusal = [](const Value&) { leaveFor(tutorialEndCheck() ? "mode_home" : "mode_title"); }});
}

// What happens by itself in the chapter that came; whatever the answer is, the map is drawn.
void CampaignMap::lookForEvent(const Value& reply) {
    // The chapter's reply is kept by value until the second answer is in. From that one only "adv"
    // is read; a refusal is treated like an answer, and giving up like an answer without an event.
    auto go = [this, reply](const Value& named) {
        event_ = MapEvent::of(named["adv"], reply["chap"]["no"].whole());
        // Offered again, it has run before the server heard of it.
        if (event_ && event_->no == eventRun_) event_.reset();
        isEventRunning_ = event_.has_value();
        draw(reply);
    };
    ask("main_campaign.php", command("map", {{"cno", reply["chap"]["no"]}}), go,
        {.onRefusal = go, .onGiveUp = [go] { go({}); }});
}

void CampaignMap::draw(const Value& reply) {
    // The dial stands on a group within chapter_, so it goes before that group does.
    dial_.reset();
    del(chapter_);
    chapter_ = Group::make(bgGroup);
    map_ = std::make_unique<ChapterMap>(chapter_, reply, [this](const MapNode& node) { tap(node); });
    // Within a chapter the player stays where he looks, and what a story has left behind plays on.
    if (std::exchange(shownChapter_, map_->number()) != map_->number()) {
        screenNo_ = 1;
        playMapMusic(map_->number());
    }
    chapterName_ = reply["chap"]["name"].text("");
    if (chapterName_.empty()) chapterName_ = "第" + std::to_string(map_->number()) + "章";
    bool hasControls = reply["newChapNo"].whole() > 0;
    // lastMapNo takes precedence over the place where the player stands. A result of 0 leaves
    // screenNo_ alone, and so does a chapter without controls.
    int screen = map_->screenOf(post_["lastMapNo"].whole(map_->standsAt()));
    if (hasControls && screen) screenNo_ = screen;
    map_->showScreen(screenNo_, false);
    map_->appear(screenNo_);
    controls_ = Group::make(chapter_);
    setImage(controls_, "image/ui/map/frame.png", 160, 240, 0.5);
    showFooterBG(controls_);
    if (hasControls) addControls(reply);
    backButton_ = setBackButton(
        controls_, [this](PressEvent&) { gm.setView(tutorialEndCheck() ? "mode_adventure" : "mode_home"); });
    if (reply["hard1st"].whole() == 1) makeRareShopView("hardmode");

    // An event without a node starts at once. The return leaves startMapNo in post_, so a later
    // draw can still open that place.
    if (event_ && !event_->node) return run(*std::exchange(event_, {}));
    if (!isEventRunning_ && !tutorialEndCheck()) addHint();
    if (int start = post_["startMapNo"].whole()) {
        post_.remove("startMapNo");
        map_->tap(start);
    }
}

// --- the chapter's controls ------------------------------------------------------------------------------

void CampaignMap::addControls(const Value& reply) {
    if (!isEventRunning_) addSwipe();
    choice_ = Group::make(controls_);
    // The new dial starts from the rotation the old one reported, so it doesn't jump when the
    // chapter changes.
    dial_ = std::make_unique<ChapterDial>(
        Group::make(choice_), reply["newChapNo"].whole(), map_->number(), dialRotation_,
        [this](int chapter, double rotation) { changeChapter(chapter, rotation); });
    title_ = Group::make(choice_);
    addTitle();
    // The arrows come once the title has settled; until then setScreen has to do without them.
    tweenFrom(title_, {.time = 300, .y = 5, .alpha = 0, .onEnd = [this] { addArrows(); }});
}

void CampaignMap::addTitle() {
    title_->clear();
    std::string words = chapterName_;
    // On the second of several screens, 第3章 reads 第3章-2.
    if (map_->screens() > 1) words += "-" + std::to_string(screenNo_);
    fitWords(newLabel(title_, words, 198, 400, 14), 110);
}

void CampaignMap::addArrows() {
    // One picture serves both sides, turned by 180 degrees for the step forward. A press reads
    // screenNo_ when it happens, not when the arrow is made.
    auto add = [this](double x, double sway, int step) {
        auto arrow = setImage(choice_, "image/ui/map/map_arrow.png", x, 240, 0.5);
        if (step > 0) arrow->rotation = 180;
        repeatMotionB(arrow, 1200, {.x = x + sway});
        Push(arrow, [=, this](PressEvent&) { setScreen(screenNo_ + step); });
        return arrow;
    };
    leftArrow_ = add(17, -5, -1);
    rightArrow_ = add(screenWidth - 17, 5, 1);
    // The screen is the same, so nothing moves; this hides the arrow that leads nowhere.
    setScreen(screenNo_);
}

void CampaignMap::setScreen(int screen) {
    // The callers don't check the range: on screen 1 a swipe to the right asks for 0 and ends
    // here.
    if (screen < 1 || screen > map_->screens()) return;
    if (screen != screenNo_) map_->showScreen(screen, true);
    screenNo_ = screen;
    addTitle();
    // A swipe can come in the 300 ms before the arrows exist. Both are made together, so asking
    // for the left one is enough.
    if (!alive(leftArrow_)) return;
    leftArrow_->visible = screen > 1;
    rightArrow_->visible = screen < map_->screens();
}

void CampaignMap::addSwipe() {
    constexpr double least = 30;
    auto area = Rectangle::make(chapter_, 0, 0, screenWidth, screenHeight, {0, 0, 0, 1});
    area->onTouch = [this](TouchEvent& event) {
        double dx = event.x - event.xStart, dy = event.y - event.yStart;
        // At least 30 sideways and less than 30 up or down: a dx of -40 with a dy of 10 shows the
        // next screen, a dx of 40 the one before.
        if (event.phase == TouchEvent::Phase::ended && std::abs(dx) >= least && std::abs(dy) < least)
            setScreen(screenNo_ + (dx < 0 ? 1 : -1));
        return false;
    };
}

void CampaignMap::changeChapter(int chapter, double rotation) {
    dialRotation_ = rotation;
    // Both name places of the chapter that is being left and would misdirect the new one.
    for (const char* key : {"lastMapNo", "startMapNo"})
        post_.remove(key);
    // The darkness lies in flash_, since draw may delete chapter_ while it lasts. It is deepest
    // halfway through the 777 ms, and load doesn't wait for it.
    auto night = Rectangle::make(flash_, 0, 0, screenWidth, screenHeight, black);
    night->alpha = 0;
    tweenTo(night,
            {.time = 777, .ease = Ease::thereAndBack, .alpha = 1, .onEnd = [night] { night->remove(); }});
    load(chapter);
}

// Where the chapters are chosen, the list of stages has its window and the guide his say.
void CampaignMap::showBeneathList(bool isShown) const {
    backButton_->visible = isShown;
    for (const auto& each : {choice_, hint_})
        if (each) each->visible = isShown;
}

// Whoever is still learning follows the arrow.
void CampaignMap::addHint() {
    controls_->visible = false;
    hint_ = Group::make(chapter_);
    auto bar = makeGeneralWindow(hint_, screenWidth / 2, screenHeight - setting().FOOTER_HEIGHT - 35,
                                 {.width = 270, .height = 25, .fill = umber(220)});
    bool isAlone = loadHerosData().size() < 2;
    newLabel(bar, isAlone ? "矢印の所にいこう！" : "やじるしのところにいこう", 0, 0, 14);
    if (!isAlone) {
        auto guide = makeNaviChara(bar, "tips", 39);
        guide->x = 120;
        guide->xScale *= 0.8;
        guide->yScale *= 0.8;
    }
    if (!checkTutorial(true).mapView) bgGroup->alpha = 0;
    gm.nowLoading->playFunc();
    // The loading sign is stopped first, even if the screen has been left meanwhile. The copied
    // visit then decides whether the members may still be used.
    after(500, nobody, [this, visit = visit] {
        gameMaster().nowLoading->stopFunc();
        if (visit->ended()) return;
        checkTutorial();
        if (map_->number() == 1) teachOnMap(map_->next(), hint_);
    });
}

// --- places ----------------------------------------------------------------------------------------------

void CampaignMap::tap(const MapNode& node) {
    // The event goes first, so it runs even at a place that is closed or spent.
    if (event_ && event_->node == node.no) return run(*std::exchange(event_, {}));
    if (!node.isOpen || node.isSpent) return;
    if (node.isSingle) {
        gm.setView("mode_set_party", PartyPost{"campaign", node.record}.list());
        return;
    }
    askForStages(node);
}

void CampaignMap::askForStages(const MapNode& node) {
    gm.nowLoading->playFunc();
    getDBdata(scriptURL("main_campaign.php"), command("info", {{"no", node.no}}),
              [this, node, visit = visit](const ReplyEvent& event) {
                  gameMaster().nowLoading->stopFunc();
                  if (!visit->ended()) showStages(node, event);
              });
}

void CampaignMap::showStages(const MapNode& node, const ReplyEvent& event) {
    // Looked for in the raw text before isAnswered() is asked, so a place without playable stages
    // gets its own notice and not the one about the connection.
    if (event.response.find("no open") != std::string::npos) return makeNotice("遊べるステージがありません");
    if (!event.isAnswered()) return makeNotice("通信エラーが発生しました");
    const Value& reply = event.reply;
    if (reply["list"].empty()) return makeNotice(getTextData(270003));
    // Good for one opening; 0 means that no stage is chosen by itself.
    int chosen = post_["startStageNo"].whole();
    post_.remove("startStageNo");
    showBeneathList(false);
    stages_->open(node, reply, chosen);
}

void CampaignMap::run(MapEvent event) {
    isEventRunning_ = true;
    // Noted before it runs: if the server offers the same number after the reload, lookForEvent
    // drops it.
    eventRun_ = event.no;
    runMapEvent(
        *this, *map_, std::move(event),
        [this](int node) {
            // The tap opens the node now; the number in post_ lets the next draw tap it as well.
            post_.set("startMapNo", node);
            map_->tap(node);
        },
        [this] { load(map_->number()); });
}

}  // namespace

std::unique_ptr<View> makeCampaignMap() { return std::make_unique<CampaignMap>(); }
