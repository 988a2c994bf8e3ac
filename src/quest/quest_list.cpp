/*
 * Shows a scrolling list of quest rows and reports which one is chosen. The opener puts up an
 * empty window at once; findRows gets the rows from the caller, from the server or as
 * placeholders, and build stacks them and slides them in. From then on a countdown drives each row
 * through its states, changing the row's own copy of the data. A choice is handed on with that
 * copy, so it carries the state the row has at that moment.
 */
#include "quest/quest_list.h"

#include "engine/clock.h"
#include "engine/tween.h"
#include "server/ask.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/scroll_view.h"
#include "shell/services.h"
#include "shell/shields.h"
#include "shell/view.h"
#include "ui/countdown.h"
#include "ui/label.h"
#include "ui/notice.h"
#include "ui/panel_texts.h"
#include "ui/title.h"
#include "ui/window.h"
#include "windows/quest_detail.h"

namespace {

constexpr double gap = 9;  // between two rows
// Whoever waits in the inn looks past the left edge.
constexpr double width = 240, plainHeight = 62, bannerHeight = 78, middle = 194;
// 74 to the right of the row's middle. The icons are centred here, and their numbers begin 11
// further on.
constexpr double priceX = width / 2 - 46;

// One row, and the time that changes it: an open quest closes, a closed one can be unlocked.
class QuestRow : public std::enable_shared_from_this<QuestRow> {
public:
    explicit QuestRow(Value row);

    double height() const { return isBanner() ? bannerHeight : plainHeight; }
    void show(const Ref<Group>& group);
    const Value& row() const { return row_; }

private:
    // The mere presence of "clear" makes a row plain, even when its value is 0; the CLEAR mark, in
    // contrast, needs a 1.
    bool isBanner() const { return !row_["img"].text("").empty() && !row_.has("clear"); }
    // 1 is open, 2 can be unlocked, and anything else is shown as locked.
    int state() const { return row_["open"].whole(); }
    void addContent(const Ref<Group>& group) const;
    bool addSeal(const Ref<Group>& group) const;
    void addPrice(const Ref<Group>& group) const;
    void showState();
    void showTime();
    void tick(double left);

    Value row_;
    Ref<Image> plate_;
    // A group of its own, so showState can clear and rebuild it while the name and the price stay.
    Ref<Group> state_;
    // Lies within state_ and is null while the row has neither a time nor words.
    Ref<Text> time_;
    bool isTimed_ = false;
};

// An empty record thus becomes a locked row with a usual name that costs 30. Whoever is told of
// the choice gets these values too.
QuestRow::QuestRow(Value row) : row_(std::move(row)) {
    for (const auto& [field, usual] :
         Value::Members{{"name", "クエスト名"}, {"stamina", 30}, {"open", 0}, {"difficulty", 1}})
        if (!row_.has(field)) row_.set(field, usual);
}

void QuestRow::show(const Ref<Group>& group) {
    plate_ = setImage(group, "image/ui/quest/base_list.png", 0, 0, 0.5);
    plate_->xScale = width / plate_->width();
    // The gap is part of the row's height but not of the plate: a plain row of 62 has a plate of
    // 53.
    plate_->yScale = (height() - gap) / plate_->height();
    bool showsTitle = true;
    if (isBanner()) {
        auto banner = setImage(group, row_["img"].text(""));
        // If the picture can't be had, the banner is hidden and the row shows its name instead, at
        // the banner's height.
        showsTitle = nonImg(banner);
        banner->visible = !showsTitle;
        banner->xScale = banner->yScale = (height() - gap - 5) / banner->height();
        // Set before showState, which reads the words from the row.
        if (row_["text"].text("").empty()) row_.set("text", "開催中！");
    }
    if (showsTitle) addContent(group);
    addPrice(group);
    state_ = Group::make(group);
    // Must come before the countdown starts, since tick ignores a row whose isTimed_ isn't set
    // yet.
    showState();
    countDown(group, row_["last"].num(0), [self = shared_from_this()](double left) { self->tick(left); });
}

// Quests have one; their difficulties have stars in its place.
bool QuestRow::addSeal(const Ref<Group>& group) const {
    std::string file = "image/document/quest/" + row_["type"].text("") + "_" + row_["no"].text("") + ".png";
    if (!row_.has("view") || !pictureExists(file)) return false;
    setImage(group, file, -width / 2 + 30, -1, 0.46);
    return true;
}

void QuestRow::addContent(const Ref<Group>& group) const {
    // The text starts 59 from the left edge beside a seal and 24 without one, that is at -61 or
    // -96.
    double left = -width / 2 + (addSeal(group) ? 59 : 24);
    std::string info = row_["info"].text("");
    auto name =
        newText(group, row_["name"].text(""), 0, info.empty() ? 0 : -7, {.size = 15, .color = tone::ink});
    fitWords(name, 150);
    placeLeft(name, left);
    if (info.empty()) return;
    auto words = newText(group, info, 0, 12, {.size = 10, .color = Color{90, 60, 40}});
    // Without a seal 120 - 52 + 96 = 164 would be free, so 150 is the limit; with one it is 120 -
    // 52 + 61 = 129.
    fitWords(words, std::min(150.0, width / 2 - 52 - left));  // beside the badge
    placeLeft(words, left);
}

void QuestRow::addPrice(const Ref<Group>& group) const {
    for (int i = 0; i < row_["star"].whole(); i++)
        setImage(group, "image/ui/quest/star.png", -width / 2 + 12, -15.0 + 15 * i, 0.4);
    bool hasPoints = row_.has("point");
    // A row with "view" is a quest, which has no price of its own. The stamina moves up when
    // points stand beneath it.
    if (!row_.has("view")) {
        double y = hasPoints ? -8 : 2;
        scaleToWidth(setImage(group, "image/ui/general/icon_stamina.png", priceX, y), 18);
        placeLeft(newText(group, row_["stamina"].text(""), 0, y, {.size = 13, .color = tone::ink}),
                  priceX + 11);
    }
    if (hasPoints) {
        constexpr double y = 12;
        placeRight(newText(group, "獲得", 0, y, {.size = 9, .color = tone::faint}), priceX - 10);
        scaleToWidth(setImage(group, pointsIcon(row_["no"].whole()), priceX, y), 15);
        placeLeft(newText(group, row_["point"].text(""), 0, y, {.size = 11, .color = tone::ink}),
                  priceX + 11);
    }
    if (row_["hint"].num(0) >= 1)
        Rectangle::make(group, -width / 2, (gap - height()) / 2, width, height() - gap, {0, 0, 0, 150}, 6);
    if (row_["clear"].whole() == 1)
        placeRight(
            newText(group, "CLEAR", 0, -height() / 2 + 10, {.size = 12, .outline = Color{30, 150, 40}}),
            width / 2 - 6);
}

void QuestRow::showState() {
    state_->clear();
    // The text went with the group that was just cleared.
    time_ = nullptr;
    double top = (gap - height()) / 2;
    if (state() != 1) {
        bool isReady = state() == 2;
        Rectangle::make(state_, -width / 2, top, width, height() - gap,
                        isReady ? Color{255, 255, 255, 40} : Color{82, 44, 20, 120}, 6);
        auto badge =
            setImage(state_, isReady ? "image/ui/quest/base_unlock.png" : "image/ui/quest/base_locked.png",
                     width / 2 - 27, height() / 2 - 14, 0.45);
        // The plate isn't part of state_, so clearing that doesn't end its flashing.
        flashingCancel(plate_);
        if (isReady) {
            badge->fill = {255, 235, 90};
            flashing(badge);
            flashing(plate_);
        }
    }
    // Once the time has run out this turns false, and later ticks leave the row alone.
    isTimed_ = row_["last"].num(0) > 0;
    std::string words = row_["text"].text("");
    if (!isTimed_ && words.empty()) return;
    InfoWakuStyle style = {.stems = false};  // they would hang into the name
    if (isTimed_) style.fill = state() == 1 ? tone::open : tone::shut;
    auto frame = makeInfoWaku(state_, 30, top, 110, style);
    time_ = newText(frame, words, 0, 0, {.size = 9, .color = white});
    if (isTimed_) showTime();
    fitWords(time_, 104);
}

void QuestRow::showTime() {
    time_->setText((state() == 1 ? "終了まで " : "あと ") + makeCountDown(row_["last"].num(0)));
}

// While time is left only the label changes. The first value below 0 switches the state: an open
// row becomes 0 and says that it has ended, a closed one becomes 2. "last" is held at 0, so
// showState then draws the row without a time.
void QuestRow::tick(double left) {
    if (!isTimed_) return;
    row_.set("last", std::max(0.0, left));
    if (left >= 0) return showTime();
    if (state() == 1) {
        row_.set("open", 0);
        row_.set("text", "終了しました");
    } else {
        row_.set("open", 2);
    }
    showState();
}

// --- the list --------------------------------------------------------------------------------------------

std::weak_ptr<Group> current;  // the one that is open

// By their keys "1", "2", ...; when these are others, as they were sent.
std::vector<Value> rowsOf(const Value& data) {
    if (data.isList()) return data.items();
    std::vector<Value> rows;
    for (const auto& [key, row] : data.members())
        rows.push_back(data.has("1") ? data[std::to_string(rows.size() + 1)] : row);
    return rows;
}

// `show` never comes when the server refuses; the player has read why.
void findRows(View& view, const QuestListOptions& options,
              std::function<void(const std::vector<Value>& rows)> show) {
    constexpr std::size_t placeholders = 15;
    auto take = [show](const Value& data) { show(rowsOf(data)); };
    // Here and with the placeholders `show` runs before this function returns, so a caller's
    // callbacks can come before it holds the window.
    if (options.listDatas) return take(*options.listDatas);
    // An answer that ask takes for a refusal is still read as rows.
    if (options.db == "ordealMasters")  // the whole answer is the list
        return ask(view.visit, "localdbgetfunc.php", command("getordealMasters"), take, {.onRefusal = take});
    if (options.db == "mainCampaign")
        return ask(view.visit, "main_campaign.php", command("map"),
                   [take](const Value& reply) { take(reply["map"]); });
    show(std::vector<Value>(placeholders));
}

using Quests = std::vector<std::shared_ptr<QuestRow>>;
using OnSelect = std::function<void(const QuestChoice&)>;

// Answers how high all of them are.
double addRows(const Ref<Group>& list, const Quests& quests, const OnSelect& onSelect) {
    double y = 0;
    for (int index = 1; const auto& quest : quests) {
        // A group's origin is the middle of its row. Two plain rows and a banner have their
        // middles at 31, 93 and 163 and are 202 high together.
        auto group = Group::make(list, 0, y + quest->height() / 2);
        quest->show(group);
        // The press keeps its own share in the quest and its own copy of the index, and looks for
        // "messe" when it happens.
        Push(group, [=](PressEvent&) {
            std::string words = quest->row()["messe"].text("");
            words.empty() ? callIf(onSelect, QuestChoice{index, quest->row()}) : makeNotice(words);
        });
        y += quest->height();
        index++;
    }
    return y;
}

// One after another from the right; until they stand, no finger reaches them.
void slideIn(const Ref<Group>& window, const Ref<Group>& list) {
    constexpr std::size_t most = 5;
    double time = 0;
    for (std::size_t i = 0; i < std::min(list->children().size(), most); i++) {
        time = 120 + 20 * double(i);
        tweenFrom(list->children()[i], {.time = time, .delay = 20, .ease = Ease::outQuart, .x = width});
    }
    auto shield = addShield(window);
    after(time + 25, shield, [shield] { shield->remove(); });
}

void build(const Ref<Group>& window, const QuestListOptions& options, const Quests& quests,
           const OnSelect& onSelect) {
    double x = middle + options.x;
    auto list = Group::make(window, x, options.top);
    double height = addRows(list, quests, onSelect);
    ScrollView::set({.group = list,
                     .maskGroup = Group::make(window),
                     .controlRect = {x, options.top, width + 10, options.height},
                     .scroll = {},
                     .height = height > options.height ? height + 50 : height});
    slideIn(window, list);
    if (!options.title.empty()) addQuestTitle(window, options.title);
    if (!options.backFunc) return;
    // The window goes first, so `back` can open another list without meeting this one.
    setBackButton(window, [window, back = options.backFunc](PressEvent&) {
        window->remove();
        back();
    });
}

}  // namespace

Ref<Group> makeCampainListWindow(View& view, QuestListOptions options, OnSelect onSelect,
                                 std::function<void()> onBuilt) {
    if (auto before = current.lock()) before->remove();
    auto window = Group::make(view.gameGroup);
    // Noted before the rows are there, so another call can remove this window while it still
    // waits; the alive check below then drops the late rows.
    current = window;
    findRows(view, options, [=](const std::vector<Value>& rows) {
        if (!alive(window)) return;
        Quests quests;
        for (const Value& row : rows)
            quests.push_back(std::make_shared<QuestRow>(row));
        // The order counts: the rows exist before onBuilt hears of them, and a row is chosen by
        // itself after that.
        build(window, options, quests, onSelect);
        callIf(onBuilt);
        auto isMeant = [&](const auto& quest) { return quest->row()["id"].text("") == options.autoPush; };
        auto pushed = std::find_if(quests.rbegin(), quests.rend(), isMeant);  // the last of several
        if (options.autoPush.empty() || pushed == quests.rend()) return;
        // The distance to rend() is the place counted from 1: of five rows the last gives 5 and
        // the first 1. Unlike a tap, this doesn't look at "messe".
        callIf(onSelect, QuestChoice{int(quests.rend() - pushed), (*pushed)->row()});
    });
    return window;
}

Ref<Text> addQuestTitle(const Ref<Group>& page, const std::string& words) {
    setImage(page, "image/ui/quest/title.png", 160, 60, 0.5);
    auto text = newLabel(page, words, 160, 60, 17);
    fitWidth(text, 200);
    return text;
}
