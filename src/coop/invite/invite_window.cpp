/*
 * Shows an inviter his code, the places left, his rewards and the members who have come. All of it
 * hangs on `base_`: the lists, letters and questions are layers upon it, so they go when it goes,
 * and a list that arrives later is dropped. After a claim, a letter or a removal the list or the
 * whole window is fetched again instead of being patched, and the text to tell travels along as
 * `notice` until the new content stands. Handlers hold the object through shared_from_this, since
 * nothing else owns it.
 */
#include "coop/invite/invite.h"
#include "coop/invite/invite_parts.h"
#include "engine/system.h"
#include "server/request.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/scroll_view.h"
#include "shell/view.h"
#include "text/rvt_text_data.h"
#include "ui/countdown.h"
#include "ui/help_view.h"
#include "ui/item_thumb.h"
#include "ui/notice.h"
#include "ui/panel_texts.h"
#include "ui/push.h"
#include "ui/row_list.h"

namespace {

constexpr double listWidth = 300, listHeight = 350;

class InviteWindow : public std::enable_shared_from_this<InviteWindow> {
public:
    explicit InviteWindow(View& view) : view_(view) {}
    // `notice` is shown when everything stands.
    void open(const std::string& notice = "");

private:
    void build(const Value& state);
    void addPlaces(const Ref<Group>& window, const Value& state);
    void addCode(const Ref<Group>& window, const std::string& code);
    void addListing(const Ref<Group>& window, bool isListed);

    Ref<RowList> openList(const std::string& title);
    void loadRewards(const std::string& notice = "");
    void showReward(const Ref<Group>& row, const Value& reward);
    void claim(const Value& reward);

    void loadMembers(const std::string& notice = "");
    void showMember(const Ref<Group>& row, const Value& member, const Value& letters);
    void readLetter(const Value& member, const Value& letter);
    void showLetter(const Value& reply, const Value::Members& who);
    void sendLetter(const Value::Members& who);
    void askToRemove(const Value& member);

    View& view_;
    // Making a new `list_` or `confirm_` removes the one before, so at most one of each stands.
    // `confirm_` serves both the letter and the question about a removal.
    Ref<Group> base_, list_, confirm_;
};

// Calling it again on the same object is the way to refresh everything. The empty window with its
// cross stands at once, and its content follows with the reply.
void InviteWindow::open(const std::string& notice) {
    view_.gm.front_message->clear();
    base_ = newInviteLayer(view_.gm.front_message);
    auto self = shared_from_this();
    auto window = newInviteWindow(base_, getTextData(600043), 300, 415,
                                  [self] { self->view_.gm.front_message->clear(); });
    retryGetDBdata(scriptURL("invite.php"), command("check"), [=](const ReplyEvent& event) {
        // The player may have closed the window while the request ran; its content would then be
        // built for a layer that is gone.
        if (!alive(window) || !event.isDone()) return;
        self->build(event.reply);
        if (!notice.empty()) makeNotice(notice);
    });
}

void InviteWindow::build(const Value& state) {
    auto window = Group::make(base_, screenWidth / 2, screenHeight / 2);
    auto self = shared_from_this();
    setImage(window, "image/ui/invite/1.png", 0, -129, 0.5, "tw");
    addInviteBand(window, -67, state["text"].text(""));
    auto rewards =
        makeGeneralButton(window, "image/ui/invite/button1.png", -69, -23, getTextData(600058), {.size = 14});
    if (state["rewardFlag"].isNumber() && state["rewardFlag"].whole() == 1) flashing(rewards->img);
    Push(rewards, [self](PressEvent&) { self->loadRewards(); });
    auto members =
        makeGeneralButton(window, "image/ui/invite/button2.png", 69, -23, getTextData(600059), {.size = 14});
    Push(members, [self](PressEvent&) { self->loadMembers(); });
    addPlaces(window, state);
    addCode(window, state["inviteId"].text(""));
    addListing(window, state["auto"].whole() == 1);
    if (state.has("text3"))
        fitWidth(newText(window, state["text3"].text(""), 0, 183, {.size = 11, .color = white}), 270);
}

void InviteWindow::addPlaces(const Ref<Group>& window, const Value& state) {
    constexpr double y = 32;
    setImage(window, "image/ui/invite/4.png", 0, 54, 0.5);
    auto help = setImage(window, "image/ui/general/help_button.png", -118, y, 0.5);
    Push(help, [](PressEvent&) { makeHelpView("invite"); });
    // Only both counts together give a number: a maximum of 10 and a count of 3 leave 7. Otherwise
    // it stays empty, and the words around it are laid out all the same.
    std::string left;
    if (state.has("okcntMax") && state.has("okcnt"))
        left = numberText(state["okcntMax"].num(0) - state["okcnt"].num(0));
    auto before = newLabel(window, getTextData(10023), 0, y, 14);
    // Texts keep their x at the centre, so each next piece begins at the last one's x plus half
    // its shown width plus 4. That lets number and words have any length.
    placeLeft(before, -70);
    auto number = newText(window, left, 0, y,
                          {.size = 20, .color = Color{255, 230, 60}, .outline = Outline::Kind::dark});
    placeLeft(number, before->x + before->shownWidth() / 2 + 4);
    auto after = newLabel(window, getTextData(600060), 0, y, 14);
    placeLeft(after, number->x + number->shownWidth() / 2 + 4);
}

void InviteWindow::addCode(const Ref<Group>& window, const std::string& code) {
    auto box = Rectangle::make(window, -95, 56, 190, 34, {30, 18, 10, 230}, 5);
    newLabel(window, code, 0, box->y, 20);
    Push(box, [code](PressEvent&) {
        copyToPasteboard(code);
        makeNotice(getTextData(600061));
    });
}

void InviteWindow::addListing(const Ref<Group>& window, bool isListed) {
    constexpr double y = 142;
    auto label = newLabel(window, getTextData(600062), 12, y, 14);
    auto box = setImage(window, "image/ui/invite/checkbox.png", 0, y, 0.6);
    placeRight(box, label->x - label->shownWidth() / 2 - 6);
    auto mark = setImage(window, "image/ui/invite/check.png", box->x, y, 0.6);
    mark->visible = isListed;
    // The request names no wanted state. The mark is therefore not turned over here but set from
    // the reply, and a reply without "auto" leaves it as it was.
    Push(box, [mark, self = shared_from_this()](PressEvent&) {
        auto show = [mark](const ReplyEvent& event) {
            if (event.reply.has("auto")) mark->visible = event.reply["auto"].whole() == 1;
        };
        // A tap turns it over, so after a lost answer he must see how it stands.
        auto lookAgain = [self] {
            if (alive(self->base_)) self->open();
        };
        retryGetDBdata(scriptURL("invite.php"), command("auto"), show, {.onGiveUp = lookAgain});
    });
}

// In place of the list that was open, and beneath a letter that could not be sent.
Ref<RowList> InviteWindow::openList(const std::string& title) {
    del(list_);
    list_ = newInviteLayer(base_);
    auto window = newInviteWindow(list_, title, listWidth, listHeight,
                                  [self = shared_from_this()] { del(self->list_); });
    // The new list layer has just been put on top of `base_` and would cover a window that is
    // still open.
    if (alive(confirm_)) confirm_->toFront();
    return RowList::make(window, {.area = {0, 42 - listHeight / 2, 288, 290}, .rowHeight = 70});
}

// --- rewards ---------------------------------------------------------------------------------------------

void InviteWindow::loadRewards(const std::string& notice) {
    retryGetDBdata(
        scriptURL("invite.php"), command("inviteReward"),
        [self = shared_from_this(), notice](const ReplyEvent& event) {
            if (!alive(self->base_) || !event.isDone()) return;
            std::vector<Value> rows;
            // This order of the groups is the order of the rows; within a group they stay as they
            // were sent.
            for (const char* group : {"okcnt", "oklv", "cnt", "lv", "endcnt", "endlv"})
                for (const Value& row : event.reply["list"][group].items())
                    rows.push_back(row);
            // The old list is replaced only now, with the reply at hand, so it stays up while the
            // request runs and also when that comes to nothing.
            fillList(self->openList(getTextData(600058)), std::move(rows),
                     [self](const Ref<Group>& row, const Value& reward) { self->showReward(row, reward); });
            if (!notice.empty()) makeNotice(notice);
        });
}

// An empty name means that there is no icon. addRewardStrip then skips the entry, unless it is an
// "item", which gets a thumb instead.
const char* iconOf(const std::string& type) {
    if (type == "exp") return "team_exp";
    if (type == "stamina") return "icon_stamina";
    if (type == "gem") return "icon_gem";
    return type == "money" ? "icon_gold" : "";
}

void addRewardStrip(const Ref<Group>& row, const Value& rewards, double x, double y) {
    constexpr double size = 20;
    for (const Value& reward : rewards.items()) {
        std::string type = reward["type"].text(""), icon = iconOf(type);
        if (icon.empty() && type != "item") continue;
        if (type == "item") {
            auto thumb = makeItemThum(row, x + size / 2, y, reward["no"]);
            thumb->fit(size);
        } else {
            scaleToWidth(setImage(row, "image/ui/general/" + icon + ".png", x + size / 2, y), size);
        }
        auto count = leftText(row, "x" + reward["qty"].text(""), x + size + 2, y, 11);
        // `x` is a copy and moves along the strip: a count 16 wide puts the next icon 20 + 16 + 10
        // = 46 further, 8 beyond the end of the count. Skipped entries take no room.
        x += size + count->shownWidth() + 10;
    }
}

// "flag" decides how the row behaves: -1 lays a mark over the picture, 1 makes the plate flash and
// the whole row pressable, and with other values it can only be read.
void InviteWindow::showReward(const Ref<Group>& row, const Value& reward) {
    constexpr double left = -82;
    int flag = reward["flag"].whole();
    auto plate = setImage(row, "image/ui/daily/event_base.png", 0, 0, 0.5);
    auto bar = setImage(row, "image/ui/daily/event_title_base.png", 0, -18, 0.5);
    placeLeft(bar, left - 4);
    auto name = flexibleLengthText(row, reward["name"].text(""), 0, -18, 38,
                                   {.size = 12, .outline = Outline::Kind::dark});
    placeLeft(name, left + 4);
    setImage(row, "image/document/quest/drop.png", -110, 0, 0.5);
    if (flag == -1) setImage(row, "image/ui/general/clearmark.png", -110, 0, 0.5, "tw")->rotation = -20;

    if (reward.has("lv") && reward.has("num"))
        leftText(row, getTextData(600047, {reward["num"]}), left, 2, 10);
    if (reward.has("max") && reward.has("now")) {
        // With a "max" of 5 and a "now" of 2 the text receives 3.
        Value times = reward["max"].num(0) - reward["now"].num(0);
        rightText(row, getTextData(600046, {times}), 130, 2, 10);
    }
    auto word = leftText(row, getTextData(10034) + "：", left, 20, 11);
    addRewardStrip(row, reward["reward"], left + word->shownWidth() + 2, 20);
    if (flag != 1) return;
    flashing(plate);
    Push(row, [self = shared_from_this(), reward](PressEvent&) { self->claim(reward); });
}

// The kind to claim is told by the reward's own keys: with "cnt" it is "okcnt", otherwise "oklv".
// After an "ok" the list is loaded again, so the row shows what the server now says of it. The
// empty refusal word matches everything, so each failure gets the same text.
void InviteWindow::claim(const Value& reward) {
    const char* type = reward.has("cnt") ? "okcnt" : "oklv";
    askInvite(base_, command("rewardGet", {{"type", type}, {"key", reward["key"]}}),
              [self = shared_from_this()](const Value& reply) {
                  if (reply["result"].text("") == "ok") self->loadRewards(getTextData(600045));
              },
              {.refusals = {{"", getTextData(600044)}}});
}

// --- who has come ----------------------------------------------------------------------------------------

void InviteWindow::loadMembers(const std::string& notice) {
    // Also used after a letter, to bring the buttons up to date. The row builder keeps its own
    // copy of "mail", because it can be called when the reply is gone. On a refusal the old list
    // is removed before the text is told.
    auto self = shared_from_this();
    askInvite(base_, command("inviteMember"),
              [=](const Value& reply) {
                  fillList(self->openList(getTextData(600059)), reply["list"].items(),
                           [self, letters = reply["mail"]](const Ref<Group>& row, const Value& member) {
                               self->showMember(row, member, letters);
                           });
                  if (!notice.empty()) makeNotice(notice);
              },
              {.refusals = {{"", getTextData(600052)}}, .onRefused = [self] { del(self->list_); }});
}

void InviteWindow::showMember(const Ref<Group>& row, const Value& member, const Value& letters) {
    constexpr double left = -82;
    auto self = shared_from_this();
    setImage(row, "image/ui/daily/event_base.png", 0, 0, 0.5);
    addInvitePerson(row, member, -112, 50, 25);
    leftText(row, getTextData(10006) + "：" + member["lv"].text(""), left, 4, 11);
    // Only a "remove" of 1 brings the time since the member's login and the cross that leads to
    // askToRemove.
    if (member["remove"].whole() == 1) {
        std::string since = makeCountDownB(game.TimeMaster - member["login"].num(0));
        leftText(row, getTextData(10057) + "  " + since + getTextData(10011), left, 20, 10);
        auto cross = setImage(row, "image/ui/button/system/batu_red.png", 126, -20, 0.4);
        Push(cross, [=](PressEvent&) { self->askToRemove(member); });
    }
    if (member["mail"].whole() == -1) return;
    // The buttons end at 110 and grow to the left: three stand at 30, 70 and 110. The size becomes
    // a double before 1 is taken off, so an empty list cannot wrap round; the loop then adds
    // nothing.
    double x = 110 - 40 * (double(letters.size()) - 1);
    for (const Value& letter : letters.items()) {
        auto button = makeGeneralButton(row, "image/ui/general/button_102x60.png", x, 12, getTextData(600053),
                                        {.size = 10, .scaleX = 0.38, .scaleY = 0.38});
        Push(button, [=](PressEvent&) { self->readLetter(member, letter); });
        x += 40;
    }
}

// Made at the first call, so the text is the one found then and stays for the rest of the run.
// There is no entry for "", so other refusals get the general text of askInvite.
const std::vector<InviteRefusal>& letterRefusals() {
    static const std::vector<InviteRefusal> refusals = {{"mail", getTextData(600050)}};
    return refusals;
}

// The member's "mid" goes out as "eid". The same pair is carried through showLetter to sendLetter,
// so what is sent has the person and type of what was read.
void InviteWindow::readLetter(const Value& member, const Value& letter) {
    Value::Members who = {{"eid", member["mid"]}, {"type", letter["type"]}};
    askInvite(base_, command("inviteMailCheck", who),
              [self = shared_from_this(), who](const Value& reply) { self->showLetter(reply, who); },
              {.refusals = letterRefusals()});
}

void InviteWindow::showLetter(const Value& reply, const Value::Members& who) {
    constexpr double width = 250, height = 280, top = 25 - height / 2;
    auto self = shared_from_this();
    del(confirm_);
    confirm_ = newInviteLayer(base_);
    auto window = newInviteWindow(confirm_, "", width, height, [self] { del(self->confirm_); });
    // `masked` stays in place and bounds the view, while `content` is the part that scrolls. Its 0
    // is the upper end of the view, at -115 in the window.
    auto masked = Group::make(window), content = Group::make(masked, 0, top);
    placeTop(flexibleLengthText(content, reply["title"].text(""), 0, 0, 43, {.size = 14}), 0);
    setImage(content, "image/ui/general/line.png", 0, 24, 0.45);
    std::string text = reply["data"].text("") + "\n\n" + getTextData(600048, {game.NAME});
    auto body = newText(content, text, 0, 0, {.size = 12, .color = white, .width = width - 40});
    placeTop(body, 32);
    // Measured after the text has been wrapped at 210. A body 100 high runs from 32 to 132, the
    // line lies at 140, and the scroll height becomes 146.
    double end = 40 + body->height();
    setImage(content, "image/ui/general/line.png", 0, end, 0.45);
    ScrollView::set({.group = content,
                     .maskGroup = masked,
                     .controlRect = {0, top, width - 16, height - 40},
                     .height = end + 6});
    // This and the button lie on the layer, below the window's lower edge, so they are placed from
    // the middle of the screen and do not scroll.
    newText(confirm_, getTextData(600049), screenWidth / 2, screenHeight / 2 + height / 2 + 14,
            {.size = 11, .outline = Outline::Kind::dark});
    auto send = makeGeneralButton(confirm_, "image/ui/button/button_y_l.png", screenWidth / 2,
                                  screenHeight / 2 + height / 2 + 42, getTextData(10046));
    Push(send, [=](PressEvent&) { self->sendLetter(who); });
}

// On a reply the letter is closed and the members are loaded again, with a notice only for "ok".
// On a refusal the letter stays open: `tell` hands the text to loadMembers, which shows it once
// the new list lies beneath.
void InviteWindow::sendLetter(const Value::Members& who) {
    auto self = shared_from_this();
    askInvite(
        base_, command("inviteMail", who),
        [self](const Value& reply) {
            del(self->confirm_);
            self->loadMembers(reply["result"].text("") == "ok" ? getTextData(600051) : "");
        },
        {.refusals = letterRefusals(), .tell = [self](const std::string& text) { self->loadMembers(text); }});
}

// Takes the place of a letter that is still open. A refusal closes the question before its text is
// told. After an "ok" the whole window is opened anew, which fetches the count of places again as
// well as the rest.
void InviteWindow::askToRemove(const Value& member) {
    constexpr double buttonY = 42;
    auto self = shared_from_this();
    del(confirm_);
    confirm_ = newInviteLayer(base_);
    auto close = [self] { del(self->confirm_); };
    auto window = newInviteWindow(confirm_, "", 235, 150, close);
    fitWidth(newLabel(window, getTextData(600054, {member["name"]}), 0, -20, 14), 215);
    auto yes =
        makeGeneralButton(window, "image/ui/button/button_y_l.png", -52, buttonY, getTextData(TextId::ok));
    auto no = makeGeneralButton(window, "image/ui/button/button_y_l.png", 52, buttonY, getTextData(10002));
    Push(no, [close](PressEvent&) { close(); });
    Push(yes, [=](PressEvent&) {
        askInvite(
            self->base_, command("inviteRemove", {{"eid", member["mid"]}}),
            [=](const Value& reply) {
                close();
                if (reply["result"].text("") == "ok") self->open(getTextData(600057));
            },
            {.refusals = {{"login", getTextData(600055)}, {"lv", getTextData(600056)}}, .onRefused = close});
    });
}

}  // namespace

void makeInviteView(View& view) { std::make_shared<InviteWindow>(view)->open(); }
