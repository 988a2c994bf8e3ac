/*
 * Asks the server for a help page and shows the reply in a popup with scrolling text. A loading
 * sign runs from the request to the reply, whether it succeeds or not. Everything hangs on one
 * holder group, which the next call deletes along with its page.
 */
#include "ui/help_view.h"

#include "server/request.h"
#include "shell/game_master.h"
#include "shell/now_loading.h"
#include "shell/scroll_view.h"
#include "shell/shields.h"
#include "ui/label.h"
#include "ui/popup.h"
#include "ui/title.h"

namespace {

constexpr double height = 325;

Ref<Group> holder;  // of the one help page on screen

// A single string is wrapped at 240 points. A list gets one text per entry, each squeezed to the
// window's width less 30; with the defaults of 13.5 and 3 the centres stand at 6.75, 23.25 and so
// on.
void addLines(const Ref<Group>& content, const Value& reply, double width) {
    double size = reply["fontSize"].num(13.5), padding = reply["linePadding"].num(3);
    TextStyle style = {.size = size, .color = white};
    if (!reply["text"].isList()) {
        style.width = 240;
        auto text = newText(content, reply["text"].text(""), 0, 0, style);
        placeTop(text, 0);
        return;
    }
    double y = size / 2;
    for (const Value& line : reply["text"].items()) {
        auto text = newText(content, line.text(""), 0, y, style);
        fitWidth(text, width - 30);
        placeLeft(text, 5 - width / 2);
        y += size + padding;
    }
}

void show(const Value& reply) {
    auto popup = makePopupWindow(holder, {.height = height, .close = PopupStyle::Close::cross});
    touchOff(popup);
    setWindowTitle(popup, reply["title"].text(""), 0, -height / 2);
    double top = 20 - height / 2, width = popup->getWidth();
    auto body = Group::make(popup);
    auto content = Group::make(body, 0, top);
    addLines(content, reply, width);
    ScrollView::set({.group = content,
                     .maskGroup = body,
                     .controlRect = {0, top, width, height - 36},
                     .scroll = ScrollView::Bar{14, white, 6, Color{71, 71, 71}}});
}

}  // namespace

void makeHelpView(const std::string& key) {
    del(holder);
    holder = Group::make(gameMaster().front_message);
    gameMaster().nowLoading->playFunc();
    // The callback keeps the group of its own request. If another page was asked for meanwhile,
    // that group is gone and the late reply shows nothing.
    getDBdata(scriptURL("rulehelp.php"), command(key), [opened = holder](const ReplyEvent& event) {
        gameMaster().nowLoading->stopFunc();
        if (event.isDone() && alive(opened)) show(event.reply);
    });
}
