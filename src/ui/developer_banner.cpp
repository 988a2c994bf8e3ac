#include "ui/developer_banner.h"

#include "engine/tween.h"
#include "shell/leaving.h"
#include "ui/label.h"
#include "ui/push.h"

namespace {

Ref<Group> banner;

void blink(const Ref<Text>& text) {
    tweenTo(text, {.time = 1100, .alpha = 0.2, .onEnd = [text] {
                       tweenTo(text, {.time = 1100, .alpha = 1, .onEnd = [text] { blink(text); }});
                   }});
}

}  // namespace

void showDeveloperBanner(const std::string& words) {
    del(banner);
    if (words.empty()) return;
    banner = Group::make(stage());
    Rectangle::make(banner, 0, 0, screenWidth, 13, {255, 255, 255, 90});
    auto text = newText(banner, words, 0, 6.5, {.size = 12, .color = white, .outline = Color(255, 0, 0)});
    placeLeft(text, 2);
    blink(text);
    Push(text, [](PressEvent&) { setViewLater("mode_maintenance"); });
}
