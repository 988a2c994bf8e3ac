#include "start/title_menu.h"

#include "engine/tween.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/outside.h"
#include "shell/setting.h"
#include "ui/general_button.h"
#include "ui/push.h"

namespace {

constexpr double leftX = 58, middleX = 160, rightX = 262, rowY = 440, upperRowY = 402;

void addButton(const Ref<Group>& parent, const std::string& label, double size, double x, double y,
               std::function<void()> onPush) {
    auto button = makeGeneralButton(parent, "image/ui/button/button_y_l.png", x, y, label, {.size = size});
    button->xScale = button->yScale = 1.25;
    tweenFrom(button, {.time = 150, .alpha = 0});
    Push(button, [onPush = std::move(onPush)](PressEvent&) { onPush(); });
}

void openPrivacyPolicy() {
    std::string page = game.APPMASTERS["ppurlausp"].text("");
    if (!page.empty()) openPage(page);
}

}  // namespace

Ref<Image> buildTitleMenu(const Ref<Group>& art, const Ref<Group>& buttons, TitleMenuActions actions) {
    std::string version = "Ver " + setting().AppVersion + (setting().sandbox ? " (サンドボックス)" : "");
    auto text = newText(buttons, version, 0, 9, {.size = 10, .outline = Outline::Kind::dark});
    placeLeft(text, 5);
    tweenFrom(text, {.time = 150, .alpha = 0});

    auto prompt = setImage(art, "image/title/touchstart.png", middleX, 362, 0.55);
    repeatMotionB(prompt, 800, {.alpha = 0.6});

    bool hasPrivacyButton = setting().deviceCase == "vude";
    addButton(buttons, "データ再DL", 9, leftX, rowY, std::move(actions.redownload));
    if (hasPrivacyButton) addButton(buttons, "プライバシーポリシー", 7, middleX, rowY, openPrivacyPolicy);
    if (game.SERVER_LIST.size() > 1)
        addButton(buttons, "サーバー選択", 9, hasPrivacyButton ? leftX : middleX,
                  hasPrivacyButton ? upperRowY : rowY, std::move(actions.chooseServer));
    addButton(buttons, "引継ぎ", 9, rightX, rowY, std::move(actions.transfer));

    newText(buttons, game.APPMASTERS["copyright"].text(""), middleX, 471,
            {.size = 9, .outline = Outline::Kind::dark});
    return prompt;
}
