#include "shop/legal_button.h"

#include "shell/outside.h"
#include "shell/setting.h"
#include "ui/general_button.h"
#include "ui/push.h"

void addLegalButton(const Ref<Group>& parent, double x, double y) {
    if (setting().tokushohoURL.empty()) return;
    auto button = makeGeneralButton(parent, "image/ui/button/button_y.png", x, y,
                                    "特定商取引法に\n基づく表示", {.size = 8, .scaleX = 0.6, .scaleY = 0.42});
    button->img->fill = {150, 104, 92};  // quiet beside what is for sale, and its small letters can be read
    Push(button, [](PressEvent&) { openURL(setting().tokushohoURL); });
}
