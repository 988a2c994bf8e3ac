/*
 * Lets the player type a mail, checks its length, shows it again for approval and saves it as a
 * row of "mails". write, finishWriting, askWhetherRight and send follow one another, and clear
 * replaces the page whenever a new one is drawn. text_ carries the words from page to page, so
 * going back to correct them loses nothing. The composer is kept alive by the handlers of its
 * buttons and its field, which share ownership of it.
 */
#include "home/mail_composer.h"

#include "server/remote_table.h"
#include "server/request.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/now_loading.h"
#include "shell/services.h"
#include "shell/setting.h"
#include "shell/shields.h"
#include "shell/text_helpers.h"
#include "ui/input_field.h"
#include "ui/message.h"
#include "ui/panel_texts.h"
#include "ui/push.h"
#include "ui/title.h"

namespace {

constexpr double middleX = 160, middleY = 200;
constexpr int longest = 100;  // letters

class MailComposer : public std::enable_shared_from_this<MailComposer> {
public:
    MailComposer(Ref<Group> group, int target, std::function<void()> onClose)
        : group_(std::move(group)), target_(target), onClose_(std::move(onClose)) {}

    void write();
    void addCross(const Ref<Group>& layer);

private:
    void clear();
    void finishWriting();
    void askWhetherRight();
    void send();
    void close();

    // cross_ lies outside page_, so that it survives the change of pages.
    Ref<Group> group_, page_, cross_;
    const int target_;
    std::function<void()> onClose_;
    std::string text_;
    Ref<TextField> field_;
    Ref<Image> ok_;
};

void MailComposer::clear() {
    del(page_);
    page_ = Group::make(group_);
    addVeil(page_, 180);
    auto window = setImage(page_, "image/ui/window_m.png", middleX, middleY, 0.5);
    window->xScale = 0.56;  // a hundred letters keep clear of its frame
    touchOff(window);
    // The new page could cover the cross if both have the same parent. On the first write there is
    // no cross yet, as addCross comes after it.
    if (cross_) cross_->toFront();
}

void MailComposer::write() {
    clear();
    newText(page_, "メッセージを入力", middleX, middleY - 43, {.size = 14, .color = tone::ink});
    // Just the colour tells that the button has no use yet. It takes taps all the same, and
    // finishWriting turns an empty text away.
    auto greyUntilTyped = [self = shared_from_this()] {
        self->ok_->fill = self->field_->text().empty() ? Color{150, 150, 150} : white;
    };
    field_ = newInputField(page_, middleX, middleY - 8, 170, 32, {.fontSize = 16, .color = {80, 0, 0}},
                           [greyUntilTyped](TextField::Event) { greyUntilTyped(); });
    // Empty the first time; after a return from the second page it's what he wrote before.
    field_->setText(text_);
    ok_ = setImage(page_, "image/ui/ok.png", middleX, middleY + 40, 0.5);
    // Called once by hand, now that field and button both exist, so that a text filled in again
    // shows the button white at once.
    greyUntilTyped();
    Push(ok_, [self = shared_from_this()](PressEvent&) { self->finishWriting(); });
}

void MailComposer::finishWriting() {
    // Must be taken out of the field before askWhetherRight, whose clear deletes the page with the
    // field on it.
    text_ = field_->text();
    if (text_.empty()) return;
    int letters = utf8len(text_);
    // Letters are counted, not bytes: a hundred kana pass although they take 300 bytes in UTF-8.
    // With 101 a message names the number, and the page stays for shortening.
    if (letters <= longest) return askWhetherRight();
    makeMessage({{"メッセージは100文字までです\n現在" + std::to_string(letters) + "文字"}});
}

void MailComposer::askWhetherRight() {
    clear();
    auto letter = newText(page_, text_, middleX, 0, {.size = 11, .color = tone::ink, .width = 230});
    // The upper edge is fixed, so a text of several lines grows downwards.
    placeTop(letter, middleY - 56);
    // Takes the step to go to as a pointer to a member, so both buttons share one handler. The
    // handler copies that pointer and the shared pointer, as it outlives this function.
    auto addButton = [&](const char* label, double x, void (MailComposer::*action)()) {
        auto button = makeFreeButton(page_, label);
        button->x = x;
        button->y = middleY + 42;
        Push(button, [self = shared_from_this(), action](PressEvent&) { (self.get()->*action)(); });
    };
    addButton("送信", middleX - 40, &MailComposer::send);
    addButton("修正", middleX + 40, &MailComposer::write);
}

// Success is the response "INSERT", for a new row. Any other leaves the page and text_ as they are
// under the error message, so he can try again.
void MailComposer::send() {
    gameMaster().nowLoading->playFunc();
    saveDB(
        "mails", Value::object({{"id", ""}}),
        Value::object({{"mid", target_},
                       {"writer", game.AID},
                       {"data", escape(text_)},
                       {"open", 0},
                       {"created", game.TimeMaster}}),
        [self = shared_from_this()](const ReplyEvent& event) {
            // Stops the overlay ahead of the check, since both ways out need it gone.
            gameMaster().nowLoading->stopFunc();
            if (event.response != "INSERT") return NetworkErrorMessage();
            self->close();
            makeMessage({{"メッセージを送信しました"}});
        },
        false);
}

void MailComposer::addCross(const Ref<Group>& layer) {
    cross_ = Group::make(layer);
    setCloseButton(cross_, middleX + 132, middleY - 66, [self = shared_from_this()] { self->close(); });
}

// Reached by the cross as well as after sending, so onClose_ doesn't tell which of the two it was.
void MailComposer::close() {
    del(page_);
    del(cross_);
    callIf(onClose_);
}

}  // namespace

Ref<Group> makeFreeButton(const Ref<Group>& parent, const std::string& label, Color color,
                          std::optional<Outline> outline) {
    auto button = Group::make(parent);
    setImage(button, "image/ui/button.png", 0, 0, 0.5);
    auto text = newText(button, label, 0, 0,
                        {.size = 13, .color = color, .outline = outline.value_or(setting().fontColor)});
    // Longer labels are fitted to 42, to stay on the button's picture.
    fitWidth(text, 42);
    return button;
}

void messageSendFunc(const Ref<Group>& group, const Ref<Group>& closeGroup, int target,
                     std::function<void()> onClose) {
    auto composer = std::make_shared<MailComposer>(group, target, std::move(onClose));
    composer->write();
    composer->addCross(closeGroup);
}
