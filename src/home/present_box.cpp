/*
 * Shows the presents that wait for the player, or those he took before, and lets him take one or
 * all. One member, the mode, decides what is asked of the server and how the answer is drawn; it
 * is set before the request goes out, because show() reads it when the answer arrives. Each answer
 * builds the page from nothing. After a receipt the goods are stored, a popup lists them, and its
 * callback asks for the list again, so the page follows the server and not a count of its own.
 * Requests and buttons hold a bare `this`: the object must outlive them.
 */
#include "home/present_box.h"

#include "engine/tween.h"
#include "home/goods_windows.h"
#include "home/present.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/services.h"
#include "shell/shields.h"
#include "ui/general_button.h"
#include "ui/menu.h"
#include "ui/notice.h"
#include "ui/panel_texts.h"
#include "ui/popup.h"
#include "ui/title.h"

namespace {

constexpr double rowWidth = screenWidth - 60;
constexpr double slidingRows = 7;  // that come in from the side, one after another

// An empty box comes as `none`, or as `info: none`.
std::string refusalOf(Value reply) {
    // Works on its own copy of the answer: the first form is turned into the second, so one table
    // of texts serves both.
    if (reply.has("none")) reply.set("info", "none");
    return refusalText(reply, {{"open", "すでに受け取り済みです"}, {"none", "プレゼントがありません"}});
}

// The row starts 20 to the right and faint. The first takes 100 ms, the seventh 700 ms, and since
// they share one delay they settle from top to bottom.
void slideIn(const Ref<Group>& row, std::size_t index) {
    tweenFrom(row, {.time = 100 + 100 * double(index),
                    .delay = 150,
                    .ease = Ease::outBack,
                    .x = row->x + 20,
                    .alpha = 0.25});
}

}  // namespace

PresentBox::PresentBox(HomeScreen& home, std::function<void()> onReceived)
    : home_(home), onReceived_(std::move(onReceived)) {}

void PresentBox::open() {
    // Back to the waiting ones, whatever was looked at last time: the mode outlives the page.
    mode_ = Mode::waiting;
    home_.ask("present.php", command("check"), [this](const Value& reply) { show(reply); },
              {.onRefusal = [](const Value&) { makeNotice("通信エラー"); }});
}

// With `closes` the answer isn't drawn: the page is taken away once it has come, and until then
// the old one stays.
void PresentBox::reload(Mode mode, bool closes) {
    mode_ = mode;
    home_.ask("present.php", command(mode == Mode::history ? "history" : "check"),
              [=, this](const Value& reply) { closes ? del(box_) : show(reply); });
}

void PresentBox::show(const Value& reply) {
    // The old page goes only now, with the new data at hand, so there is no empty screen while the
    // server is asked.
    del(box_);
    box_ = Group::make(home_.windows());
    addPageGround(box_);
    setImage(box_, "image/ui/title/band.png", 160, 54, 0.5);
    setImage(box_, "image/ui/crusade/drop_detail.png", 160, 82, 0.5);
    newLabel(box_, mode_ == Mode::history ? "プレゼント受け取り履歴" : "プレゼント", 160, 82, 18);
    list_ = RowList::make(box_, {.area = {160, 100, screenWidth - 28, 285}, .rowHeight = 50, .foot = 80});
    // Set around fillList alone: rows made during the call slide in, rows made later by scrolling
    // find it false.
    isEntering_ = true;
    auto presents = presentsOf(reply);
    // Asked before the list is moved away below; afterwards `presents` could no longer tell.
    bool isAny = !presents.empty();
    if (!isAny && mode_ == Mode::waiting) setImage(box_, "image/ui/base/present_none.png", 160, 250, 0.5);
    fillList(
        list_, std::move(presents),
        [this](const Ref<Group>& row, const Present& present, std::size_t i) { showRow(row, present, i); });
    isEntering_ = false;
    addNote(reply);
    addButtons(isAny);
}

void PresentBox::addButtons(bool isAnyWaiting) {
    bool isHistory = mode_ == Mode::history;
    auto mode = makeGeneralButton(box_, "image/ui/button/button_y.png", screenWidth - 30, 50,
                                  isHistory ? "未受取" : "履歴");
    Push(mode, [this](PressEvent&) { flipMode(); });
    setTitle(box_, "present");
    setBackButton(box_, [this](PressEvent&) { del(box_); });
    // The past can't be received, so the history has no button for all.
    if (isHistory) return;
    auto all = makeGeneralButton(box_, "image/ui/button/button_y.png", 160, 403, "一括受取");
    // With nothing waiting the button is shown in its changed look.
    if (!isAnyWaiting) all->changeEffect();
    Push(all, [this](PressEvent&) { receive({}); });
}

// Two notes of the waiting list are joined, with a line break only if both are there. A note on
// the history takes the place of both. With no text at all the foot stays empty.
void PresentBox::addNote(const Value& reply) {
    std::string note = reply["pretext"].text(""), second = reply["deltext"].text("");
    if (!note.empty() && !second.empty()) note += "\n";
    note += second;
    if (std::string history = reply["histext"].text(""); !history.empty()) note = history;
    if (note.empty()) return;
    auto text =
        newText(list_->foot(), note, 0, 0, {.size = 12, .color = Color{230, 230, 230}, .width = rowWidth});
    // Centred before it is placed, then hung 10 below the top of the list's foot.
    text->centreLines();
    placeTop(text, 10);
}

// Draws one row in either mode. The history leaves out the time limit and the button, so the date
// can move from 95 to 140, into the room the button would take.
void PresentBox::showRow(const Ref<Group>& row, const Present& present, std::size_t index) {
    bool isHistory = mode_ == Mode::history;
    auto body = Group::make(row);
    body->xScale = body->yScale = 0.9;
    auto base = setImage(body, "image/ui/base/present.png", 0, 0, 0.5);
    addGoodsIcon(body, present.goods, -122, 0, 40, present.goods.qty);
    leftText(body, present.name(), -92, -11, 12, tone::ink, 105);
    leftText(body, present.text, -92, 8, 11, tone::ink, 185);
    if (game.DEVELOPER == 1) leftText(body, std::to_string(present.id), -95, 17, 8, {70, 70, 70});
    rightText(body, present.getTime, isHistory ? 140 : 95, -13, 8);
    if (!isHistory) {
        rightText(body, present.viewlimit, 95, -4, 8);
        auto button = setImage(body, "image/ui/button/kobetsu_get.png", 0, 0, 0.5);
        placeRight(button, base->shownWidth() / 2 - 4);
        // The id is copied into the tap, not the present, which is a reference into the list's
        // data.
        Push(button, [this, id = present.id](PressEvent&) { receive(id); });
    }
    // A later row would be slow to arrive: the twentieth would need two seconds.
    if (isEntering_ && double(index) < slidingRows) slideIn(row, index);
}

// The mode on the page's button is the one this leads to, not the one now shown.
void PresentBox::flipMode() { reload(mode_ == Mode::waiting ? Mode::history : Mode::waiting); }

// Without an id everything is asked for, with one just that present. The lambda keeps `id` only to
// tell the two apart when the answer has come.
void PresentBox::receive(std::optional<int> id) {
    home_.ask("present.php", id ? command("get", {{"pid", *id}}) : command("allget"),
              [this, id](const Value& reply) { showReceived(reply, !id); },
              {.keep = keepReceived,
               .onRefusal = [](const Value& reply) { makeNotice(refusalOf(reply)); },
               .isDeed = true});
}

// The caller is told and the top line refreshed before the popup opens, so what lies behind it
// already shows the new amounts.
void PresentBox::showReceived(const Value& reply, bool all) {
    onReceived_();
    setTopValue();
    auto goods = receivedOf(reply);
    // Up to three lines fit the low window; a fourth needs the high one.
    double height = goods.size() > 3 ? 250 : 150;
    // Runs from the popup: after "all" the reload closes the box, after a single present it shows
    // what still waits.
    makeGoodsPopup("プレゼント受け取り", std::move(goods), height, [this, all] {
        callIf(home_.makePlayerStatus);
        reload(Mode::waiting, all);
    });
}
