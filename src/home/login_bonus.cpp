/*
 * Asks the server for a gift calendar after a short pause and shows it with one cell for each day
 * in the reply. If the reply has a "present", a band with that gift follows over the calendar
 * after a second pause. loginBonusWindow asks, show builds the window with addHead and addDays,
 * and showBand makes the band. Closing a calendar that brought a gift runs onGranted_ first and
 * then the caller's onClose, so what follows waits until the player has closed the window.
 */
#include "home/login_bonus.h"

#include "engine/tween.h"
#include "home/goods.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/now_loading.h"
#include "shell/services.h"
#include "shell/setting.h"
#include "shell/shields.h"
#include "shell/sound_effects.h"
#include "ui/item_thumb.h"
#include "ui/label.h"
#include "ui/notice.h"
#include "ui/popup.h"
#include "ui/push.h"
#include "ui/row_list.h"
#include "ui/title.h"
#include "ui/waiting_plate.h"
#include "ui/window.h"

namespace {

constexpr double pauseBefore = 600;  // ms: the screen is seen first, then the window, then the band
constexpr double windowWidth = 290, gridWidth = windowWidth - 50;
// Twenty days fill four rows of five; from the twenty-first on the list gets a scroll bar.
constexpr int columns = 5, mostWithoutScrolling = 20;
// (290 - 50) / 5 makes a cell 48 wide, and addDays uses the same number as the height of a row.
constexpr double cell = gridWidth / columns;

// A reply with month 5 gives "5月 ログインボーナス". One without a month brings its own name, or gets the
// plain word.
std::string titleOf(const Value& reply) {
    if (reply.has("month")) return reply["month"].text("") + "月 ログインボーナス";
    return reply["name"].text("ログインボーナス");
}

std::string nameAndNumber(const Goods& goods) { return goods.name() + " ×" + numberText(goods.qty); }

// Under the overlay, so that nothing can be tapped meanwhile.
void afterPause(const Owner& owner, std::function<void()> action) {
    // Nothing here stops the overlay again. The action has to lead to its end, as the one in show
    // does before it calls showBand.
    gameMaster().nowLoading->playFunc();
    after(pauseBefore, owner, std::move(action));
}

// Things are added from back to front: plate, icon, number, then for a collected day the dark
// cover and the check mark over it all.
void addDay(const Ref<Group>& place, const Value& day, bool isCollected) {
    Goods goods = Goods::of(day);
    auto base = setImage(place, "image/ui/login/item_base.png");
    scaleToWidth(base, cell);
    addGoodsIcon(place, goods, 0, 0, cell - 10);
    // In a cell of 48 the number's right edge is at 19 and its middle at -14, counted from the
    // cell's middle.
    placeRight(newLabel(place, "×" + numberText(goods.qty), 0, 10 - cell / 2, 10), cell / 2 - 5);
    base->onTap = [goods](TouchEvent&) {
        makeNotice(nameAndNumber(goods));
        return true;
    };
    if (!isCollected) return;
    Rectangle::make(place, -cell / 2, -cell / 2, cell, cell, {0, 0, 0, 128}, 5);
    scaleToWidth(setImage(place, "image/ui/login/check.png"), cell - 10);
}

// What lies beneath the title; tells how much room it takes.
double addHead(const Ref<Group>& window, const Value& reply, double top, double titleHeight) {
    double used = 15;
    if (std::string file = reply["img"].text(""); !file.empty()) {
        auto image = setImage(window, file, 0, 0, 0.5);
        placeTop(image, top + titleHeight / 2);
        // A picture that can't be had takes no room and is hidden, so the days move up.
        if (!nonImg(image)) used = image->shownHeight() + titleHeight / 2;
        image->visible = !nonImg(image);
    }
    if (!reply.has("sTime")) return used;
    double y = top + used + 14;  // beneath the window's inner line
    auto label = newLabel(window, "期間限定", -110, y, 11);
    newLabel(window, reply["sTime"].text("") + " ～ " + reply["eTime"].text(""), 0, y, 11);
    return used + label->shownHeight();
}

void addInvitationToClose(const Ref<Group>& band, double y) {
    auto words = newLabel(band, "タッチで閉じる", 0, y, 18);
    words->alpha = 0;
    // The pulsing starts when the fading in has ended, since both change alpha and would work
    // against each other.
    tweenTo(words, {.time = 1500, .delay = 1500, .alpha = 1, .onEnd = [words] {
                        repeatMotionB(words, 2000, {.alpha = 0.3});
                    }});
}

// Today's gift grows out of the band; a tap then closes it.
void showBand(const Value& present) {
    constexpr double height = 170;
    auto layer = Group::make(gameMaster().front_ui);
    auto veil = addVeil(layer, 100);
    auto band = makeGeneralWindow(layer, screenWidth / 2, screenHeight / 2,
                                  {.width = screenWidth + 50, .height = height, .frameKind = "2"});
    newLabel(band, "ログインボーナス ゲット", 0, 25 - height / 2, 20);
    auto line = setImage(band, "image/ui/line/line.png", 0, 40 - height / 2, 0.5);
    // Stretches the line to a width of 300, whatever the width of its picture.
    line->xScale = 300 / line->width();
    newLabel(band, present["text"].text(""), 0, height / 2 - 20, 12);
    addInvitationToClose(band, height / 2 + 17);

    Goods goods = Goods::of(present["data"]);
    auto gift = Group::make(band);
    repeateRotation(setImage(gift, "image/lvup/e01.png", 0, 0, 0.32), 12000, Ease::linear);
    auto icon = addGoodsIcon(gift, goods, 0, 0, 50);
    // With an ItemThumb just the picture inside it flashes; any other icon flashes as a whole.
    auto thumb = std::dynamic_pointer_cast<ItemThumb>(icon);
    flashing(thumb ? thumb->thum : icon);
    // The veil gets its tap handler when the gift has finished growing, together with the gift's
    // name, so a hasty tap can't close the band before the gift was seen.
    tweenFrom(gift,
              {.time = 300, .ease = Ease::outBack, .xScale = 0.2, .yScale = 0.2, .alpha = 0, .onEnd = [=] {
                   newLabel(band, nameAndNumber(goods), 0, 39, 14);
                   veil->onTap = [layer](TouchEvent&) {
                       layer->remove();
                       return true;
                   };
               }});
    gameMaster().sound->play("sound/ok.wav");
    makePopupWindowTransition(band, "A");
}

}  // namespace

LoginBonus::LoginBonus(MainScreen& home, std::function<void()> onGranted)
    : home_(home), onGranted_(std::move(onGranted)) {}

void LoginBonus::loginBonusWindow(Call call) {
    // The pause belongs to the present visit of the home, as the action uses this object and its
    // screen.
    afterPause(home_.visit, [this, call = std::move(call)] {
        std::string script = call.kind == Kind::special ? "add_loginpresent.php" : "loginpresent.php";
        // Answers and refusals both come here, and what decides is whether the reply has a
        // "present". Without one, a call with onlyWhenGranted goes straight to onClose, and any
        // other call still opens the calendar.
        auto take = [this, call](const Value& reply) {
            if (call.onlyWhenGranted && !reply.has("present"))
                callIf(call.onClose);
            else
                show(reply, call.onClose);
        };
        home_.ask(script, command("check"), take, {.onRefusal = take, .onGiveUp = call.onGiveUp});
    });
}

void LoginBonus::show(const Value& reply, const std::function<void()>& onClose) {
    del(window_);
    window_ = Group::make(home_.gm.front_ui);
    addVeil(window_);
    // Fills the space between header and footer, with 10 left free above and below.
    double height = screenHeight - setting().HEADER_HEIGHT - setting().FOOTER_HEIGHT - 20;
    auto window = makeGeneralWindow(window_, screenWidth / 2, setting().HEADER_HEIGHT + 10 + height / 2,
                                    {.width = windowWidth, .height = height});
    touchOff(window);
    // The title comes first because addHead needs its height, and addDays in turn starts where the
    // head ends.
    auto title = setWindowTitle(window, titleOf(reply), 0, -height / 2, "long");
    double head = addHead(window, reply, -height / 2, title->shownHeight());
    addDays(window, reply, 10 - height / 2 + head, height / 2 - 14);
    bool isGranted = reply.has("present");
    setCloseButton(window, windowWidth / 2 - 7, 7 - height / 2, [this, onClose, isGranted] {
        auto next = onClose;
        del(window_);
        if (isGranted) onGranted_();
        callIf(next);
    });
    makePopupWindowTransition(window);
    if (!isGranted) return;
    // The present is copied into the action, because the reply is just a reference and the pause
    // outlasts this call. The window is the owner here, as the band belongs to the calendar
    // beneath it.
    afterPause(window_, [present = reply["present"]] {
        gameMaster().nowLoading->stopFunc();
        showBand(present);
    });
}

// Days up to and including today's number count as collected. The list is scrolled so that today's
// row is the fourth in view: day 23 is in row 4, counted from 0, so it moves by (4 - 3) * 48 = 48,
// while day 18 in row 3 needs no move.
void LoginBonus::addDays(const Ref<Group>& window, const Value& reply, double top, double bottom) {
    int today = reply["day"].whole();
    std::vector<Value> days = reply["list"].items();
    bool isLong = days.size() > mostWithoutScrolling;
    auto bar = ScrollView::Bar{8, white, 6, Color{71, 71, 71}, 17};
    auto list = RowList::make(window, {.area = {0, top, gridWidth, bottom - top},
                                       .rowHeight = cell,
                                       .columns = columns,
                                       .bar = isLong ? std::optional(bar) : std::nullopt});
    fillList(list, std::move(days), [today](const Ref<Group>& place, const Value& day) {
        addDay(place, day, day["day"].whole() <= today);
    });
    // The row of today's gift is in view.
    list->scroll()->setYpos(cell * ((today - 1) / columns - 3), 0);
}
