#include "windows/stage_skip.h"

#include "engine/clock.h"
#include "engine/tween.h"
#include "server/ask.h"
#include "server/loaders.h"
#include "server/local_store.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/scroll_view.h"
#include "shell/shields.h"
#include "shell/sound_effects.h"
#include "shell/text_helpers.h"
#include "shell/view.h"
#include "shell/words.h"
#include "text/rvt_text_data.h"
#include "ui/item_thumb.h"
#include "ui/label.h"
#include "ui/menu.h"
#include "ui/notice.h"
#include "ui/panel_texts.h"
#include "ui/tap_mark.h"
#include "ui/unlock_toast.h"
#include "ui/window.h"
#include "windows/level_up.h"

namespace {

constexpr int ticket = 29010001;
constexpr double width = 270, height = 300, middleY = 220, top = middleY - height / 2;

const ReasonTexts reasons = {{"star", "★★★獲得で\nスキップ出来るようになります"},
                             {"ticket", "スキップチケットが足りません"},
                             {"cnt", "挑戦回数がありません"},
                             {"stamina", "スタミナが足りません"}};

// The result: one run after another, and closed by a tap when all have been shown.
class SkipResult : public std::enable_shared_from_this<SkipResult> {
public:
    SkipResult(const Value& reply, std::function<void(int)> onDone)
        : reply_(reply), onDone_(std::move(onDone)) {}
    void open();

private:
    void showRun();
    void showDrop(std::vector<std::pair<int, int>> drops, std::size_t next);
    void endRun(double used);
    void close();

    const Value reply_;
    const std::function<void(int)> onDone_;
    Ref<Group> result_, runs_;
    Ref<ScrollView> scroll_;
    std::size_t run_ = 0;
    double y_ = 42;  // of the present run, from the window's upper edge
    bool isClosable_ = false;
};

void SkipResult::open() {
    result_ = Group::make(gameMaster().front_message);
    auto cover = Rectangle::make(result_, 0, 0, screenWidth, screenHeight, {10, 10, 10, 200});
    touchOff(cover);
    makeGeneralWindow(result_, 160, middleY, {.width = width, .height = height});
    auto masked = Group::make(result_);
    runs_ = Group::make(masked, 160, top);
    scroll_ = ScrollView::set({.group = runs_,
                               .maskGroup = masked,
                               .controlRect = {160, top, width, height},
                               .scroll = ScrollView::normalBar(),
                               .range = 0});
    auto touch = Rectangle::make(result_, 0, 0, screenWidth, screenHeight, {0, 0, 0, 1});
    touch->onTap = [self = shared_from_this()](TouchEvent&) {
        if (self->isClosable_) self->close();
        return true;
    };
    auto heading = Group::make(result_, 160, top);
    setImage(heading, "image/ui/general/base_1.png", 0, 0, 0.4)->yScale = 0.34;
    newText(heading, getTextData(90027), 0, 0, {.size = 14, .color = tone::ink});
    tweenFrom(heading, {.time = 300,
                        .ease = Ease::outSine,
                        .xScale = 0.1,
                        .yScale = 0.1,
                        .onEnd = [self = shared_from_this()] { self->showRun(); }});
}

void SkipResult::showRun() {
    if (run_ == reply_["list"].size()) {
        isClosable_ = true;
        return addTapMark(result_, 160, top + height - 14);
    }
    const Value& run = reply_["list"][run_++];
    double beyond = std::max(0.0, y_ - 140);
    scroll_->setViewHeight(beyond);
    scroll_->setYpos(beyond, 800);
    auto bar = setImage(runs_, "image/ui/general/red_bar.png", 0, y_, 0.4);
    bar->yScale = 0.25;
    bar->alpha = 0.6;
    newText(runs_, getTextData(90028, {std::to_string(run_)}), 0, y_, {.size = 12, .color = white});
    scaleToWidth(setImage(runs_, "image/ui/result/icon_exp.png", -100, y_ + 22), 24);
    placeLeft(newText(runs_, "+" + run["exp"].text("0"), 0, y_ + 22, {.size = 12, .color = white}), -84);
    scaleToWidth(setImage(runs_, "image/ui/general/icon_gold.png", 30, y_ + 22), 18);
    placeLeft(newText(runs_, number_format(run["gold"].num(0)), 0, y_ + 22, {.size = 12, .color = white}),
              44);

    std::vector<std::pair<int, int>> drops;
    for (const auto& [item, qty] : run["drop"].members())
        drops.emplace_back(int(parseNumber(item).value_or(0)), qty.whole());
    if (!drops.empty())
        return void(after(250, result_, [=, self = shared_from_this()] { self->showDrop(drops, 0); }));
    auto nothing = newText(runs_, getTextData(90029), 0, y_ + 55, {.size = 12, .color = white});
    tweenFrom(nothing, {.time = 600,
                        .ease = Ease::outBack,
                        .xScale = 0.01,
                        .yScale = 0.01,
                        .onEnd = [self = shared_from_this()] { self->endRun(100); }});
}

void SkipResult::showDrop(std::vector<std::pair<int, int>> drops, std::size_t next) {
    constexpr std::size_t inLine = 5;
    if (next == drops.size())
        return void(after(200, result_, [=, self = shared_from_this()] {
            self->endRun(drops.size() > inLine ? 150 : 100);
        }));
    bool isFirstLine = next < inLine;
    auto [no, qty] = drops[next];
    auto item = makeItemThum(runs_, -90 + 45.0 * double(isFirstLine ? next : next - inLine),
                             y_ + (isFirstLine ? 55 : 100), no, {.qty = double(qty)});
    double size = 40 / item->getWidth();
    item->xScale = item->yScale = size;
    gameMaster().sound->play("sound/touch.wav");
    tweenFrom(item, {.time = 200,
                     .ease = Ease::outBack,
                     .xScale = 0.01,
                     .yScale = 0.01,
                     .onEnd = [=, self = shared_from_this()] { self->showDrop(drops, next + 1); }});
}

void SkipResult::endRun(double used) {
    y_ += used;
    showRun();
}

void SkipResult::close() {
    del(result_);
    makeLevelUpView(reply_);
    onDone_(ownedCount(ticket));
}

void keep(const Value& reply, int tickets) {
    takeLevelUp(reply);
    if (!reply.has("list")) return localDBreload("items", {}, false);  // nobody knows what came of it
    for (const Value& run : reply["list"].items())
        for (const auto& [item, qty] : run["drop"].members())
            addItem(int(parseNumber(item).value_or(0)), qty.whole());
    addItem(ticket, -tickets);
}

}  // namespace

void runSkipCamp(View& view, int stage, int tickets, std::function<void(int newQty)> onDone) {
    std::string request = "mid@" + std::to_string(game.AID) + "&cid@" + std::to_string(stage) + "&ctime@" +
                          std::to_string(tickets);
    ask(view.visit, "proc_campaign_raid.php", request,
        [=](const Value& reply) {
            if (reply["rareShop"].whole() == 1) makeRareShopView("rareshop");
            setTopValue();
            std::make_shared<SkipResult>(reply, onDone)->open();
        },
        {.keep = [tickets](const Value& reply) { keep(reply, tickets); },
         .reasons = reasons,
         .isDeed = true});
}
