/*
 * Opens chests and lists what a stage can hold. For a chest, openTreasure sends the request and
 * hands in takeOver to book the gain, while showRewards only draws the reply and must not add
 * anything again. The drop list takes two requests in turn, the first for the stage's name, the
 * second for its items, and shows nothing if either is refused.
 */
#include "coop/crusade/treasure.h"

#include "engine/clock.h"
#include "engine/tween.h"
#include "server/local_store.h"
#include "server/master_rows.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/shields.h"
#include "shell/sound_effects.h"
#include "shell/words.h"
#include "ui/general_button.h"
#include "ui/item_thumb.h"
#include "ui/menu.h"
#include "ui/notice.h"
#include "ui/popup.h"
#include "ui/push.h"
#include "ui/row_list.h"
#include "ui/title.h"
#include "ui/window.h"

namespace {

constexpr const char* script = "main_crusade.php";

// Tests for the keys, not the amounts: a "gold" of 0 still counts, while a reply with none of the
// three is told as an error.
bool holdsSomething(const Value& reply) {
    return reply.has("item") || reply.has("gold") || reply.has("crusadeCoin");
}

// Amounts that are missing count as 0. The top values are drawn last so that they show the new
// sums.
void takeOver(const Value& reply) {
    for (const Value& entry : reply["item"].items())
        addItem(entry["no"].whole(), entry["qty"].whole());
    game.MONEY += reply["gold"].num(0);
    game.CRUSADECOIN += reply["crusadeCoin"].num(0);
    drawTopValue();
}

void addAmount(const Ref<Group>& rows, const char* icon, double x, double y, double amount) {
    scaleToWidth(setImage(rows, "image/ui/general/" + std::string(icon) + ".png", x, y), 28);
    placeLeft(newLabel(rows, "×" + number_format(amount), 0, y, 11), x + 30);
}

// All things pop up in the middle, then make room for their names together.
void presentItems(const Ref<Group>& rows, const Value& items, double y) {
    constexpr double rowHeight = 35, firstAfter = 10, apart = 80, popping = 250;
    // The moment at which the last thumb has finished: for three items 10 + 80 * 2 + 250 = 420.
    // `items` must not be empty, since size() - 1 is unsigned; addRewards sees to that.
    double allThere = firstAfter + apart * double(items.size() - 1) + popping;
    for (std::size_t i = 0; i < items.size(); i++, y += rowHeight) {
        const Value& entry = items[i];
        auto thumb = makeItemThum(rows, 0, y, entry["no"]);
        thumb->fit(0.94 * rowHeight);
        std::string name = getITEMMASTER(entry["no"].whole())["name"].text("");
        auto text = flexibleLengthText(rows, name + " x" + entry["qty"].text(""), 0, y, 50,
                                       {.size = 11, .outline = Outline::Kind::dark});
        fitWords(text, 165);
        placeLeft(text, -40);
        text->alpha = 0;
        tweenFrom(thumb, {.time = popping,
                          .delay = firstAfter + apart * double(i),
                          .ease = Ease::outBack,
                          .xScale = 0.2,
                          .yScale = 0.2,
                          .alpha = 0});
        // Each row sets its own timer for that one shared moment. The thumb then slides to -70,
        // clear of the words that begin at -40.
        after(allThere, thumb, [=] {
            thumb->flash();
            tweenTo(thumb, {.time = 400, .ease = Ease::outQuint, .x = -70});
            tweenTo(text, {.time = 400, .alpha = 1});
            gameMaster().sound->play("sound/ok.wav");
        });
    }
}

// Gives the height of what it has laid out below 0.
double addRewards(const Ref<Group>& rows, const Value& reply) {
    constexpr double amountsHeight = 40, rowHeight = 35;
    double gold = reply["gold"].num(0), coins = reply["crusadeCoin"].num(0), y = 0;
    if (gold > 0 || coins > 0) {
        // A lone amount without items stands near the middle, at -30. Otherwise the first goes to
        // -70, in line with the place to which the item thumbs slide, and coins beside gold go to
        // 40.
        double first = reply["item"].empty() && !(gold > 0 && coins > 0) ? -30 : -70;
        y = amountsHeight;
        if (gold > 0) addAmount(rows, "icon_gold", first, y / 2 + 15, gold);
        if (coins > 0) addAmount(rows, "icon_crusadeCoin", gold > 0 ? 40 : first, y / 2 + 15, coins);
    }
    if (!reply["item"].empty()) presentItems(rows, reply["item"], y + rowHeight);
    // Gold with two items: the rows are centred at 75 and 110, and 40 + 2 * 35 = 110 is given
    // back.
    return y + rowHeight * double(reply["item"].size());
}

void showRewards(MainScreen& screen, const Value& reply, const std::function<void()>& onClosed) {
    auto holder = Group::make(screen.gm.front_ui);
    // The veil and the OK button both end here. The holder goes first, so `onClosed` runs when the
    // popup is already gone.
    auto close = [=] {
        holder->remove();
        onClosed();
    };
    auto veil = Rectangle::make(holder, 0, 0, screenWidth, screenHeight, {10, 10, 10, 200});
    touchOff(veil);
    veil->onTap = [=](TouchEvent&) {
        close();
        return true;
    };
    auto rows = Group::make(holder);
    // The 55 leave room beneath the last row for its lower half and for the button on the window's
    // edge; gold with two items makes 165. The rows are laid out in the holder first, because the
    // window needs this height, and are moved into it afterwards.
    double height = addRewards(rows, reply) + 55;
    auto window =
        makeGeneralWindow(holder, screenWidth / 2, screenHeight / 2 - 30, {.width = 288, .height = height});
    touchOff(window);
    setWindowTitle(window, "報酬獲得", 0, -height / 2);
    window->insert(rows);
    rows->y = -height / 2;
    Push(makeGeneralButton(window, "image/ui/button/button_b.png", 0, height / 2, "OK"),
         [=](PressEvent&) { close(); });
    makePopupWindowTransition(window);
}

void addDrop(const Ref<Group>& cell, int item) {
    auto thumb = makeItemThum(cell, 0, -8, item);
    auto name = newText(cell, getITEMMASTER(item)["name"].text(""), 0, thumb->getHeight() / 2 + 2,
                        {.size = 9, .color = white});
    fitWords(name, 1.1 * thumb->getWidth());
}

void showDrops(MainScreen& screen, const std::string& stage, const Value& list) {
    constexpr double height = 280, top = -height / 2;
    std::vector<int> items;
    for (const Value& entry : list.items())
        items.push_back(entry["no"].whole());
    // Sorted by number, so the order of the reply does not matter. An item listed twice is shown
    // twice.
    std::ranges::sort(items);
    auto popup =
        makePopupWindow(Group::make(screen.windows()), {.height = height, .close = PopupStyle::Close::cross});
    auto grid = RowList::make(popup, {.area = {0, top + 14, 275, 250}, .rowHeight = 70, .columns = 5});
    fillList(grid, std::move(items), addDrop);
    auto heading = setImage(popup, "image/ui/crusade/drop_detail.png", 0, top, 0.5);
    newLabel(popup, "ドロップ一覧", 0, top, 15);
    double edge = heading->x - heading->shownWidth() / 2;
    setWindowTitle(popup, stage, edge + 55, top - 24);
}

}  // namespace

// `onClosed` is called only after rewards have been shown; a refusal or a reply without any ends
// with the notice alone.
void openTreasure(MainScreen& screen, std::function<void()> onClosed) {
    auto fail = [](const Value&) { makeNotice("通信エラーが発生しました\nエラーコード[C:010]"); };
    screen.ask(script, command("treasure", {{"check", 0}}),
               [=, &screen](const Value& reply) {
                   holdsSomething(reply) ? showRewards(screen, reply, onClosed) : fail(reply);
               },
               {.keep = takeOver, .onRefusal = fail, .isDeed = true});
}

void showDropList(MainScreen& screen, int map) {
    auto nothing = [](const Value&) {};
    // The second request starts in the handler of the first, so the name is at hand when the list
    // arrives.
    screen.ask(script, command("mapcheck"),
               [=, &screen](const Value& stages) {
                   std::string name = stages["stage"][std::to_string(map)]["name"].text("");
                   screen.ask(script, command("maptrelist", {{"map", map}}),
                              [=, &screen](const Value& reply) {
                                  if (reply.has("list")) showDrops(screen, name, reply["list"]);
                              },
                              {.onRefusal = nothing});
               },
               {.onRefusal = nothing});
}
