/*
 * A popup in which the player sees his transfer code, renews it, and sets a password for it. The
 * server is asked first and the content is built from its answer; renewing and saving end in the
 * same question, so the code on the screen is the one the server gave last. The password is typed
 * in a separate layer at the top of the screen, and each change is copied to `password_`, from
 * which the box, the warning and the save button are set.
 */
#include "home/transfer_settings.h"

#include "engine/system.h"
#include "shell/game_master.h"
#include "shell/setting.h"
#include "shell/shields.h"
#include "shell/text_helpers.h"
#include "ui/general_button.h"
#include "ui/input_field.h"
#include "ui/notice.h"
#include "ui/popup.h"
#include "ui/push.h"
#include "ui/title.h"

namespace {

constexpr double height = 330, top = -height / 2;
constexpr double boxWidth = 180, boxHeight = 22;
constexpr int longest = 16;
constexpr Color paper = {220, 220, 220}, red = {240, 80, 80};

constexpr const char* caution =
    "※引継ぎパスワードを設定する事で\n　違う端末へデータを引き継げます。\n　引継ぎの際は引継ぎコードと引継ぎ"
    "パスワードが\n"
    "　必要になります。必ずメモをとり保管をして下さい。\n※引継ぎコードと引継ぎパスワードは\n"
    "　絶対に誰にも教えないで下さい。";

// `y` is the middle of the box, as it is for texts, so a text with the same `y` lies centred in
// it.
Ref<Rectangle> addBox(const Ref<Group>& group, double y, Color fill) {
    auto box = Rectangle::make(group, -boxWidth / 2, y - boxHeight / 2, boxWidth, boxHeight, fill, 2);
    box->stroke = {236, 168, 29};
    box->strokeWidth = 3;
    return box;
}

bool isPlain(const std::string& password) {
    // The test for 128 comes first, so bytes of longer UTF-8 signs fail whatever the locale says.
    // `unsigned char` matters: isalnum must not get a negative value. An empty password passes, so
    // a fresh box shows no warning.
    return std::ranges::all_of(password, [](unsigned char sign) { return sign < 128 && std::isalnum(sign); });
}

std::string masked(const std::string& password) {
    std::string dots;
    // Counts signs, not bytes: a Japanese letter of three bytes gives one dot.
    for (int i = 0; i < utf8len(password); i++)
        dots += "●";
    return dots;
}

// Has no owner of its own: the callbacks of popup, buttons and requests hold it through
// shared_from_this(). It must therefore be made by make_shared, and open() can't be called from
// the constructor.
class TransferSettings : public std::enable_shared_from_this<TransferSettings> {
public:
    explicit TransferSettings(MainScreen& home) : home_(home) {}

    void open();

private:
    void check();
    void build(const std::string& code);
    void addCode(const std::string& code, double y);
    void addPassword(double y);
    void renewCode();

    void openEntry();
    void closeEntry();
    void typed(TextField::Event event);
    void showPassword();
    void savePassword();

    MainScreen& home_;
    std::string password_;
    // These refer to things on the screen that may be removed while the object lives on; hence the
    // alive() tests before use.
    Ref<Popup> popup_;
    Ref<Group> content_, entry_;
    Ref<Rectangle> passwordBox_;
    Ref<Text> shownPassword_, warning_;
    Ref<GeneralButton> save_;
    Ref<TextField> field_;
};

void TransferSettings::open() {
    // The typing layer is not a child of the popup, so closing the popup has to close it as well.
    popup_ = makePopupWindow(Group::make(home_.gm.window_ui),
                             {.height = height,
                              .close = PopupStyle::Close::cross,
                              .onClose = [self = shared_from_this()] { self->closeEntry(); }});
    setWindowTitle(popup_, "引継ぎ設定", 0, top);
    auto words = newText(popup_, caution, 0, 0, {.size = 10, .color = white});
    // The lower edge of the words lies 14 above that of the window: 165 - 14 = 151.
    placeBottom(words, -top - 14);
    check();
}

void TransferSettings::check() {
    home_.ask("inheriting.php", command("check"), [self = shared_from_this()](const Value& reply) {
        // The player may have closed the popup while the server was asked; then there is nothing
        // to build on.
        if (alive(self->popup_)) self->build(reply["code"].text(""));
    });
}

// Serves the first answer and every later one. The old content goes first, and the typed password
// with it, so after a renewal or a saved password the box is empty again.
void TransferSettings::build(const std::string& code) {
    constexpr double first = top + 36;
    del(content_);
    content_ = Group::make(popup_);
    password_.clear();
    newLabel(content_, "データ引継ぎ用のパスワードを設定して下さい", 0, first, 12);
    newText(content_, "あなたの引継ぎコード", 0, first + 30, {.size = 12, .color = white});
    addCode(code, first + 52);
    newText(content_, "引継ぎパスワード", 0, first + 90, {.size = 12, .color = white});
    addPassword(first + 112);
}

void TransferSettings::addCode(const std::string& code, double y) {
    addBox(content_, y, {75, 50, 15});
    auto text = newText(content_, code, 0, y, {.size = 14, .color = white});
    // The code is copied into the tap, so what lands on the pasteboard is what this text shows.
    Push(text, [code](PressEvent&) {
        copyToPasteboard(code);
        makeNotice("引継ぎコードをコピーしました");
    });
    auto renew = makeGeneralButton(content_, "image/ui/button/button_b_s.png", boxWidth / 2 + 22, y, "更新");
    renew->xScale = renew->yScale = 0.85;
    Push(renew, [self = shared_from_this()](PressEvent&) { self->renewCode(); });
}

void TransferSettings::addPassword(double y) {
    passwordBox_ = addBox(content_, y, paper);
    // The box only looks like a field: a tap on it opens the real one at the top.
    passwordBox_->onTap = [self = shared_from_this()](TouchEvent&) {
        self->openEntry();
        return true;
    };
    shownPassword_ = newText(content_, "", 0, y, {.size = 10});
    newText(content_, "16文字までの半角英数字", 0, y + 25, {.size = 12, .color = Color{200, 200, 20}});
    warning_ = newText(content_, "半角英数字以外は設定できません", 0, y + 74,
                       {.size = 12, .color = Color{255, 50, 50}});
    save_ = makeGeneralButton(content_, "image/ui/button/button_y.png", 0, y + 50, "設定する", {.size = 13});
    Push(save_, [self = shared_from_this()](PressEvent&) { self->savePassword(); });
    // Last, because it touches box, dots, warning and button, which must exist by then; it also
    // hides the warning at the start.
    showPassword();
}

void TransferSettings::renewCode() {
    // Typing ends before the request, since its answer rebuilds the content and clears the
    // password.
    closeEntry();
    home_.ask("inheriting.php", command("codeRefresh"),
              [self = shared_from_this()](const Value&) { self->check(); },
              {.onGiveUp = [self = shared_from_this()] {
                  // The code on the screen may be worth nothing by now.
                  del(self->content_);
                  // The content was taken away above, so the old code can't be copied while this
                  // asks which one holds now.
                  self->check();
              }});
}

// Typed at the upper edge, where no keyboard covers it.
void TransferSettings::openEntry() {
    constexpr double lineHeight = 24;
    // An entry still open is removed first, so there is never a second layer over it.
    closeEntry();
    entry_ = Group::make(home_.gm.window_ui);
    // The shade covers what lies below, and a tap beside the field ends the typing.
    auto shade = addVeil(entry_, 200);
    shade->onTap = [self = shared_from_this()](TouchEvent&) {
        self->closeEntry();
        return true;
    };
    field_ = newInputField(entry_, screenWidth / 2, lineHeight / 2, screenWidth, lineHeight,
                           {.fontSize = 12, .hint = "引継ぎパスワード", .hidden = true},
                           [self = shared_from_this()](TextField::Event event) { self->typed(event); });
    // Opening again goes on with what was typed before; the field itself is new each time.
    field_->setText(password_);
    field_->setFocus(true);
}

void TransferSettings::closeEntry() {
    // The focus is given up while the field still exists; del() then takes shade and field
    // together. What was typed is already in `password_`, so nothing needs saving here.
    if (alive(field_)) field_->setFocus(false);
    del(entry_);
}

void TransferSettings::typed(TextField::Event event) {
    // An event can come after the layer is gone, and then there is no text to read.
    if (!alive(field_)) return;
    password_ = field_->text();
    // Cuts by signs and writes the result back: of 20 pasted letters the first 16 stay, in the
    // field as in `password_`.
    if (utf8len(password_) > longest) {
        password_ = utf8sub(password_, 1, longest);
        field_->setText(password_);
    }
    showPassword();
    // The layer closes after the dots are redrawn, when the player leaves the field or confirms.
    if (event == TextField::Event::ended || event == TextField::Event::submitted) closeEntry();
}

// One test sets everything, so colour, warning and button can't disagree. "abc1" gives four dots
// on grey; "abc-" turns the box red, shows the warning and shuts the button.
void TransferSettings::showPassword() {
    bool isFit = isPlain(password_);
    shownPassword_->setText(masked(password_));
    warning_->visible = !isFit;
    passwordBox_->fill = isFit ? paper : red;
    isFit ? save_->resetEffect() : save_->changeEffect();
    // The effect changes just the look; this flag is what stops the taps.
    press(save_).touchFlag = isFit;
}

void TransferSettings::savePassword() {
    closeEntry();
    home_.ask("inheriting.php", command("passSet", {{"pass", password_}}),
              [self = shared_from_this()](const Value&) {
                  makeNotice("データ引継ぎ用の\nパスワードを設定しました");
                  // Asks anew after saving, which rebuilds the content with an empty box. After a
                  // refusal this isn't done, and the password stays for another try.
                  self->check();
              },
              {.onRefusal = [](const Value& reply) {
                  makeNotice(messageOf(reply, "通信エラー\nエラーコード：I03"));
              }});
}

}  // namespace

// The pointer made here is gone at the end of the line; what open() has hung on the popup and the
// request keeps the object.
void openTransferSettings(MainScreen& home) { std::make_shared<TransferSettings>(home)->open(); }
