/*
 * Lets the player enter a friend's code, typed into a box or picked from a public list, and sends
 * it. Both ways write the same `code_`, which is what send() takes. open() clears the message
 * layer and asks for the state, and build() lays everything out from the reply; after an accepted
 * code open() runs again, so the window shows the new state. Nothing owns the object but the
 * callbacks of its buttons and requests, which hold it through shared_from_this.
 */
#include "coop/invite/invite.h"
#include "coop/invite/invite_parts.h"
#include "engine/database.h"
#include "engine/textfield.h"
#include "server/local_store.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/view.h"
#include "text/rvt_text_data.h"
#include "ui/notice.h"
#include "ui/panel_texts.h"
#include "ui/push.h"
#include "ui/row_list.h"
#include "ui/window.h"
#include "windows/guide/tutorial_overlay.h"

namespace {

constexpr int hintSeen = 1301;  // in "tutoChecks"
constexpr double middle = screenWidth / 2, boxX = middle - 32, boxY = 106;

class CodeWindow : public std::enable_shared_from_this<CodeWindow> {
public:
    explicit CodeWindow(View& view) : view_(view) {}
    void open(const std::string& notice = "");

private:
    void build(const Value& state);
    void addBox(int flag, const std::string& status);
    void type();
    void showCode();
    void closeKeyboard();
    void addSendButton(bool mayEnter);
    void send();

    void addPublicList(const std::string& title);
    void fillPublicList(const Value& list);
    void showPublicCode(const Ref<Group>& row, const Value& person);
    void explain();

    View& view_;
    Ref<Group> layer_;
    // The text on the box: first the status, later the chosen code, and blank while the field
    // stands there.
    Ref<Text> shown_;
    Ref<TextField> field_;
    Ref<RowList> list_;
    std::string code_;  // typed or picked
    std::optional<TutorialOverlay> hint_;
};

// Runs again on the same object after a success, so the old layer and code go first. The hint
// comes after the clearing, which would take it away, and does not wait for the reply.
void CodeWindow::open(const std::string& notice) {
    auto self = shared_from_this();
    view_.gm.front_message->clear();
    code_.clear();
    layer_ = newInviteLayer(view_.gm.front_message);
    newInviteWindow(layer_, getTextData(600063), 300, 415, [self] {
        self->closeKeyboard();
        self->view_.gm.front_message->clear();
    });
    askInvite(layer_, command("inviteCheck"), [=](const Value& reply) {
        self->build(reply);
        if (!notice.empty()) makeNotice(notice);
    });
    explain();
}

// An "inviteFlag" above 0 makes the box and the send button usable; 0 and negative values differ
// only in the status text. fillPublicList must come after addPublicList, which makes the list it
// fills.
void CodeWindow::build(const Value& state) {
    newLabel(layer_, "↓ " + getTextData(600064) + " ↓", middle, 79, 14);
    int flag = state["inviteFlag"].whole();
    std::string status;
    if (state.has("inviteFlag")) status = getTextData(flag > 0 ? 600065 : flag == 0 ? 600066 : 600067);
    addBox(flag, status);
    addSendButton(flag > 0);
    auto band = Group::make(layer_, middle, 150);
    addInviteBand(band, 0, state["text"].text(""));
    addPublicList(state["text2"].text(""));
    fillPublicList(state["list"]);
}

// --- the code --------------------------------------------------------------------------------------------

void CodeWindow::addBox(int flag, const std::string& status) {
    auto box = Rectangle::make(layer_, boxX - 80, boxY - 16, 160, 32, {205, 200, 190}, 4);
    shown_ = newText(layer_, status, boxX, boxY, {.size = 14, .color = Color{90, 80, 70}});
    fitWidth(shown_, 150);
    if (flag > 0) Push(box, [self = shared_from_this()](PressEvent&) { self->type(); });
}

// A second tap while the field stands only gives it the focus back. A new field starts with
// `code_`, so a code picked from the list can be edited.
void CodeWindow::type() {
    if (alive(field_)) return field_->setFocus(true);
    shown_->setText("");
    // The callback reads through `field_`, so text and focus are set only after the assignment. It
    // copies the text on whatever event comes, not just on submitting, so send() need not read the
    // field.
    field_ = TextField::make(layer_, boxX, boxY, 150, 28, {.fontSize = 16},
                             [self = shared_from_this()](TextField::Event event) {
                                 self->code_ = self->field_->text();
                                 if (event == TextField::Event::submitted) self->showCode();
                             });
    field_->setText(code_);
    field_->setFocus(true);
}

void CodeWindow::showCode() {
    closeKeyboard();
    del(field_);
    shown_->setText(code_);
    // A long code may have narrowed the text before; without this reset a short one would stay
    // narrow.
    shown_->xScale = 1;
    fitWidth(shown_, 150);
}

// Takes away the focus only. The field and its text stay, so the player can go on where he
// stopped.
void CodeWindow::closeKeyboard() {
    if (alive(field_)) field_->setFocus(false);
}

void CodeWindow::addSendButton(bool mayEnter) {
    auto button = makeGeneralButton(layer_, "image/ui/general/button_102x60.png", boxX + 112, boxY,
                                    getTextData(10046), {.size = 13});
    if (!mayEnter) return button->changeEffect();
    Push(button, [self = shared_from_this()](PressEvent&) { self->send(); });
}

void CodeWindow::send() {
    closeKeyboard();
    // A code such as "ab&c" is turned down here without a request, with the same text as a refusal
    // of no known kind.
    if (code_.find_first_of("&@\r\n") != std::string::npos) return makeNotice(getTextData(600072));
    askInvite(layer_, command("inviteInput", {{"inviteId", code_}}),
              [self = shared_from_this()](const Value& reply) {
                  if (reply["result"].text("") == "ok") self->open(getTextData(600073));
              },
              {.refusals = {{"already", getTextData(600068)},
                            {"lv", getTextData(600069)},
                            {"inviteMax", getTextData(600070)},
                            {"inviteId", getTextData(600071)},
                            {"", getTextData(600072)}}});
}

// --- the public list -------------------------------------------------------------------------------------

void CodeWindow::addPublicList(const std::string& title) {
    constexpr double y = 302;
    auto board = Group::make(layer_, middle, y);
    setImage(board, "image/ui/general/base_4.png", 0, 8, 0.5)->yScale = 0.55;
    fitWidth(newLabel(board, title, 0, -92, 13), 200);
    setImage(board, "image/ui/hero/recipe/window3.png", 0, 14, 0.5);
    auto reload = setImage(board, "image/ui/general/reload.png", 118, -92, 0.5);
    Push(reload, [self = shared_from_this()](PressEvent&) {
        self->closeKeyboard();
        // Fetches the list alone, so a code already in the box survives the reload.
        askInvite(self->layer_, command("inviteList"),
                  [self](const Value& reply) { self->fillPublicList(reply["list"]); });
    });
    list_ = RowList::make(board, {.area = {0, -76, 264, 181}, .rowHeight = 60});
}

void CodeWindow::fillPublicList(const Value& list) {
    std::vector<Value> people = list.items();
    // The highest login comes first, and a missing one counts as 0: 60, none, 90 become 90, 60,
    // none. Equal ones keep the order of the reply.
    std::ranges::stable_sort(people, std::greater(),
                             [](const Value& person) { return person["login"].num(0); });
    fillList(list_, std::move(people),
             [self = shared_from_this()](const Ref<Group>& row, const Value& person) {
                 self->showPublicCode(row, person);
             });
}

void CodeWindow::showPublicCode(const Ref<Group>& row, const Value& person) {
    setImage(row, "image/ui/hero/skill/skill_bar.png", 0, 0, 0.485);
    addInvitePerson(row, person, -101, 46, 23);
    leftText(row, getTextData(10013) + ":" + person["power"].text(""), -70, 8, 11);
    auto button = makeGeneralButton(row, "image/ui/general/button_162x60.png", 86, 6, getTextData(600074),
                                    {.size = 11, .scaleX = 0.48, .scaleY = 0.42});
    if (!person.has("inviteId")) return button->changeEffect();
    Push(button, [self = shared_from_this(), code = person["inviteId"].text("")](PressEvent&) {
        // Picking only fills the box; sending remains a press of its own.
        self->code_ = code;
        self->showCode();
    });
}

// Once on this device, where the row for it exists.
void CodeWindow::explain() {
    Value row = localRow("tutoChecks", {{"no = ?", {hintSeen}}});
    if (row.isAbsent() || row["flag"].whole() != 0) return;
    hint_.emplace(Group::make(view_.gm.front_message));
    hint_->set(
        {}, 0.8,
        [](const Ref<Group>& group) {
            // The words are made first because the window takes its size from them: 200 by 60
            // gives 240 by 100, a margin of 20 on each side.
            auto words = newText(group, getTextData(600075), 0, 0, {.size = 13, .color = white});
            auto window = makeGeneralWindow(group, middle, screenHeight / 2,
                                            {.width = words->width() + 40, .height = words->height() + 40});
            window->insert(words);
        },
        [id = row["id"]] {
            // The table is looked up again when this runs, and passed over if it is no longer
            // there.
            if (auto table = game.LOCALDB.find("tutoChecks"); table != game.LOCALDB.end())
                table->second->run("UPDATE tutoChecks SET flag = 1 WHERE id = ?", {id});
        });
}

}  // namespace

void makeCodeInputView(View& view) { std::make_shared<CodeWindow>(view)->open(); }
