// mode_maintenance: stands in for the game while the server is closed. Only its button leads on, to a new
// start.
#include "engine/device.h"
#include "server/app_masters.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/now_loading.h"
#include "shell/view.h"
#include "ui/general_button.h"
#include "ui/menu.h"
#include "ui/message.h"
#include "ui/push.h"

namespace {

constexpr const char* standardMessage =
    "※ただいま メンテナンス中です※\n\n終了時刻：未定\n\n現在メンテナンスを行っております。\n"
    "お客様には大変ご迷惑をおかけ致しますが\nメンテナンス終了までお待ち頂けますよう\nお願い申し上げます。";

class Maintenance final : public View {
public:
    void init(const Value&) override {
        removeMenu();
        gm.front_message->clear();
        // The title keeps this overlay turning through its login, so it is ended here in case the
        // visit began in the middle of one.
        gm.nowLoading->stopFunc();
        gameGroup = Group::make(gm.camera);
        setImage(gameGroup, "image/ui/bg/maintenance.png", 160, 240, 0.5);
        buildText();
        buildButton();
    }
    void final() override { del(gameGroup); }

private:
    void buildText() {
        auto heading = newText(gameGroup, "ただいま メンテナンス中です", 160, 50,
                               {.size = 19, .color = black, .outline = Outline::Kind::white});
        repeatMotionB(heading, 1400, {.alpha = 0.6});
        std::string message = editionField("mainteMessage");
        // The edition's own text goes first; an empty one gives way to the standard message, so
        // the screen is never without an explanation.
        auto text = newText(gameGroup, message.empty() ? standardMessage : message, 160, 0,
                            {.size = 14, .outline = Outline::Kind::dark, .width = screenWidth - 30});
        // The text is made at y 0 and only then set by its top edge, so a message of whatever
        // length begins at 100, below the heading at 50, and grows downwards.
        placeTop(text, 100);
        if (device().simulator)
            newText(gameGroup, std::to_string(game.AID) + ":" + game.NAME, 160, 465,
                    {.size = 10, .color = white});
    }

    void buildButton() {
        auto button = makeGeneralButton(gameGroup, "image/ui/button/button_y.png", 160, screenHeight - 100,
                                        "タイトルに戻る", {.scaleX = 1});
        Push(button, [this](PressEvent&) {
            // Answers are counted from 0 in the order of the list, so 0 is はい, and another answer
            // leaves the screen as it is. From the logo the way leads through the server choice
            // again, which resets the application masters and the clock.
            showAlert("タイトルに戻りますか？", {"はい", "いいえ"}, [this](int selected) {
                if (selected == 0) gm.setView("mode_logo");
            });
        });
    }
};

}  // namespace

std::unique_ptr<View> makeMaintenance() { return std::make_unique<Maintenance>(); }
