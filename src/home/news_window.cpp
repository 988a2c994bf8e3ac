/*
 * Shows the news as a list of banners in a popup, and a single entry as a page that takes the
 * list's place. makeInfomationWindow() decides with the device's memory whether to open at all;
 * the window then asks for the list, and later for one entry when its banner is tapped. Callbacks
 * hold the window by shared pointer, so it lasts as long as one of them does. Answers for a page
 * and finished downloads may come after their target is gone, so they check that it is alive
 * before they fill it.
 */
#include "home/news_window.h"

#include "engine/system.h"
#include "engine/tween.h"
#include "home/news_memory.h"
#include "server/download_records.h"
#include "shell/bgm.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/now_loading.h"
#include "shell/services.h"
#include "shell/setting.h"
#include "shell/shields.h"
#include "ui/general_button.h"
#include "ui/notice.h"
#include "ui/panel_texts.h"
#include "ui/popup.h"
#include "ui/push.h"
#include "ui/row_list.h"
#include "ui/title.h"
#include "windows/download/downloader.h"

namespace {

constexpr double width = 290, height = 400, top = -height / 2;
constexpr double bannerWidth = 260, bannerHeight = 85;

struct News {
    int id;
    int type;
    std::string time, title, img;
};

std::vector<News> newsOf(const Value& reply) {
    std::vector<News> all;
    for (const Value& row : reply.sequence())
        all.push_back({.id = row["id"].whole(),
                       .type = row["type"].whole(-1),
                       .time = row["time"].text(""),
                       .title = row["title"].text(""),
                       .img = row["img"].text("")});
    return all;
}

void addCategory(const Ref<Group>& banner, int type) {
    constexpr std::array names = {"cate_news",  "cate_event",  "cate_emb",
                                  "cate_mente", "cate_update", "cate_other"};
    // The type is an index into `names`; one outside it leaves the banner without a label.
    if (type < 0 || type >= int(names.size())) return;
    auto label =
        setImage(banner, std::string("image/ui/news/") + names[std::size_t(type)] + ".png", 0, 0, 0.5);
    placeLeft(label, -bannerWidth / 2 + 5);
    placeTop(label, -bannerHeight / 2 + 3);
}

void addPicture(const Ref<Group>& banner, const std::string& file) {
    auto picture = setImage(banner, file, 0, 7.5, 0.5);
    double scale = 0.5;
    // Height is tested first, on the picture at half size. One 200 high shows as 100, over the
    // limit of 85, and gets 65 / 200 = 0.325. One 600 wide but low enough shows as 300, over 260,
    // and gets 250 / 600, about 0.42.
    if (picture->shownHeight() >= bannerHeight)
        scale = (bannerHeight - 20) / picture->height();
    else if (picture->shownWidth() > bannerWidth)
        scale = (bannerWidth - 10) / picture->width();
    picture->xScale = picture->yScale = scale;
}

void addBanner(const Ref<Group>& banner, const News& news, bool isNew) {
    setImage(banner, "image/ui/news/base.png", 0, 0, 0.5);
    // The title stands in for a picture that is not named or not on the device; a refresh of the
    // list after the download runs this choice again.
    if (!news.img.empty() && setImageCheck(news.img)) {
        addPicture(banner, news.img);
    } else {
        auto title =
            newText(banner, news.title, 0, 0, {.size = 11, .color = white, .width = bannerWidth - 38.5});
        placeTop(title, -bannerHeight / 2 + 24);
    }
    addCategory(banner, news.type);
    auto time =
        newText(banner, news.time, 0, -bannerHeight / 2 + 10.5, {.size = 11, .color = Color{132, 101, 62}});
    placeRight(time, bannerWidth / 2 - 12);
    if (!isNew) return;
    constexpr double top = -bannerHeight / 2 - 3;
    auto label = setImage(banner, "image/ui/news/new.png", 0, top, 0.5);
    auto mark = newText(banner, "New", 0, top,
                        {.size = 11, .color = Color{255, 255, 0}, .outline = setting().fontColor});
    placeLeft(mark, -bannerWidth / 2 - 2);
    // placeLeft() has set the text by its left edge, so the plate takes its x from the text to sit
    // behind it.
    label->x = mark->x;
}

bool lacksOneOf(const Value& files) {
    return std::ranges::any_of(files.items(),
                               [](const Value& file) { return !setImageCheck(file.text("")); });
}

// Must be owned by a shared_ptr before open() is called, because the callbacks get hold of it with
// shared_from_this().
class NewsWindow : public std::enable_shared_from_this<NewsWindow> {
public:
    NewsWindow(MainScreen& home, NewsMemory memory, NewsCall call)
        : home_(home), memory_(std::move(memory)), call_(std::move(call)) {}

    void open();

private:
    void build(std::vector<News> news);
    void addList(std::vector<News> news);
    void addTickBar();

    void showPage(const News& news, Point from);
    void fillPage(const Value& reply);
    double addPictures(const Ref<Group>& column, const Value& files, double y);
    void backToList();

    // Pictures that the device lacks are fetched once; those that the server doesn't have either stay away.
    void fetchPictures(std::function<void()> onDone);

    MainScreen& home_;
    NewsMemory memory_;
    const NewsCall call_;
    // Set by the first download, whether the list or a page began it; from then on a page is drawn
    // with what is there.
    bool hasFetched_ = false;
    Ref<Popup> popup_;
    Ref<Group> front_, page_;  // the list with its bar, and the page of one entry
    Ref<RowList> list_;
};

void NewsWindow::open() {
    // Without `onGiveUp` the caller's `onDone` takes its place, so a refusal or a missing answer
    // doesn't stall what the caller meant to do next.
    auto goOn = call_.onGiveUp ? call_.onGiveUp : call_.onDone;
    home_.ask("news_proc.php", command("check"),
              [self = shared_from_this()](const Value& reply) { self->build(newsOf(reply)); },
              {.onRefusal =
                   [goOn](const Value& reply) {
                       makeNotice(refusalText(reply));
                       callIf(goOn);
                   },
               .onGiveUp = goOn});
}

void NewsWindow::build(std::vector<News> news) {
    popup_ = makePopupWindow(
        Group::make(home_.gm.front_ui),
        {.width = width, .height = height, .close = PopupStyle::Close::cross, .onClose = call_.onDone});
    front_ = Group::make(popup_);
    int newest = 0;
    bool lacksPictures = false;
    for (const News& each : news) {
        newest = std::max(newest, each.id);
        lacksPictures |= !each.img.empty() && !setImageCheck(each.img);
    }
    // The list must be made before `memory_.id` is raised below, because it takes the old id as
    // the mark between seen and new.
    addList(std::move(news));
    addTickBar();
    setWindowTitle(popup_, "おしらせ", 0, top);
    memory_.id = newest;
    memory_.save();
    if (lacksPictures)
        fetchPictures([list = list_] {
            if (alive(list)) list->refresh();
        });
}

void NewsWindow::addList(std::vector<News> news) {
    constexpr double barTop = 160;
    list_ = RowList::make(
        front_,
        {.area = {0, top + 15, width - 20, barTop - top - 15}, .rowHeight = bannerHeight + 10, .foot = 5});
    fillList(list_, std::move(news),
             [self = shared_from_this(), seen = memory_.id](const Ref<Group>& row, const News& entry) {
                 auto banner = Group::make(row, 0, 4);
                 addBanner(banner, entry, entry.id > seen);
                 Push(banner, [=](PressEvent&) { self->showPage(entry, banner->toScreen({0, 0})); });
             });
}

void NewsWindow::addTickBar() {
    auto bar = Group::make(front_, 0, -top - 25);
    auto base = setImage(bar, "image/ui/news/base_under.png", 0, 0, 0.5);
    base->fill = {245, 205, 0, 240};
    newLabel(bar, "今日は表示しない", 0, 0, 12);
    setImage(bar, "image/ui/news/check_off.png", -66, 0, 0.5);
    auto tick = setImage(bar, "image/ui/news/check_on.png", -66, 0, 0.5);
    tick->visible = memory_.flag;
    touchOff(bar);
    bar->onTap = [self = shared_from_this(), tick](TouchEvent&) {
        // Saved with each tap, so the choice holds however the window is closed; the tick mark is
        // then set from the memory, not switched by itself.
        self->memory_.turnTick(dayOfYear());
        self->memory_.save();
        tick->visible = self->memory_.flag;
        return true;
    };
}

void NewsWindow::showPage(const News& news, Point from) {
    // A second tap while a page is open, or while its banner is still moving, is ignored.
    if (alive(page_)) return;
    front_->visible = false;
    popup_->push = [self = shared_from_this()] { self->backToList(); };
    page_ = Group::make(popup_);
    // The new banner starts where the tapped one stood: its screen position is turned into the
    // popup's own coordinates, and from there it glides to the top.
    Point start = popup_->fromScreen(from);
    auto banner = Group::make(page_, start.x, start.y);
    addBanner(banner, news, false);
    // Runs when the banner has arrived. It keeps its own `page`, because by the time an answer
    // comes the player may have gone back and opened another entry; comparing with `page_` would
    // then fill or close the wrong one.
    auto ask = [self = shared_from_this(), news, page = page_] {
        auto leave = [=] {
            if (alive(page)) self->backToList();
        };
        self->home_.ask("news_proc.php", command("info", {{"id", news.id}}),
                        [=](const Value& reply) {
                            if (alive(page)) self->fillPage(reply);
                        },
                        {.onRefusal =
                             [=](const Value& reply) {
                                 leave();
                                 makeNotice(refusalText(reply, {{"none", "このおしらせは終了しました"}}));
                             },
                         .onGiveUp = leave});
    };
    tweenTo(banner,
            {.time = 250, .ease = Ease::outCubic, .x = 0, .y = top + 18 + bannerHeight / 2, .onEnd = ask});
}

void NewsWindow::fillPage(const Value& reply) {
    constexpr double columnTop = -90, columnHeight = 232;
    // Runs twice when pictures are missing: the first pass only starts the download and returns,
    // the second comes with the same reply and draws. `hasFetched_` is set by then, so files that
    // are still missing can't start it over.
    if (!hasFetched_ && (lacksOneOf(reply["headerImg"]) || lacksOneOf(reply["footerImg"])))
        return fetchPictures([self = shared_from_this(), reply, page = page_] {
            if (alive(page)) self->fillPage(reply);
        });
    Rectangle::make(page_, -137, columnTop - 8, 274, columnHeight + 9, tone::sunk, 5);
    if (std::string time = reply["time"].text(""); !time.empty()) {
        auto text =
            newText(page_, "受け取り日時 " + time, 0, 0, {.size = 11, .color = white, .width = width - 30});
        placeLeft(text, -width / 2 + 15);
        placeTop(text, top + 105);
    }
    auto body = Group::make(page_), column = Group::make(body, 0, columnTop);
    // `y` runs down the column. The header pictures start at 16, and one that is 100 high puts the
    // text at 16 + 100 + 6 = 122; the footer follows 6 below the text.
    double y = addPictures(column, reply["headerImg"], 16);
    auto text =
        newText(column, reply["text"].text(""), 0, 0, {.size = 11, .color = white, .width = width - 30});
    placeTop(text, y);
    addPictures(column, reply["footerImg"], y + text->shownHeight() + 6);
    ScrollView::set({.group = column,
                     .maskGroup = body,
                     .controlRect = {0, columnTop, width - 20, columnHeight},
                     .scroll = ScrollView::Bar{2, white, 2}});

    auto back = makeGeneralButton(page_, "image/ui/button/button_y_l.png", 0, 0, "一覧に戻る");
    placeBottom(back, -top - 23);
    Push(back, [self = shared_from_this()](PressEvent&) { self->backToList(); });
}

// Returns the y at which the next thing can stand, or the given `y` when there are no files. A
// picture that is missing still takes a line, with words in its place.
double NewsWindow::addPictures(const Ref<Group>& column, const Value& files, double y) {
    for (const Value& file : files.items()) {
        bool isThere = setImageCheck(file.text(""));
        Ref<DisplayObject> picture;
        if (isThere)
            picture = setImage(column, file.text(""), 0, 0, 0.5);
        else
            picture =
                newText(column, "画像を表示できません", 0, 0, {.size = 10, .color = Color{170, 160, 150}});
        placeTop(picture, y);
        y += picture->shownHeight() + 6;
    }
    return y;
}

void NewsWindow::backToList() {
    popup_->push = nullptr;
    // Also what lets showPage() open the next entry, since it refuses while `page_` is alive.
    del(page_);
    front_->visible = true;
}

void NewsWindow::fetchPictures(std::function<void()> onDone) {
    // Set before the download begins, so that a page opened meanwhile doesn't start a second one.
    hasFetched_ = true;
    networkFileDL({newsPictures}, true, [onDone = std::move(onDone)] {
        checkBGM("home");    // downloads have a music of their own
        keepScreenOn(true);  // and let the device sleep when they end
        onDone();
    });
}

}  // namespace

void makeInfomationWindow(MainScreen& home, NewsCall call) {
    NewsMemory memory = NewsMemory::load();
    // opensOn() must stand first: it also clears a tick that is void, and with `forceOpen` on the
    // left it would be skipped, leaving the old tick shown in the window.
    bool opens = memory.opensOn(dayOfYear(), call.newest) || call.forceOpen;
    NowLoading& overlay = *home.gm.nowLoading;
    overlay.playFunc();
    after(100, nobody, [=, &home, &overlay, visit = home.visit] {
        // The overlay is stopped before the visit is checked, so it doesn't stay on when the
        // player has left in the meantime. In that case `onDone` isn't called either.
        overlay.stopFunc();
        if (visit->ended()) return;
        if (!opens) return callIf(call.onDone);
        std::make_shared<NewsWindow>(home, memory, call)->open();
    });
}
