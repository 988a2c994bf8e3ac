/*
 * Puts up a short message with two buttons, one to dismiss it and one that opens a larger window
 * with a page for each level. Both windows live in the front message layer and clear it before
 * they are built, so one replaces the other. The larger window draws its frame at once, and two
 * independent requests fill in the player's standing and the text of the page. Its object has no
 * owner but the callbacks, which hold shared pointers to it, so it has to be made with
 * make_shared.
 */
#include "shop/vip_sales.h"

#include "server/ask.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/scroll_view.h"
#include "shell/shields.h"
#include "shell/view.h"
#include "shop/gem_shop.h"
#include "text/rvt_text_data.h"
#include "ui/gauge.h"
#include "ui/general_button.h"
#include "ui/popup.h"
#include "ui/push.h"
#include "ui/title.h"
#include "ui/window.h"

namespace {

constexpr double middle = screenWidth / 2;
// Bounds the buttons that turn the pages, and the level that the status line names as the next.
constexpr int highest = 15;

Ref<GeneralButton> addButton(const Ref<Group>& parent, const std::string& label, double x, double y,
                             double scaleX, PressAction action) {
    auto button = makeGeneralButton(parent, "image/ui/button/button_y.png", x, y, label, {.scaleX = scaleX});
    Push(button, std::move(action));
    return button;
}

// A page for each level, and where the player stands.
class VipPages : public std::enable_shared_from_this<VipPages> {
public:
    explicit VipPages(View& view) : view_(view) {}

    void open(int level);

private:
    static constexpr double centre = 240, width = 300, height = 415, top = centre - height / 2;

    void showStatus(const Value& reply);
    void turnTo(int level);
    void showMerits(const Value& reply);

    View& view_;
    Ref<Group> holder_, page_;
};

void VipPages::open(int level) {
    const Ref<Group>& messages = view_.gm.front_message;
    messages->clear();
    holder_ = Group::make(messages);
    addVeil(holder_);
    touchOff(makeGeneralWindow(holder_, middle, centre, {.width = width, .height = height}));
    setImage(holder_, "image/ui/gem_shop/title.png", middle, top + 24, 0.5);
    newLabel(holder_, getTextData(600023), middle, top + 24, 16);
    scaleToWidth(setImage(holder_, "image/ui/general/icon_gem.png", middle - 70, top + 24), 24);
    setCloseButton(holder_, middle + width / 2 - 5, top + 5, [messages] { messages->clear(); });
    // The shop lies beneath these pages, which make room for it meanwhile.
    addButton(holder_, getTextData(600024), middle + 85, top + 57, 0.8,
              [&view = view_, holder = holder_](PressEvent&) {
                  // The window is hidden and not removed, so the same page and status come back
                  // without new requests.
                  holder->visible = false;
                  makeGemChargeView(view, [holder] { holder->visible = true; });
              });
    turnTo(level);
    // This reply and that of the page may come in either order: the status is drawn into the
    // holder, the merits into the page.
    ask(view_.visit, "gemshop.php", command("check"),
        [self = shared_from_this()](const Value& reply) { self->showStatus(reply); });
}

void VipPages::showStatus(const Value& reply) {
    // The player may have closed the window before the reply came.
    if (!alive(holder_)) return;
    int level = reply["vipLevel"].whole(1);
    // `vipNext` is what is still missing, not the goal itself: 300 points with 200 to go fill the
    // gauge to 300 of 500.
    double points = reply["vipPoint"].num(0), next = reply["vipNext"].num(0), whole = points + next;
    placeLeft(newLabel(holder_, "VIP" + std::to_string(level), 0, top + 57, 15), middle - width / 2 + 18);
    updateImgGauge(makeImgGauge(holder_, middle, top + 82, 182, 15, "gem_shop"), points, whole);
    newLabel(holder_, numberText(points) + "/" + numberText(whole), middle, top + 82, 11);
    // With nothing left to gain, a text without numbers takes over. The cap keeps level 15 from
    // announcing a level 16.
    std::string words =
        next > 0 ? getTextData(600021, {std::to_string(std::min(level + 1, highest)), numberText(next)})
                 : getTextData(600022);
    newText(holder_, words, middle, top + 99, {.size = 11, .color = white});
}

void VipPages::turnTo(int level) {
    del(page_);
    page_ = Group::make(holder_);
    double y = top + height - 24;
    // The buttons belong to the page and are made anew with it, so level 1 has no way back and
    // level 15 no way on.
    auto addTurn = [&](int to, double x) {
        addButton(page_, getTextData(600026, {std::to_string(to)}), x, y, 0.5,
                  [self = shared_from_this(), to](PressEvent&) { self->turnTo(to); });
    };
    if (level > 1) addTurn(level - 1, middle - 95);
    if (level < highest) addTurn(level + 1, middle + 95);
    // The callback keeps the page it asked for. If the player has turned on by then, that page is
    // dead and the reply is dropped, so the merits of level 3 can't land on the page of level 4.
    ask(view_.visit, "merit.php", "viplv@" + std::to_string(level) + "&mid@" + std::to_string(game.AID),
        [self = shared_from_this(), page = page_](const Value& reply) {
            if (alive(page)) self->showMerits(reply);
        });
}

void VipPages::showMerits(const Value& reply) {
    auto masked = Group::make(page_), text = Group::make(masked, middle, top + 112);
    auto heading = newText(text, "-- " + getTextData(600025, {reply["lv"].text("")}) + " --", 0, 0,
                           {.size = 14, .color = white});
    placeTop(heading, 4);
    auto words = newText(text, reply["text"].text(""), 0, 0, {.size = 12, .color = white, .width = 280});
    placeTop(words, 30);
    // The scrolling area ends at top + 367, which is 24 above the middle of the buttons that turn
    // the page.
    ScrollView::set({.group = text,
                     .maskGroup = masked,
                     .controlRect = {middle, top + 112, width, 255},
                     .scroll = ScrollView::normalBar()});
}

}  // namespace

void makeVipSales(View& view, const std::string& message, int level) {
    constexpr double centre = screenHeight / 2 - 20, width = 260, height = 150;
    const Ref<Group>& messages = view.gm.front_message;
    messages->clear();
    auto holder = Group::make(messages);
    addVeil(holder);
    // Only this inner group is handed to popupWindow; the veil lies in the holder and goes when
    // the layer of messages is cleared.
    auto layer = Group::make(holder);
    makeGeneralWindow(layer, middle, centre, {.width = width, .height = height});
    newText(layer, message, middle, centre - 18, {.size = 13.5, .color = white, .width = 235});
    addButton(layer, getTextData(10031), middle - 62, centre + 48, 0.65, [=](PressEvent&) {
        popupWindow(layer, nullptr, middle, centre, 250, Popping::del, [messages] { messages->clear(); });
    });
    // The view is held by reference, here and in the pages, so it must outlive both windows.
    addButton(layer, getTextData(600020, {std::to_string(level)}), middle + 55, centre + 48, 0.85,
              [&view, level](PressEvent&) { std::make_shared<VipPages>(view)->open(level); });
    popupWindow(layer, nullptr, middle, centre, 250, Popping::set);
}
