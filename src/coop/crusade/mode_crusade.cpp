// mode_crusade: five stages outside the town, each a road of fights and chests. Wounds stay until the stage
// is begun anew.
#include "coop/crusade/coin_panel.h"
#include "coop/crusade/crusade_guide.h"
#include "coop/crusade/node_panel.h"
#include "coop/crusade/node_strip.h"
#include "coop/crusade/retry_popup.h"
#include "coop/crusade/stage_choice.h"
#include "coop/crusade/treasure.h"
#include "engine/tween.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/leaving.h"
#include "shell/screen_pages.h"
#include "shell/setting.h"
#include "ui/help_view.h"
#include "ui/label.h"
#include "ui/main_screen.h"
#include "ui/message.h"
#include "ui/notice.h"
#include "ui/title.h"

namespace {

constexpr const char* script = "main_crusade.php";

// Two pages share this screen, the choice of a stage and the road of the one in progress. Each
// load method asks the server first and hands over to the other if the answer belongs there: map 0
// leads to loadStages, a higher one to loadMap.
class Crusade final : public MainScreen {
public:
    Crusade() : MainScreen({.tab = "crusade", .music = "crusade", .ground = ""}) {}

    void open(const Value& post) override;

private:
    Ref<Group> turnPage(const std::string& ground);
    void addHelp(double y);
    void addCoinPanel(const CrusadeState& state);

    void loadStages();
    void showStages(const Value& reply);
    void choose(int map, const std::string& name);
    void begin(int map, const std::string& name);

    void loadMap();
    void showMap(const CrusadeRun& run);
    void addFrame(const CrusadeRun& run);

    Ref<Group> ground_, page_;
    // Set when begin gives up waiting, and used up by the next refusal in choose.
    bool mayHaveBegun_ = false;  // a stage, whose answer got lost
};

void Crusade::open(const Value& post) {
    ground_ = Group::make(bgGroup);
    ground_->toBack();  // beneath the plate of the footer
    // Marks that nothing is drawn yet; only then does a refusal in loadMap leave the screen.
    page_ = nullptr;
    post["phase"].whole() == CrusadePage::map ? loadMap() : loadStages();
}

// Called only once an answer is there, so the old page stays up while a request runs. Windows,
// background and page are cleared before the new group is made.
Ref<Group> Crusade::turnPage(const std::string& ground) {
    windows()->clear();
    ground_->clear();
    del(page_);
    setImage(ground_, "image/ui/bg/" + ground + ".png", screenWidth / 2, screenHeight / 2, 0.5);
    return page_ = Group::make(listGroup);
}

void Crusade::addHelp(double y) {
    auto button = setImage(page_, "image/ui/button/help_bt.png", 0, y, 0.5);
    placeRight(button, screenWidth - 4);
    tweenFrom(button, {.time = 300, .delay = 50, .ease = Ease::outBack, .xScale = 0.4, .yScale = 0.4});
    Push(button, [](PressEvent&) { makeHelpView("crusade"); });
}

void Crusade::addCoinPanel(const CrusadeState& state) {
    // The state is copied into the callback, since the caller's own is gone by the time the button
    // is pressed.
    showCoinPanel(page_, state, [=, this] { askToRetry(*this, state); });
}

// --- the choice of a stage -------------------------------------------------------------------------------

void Crusade::loadStages() {
    ask(script, command("mapcheck"), [this](const Value& reply) {
        if (!reply.has("state")) return;
        reply["state"]["map"].whole() > 0 ? loadMap() : showStages(reply);
    });
}

void Crusade::showStages(const Value& reply) {
    auto state = CrusadeState::of(reply["state"]);
    turnPage("crusade");
    setTitle(page_, "討伐依頼", {.plate = "red"});
    showStageChoice(page_, state, reply["stage"],
                    {.onChoose = [this](int map, const std::string& name) { choose(map, name); },
                     .onDrops = [this](int map) { showDropList(*this, map); }});
    addCoinPanel(state);
    addHelp(50);
    setBackButton(page_, [this](PressEvent&) { gm.setView("mode_kingdom"); });
    // The guide leads straight into begin, without the question that choose asks; the road page
    // that follows tells the second half.
    if (isCrusadeNew()) showStageGuide([this] { begin(1, "ステージ1"); });
}

// The server's own words come first; the built sentence serves a reply without any.
void tellClosed(const Value& reply, const std::string& name) {
    makeNotice(reply["messe"].text("現在" + name + "には行けません"));
}

// With check 1 the server is asked whether the stage may be begun; begin repeats the command with
// check 0 once the player has said yes.
void Crusade::choose(int map, const std::string& name) {
    ask(script, command("mapdecide", {{"map", map}, {"check", 1}}),
        [=, this](const Value& reply) {
            showAlert(messageOf(reply, name + "に挑みますか？"), {"はい", "いいえ"}, [=, this](int selected) {
                if (selected == 0) begin(map, name);
            });
        },
        {.onRefusal = [=, this](const Value& reply) {
            // After a lost answer, a refusal may mean that the stage is already running, so
            // loadMap finds out: map 2 shows the road, map 0 leads back to the stages. exchange
            // clears the mark, so the next refusal is told in words.
            std::exchange(mayHaveBegun_, false) ? loadMap() : tellClosed(reply, name);
        }});
}

// The reply is used only for its words; the road itself comes from a fresh loadMap.
void Crusade::begin(int map, const std::string& name) {
    ask(script, command("mapdecide", {{"map", map}, {"check", 0}}),
        [this](const Value& reply) {
            if (std::string words = reply["messe"].text(""); !words.empty()) makeNotice(words);
            loadMap();
        },
        {.onRefusal = [=](const Value& reply) { tellClosed(reply, name); },
         .onGiveUp = [this] { mayHaveBegun_ = true; },
         .isDeed = true});
}

// --- the road of a stage ---------------------------------------------------------------------------------

void Crusade::loadMap() {
    ask(script, command("check"), [this](const Value& reply) {
        if (!reply.has("state")) {
            makeNotice(refusalText(reply));
            if (!page_) leaveFor("mode_kingdom");
            return;
        }
        auto run = CrusadeRun::of(reply);
        run.state.map > 0 ? showMap(run) : loadStages();
    });
}

void Crusade::showMap(const CrusadeRun& run) {
    turnPage("crusade_standby");
    showNodeStrip(page_, run);
    // openTreasure gets loadMap to call back, so strip, panel and frame are built from the
    // server's new state instead of being altered here.
    showNodePanel(*this, page_, run, [this] { openTreasure(*this, [this] { loadMap(); }); });
    addFrame(run);
    addCoinPanel(run.state);
    if (isCrusadeNew()) showRoadGuide();
}

std::string labelOf(const CrusadeRun& run) {
    if (run.state.isCleared()) return "CLEAR";
    const CrusadeNode* node = run.current();
    // Two nodes share one number: no 1, 3 and 5 give BATTLE 1, 2 and 3, which suits a road with
    // chests at the even places.
    return node && node->type == "treasure" ? "宝箱 獲得！"
                                            : "BATTLE " + std::to_string((run.state.no + 1) / 2);
}

void Crusade::addFrame(const CrusadeRun& run) {
    setTitle(page_, "ステージ" + std::to_string(run.state.map), {.plate = "red"});
    // Measured from the header's height, so the label and the chest button move along with it.
    double y = setting().HEADER_HEIGHT + 45;
    setImage(page_, "image/ui/crusade/battle_textbase.png", screenWidth / 2, y, 0.5);
    newLabel(page_, labelOf(run), screenWidth / 2, y, 14);
    addHelp(52);
    auto drops = setImage(page_, "image/ui/crusade/chest_bt.png", 0, y + 10, 0.5);
    placeRight(drops, screenWidth - 2);
    Push(drops, [this, map = run.state.map](PressEvent&) { showDropList(*this, map); });
    setBackButton(page_, [this](PressEvent&) { gm.setView("mode_kingdom"); })->y -= 3;
}

}  // namespace

std::unique_ptr<View> makeCrusade() { return std::make_unique<Crusade>(); }
