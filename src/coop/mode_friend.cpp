// mode_friend: whom the player follows, who follows him, and the search for somebody by his number.
#include "engine/clock.h"
#include "engine/textfield.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/setting.h"
#include "ui/general_button.h"
#include "ui/main_screen.h"
#include "ui/message.h"
#include "ui/notice.h"
#include "ui/push.h"
#include "ui/row_list.h"
#include "ui/title.h"
#include "windows/friend_row.h"
#include "windows/hero_popup.h"

namespace {

// Shows one of three pages under a row of tabs: two lists of people and a search by number. A page
// change goes through show(), which either builds the search form at once or asks the server and
// draws the list when the answer comes. What a page draws hangs under page_, which is cleared
// together with rows_ before the next page is built. A press on a row opens the hero popup with a
// button that makes or ends the tie, and a successful change leads back to show(), so the lists
// are asked for again.
constexpr const char* script = "friend.php";
constexpr double middle = screenWidth / 2, rowHeight = 75;

// Stored as a plain int under "follow" in a record. Since 3 means both directions at once, a test
// for one direction has to accept two values, as isFollowed() does with 1 and 3.
enum Tie { none = 0, followed = 1, follower = 2, both = 3 };
bool isFollowed(const Value& record) {
    int tie = record["follow"].whole();
    return tie == followed || tie == both;
}

// Appends, so several calls build one list in the order of the calls. The tie comes from the
// caller and replaces whatever "follow" the entry brought along. Entries without "avatar" are left
// out, so `to` may grow by less than the length of the list, even by nothing.
void addRecords(std::vector<Value>& to, const Value& list, Tie tie) {
    for (Value record : list.items()) {
        if (!record.has("avatar")) continue;
        record.set("no", heroOf(record));
        record.set("follow", int(tie));
        if (!record.has("power")) record.set("power", "----");
        to.push_back(record);
    }
}

class Friends final : public MainScreen {
public:
    Friends() : MainScreen({.tab = "kingdom", .music = "", .ground = "image/ui/bg/friend.png"}) {}

    void open(const Value&) override;
    void touch(TouchEvent&) override { closeKeyboard(); }

private:
    enum Page { follows, followers, search };

    void addTabs();
    void show(Page page);
    void loadList(Page page);
    void showList(Page page, const Value& reply);
    void addCounters(const Value& reply);
    void showRow(const Ref<Group>& cell, std::size_t i, Value record, Page page);

    void showSearch();
    void addOwnId(double y);
    void find();
    void showFound(const Value& reply);
    void closeKeyboard();

    // With the button that changes the tie; `next` is the page on which the player then finds himself.
    void openHero(const Value& record, Page next);
    void follow(const Value& record, std::function<void()> onDone);
    void unfollow(const Value& record, std::function<void()> onDone);

    HeroPopup hero_{*this};
    std::vector<Ref<GeneralButton>> tabs_;
    Ref<Group> page_, result_;
    // Null until the search page is first shown. Later it may point to a field whose page has been
    // cleared, which is why closeKeyboard() asks alive() first.
    Ref<TextField> field_;
    // Keyed by place in the list. A place that is drawn again replaces its entry, and the timer
    // set in open() walks through what is here.
    std::map<std::size_t, Ref<FriendRow>> rows_;
};

void Friends::open(const Value&) {
    bgGroup->children().front()->fill = {150, 150, 150};
    page_ = Group::make(listGroup);
    field_ = nullptr;
    setImage(listGroup, "image/ui/title/band.png", middle, 54, 0.5);
    addTabs();
    setTitle(listGroup, "friend");
    setBackButton(listGroup, [this](PressEvent&) { gm.setView("mode_kingdom"); });
    // A row stays in the map until its place is drawn anew or the page changes, so it may be gone
    // from the screen by the time the timer fires.
    every(2500, visit, [this] {
        for (const auto& [place, row] : rows_)
            if (alive(row)) row->changeWeaponStatus();
    });
    show(follows);
}

void Friends::addTabs() {
    constexpr double apart = 72;
    tabs_.clear();
    // The order must match enum Page, because the index of a word is compared with `search` and
    // cast to Page when its tab is pressed.
    for (const char* word : {"フォロー", "フォロワー", "検索"}) {
        int place = int(tabs_.size());
        tabs_.push_back(makeGeneralButton(
            listGroup, place == search ? "image/ui/button/button_b.png" : "image/ui/button/button_y.png",
            middle + 42 + apart * (place - 1), setting().HEADER_HEIGHT + 17, word, {.size = 10}));
        Push(tabs_.back(), [this, place](PressEvent&) { show(Page(place)); });
    }
}

void Friends::show(Page page) {
    for (int i = 0; i < int(tabs_.size()); i++)
        i == page ? tabs_[std::size_t(i)]->resetEffect() : tabs_[std::size_t(i)]->changeEffect();
    // The search form is drawn at once, while a list page keeps the old content on the screen
    // until the answer reaches showList().
    page == search ? showSearch() : loadList(page);
}

// --- who follows whom ------------------------------------------------------------------------------------

void Friends::loadList(Page page) {
    ask(script, command(page == follows ? "followlist" : "follower"),
        [=, this](const Value& reply) { showList(page, reply); }, {.onRefusal = [](const Value&) {}});
}

void Friends::showList(Page page, const Value& reply) {
    closeKeyboard();
    page_->clear();
    rows_.clear();
    // With "info" in the reply there is no list to draw, only a sentence, taken from "messe" or
    // from the fallback here.
    if (reply.has("info")) {
        setImage(page_, "image/ui/guild/line1.png", middle, screenHeight / 2, 0.6);
        newLabel(page_, reply["messe"].text("フレンドはいません"), middle, screenHeight / 2, 18);
        return;
    }
    addCounters(reply);
    std::vector<Value> records;
    // The list in which an entry stood decides its tie. Mutual ties come first, then the followed,
    // then mere followers.
    addRecords(records, reply["followex"], both);
    addRecords(records, reply["follow"], followed);
    addRecords(records, reply["follower"], follower);
    auto list = RowList::make(page_, {.area = {middle, 90, screenWidth - 12, 300}, .rowHeight = rowHeight});
    fillList(list, std::move(records), [=, this](const Ref<Group>& cell, const Value& record, std::size_t i) {
        showRow(cell, i, record, page);
    });
}

void Friends::addCounters(const Value& reply) {
    double x = middle - 75;
    for (auto [word, key] : {std::pair("フォロー：", "follow"), {"フォロワー：", "follower"}}) {
        // For "follow" this reads "follow_now" and "follow_max", so 3 and 50 give "フォロー：3 / 50". A
        // missing count shows as 0.
        std::string count = reply[key + std::string("_now")].text("0");
        newLabel(page_, word + count + " / " + reply[key + std::string("_max")].text("0"), x, 82, 11);
        x += 150;
    }
}

// Used for list cells and for the search result alike. `page` is not where the row stands but the
// page shown once its tie has been changed.
void Friends::showRow(const Ref<Group>& cell, std::size_t i, Value record, Page page) {
    rows_[i] = makeFriendListItem(cell, 0, 0, record);
    Push(rows_[i], [=, this](PressEvent&) { openHero(record, page); });
}

// --- the search ------------------------------------------------------------------------------------------

void Friends::showSearch() {
    page_->clear();
    rows_.clear();
    double y = setting().HEADER_HEIGHT + 75;
    addOwnId(y);
    newLabel(page_, "ユーザーIDで検索出来ます", middle, y + 38, 18);
    auto plate = setImage(page_, "image/ui/friend/input.png", middle - 28, y + 72, 0.5);
    field_ = TextField::make(page_, plate->x, plate->y, 200, 30,
                             {.fontSize = 16, .color = {120, 20, 10}, .numeric = true});
    auto button = setImage(page_, "image/ui/friend/bt_search.png", 0, plate->y, 0.5);
    // Made at x 0 and then moved, so that its left edge stands 4 to the right of the plate,
    // however wide that picture is shown.
    placeLeft(button, plate->x + plate->shownWidth() / 2 + 4);
    Push(button, [this](PressEvent&) { find(); });
    // A group of its own, so that a new search can replace the result and leave the form standing.
    result_ = Group::make(page_, middle, y + 140);
}

void Friends::addOwnId(double y) {
    auto plate = setImage(page_, "image/ui/friend/myid.png", middle, y, 0.5);
    plate->fill = {150, 124, 112};
    fitWidth(newLabel(page_, "あなたのID:" + std::to_string(game.AID), middle, y, 18), 185);
    Push(plate, [](PressEvent&) {
        copyToPasteboard(std::to_string(game.AID));
        makeNotice("ユーザーIDをコピーしました");
    });
}

void Friends::closeKeyboard() {
    if (alive(field_)) field_->setFocus(false);
}

void Friends::find() {
    closeKeyboard();
    std::string id = field_->text();
    // Must be caught here, because the digit test below finds nothing to object to in an empty
    // string.
    if (id.empty()) return makeNotice("IDを入力してください");
    // Anything else could change what the request asks for.
    if (id.find_first_not_of("0123456789") != std::string::npos)
        return makeNotice("ユーザーが見つかりませんでした");
    ask(script, command("search", {{"searchid", id}}), [this](const Value& reply) { showFound(reply); },
        {.onRefusal = [](const Value& reply) {
            // The server's own sentence wins. Only without one does the code in "info" choose the
            // words, and an unknown code gets the general sentence.
            std::string words = reply["messe"].text(""), info = reply["info"].text("");
            if (words.empty())
                words = info == "myid"     ? "自分のIDは検索出来ません"
                        : info == "nolist" ? "ユーザーが見つかりませんでした"
                                           : "検索出来ませんでした";
            makeNotice(words);
        }});
}

void Friends::showFound(const Value& reply) {
    // The player may have changed the page while the answer was on its way.
    if (!alive(result_)) return;
    result_->clear();
    rows_.clear();
    int tie = reply["flag"].whole();
    std::vector<Value> found;
    // A flag from 1 to 3 is taken as the tie and anything else counts as none: 3 becomes both, 7
    // becomes none. Wrapping the single record in a list lets addRecords() fill it in like the
    // others, and the result is empty if it has no avatar.
    addRecords(found, Value::list({reply["master"]}), tie >= followed && tie <= both ? Tie(tie) : none);
    if (found.empty()) return makeNotice("ユーザーが見つかりませんでした");
    // Who was let go stands among the followers, if he is still one.
    showRow(result_, 0, found[0], isFollowed(found[0]) ? followers : follows);
    auto button = makeGeneralButton(result_, "image/ui/button/button_b.png", 0, 50, "フォロー");
    Push(button, [this, record = found[0]](PressEvent&) { follow(record, [this] { show(follows); }); });
}

// --- ties ------------------------------------------------------------------------------------------------

void Friends::openHero(const Value& record, Page next) {
    closeKeyboard();
    hero_.open(record["mid"].whole(), record, [=, this](const Ref<Group>& window) {
        // Converted from screen coordinates, so the button stands 55 above the lower edge of the
        // screen wherever the window lies.
        Point place = window->fromScreen({middle, screenHeight - 55});
        bool ends = isFollowed(record);
        const char* plate = ends ? "image/ui/button/button_r.png" : "image/ui/button/button_b.png";
        auto button = makeGeneralButton(window, plate, place.x, place.y, ends ? "解除" : "フォロー");
        Push(button, [=, this](PressEvent&) {
            if (ends) return unfollow(record, [=, this] { show(next); });
            follow(record, [=, this] {
                // A follow begun in the list of followers leaves the popup open, and only the list
                // is loaded again.
                if (next != followers) hero_.close();
                show(next);
            });
        });
    });
}

// Asks first; answer 0 is "はい". onDone runs only after the server has agreed, so callers can load
// the lists there.
void Friends::follow(const Value& record, std::function<void()> onDone) {
    showAlert("フォローしますか？", {"はい", "いいえ"}, [=, this](int selected) {
        if (selected != 0) return;
        ask(script, command("gofollow", {{"emid", record["mid"]}}),
            [=](const Value&) {
                makeNotice("フォローしました");
                onDone();
            },
            {.onRefusal = [](const Value& reply) { makeNotice(notFollowedText(reply)); }});
    });
}

void Friends::unfollow(const Value& record, std::function<void()> onDone) {
    showAlert("フォローを解除しますか？", {"はい", "いいえ"}, [=, this](int selected) {
        if (selected != 0) return;
        ask(script, command("stopfollow", {{"emid", record["mid"]}}),
            [=, this](const Value&) {
                // Closed here for every caller, unlike in follow(), where the caller decides.
                hero_.close();
                makeNotice("フォローを解除しました");
                onDone();
            },
            {.onRefusal = [](const Value&) {}});
    });
}

}  // namespace

std::unique_ptr<View> makeFriends() { return std::make_unique<Friends>(); }
