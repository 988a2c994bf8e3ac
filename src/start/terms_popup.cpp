/*
 * Builds the consent popup from two buttons: one opens the terms and leaves the popup standing,
 * the other closes it, notes the consent and reports to the caller. The caller hears nothing until
 * then.
 */
#include "start/terms_popup.h"

#include "shell/images.h"
#include "shell/outside.h"
#include "shell/setting.h"
#include "shell/small_files.h"
#include "ui/general_button.h"
#include "ui/popup.h"
#include "ui/push.h"
#include "ui/title.h"

void askForTerms(const Ref<Group>& layer, std::function<void()> onAccept) {
    auto popup = makePopupWindow(Group::make(layer), {.height = 325, .close = PopupStyle::Close::none});
    setWindowTitle(popup, "VELMORA利用規約", 0, popup->pos.top, "long");
    newText(popup, "VELMORAをご利用いただくには\n下記の利用規約に\n同意していただく必要があります。", 0, -100,
            {.size = 13, .color = white});
    auto read = makeGeneralButton(popup, "image/ui/button/button_b.png", 0, -40, "利用規約");
    Push(read, [](PressEvent&) { openPage(setting().appRuleURL); });
    setImage(popup, "image/ui/line/line.png", 0, 0, 0.5);
    newText(popup, "利用規約に同意して\n「VELMORA」の利用を開始する", 0, 45, {.size = 13, .color = white});
    auto begin = makeGeneralButton(popup, "image/ui/button/button_y.png", 0, 105, "利用開始");
    Push(begin, [popup, onAccept = std::move(onAccept)](PressEvent&) {
        // The button's handler owns onAccept and may be destroyed with the popup, so a copy on the
        // stack must outlive the closing.
        auto accept = onAccept;
        popup->closeWindowFunc();
        // Saved before accept, as the caller may check the note again.
        dataSaveSys("firstAppRuleCheck", "true");
        accept();
    });
}
