/*
 * Shows pages of text in a window over a veil, one window at a time. `makeMessage` decides whether
 * one may open; a `Message` then opens it, builds each page into `content_` and closes it, kept
 * alive by the handlers that hold it. Taps count only from the end of the opening until the first
 * close. Alerts are one-page messages whose buttons and closing share a single answer, and
 * `tellPlayer` turns to a notice while another message is open.
 */
#include "ui/message.h"

#include "engine/clock.h"
#include "engine/tween.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/services.h"
#include "shell/shields.h"
#include "shell/small_files.h"
#include "shell/sound_effects.h"
#include "shell/text_helpers.h"
#include "ui/label.h"
#include "ui/notice.h"
#include "ui/popup.h"
#include "ui/window.h"

namespace {

// Counts characters, not bytes. Up to 75 of them, the line breaks decide the height: 4 give 175, 5
// give 255 and 11 give 375.
Point sizeFor(const std::string& text) {
    auto breaks = std::count(text.begin(), text.end(), '\n');
    if (utf8len(text) > 75) return {290, 255};
    if (breaks > 10) return {290, 375};
    return {290, breaks > 4 ? 255.0 : 175.0};
}

// Lives as long as the window's listeners.
class Message : public std::enable_shared_from_this<Message> {
public:
    Message(std::vector<MessagePage> pages, MessageStyle style)
        : pages_(std::move(pages)), style_(std::move(style)) {}

    void open();

private:
    void build(std::size_t page);
    void addRules(const Text& text);
    void addButton(const MessageButton& button, double textEnd);
    void turn();
    void close();

    std::vector<MessagePage> pages_;
    MessageStyle style_;
    std::size_t page_ = 0;
    // A page turns only when both are true: the first from the end of the opening until `close`,
    // the second once `deafFor` has passed.
    bool isShown_ = false, listens_ = false;
    Ref<Rectangle> backdrop_;
    Ref<Group> window_;
    Ref<Group> content_;  // the present page's text, navigator and buttons
};

void Message::open() {
    const Ref<Group>& layer = gameMaster().front_message;
    layer->alpha = 1;
    backdrop_ = addVeil(layer, 180);
    // Measured on the first page, and the window keeps that size for the others. Line breaks are
    // converted first so that the written ones count too.
    Point size = style_.size.value_or(sizeFor(withLineBreaks(pages_[0].text)));
    window_ = makeGeneralWindow(layer, pages_[0].x, pages_[0].y,
                                {.width = size.x, .height = size.y, .image = "image/ui/window/message.png"});
    game.Message = window_;
    auto self = shared_from_this();
    window_->onTouch = [self](TouchEvent& event) {
        // Only the start of a touch turns the page; otherwise its end would turn another.
        if (event.phase == TouchEvent::Phase::began) self->turn();
        return true;
    };
    after(style_.deafFor, window_, [self] { self->listens_ = true; });
    soundWindow(Popping::set);
    tweenFrom(window_, {.time = 150, .xScale = 0.1, .yScale = 0.1, .alpha = 0});
    // The veil takes 200 ms and the window 150, so the text appears on a window that has reached
    // its full size.
    tweenFrom(backdrop_, {.time = 200, .alpha = 0.01, .onEnd = [self] {
                              self->isShown_ = true;
                              self->build(0);
                          }});
}

void Message::build(std::size_t page) {
    const MessagePage& shown = pages_[page];
    // Set before the buttons are added, as `addButton` reads the page's place through it.
    page_ = page;
    content_ = Group::make(gameMaster().front_message);
    auto text = newText(content_, shown.text, shown.x, shown.y,
                        {.size = 12, .color = white, .width = style_.textWidth});
    if (style_.textWidth == 0) text->centreLines();
    // Leaves 22 on either side: 246 for a window 290 wide.
    fitWidth(text, window_->width() - 44);
    addRules(*text);
    if (!shown.navi.empty())
        setImage(content_, "image/navi/" + shown.navi + ".png", shown.x + 115, shown.y + 50, 0.5);
    for (const MessageButton& button : shown.buttons)
        addButton(button, text->y + text->shownHeight() / 2);
}

// A few words alone would be lost in the window.
void Message::addRules(const Text& text) {
    constexpr double distance = 16, edge = 34;
    // A window 175 high allows a reach of 87.5 - 34 = 53.5, so texts up to 75 high get a line
    // above and below.
    double reach = text.shownHeight() / 2 + distance;
    if (reach > window_->height() / 2 - edge) return;
    for (double side : {-reach, reach})
        setImage(content_, "image/ui/line/line.png", text.x, text.y + side, 0.42);
}

void Message::addButton(const MessageButton& button, double textEnd) {
    double edge = pages_[page_].y + window_->height() / 2 - 3;
    // With `ry` the button follows the end of the text; without it, it sits on the window's lower
    // edge.
    auto group = Group::make(content_, button.x, button.ry ? textEnd + *button.ry : edge);
    setImage(group, button.image, 0, 0, 0.5, button.lang);
    if (!button.text.empty()) newLabel(group, button.text, 0, 0, 13);
    if (button.tapFunc)
        Push(group, [self = shared_from_this(), tapFunc = button.tapFunc](PressEvent& event) {
            // Closes first, so that `tapFunc` can open the next message: `makeMessage` refuses
            // while this one is registered.
            self->close();
            tapFunc(event);
        });
    if (button.func) button.func(group);
}

void Message::turn() {
    if (!isShown_ || !listens_) return;
    if (page_ + 1 == pages_.size()) {
        close();
        return;
    }
    // `build` overwrites `content_`, so the old page has to go before.
    del(content_);
    build(page_ + 1);
    gameMaster().sound->play("sound/click.wav");
}

void Message::close() {
    // Later calls do nothing, so `onClose` runs once even when a button and a tap both close the
    // window.
    if (!std::exchange(isShown_, false)) return;
    // Cleared before the window has shrunk away, so a new message may open meanwhile.
    game.Message = nullptr;
    // Window and veil move to a group of their own, or clearing the layer would take them before
    // they have faded. The text stays behind and goes at once.
    auto leaving = Group::make(stage());
    leaving->insert(backdrop_);
    leaving->insert(window_);
    gameMaster().front_message->clear();
    soundWindow(Popping::del);
    tweenTo(window_, {.time = 150, .xScale = 0.1, .yScale = 0.1, .alpha = 0});
    tweenTo(backdrop_, {.time = 300, .alpha = 0, .onEnd = [leaving, style = style_] {
                            leaving->remove();
                            // Remembered only when the window has closed, so a message cut off
                            // earlier will appear again.
                            if (!style.onceKey.empty()) dataSaveSys("msg_" + style.onceKey, "true");
                            if (style.onClose) style.onClose();
                        }});
}

std::string buttonFor(const std::string& label) {
    for (const char* yes : {"はい", "yes", "ok", "OK"})
        if (label == yes) return "image/ui/button/button_yes.png";
    for (const char* no : {"いいえ", "no", "ng"})
        if (label == no) return "image/ui/button/button_no.png";
    return "";
}

}  // namespace

void makeMessage(std::vector<MessagePage> pages, MessageStyle style) {
    // A refused message is dropped, not queued, and its `onClose` isn't called.
    if (pages.empty() || alive(game.Message)) return;
    if (!style.onceKey.empty() && dataLoadSys("msg_" + style.onceKey) == "true") return;
    std::make_shared<Message>(std::move(pages), std::move(style))->open();
}

void showAlert(const std::string& message, const std::vector<std::string>& labels,
               std::function<void(int selected)> onSelect) {
    showAlertAt({}, message, labels, std::move(onSelect));
}

void tellPlayer(const std::string& words, std::function<void()> onRead) {
    if (alive(game.Message)) {
        // Nobody can confirm a notice, so the caller goes on at once.
        callIf(onRead);
        return makeNotice(words);  // last: a window that opens takes notices away
    }
    showAlert(words, {"はい"}, [onRead = std::move(onRead)](int) { callIf(onRead); });
}

void showAlertAt(AlertPlace place, const std::string& message, const std::vector<std::string>& labels,
                 std::function<void(int selected)> onSelect) {
    // The flag is shared because the buttons and `onClose` each hold a copy of `select`. Pressing
    // the second button reports 1, and the -1 from the closing that follows is swallowed; a tap
    // beside the buttons closes the window and reports -1.
    auto select = [onSelect, isChosen = std::make_shared<bool>(false)](int selected) {
        if (!std::exchange(*isChosen, true) && onSelect) onSelect(selected);
    };
    std::vector<MessageButton> buttons;
    // Labels after the second are ignored. Of two, the first stands on the right at 220, the
    // second at 110.
    for (int i = 0; i < std::min(int(labels.size()), 2); i++) {
        std::string image = buttonFor(labels[std::size_t(i)]);
        double x = labels.size() == 1 ? screenWidth / 2 : i == 0 ? 220 : 110;
        // A label that `buttonFor` doesn't know gets no button.
        if (!image.empty())
            buttons.push_back(
                {.image = image, .x = x, .tapFunc = [=](PressEvent&) { select(i); }, .lang = "tw"});
    }
    makeMessage({{.text = message, .buttons = buttons, .y = place.y}},
                {.onClose = [select] { select(-1); }, .deafFor = place.deafFor});
    setTouchOffRect();
}
