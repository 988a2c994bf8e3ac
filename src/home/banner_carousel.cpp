/*
 * Builds a strip of banner pictures with a frame, arrows and a row of dots, and sends taps to a
 * web page or a screen of the game. The strip does the sliding and tells the carousel, which then
 * repaints the dots from the strip's current index. The pictures come first, because the strip's
 * width and the number of dots follow from them.
 */
#include "home/banner_carousel.h"

#include "shell/game_master.h"
#include "shell/images.h"
#include "shell/outside.h"
#include "shell/screen_pages.h"
#include "shell/setting.h"
#include "shell/view.h"

namespace {

constexpr double showTime = 3200;

// A web address wins over a link if a banner has both.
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
    // Both words for the special quests open the same view, and this tells it which phase and
    // stage to show.
    const Value specialQuests = Value::object({{"phase", HubPage::quests}, {"stage", "stage1"}});
    const Goal goals[] = {{"gacha", "mode_gacha"},
                          {"ガチャ", "mode_gacha"},
                          {"campaign", "mode_map"},
                          {"冒険", "mode_map"},
                          {"ordeal", "mode_adventure", specialQuests},
                          {"特別クエスト", "mode_adventure", specialQuests}};
    // A link can name a view directly, but only one that findView() knows is set. The words in the
    // table don't begin with "mode_", so no link is followed twice.
    if (link.starts_with("mode_") && findView(link)) gameMaster().setView(link);
    for (const Goal& goal : goals)
        if (link == goal.word) gameMaster().setView(goal.view, goal.post);
}

Ref<BannerCarousel> BannerCarousel::make(const Ref<Group>& parent, const Value& banners) {
    auto carousel = std::make_shared<BannerCarousel>();
    parent->insert(carousel);
    std::vector<Ref<Image>> pictures;
    for (const Value& banner : banners.items())
        pictures.push_back(carousel->addBanner(banner));
    // Over the banners, beneath the arrows.
    auto frame = setImage(carousel, "image/ui/home/bannerframe.png", 0, 0, 0.5);
    // The last banner sets the width for all of them; without banners the frame does.
    double width = pictures.empty() ? frame->shownWidth() : pictures.back()->shownWidth();
    // The group's origin is its middle: this puts the left edge 10 from the screen's, and the next
    // line the frame's bottom 8 above the footer.
    carousel->x = width / 2 + 10;
    carousel->y = screenHeight - setting().FOOTER_HEIGHT - 8 - frame->shownHeight() / 2;
    carousel->strip_ = PictureStrip::make(carousel, width, 100, showTime);
    for (const auto& picture : pictures)
        carousel->strip_->add(picture);
    carousel->strip_->insert(frame);
    carousel->strip_->addArrows(width / 2 + 6, 0.5);
    // A plain pointer, because the carousel owns the strip and the strip this function; a shared
    // one would close the circle and keep all three alive.
    carousel->strip_->onSlide = [carousel = carousel.get()] { carousel->showDots(); };
    carousel->strip_->start();
    carousel->addDots(5 - frame->shownWidth() / 2, -5 - frame->shownHeight() / 2);
    return carousel;
}

Ref<Image> BannerCarousel::addBanner(const Value& banner) {
    auto picture = setImage(self(), banner["img"].text(""), 0, 0, 0.5);
    if (nonImg(picture)) {  // a blank card, which leads on all the same
        picture->setWidth(400);
        picture->setHeight(130);
    }
    // The banner is captured by value, as the list it came from may be gone by the time of the
    // tap.
    picture->onTap = [banner](TouchEvent&) {
        follow(banner);
        return true;
    };
    return picture;
}

// Needs the filled strip, whose count gives one dot per banner, 8 apart.
void BannerCarousel::addDots(double left, double y) {
    for (std::size_t i = 0; i < strip_->count(); i++)
        dots_.push_back(setImage(self(), "image/ui/button/b_off.png", left + 8 * double(i), y, 0.5));
    showDots();
}

void BannerCarousel::showDots() {
    for (std::size_t i = 0; i < dots_.size(); i++)
        dots_[i]->setFile(i == strip_->shown() ? "image/ui/button/b_on.png" : "image/ui/button/b_off.png");
}
