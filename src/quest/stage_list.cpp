/*
 * Lists the stages of one place in a window that slides in, with a figure beside it who may give a
 * tip. open throws away what the layer held, reads and sorts the rows and builds everything anew;
 * it animates only when the list was closed before. A tap on a row goes through press and choose
 * to the actions the list was given. close takes everything away and reports it, and isOpen_ makes
 * that happen once for each opening.
 */
#include "quest/stage_list.h"

#include "engine/clock.h"
#include "engine/device.h"
#include "quest/story_list.h"
#include "server/player_story.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/motions.h"
#include "shell/shields.h"
#include "shell/sound_effects.h"
#include "text/rvt_text_data.h"
#include "ui/general_button.h"
#include "ui/label.h"
#include "ui/notice.h"
#include "ui/panel_texts.h"
#include "ui/title.h"
#include "ui/window.h"

namespace {

// windowY is the middle of a window of full height, whose top edge is therefore at 222 - 150 = 72.
constexpr double windowX = 180, windowY = 222, width = 272, height = 300;
constexpr double rowWidth = 250, rowHeight = 54;

}  // namespace

// Types 0, 1 and -2 have kinds of their own, and the rest fall under other. The whole record is
// kept, because that is what choose hands on.
StageRow StageRow::of(const Value& record) {
    int type = record["type"].whole();
    return {.no = record["no"].whole(),
            .star = record["star"].whole(),
            .stamina = record["stamina"].whole(),
            .name = record["name"].text(""),
            .notice = record["messe"].text(""),
            .kind = type == 0    ? Kind::plain
                    : type == 1  ? Kind::hard
                    : type == -2 ? Kind::sub
                                 : Kind::other,
            .isLocked = record["hint"].num(0) >= 1,
            .record = record};
}

// Sub and other share the green.
Color barColor(StageRow::Kind kind) {
    if (kind == StageRow::Kind::plain) return white;
    return kind == StageRow::Kind::hard ? Color{255, 130, 120} : Color{140, 235, 130};
}

// Other gets the words of a sub stage but not its green tint.
void addKindTag(const Ref<Group>& row, StageRow::Kind kind, double x, double y) {
    if (kind == StageRow::Kind::plain) return;
    bool isHard = kind == StageRow::Kind::hard;
    auto tag =
        setImage(row, isHard ? "image/ui/map/frame_hard.png" : "image/ui/map/frame_normal.png", x, y, 0.5);
    if (kind == StageRow::Kind::sub) tag->fill = {60, 255, 60};
    newText(row, isHard ? "ハード" : "サブ", x, y, {.size = 9, .outline = Outline::Kind::dark});
}

void StageList::open(const MapNode& node, const Value& reply, int chosen) {
    // exchange hands back whether the list was open already. If it was, the new content stands
    // there at once, without sliding in.
    isEntering_ = !std::exchange(isOpen_, true);
    layer_->clear();
    stages_.clear();
    // The list may come under keys or as a plain array, so both ways are gone through.
    for (const auto& [key, record] : reply["list"].members())
        stages_.push_back(StageRow::of(record));
    for (const Value& record : reply["list"].items())
        stages_.push_back(StageRow::of(record));
    // addRow relies on this order when it compares a row with the one before it.
    std::ranges::sort(stages_, {}, &StageRow::no);

    auto cover = addVeil(layer_, 90);
    cover->onTap = [this](TouchEvent&) {
        close();
        return true;
    };
    // Added before the window, so the figure stands behind it until he has something to say.
    addSpeaker(node);
    addWindow(reply);
    if (isEntering_) {
        tweenFrom(window_, {.time = 500, .ease = Ease::outCubic, .x = window_->x + screenWidth});
        after(500, window_, [this, node] { addStories(node); });
    }
    isEntering_ = false;
    // Goes to choose and not to press, so neither a notice nor a lock holds back a stage that was
    // asked for by number; 0 asks for none.
    for (const StageRow& stage : stages_)
        if (chosen && stage.no == chosen) return choose(stage);
}

void StageList::addWindow(const Value& reply) {
    // No taller than its rows, so that the place stays in sight.
    double high = std::min(height, 50 + rowHeight * double(std::max<std::size_t>(stages_.size(), 1)));
    if (!tutorialEndCheck()) high += 18;  // the arrow stands below the row
    // Moves the middle up by half of what is missing, which keeps the top edge at 72: a window of
    // 158 has its middle at 151.
    window_ = Group::make(layer_, windowX, windowY - (height - high) / 2);
    touchOff(makeGeneralWindow(window_, 0, 0, {.width = width, .height = high}));
    setWindowTitle(window_, reply["name"].text(""), 0, -high / 2);
    auto list =
        RowList::make(window_, {.area = {0, 24 - high / 2, rowWidth + 6, high - 40}, .rowHeight = rowHeight});
    fillList(list, stages_,
             [this](const Ref<Group>& row, const StageRow& stage, std::size_t i) { addRow(row, stage, i); });
    auto cross = setCloseButton(window_, width / 2 - 12, 4 - high / 2, [this] { close(); });
    // Appears when the window has arrived.
    if (isEntering_) tweenFrom(cross, {.time = 500, .delay = 500, .alpha = 0});
}

void StageList::addRow(const Ref<Group>& row, const StageRow& stage, std::size_t index) const {
    auto bar = setImage(row, "image/ui/quest/base_list.png");
    scaleToWidth(bar, rowWidth);
    bar->fill = barColor(stage.kind);
    double left = -rowWidth / 2 + 12;
    bool hasStars = stage.kind != StageRow::Kind::sub;
    auto name = newText(row, stage.name, 0, -9, {.size = 14, .color = tone::ink});
    fitWords(name, 170);
    placeLeft(name, left);
    // Stars earned flash one after another, 200 ms apart; the others are grey. Sub stages have
    // none, and their tag takes that place.
    for (int i = 1; hasStars && i <= 3; i++) {
        auto star = setImage(row, "image/ui/result/star.png", left - 9 + 17 * i, 11, 0.2);
        if (i <= stage.star) {
            after(200 * i, star, [star] { flashing(star); });
        } else {
            star->fill = {90, 90, 90};
            star->alpha = 0.5;
        }
    }
    addKindTag(row, stage.kind, hasStars ? 45 : left + 25, 11);
    scaleToWidth(setImage(row, "image/ui/general/icon_stamina.png", 86, 0), 18);
    placeLeft(newText(row, std::to_string(stage.stamina), 0, 0, {.size = 13, .color = tone::ink}), 97);
    // For a sub stage a negative star count stands for cleared. Whether it is darkened then
    // depends on isClosed() and no longer on the lock.
    bool isClearedSub = !hasStars && stage.star < 0;
    if (isClearedSub ? stage.isClosed() : stage.isLocked)
        Rectangle::make(row, -rowWidth / 2, -bar->shownHeight() / 2, rowWidth, bar->shownHeight(),
                        {82, 44, 20, 120}, 6);
    if (isClearedSub) newText(row, "CLEAR", 20, 11, {.size = 14, .outline = Color{30, 150, 40}});
    if (index == 0 && !tutorialEndCheck()) {
        // Hangs below the row, whose lower edge is at 27; this is why addWindow adds 18 for
        // learners.
        auto arrow = setImage(row, "image/ui/map/nextarrow.png", 0, 34, 0.5);
        arrow->rotation = 180;
        repeatMotion(arrow, 800, {.y = 29, .alpha = 0.7});
        flashing(arrow);
    }
    // The stage is copied, since the next open empties stages_.
    Push(row, [this, stage](PressEvent&) { press(stage); });
    // A line is drawn above a sub stage that comes first or follows another kind, which sets the
    // sub stages apart.
    bool isFirstSub =
        stage.kind == StageRow::Kind::sub && (!index || stages_[index - 1].kind != StageRow::Kind::sub);
    if (isFirstSub) {
        auto line = setImage(row, "image/ui/line/line.png", 0, -rowHeight / 2);
        scaleToWidth(line, rowWidth);
    }
    if (isEntering_) tweenFrom(row, {.time = 200, .delay = 300, .y = row->y + 12, .alpha = 0});
}

void StageList::press(const StageRow& stage) const {
    // The notice comes before the lock, so a locked stage can say something; without a notice a
    // tap on it does nothing.
    if (!stage.notice.empty()) return makeNotice(stage.notice);
    if (!stage.isLocked) choose(stage);
}

void StageList::choose(const StageRow& stage) const {
    if (stage.isClosed()) {
        makeNotice("クリア済みです");
        if (!device().simulator) return;  // a developer plays it again
    }
    actions_.choose(stage.record);
}

// Whoever knows the place stands beside the window, and comes nearer when he has something to say about it.
// A tap on him closes the list like any beside the window; he listens to none, since he passes before the
// rows.
void StageList::addSpeaker(const MapNode& node) {
    // Made even when nobody stands here, because close moves it in either case.
    speaker_ = Group::make(layer_, 34, 330);
    if (node.speaker.empty()) return;
    std::string picture = "image/document/chara_b/" + node.speaker + ".png";
    auto figure = setImage(speaker_, picture, 0, 0, 0.3);
    // Without a picture there is no tip either.
    if (nonImg(figure)) return speaker_->clear();
    if (!isEntering_) return;
    tweenFrom(speaker_, {.time = 450, .delay = 100, .ease = Ease::outCubic, .x = -80});
    // As he arrives, a pale copy grows from 0.3 to 0.34 and fades, like a pulse.
    after(440, speaker_, [=, this] {
        auto trace = setImage(speaker_, picture, 0, 0, 0.3);
        trace->alpha = 0.5;
        tweenTo(trace,
                {.time = 600, .xScale = 0.34, .yScale = 0.34, .alpha = 0, .onEnd = [=] { trace->remove(); }});
    });
    if (node.tip.empty()) return;
    // 440 + 600: the copy has just faded when he steps forward.
    after(1040, speaker_, [=, this] {
        repeatMotionB(figure, 1400, {.xScale = 0.305, .yScale = 0.305, .rotation = 1.5});
        speaker_->toFront();
        // The face stands beneath the window, its hair beside the rows' names.
        constexpr double aside = 44, size = 1.2;
        double low = 374 + 0.1 * figure->height();
        tweenTo(speaker_, {.time = 600,
                           .ease = Ease::inOutCubic,
                           .x = aside,
                           .y = low,
                           .xScale = size,
                           .yScale = size,
                           .onEnd = [=, this] { sayTip(node.tip); }});
    });
}

void StageList::sayTip(const std::string& words) {
    // Put on the layer and not on speaker_, so the figure's enlargement doesn't reach the words.
    tip_ = Group::make(layer_, 198, 396);
    auto plate = setImage(tip_, "image/ui/map/tips2.png", 0, 0, 0.5);
    auto text = newText(tip_, words, 0, 0, {.size = 11, .outline = Outline::Kind::dark, .width = 200});
    fitWords(text, plate->shownWidth() - 30);
    fitHeight(text, plate->shownHeight() - 12);
    placeLeft(text, 21 - plate->shownWidth() / 2);
    tweenFrom(tip_, {.time = 250, .alpha = 0});
}

void StageList::addStories(const MapNode& node) {
    buttons_ = Group::make(layer_);
    if (!tutorialEndCheck()) return;
    std::vector<ToldStory> stories = storiesOf(node.no, stages_);
    if (stories.empty()) return;
    auto button = Group::make(buttons_, 48, 58);
    setImage(button, "image/ui/button/button_y.png", 0, 0, 0.5);
    newLabel(button, "ストーリーを", 0, -6, 9);
    newLabel(button, "ふりかえる", 0, 6, 9);
    // The button keeps its own copy of the stories, as the local list ends with this method.
    Push(button, [this, stories](PressEvent&) { openStoryList(screen_, layer_, stories); });
}

void StageList::close() {
    // The veil and the cross can still be tapped during the 250 ms of leaving; a second call ends
    // here, so onClose isn't told twice.
    if (!std::exchange(isOpen_, false)) return;
    del(buttons_);
    del(tip_);
    actions_.onClose();
    tweenTo(speaker_, {.time = 250, .x = -160});
    // The layer is cleared when the window is out of sight, while onClose has already been told at
    // the start of the movement.
    tweenTo(window_, {.time = 250, .x = windowX + screenWidth, .onEnd = [this] { layer_->clear(); }});
}
