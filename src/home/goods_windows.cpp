/*
 * Shows lists of goods in two kinds of window, a popup with a cross and a reward window with a
 * button. Both hang on front_ui and fill a scrolling list through a function that draws one row.
 * The caller's onClose goes to the popup itself in the first case and is run by the button in the
 * second.
 */
#include "home/goods_windows.h"

#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/services.h"
#include "shell/shields.h"
#include "shell/sound_effects.h"
#include "shell/words.h"
#include "ui/general_button.h"
#include "ui/panel_texts.h"
#include "ui/popup.h"
#include "ui/push.h"
#include "ui/row_list.h"
#include "ui/title.h"
#include "ui/window.h"

namespace {

// Kept outside the function so that a new reward window can remove the one before it; only one
// stands at a time.
Ref<Group> rewardWindow;

void addLine(const Ref<Group>& row, const Goods& goods) {
    addGoodsIcon(row, goods, -100, 0, 40);
    leftText(row, goods.name(), -75, 0, 14, white, 120);
    leftText(row, "×" + number_format(goods.qty), 60, 0, 14, white, 62);
}

void addReward(const Ref<Group>& row, const Goods& reward) {
    addGoodsIcon(row, reward, -40, 0, 25);
    std::string times = reward.isCurrency() ? " x " : " x";
    leftLabel(row, reward.name() + times + numberText(reward.qty), -20, 0, 12, {230, 230, 230}, 140);
}

}  // namespace

void makeGoodsPopup(const std::string& title, std::vector<Goods> goods, double height,
                    std::function<void()> onClose) {
    auto holder = Group::make(gameMaster().front_ui);
    auto popup = makePopupWindow(
        holder, {.height = height, .close = PopupStyle::Close::cross, .onClose = std::move(onClose)});
    setWindowTitle(popup, title, 0, -height / 2);
    // The list follows the window's height: at 300 it begins at -138 and is 285 high, so it ends
    // at 147, 3 above the bottom edge.
    auto list = RowList::make(popup, {.area = {0, 12 - height / 2, 260, height - 15}, .rowHeight = 42});
    fillList(list, std::move(goods), addLine);
}

void itemGetWindow(const std::string& title, std::vector<Goods> rewards, std::function<void()> onClose) {
    constexpr double height = 170;
    gameMaster().sound->play("sound/ok.wav");
    // An earlier window goes without its onClose being run here; only its button does that.
    del(rewardWindow);
    rewardWindow = Group::make(gameMaster().front_ui);
    addVeil(rewardWindow);
    auto window = makeGeneralWindow(rewardWindow, screenWidth / 2, screenHeight / 2, {.height = height});
    touchOff(window);
    setImage(window, "image/ui/crusade/drop_detail.png", 0, -height / 2, 0.5);
    fitWords(newLabel(window, title.empty() ? "報酬ゲット!!" : title, 0, -height / 2, 18), 200);
    auto list = RowList::make(window, {.area = {0, -50, 270, 100}, .rowHeight = 30});
    fillList(list, std::move(rewards), addReward);
    auto button = makeGeneralButton(window, "image/ui/button/button_y_l.png", 0, height / 2 - 20, "閉じる",
                                    {.size = 13});
    Push(button, [onClose = std::move(onClose)](PressEvent&) {
        // Copied out first, because deleting the window can destroy the button and this very
        // function with what it captured. The window goes before the call, so that onClose can
        // open another reward window without having it deleted here.
        auto next = onClose;
        del(rewardWindow);
        callIf(next);
    });
    makePopupWindowTransition(window);
}
