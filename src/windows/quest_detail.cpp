#include "windows/quest_detail.h"

#include "engine/device.h"
#include "engine/system.h"
#include "server/ask.h"
#include "server/loaders.h"
#include "server/master_rows.h"
#include "server/player_story.h"
#include "server/special_quest.h"
#include "shell/game_master.h"
#include "shell/game_state.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/scroll_view.h"
#include "shell/shields.h"
#include "shell/text_helpers.h"
#include "shell/view.h"
#include "shell/words.h"
#include "ui/general_button.h"
#include "ui/hero_thumb.h"
#include "ui/item_thumb.h"
#include "ui/label.h"
#include "ui/notice.h"
#include "ui/panel_texts.h"
#include "ui/popup.h"
#include "ui/social.h"
#include "ui/title.h"
#include "windows/fight_gate.h"
#include "windows/stage_skip.h"

namespace {

constexpr double top = 40, wholeHeight = 247, headHeight = 89;
constexpr int places = 5;  // side by side
constexpr double firstPlace = 48, nextPlace = 56;

std::weak_ptr<Group> current;  // the one that is open

// Maps of the server begin at "1"; anything else holds nothing.
std::vector<Value> entriesOf(const Value& map) {
    return map["1"].isAbsent() ? Value::Items{} : map.sequence();
}

class QuestDetail : public std::enable_shared_from_this<QuestDetail> {
public:
    QuestDetail(View& view, QuestDetailStyle style, std::function<void()> onShown)
        : view_(view), style_(std::move(style)), onShown_(std::move(onShown)) {}

    Ref<Group> open(const Value& quest);

private:
    void load(const Value& quest);
    void build(const Value& quest, bool opens = true);
    void addHead();
    std::string nameWithLevel() const;
    void addStars();
    void addPoints();
    void addDescription(const Ref<Group>& parent, double x, double y);
    void addRoom(const Ref<Group>& parent, double x, double y);
    void invite() const;
    void addLists();
    double addEnemies(const Ref<Group>& list, double y);
    void addEnemy(const Ref<Group>& list, const Value& enemy, const Value& master, int place, double y);
    double addDrops(const Ref<Group>& list, double y);
    void explain(const Ref<DisplayObject>& thing, const std::string& words, double fade);
    void addStart();
    void addSkip();
    void showSkipCount(int count);
    void skip(int count);
    void start();
    void close();

    View& view_;
    const QuestDetailStyle style_;
    const std::function<void()> onShown_;
    Value quest_;
    Ref<Group> window_, page_, tips_, skipCount_;
};

Ref<Group> QuestDetail::open(const Value& quest) {
    if (auto before = current.lock()) before->remove();
    window_ = Group::make(view_.windowGroup ? view_.windowGroup : view_.gameGroup);
    current = window_;
    quest["notLoad"].isGiven() ? build(quest) : load(quest);
    return window_;
}

void QuestDetail::load(const Value& quest) {
    auto show = [self = shared_from_this()](const Value& reply) { self->build(reply); };
    // Whoever opened it may have hidden what lay beneath.
    Asking how = {.onRefusal =
                      [self = shared_from_this()](const Value& reply) {
                          makeNotice(refusalText(reply));
                          self->close();
                      },
                  .onGiveUp = [self = shared_from_this()] { self->close(); },
                  .loading = false};
    if (style_.isSpecial)
        ask(view_.visit, "ordeal.php", command("prepare", SpecialQuest::of(quest).pairs()), show, how);
    else
        ask(view_.visit, "main_campaign.php", command("prepare", {{"cid", quest["no"]}}), show, how);
}

void QuestDetail::build(const Value& quest, bool opens) {
    if (!alive(window_)) return;
    quest_ = quest;
    if (!style_.simple && style_.background) addVeil(window_, 160);
    double height = style_.simple ? headHeight : wholeHeight;
    auto panel = Group::make(window_, screenWidth / 2, top + height / 2);
    page_ = Group::make(panel, -panel->x, -panel->y);
    auto board =
        setImage(page_, style_.simple ? "image/ui/quest/detail_base_s.png" : "image/ui/quest/detail_base.png",
                 panel->x, panel->y, 0.5);
    touchOff(board);
    int type = quest_["type"].whole();
    if (!style_.isSpecial && type == 1) board->fill = {255, 150, 140};
    if (!style_.isSpecial && type == -2) board->fill = {160, 235, 160};
    addHead();
    if (style_.simple)
        style_.roomNo.empty() ? addDescription(page_, 160, 96) : addRoom(page_, 160, 102);
    else
        addLists();
    bool isMastered = !style_.isSpecial && quest_["star"].num(0) >= 3;
    if (isMastered && !style_.simple && style_.skip && tutorialEndCheck()) addSkip();
    if (!style_.isSpecial && !style_.simple) addStart();
    if (style_.backFunc) setBackButton(window_, [self = shared_from_this()](PressEvent&) { self->close(); });
    tips_ = Group::make(page_);
    if (opens)
        makePopupWindowTransition(panel, "A", onShown_);
    else if (onShown_)
        onShown_();
}

void QuestDetail::addHead() {
    auto cost = newLabel(page_, numberText(quest_["stamina"].num(0)), 0, 60, 15);
    placeRight(cost, 298);
    auto heart = setImage(page_, "image/ui/general/icon_stamina.png", 0, 60);
    scaleToWidth(heart, 19);
    placeRight(heart, 298 - cost->shownWidth() - 3);
    addStars();
    addPoints();
    bool isHigh = style_.simple && !quest_.has("point");  // else the points stand above it
    fitWords(newLabel(page_, nameWithLevel(), 160, isHigh ? 68 : 78, 17), isHigh ? 158 : 190);
}

// Who comes into a party by its number has not chosen the level.
std::string QuestDetail::nameWithLevel() const {
    constexpr const char* levels[] = {"", " 初級", " 中級", " 上級", " 超級"};
    int level = quest_["difficulty"].whole();
    return quest_["name"].text("クエスト") +
           (style_.isSpecial && level >= 1 && level <= 4 ? levels[level] : "");
}

void QuestDetail::addStars() {
    if (!quest_.has("type") || quest_["type"].num(0) < 0 || !quest_.has("star")) return;
    int earned = quest_["star"].whole();
    for (int i = 1; i <= 3; i++) {
        auto star = setImage(page_, i <= earned ? "image/ui/quest/star.png" : "image/ui/quest/star2.png",
                             12.0 + 19 * i, 59, 0.5);
        if (i <= earned) after(200 * (i - 1), star, [star] { flashing(star); });
    }
}

void QuestDetail::addPoints() {
    if (!quest_.has("point")) return;
    placeRight(newLabel(page_, "獲得", 0, 56, 11), 150);
    scaleToWidth(setImage(page_, pointsIcon(quest_["no"].whole()), 162, 56), 18);
    placeLeft(newLabel(page_, numberText(quest_["point"].num(0)), 0, 56, 11), 175);
}

void QuestDetail::addDescription(const Ref<Group>& parent, double x, double y) {
    constexpr double lineHeight = 13;
    std::string words =
        style_.isSpecial ? quest_["info"].text("") : loadCampaingMaster(quest_["no"].whole(1)).info;
    auto lines = split(withLineBreaks(words), "\n");
    for (std::size_t i = 0; i < lines.size(); i++)
        fitWords(newText(parent, lines[i], x, y + lineHeight * double(i), {.size = 11, .color = white}), 285);
}

void QuestDetail::addRoom(const Ref<Group>& parent, double x, double y) {
    setImage(parent, "image/ui/quest/roomno_base.png", x, y, 0.5);
    leftLabel(parent, "パーティNo", x - 94, y, 10, {255, 222, 140});
    auto number = newText(parent, style_.roomNo, x, y, {.size = 14, .color = white});
    Push(number, [room = style_.roomNo](PressEvent&) {
        if (!device().simulator) copyToPasteboard(room);
        makeNotice("ルームNoをコピーしました");
    });
    if (!style_.isHost) return;
    auto share = setImage(parent, "image/ui/button/share.png", x + 100, y, 0.5);
    Push(share, [self = shared_from_this()](PressEvent&) { self->invite(); });
}

void QuestDetail::invite() const {
    showPopupSocial("VELMORA\n" + nameWithLevel() + "に一緒に挑もう！\nRoomNo." + style_.roomNo + "\n");
}

// Description, enemies and drops; they scroll when there is more than the board can hold.
void QuestDetail::addLists() {
    constexpr double listTop = 90, listHeight = 190, foot = 50;
    auto list = Group::make(page_, 0, listTop);
    style_.roomNo.empty() ? addDescription(list, 160, 11) : addRoom(list, 160, 16);
    double height = addDrops(list, addEnemies(list, 43));
    if (height <= listHeight + 5) return;
    ScrollView::set({.group = list,
                     .maskGroup = Group::make(page_),  // the head stays where it is
                     .controlRect = {160, listTop, 296, listHeight},
                     .scroll = ScrollView::normalBar(),
                     .height = height + foot});
}

void addCaption(const Ref<Group>& list, const std::string& words, double y) {
    auto caption = leftLabel(list, words, 22, y, 12, {255, 222, 140});
    double right = 22 + caption->shownWidth() + 6;
    Rectangle::make(list, right, y, 296 - right, 1, {214, 160, 70, 160});
}

double QuestDetail::addEnemies(const Ref<Group>& list, double y) {
    constexpr double faceRow = 37, below = 76;
    addCaption(list, "出現エネミー", y);
    std::vector<Value> enemies = entriesOf(quest_["enemy"]);
    if (enemies.empty()) newText(list, "いません", 160, y + faceRow, {.size = 12, .color = white});
    std::ranges::stable_partition(enemies,
                                  [](const Value& enemy) { return enemy["fix"]["icon"].text("") == "boss"; });
    int place = 0;
    for (const Value& enemy : enemies)
        if (Value master = getHEROMASTER(enemy["no"].whole()); !master.isAbsent())
            addEnemy(list, enemy, master, place++ % places, y + faceRow);
    return y + below;
}

void QuestDetail::addEnemy(const Ref<Group>& list, const Value& enemy, const Value& master, int place,
                           double y) {
    auto thumb = makeHeroThum(list, firstPlace + nextPlace * place, y, enemy["no"],
                              {.rank = enemy["rank"].whole(),
                               .color = enemy["color"].whole(1),
                               .type = master["atb"].whole(),
                               .attackType = master["attackType"].text("")});
    scaleToWidth(thumb, 51);
    std::string words = master["name"].text("");
    if (std::string talent = master["talent"].text(""); !talent.empty()) words += "\n" + talent;
    thumb->onTouch = [=, self = shared_from_this()](TouchEvent& event) {
        if (event.phase == TouchEvent::Phase::began) self->explain(thumb, words, 1250);
        return false;
    };
    if (enemy["fix"]["icon"].text("") != "boss") return;
    thumb->flash();
    setImage(list, "image/ui/quest/boss.png", thumb->x - 26, y, 0.5);
    constexpr const char* letters[] = {"B", "O", "S", "S"};
    for (int i = 0; i < 4; i++)
        newText(list, letters[i], thumb->x - 26, y - 17 + 11.0 * i,
                {.size = 9, .color = white, .outline = Color{200, 20, 20}});
}

double QuestDetail::addDrops(const Ref<Group>& list, double y) {
    constexpr double firstRow = 37, rowHeight = 54;
    addCaption(list, "ドロップ", y);
    std::vector<Value> drops = entriesOf(quest_["drop"]);
    if (drops.empty()) newText(list, "ありません", 160, y + firstRow, {.size = 12, .color = white});
    for (std::size_t k = 0; k < drops.size(); k++) {
        auto item = makeItemThum(list, firstPlace + nextPlace * double(k % places),
                                 y + firstRow + rowHeight * double(k / places), drops[k]);
        item->fit(47);
        item->onTouch = [=, self = shared_from_this(), no = drops[k].whole()](TouchEvent& event) {
            if (event.phase == TouchEvent::Phase::began)
                self->explain(item, getITEMMASTER(no)["name"].text(""), 1000);
            return false;
        };
    }
    std::size_t rows = std::max<std::size_t>(1, (drops.size() + places - 1) / places);
    return y + firstRow + rowHeight * (double(rows) - 0.5);
}

// A word over what is touched, which fades by itself.
void QuestDetail::explain(const Ref<DisplayObject>& thing, const std::string& words, double fade) {
    tips_->clear();
    tips_->toFront();
    Point place = tips_->fromScreen(thing->toScreen({0, 0}));
    auto tip = Group::make(tips_, place.x, place.y - 22);
    auto text = newText(tip, words, 0, 0, {.size = 11, .color = white});
    fitWords(text, 270);
    double width = text->shownWidth() + 18, height = text->height() + 10;
    double x = std::clamp(place.x, 12 + width / 2, 308 - width / 2) - place.x;
    auto box = Rectangle::make(tip, x - width / 2, -height - 6, width, height, {38, 22, 14, 240}, 5);
    box->stroke = {230, 180, 90};
    box->strokeWidth = 1;
    newText(tip, "▼", 0, -3, {.size = 9, .color = Color{230, 180, 90}});
    text->x = x;
    text->y = box->y;
    text->toFront();
    tweenTo(tip, {.time = fade, .delay = 1000, .alpha = 0, .onEnd = [tip] { tip->remove(); }});
}

void QuestDetail::addStart() {
    constexpr double y = 329;
    auto button = setImage(window_, "image/ui/button/start_camp.png", 160, y, 0.5);
    Push(button, [self = shared_from_this()](PressEvent&) { self->start(); });
    if (tutorialEndCheck()) return;
    auto arrow = setImage(window_, "image/ui/map/nextarrow.png", 160, y - 42, 0.5);
    repeatMotion(arrow, 800, {.y = arrow->y + 5, .alpha = 0.7});
    flashing(arrow);
}

// --- skipping --------------------------------------------------------------------------------------------

constexpr int mostTickets = 10;

void QuestDetail::addSkip() {
    int tickets = std::max(0, quest_["raidcnt"].whole());
    auto words =
        newLabel(window_, "チケットで戦闘をスキップ　" + number_format(tickets) + "枚所持", 0, 393, 10);
    placeLeft(words, 86);
    auto one = makeGeneralButton(window_, "image/ui/button/button_b.png", 66, 371, "1枚使う", {.size = 10});
    if (tickets < 1) one->changeEffect();
    Push(one, [self = shared_from_this()](PressEvent&) { self->skip(1); });
    skipCount_ = Group::make(window_);
    showSkipCount(std::clamp(tickets, 1, mostTickets));
}

void QuestDetail::showSkipCount(int count) {
    skipCount_->clear();
    int tickets = std::max(0, quest_["raidcnt"].whole()), most = std::clamp(tickets, 1, mostTickets);
    auto many = makeGeneralButton(skipCount_, "image/ui/button/button_b.png", 201, 371,
                                  std::to_string(count) + "枚使う", {.size = 10});
    if (tickets < count) many->changeEffect();
    Push(many, [=, self = shared_from_this()](PressEvent&) { self->skip(count); });
    for (auto [label, x, step] : {std::tuple("-", 132.0, -1), {"+", 270.0, 1}}) {
        auto button =
            makeGeneralButton(skipCount_, "image/ui/button/button_b_s.png", x, 371, label, {.size = 14});
        int next = count + step;
        if (next < 1 || next > most || tickets < 1)
            button->changeEffect();
        else
            Push(button, [=, self = shared_from_this()](PressEvent&) { self->showSkipCount(next); });
    }
}

void QuestDetail::skip(int count) {
    runSkipCamp(view_, quest_["no"].whole(), count, [self = shared_from_this()](int left) {
        if (!alive(self->window_)) return;
        Value quest = self->quest_;
        quest.set("raidcnt", left);
        self->window_->clear();
        self->build(quest, false);
    });
}

// --- the way into the fight ------------------------------------------------------------------------------

void QuestDetail::start() {
    if (!hasStaminaFor(view_, quest_)) return;
    checkEquipRoom(view_, [self = shared_from_this()] {
        self->view_.gm.setView("mode_set_party", PartyPost{"campaign", self->quest_["no"]}.list(), "left");
    });
}

void QuestDetail::close() {
    if (!alive(window_)) return;
    window_->remove();
    if (style_.endFunc) style_.endFunc();
    if (style_.backFunc) style_.backFunc();
}

}  // namespace

std::string pointsIcon(int quest) {
    if (quest <= 0) return "image/ui/general/icon_evPoint.png";
    return "image/document/ui/general/icon_ev" + std::to_string(quest) + ".png";
}

Ref<Group> makeCampainDetailWindow(View& view, const Value& quest, QuestDetailStyle style,
                                   std::function<void()> onShown) {
    return std::make_shared<QuestDetail>(view, std::move(style), std::move(onShown))->open(quest);
}
