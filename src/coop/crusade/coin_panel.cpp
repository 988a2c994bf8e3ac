/*
 * Draws two boxes side by side, the coins with a way to the shop and the state of the retries. The
 * second depends on the state: with no stage in progress it tells the stage reached, otherwise it
 * shows what a retry costs and a button that runs the caller's onRetry.
 */
#include "coop/crusade/coin_panel.h"

#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/words.h"
#include "ui/general_button.h"
#include "ui/push.h"

namespace {

constexpr double middleY = 384, buttonY = middleY + 19;

Ref<Image> addIcon(const Ref<Group>& page, const char* name, const Ref<Text>& text, double height) {
    auto icon = setImage(page, "image/ui/general/" + std::string(name) + ".png", 0, text->y);
    icon->xScale = icon->yScale = height / icon->height();
    // The text must have its words and place before this call, as the icon sits 2 to the left of
    // it: a text 40 wide, centred at 100, puts the icon's right edge at 78.
    placeRight(icon, text->x - text->shownWidth() / 2 - 2);
    return icon;
}

void addButton(const Ref<Group>& page, const char* colour, double x, const std::string& label,
               std::function<void()> action) {
    auto button = makeGeneralButton(page, "image/ui/button/button_" + std::string(colour) + "_l.png", x,
                                    buttonY, label, {.size = 12});
    button->xScale = button->yScale = 0.9;
    Push(button, [action = std::move(action)](PressEvent&) { action(); });
}

void addCoins(const Ref<Group>& page, double x) {
    setImage(page, "image/ui/crusade/retry_base.png", x, middleY, 0.5);
    auto count = newLabel(page, "× " + number_format(game.CRUSADECOIN), x + 14, middleY - 14, 12);
    addIcon(page, "icon_crusadeCoin", count, 33);
    addButton(page, "b", x, "交換所", [] {
        gameMaster().setView("mode_shop",
                             Value::object({{"startPage", "crusade"}, {"backCase", "mode_crusade"}}));
    });
}

void addRetries(const Ref<Group>& page, double x, const CrusadeState& state, std::function<void()> onRetry) {
    setImage(page, "image/ui/crusade/retry_base.png", x, middleY, 0.5);
    if (state.map == 0) {
        newLabel(page, "到達ステージ", x, middleY - 10, 11);
        // bestMap lies behind the last stage when all are cleared; with 6 and 5 the label still
        // says 5.
        newLabel(page, "ステージ" + std::to_string(std::min(state.bestMap, state.lastMap)), x, middleY + 8,
                 11);
        return;
    }
    bool isFree = state.chance > 0;
    std::string price =
        isFree ? "あと" + std::to_string(state.chance) + "回" : number_format(state.gem) + "で";
    // A price in gems moves 7 to the right to make room for the icon before it.
    auto first = newLabel(page, price, isFree ? x : x + 7, middleY - 17, 11);
    if (!isFree) addIcon(page, "icon_gem", first, 13);
    newLabel(page, "リトライ出来ます", x, middleY - 4, 11);
    addButton(page, isFree ? "r" : "y", x, "リトライ", std::move(onRetry));
}

}  // namespace

void showCoinPanel(const Ref<Group>& page, const CrusadeState& state, std::function<void()> onRetry) {
    addCoins(page, 138);
    addRetries(page, 259, state, std::move(onRetry));
}
