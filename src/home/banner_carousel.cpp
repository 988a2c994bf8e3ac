#include "home/banner_carousel.h"

#include "engine/touch.h"
#include "engine/tween.h"
#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/outside.h"
#include "shell/setting.h"
#include "shell/view.h"
#include "ui/push.h"

namespace {

constexpr double showTime = 3200, slideTime = 600;
constexpr double leastSwipe = 30;  // sideways, and less than that up or down

void follow(const Value& banner) {
    std::string url = banner["url"].text("");
    if (url.empty())
        followLink(banner["link"].text(""));
    else
        openURL(url);
}

}  // namespace

void followLink(const std::string& link) {
    struct Goal {
        const char *word, *view;
        Value post = Value::object();
    };
    const Value specialQuests = Value::object({{"phase", 30}, {"stage", "stage1"}});
    const Goal goals[] = {{"gacha", "mode_gacha"},
                          {"ガチャ", "mode_gacha"},
                          {"campaign", "mode_map"},
                          {"冒険", "mode_map"},
                          {"ordeal", "mode_adventure", specialQuests},
                          {"特別クエスト", "mode_adventure", specialQuests}};
    if (link.starts_with("mode_") && findView(link)) gameMaster().setView(link);
    for (const Goal& goal : goals)
        if (link == goal.word) gameMaster().setView(goal.view, goal.post);
}

Ref<BannerCarousel> BannerCarousel::make(const Ref<Group>& parent, const Value& banners) {
    auto carousel = std::make_shared<BannerCarousel>();
    parent->insert(carousel);
    carousel->addBanners(banners);
    auto frame = setImage(carousel, "image/ui/home/bannerframe.png", 0, 0, 0.5);
    if (!carousel->width_) carousel->width_ = frame->shownWidth();
    carousel->x = carousel->width_ / 2 + 10;
    carousel->y = screenHeight - setting().FOOTER_HEIGHT - 8 - frame->shownHeight() / 2;
    carousel->addDots(5 - frame->shownWidth() / 2, -5 - frame->shownHeight() / 2);
    if (carousel->banners_.size() < 2) return carousel;
    carousel->addArrow(-1);
    carousel->addArrow(1);
    carousel->listenToSwipes();
    carousel->waitForNext();
    return carousel;
}

void BannerCarousel::addBanners(const Value& banners) {
    auto strip = Group::make(self());
    for (const Value& banner : banners.items()) {
        auto image = setImage(strip, banner["img"].text(""), 0, 0, 0.5);
        if (nonImg(image)) {  // it hasn't come
            image->remove();
            continue;
        }
        image->onTap = [banner](TouchEvent&) {
            follow(banner);
            return true;
        };
        width_ = image->shownWidth();
        image->x = double(banners_.size()) * width_;
        banners_.push_back(image);
    }
    strip->setMask("image/mask/mask_100.png", width_ / 100, 1);
}

void BannerCarousel::addDots(double left, double y) {
    for (std::size_t i = 0; i < banners_.size(); i++)
        dots_.push_back(setImage(self(), "image/ui/button/b_off.png", left + 8 * double(i), y, 0.5));
    showDots();
}

void BannerCarousel::showDots() {
    for (std::size_t i = 0; i < dots_.size(); i++)
        dots_[i]->setFile(i == current_ ? "image/ui/button/b_on.png" : "image/ui/button/b_off.png");
}

void BannerCarousel::addArrow(int direction) {
    auto arrow = setImage(self(), "image/ui/button/b_arrow.png", 0, 0, 0.5);
    arrow->x = direction * (width_ + arrow->shownWidth()) / 2;
    arrow->rotation = direction > 0 ? 180 : 0;
    Push(arrow, [this, direction](PressEvent&) { turn(direction); });
}

void BannerCarousel::listenToSwipes() {
    onTouch = [this](TouchEvent& event) {
        if (event.phase == TouchEvent::Phase::began) setTouchFocus(self());
        double way = event.x - event.xStart;
        bool isLevel = std::abs(event.y - event.yStart) < leastSwipe;
        if (event.phase == TouchEvent::Phase::ended && isLevel && std::abs(way) >= leastSwipe)
            turn(way < 0 ? 1 : -1);
        return true;
    };
}

// By hand: then the banner has its full time.
void BannerCarousel::turn(int direction) {
    slideBanner(direction);
    waitForNext();
}

void BannerCarousel::waitForNext() {
    cancel(waiting_);
    waiting_ = after(showTime, self(), [this] { turn(1); });
}

void BannerCarousel::slideBanner(int direction) {
    if (isSliding_ || banners_.size() < 2) return;
    auto leaving = banners_[current_];
    current_ = (current_ + banners_.size() + std::size_t(direction)) % banners_.size();
    auto coming = banners_[current_];
    coming->x = direction * width_;
    isSliding_ = true;
    tweenTo(leaving, {.time = slideTime, .ease = Ease::inOutQuad, .x = -direction * width_});
    tweenTo(coming,
            {.time = slideTime, .ease = Ease::inOutQuad, .x = 0, .onEnd = [this] { isSliding_ = false; }});
    showDots();
}
