// BannerCarousel: the banners above the home's footer. One shows at a time; a tap follows it to where it
// leads.
#pragma once

#include "engine/value.h"
#include "ui/picture_strip.h"

#include <string>

class BannerCarousel final : public Group {
public:
    // `banners`: {img, url, link}. A `url` opens in the browser; a `link` names a screen of the game.
    static Ref<BannerCarousel> make(const Ref<Group>& parent, const Value& banners);

    // -1 to the one before, 1 to the next; nothing while they move.
    void slideBanner(int direction) { strip_->slide(direction); }

private:
    Ref<Group> self() { return std::static_pointer_cast<Group>(shared_from_this()); }
    Ref<Image> addBanner(const Value& banner);
    void addDots(double left, double y);
    void showDots();

    Ref<PictureStrip> strip_;
    std::vector<Ref<Image>> dots_;
};

// The screen that a banner's `link` names; nothing for words that name none.
void followLink(const std::string& link);
