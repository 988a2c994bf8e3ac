// BannerCarousel: the banners above the home's footer. One shows at a time and gives way to the next by
// itself; arrows and swipes turn them too, and a tap follows one to where it leads.
#pragma once

#include "engine/clock.h"
#include "engine/display.h"
#include "engine/value.h"

#include <string>
#include <vector>

class BannerCarousel final : public Group {
public:
    // `banners`: {img, url, link}. A `url` opens in the browser; a `link` names a screen of the game.
    static Ref<BannerCarousel> make(const Ref<Group>& parent, const Value& banners);

    // -1 to the one before, 1 to the next; nothing while they move.
    void slideBanner(int direction);

private:
    Ref<Group> self() { return std::static_pointer_cast<Group>(shared_from_this()); }
    void addBanners(const Value& banners);
    void addDots(double left, double y);
    void addArrow(int direction);
    void listenToSwipes();
    void turn(int direction);
    void waitForNext();
    void showDots();

    double width_ = 0;
    std::vector<Ref<Image>> banners_, dots_;
    std::size_t current_ = 0;
    bool isSliding_ = false;
    TimerId waiting_ = 0;
};

// The screen that a banner's `link` names; nothing for words that name none.
void followLink(const std::string& link);
