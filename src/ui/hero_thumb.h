// HeroThumb: the square face of a hero or monster, with frame, stars, level and marks. It stands for the hero
// in parties, lists and results, and for the player himself.
#pragma once

#include "engine/display.h"

#include <string>

// Members stand in the order in which they must be named.
struct HeroThumbStyle {
    std::optional<int> lv = {};
    int rank = 0;                                // stars
    std::optional<int> color = {};               // of the frame; none without
    std::optional<int> type = {};                // attribute, 0 for none; else as the hero's master row says
    std::optional<std::string> attackType = {};  // "m" for magic; else as the master row says
    std::string name = {};                       // a caption

    // The face in the plainest frame.
    static HeroThumbStyle none() { return {.color = 1, .type = 0, .attackType = ""}; }
};

class HeroThumb final : public Group {
public:
    Ref<Image> thum, frame;

    // "" darkens, "enemy" tints.
    void changeEffect(const std::string& kind = "");
    // A white shimmer, until `flashingCancel(thumb->thum)`.
    void flash();
    double getWidth() const { return shownWidth(); }
    double getHeight() const { return shownHeight(); }

private:
    friend Ref<HeroThumb> makeHeroThum(const Ref<Group>&, double, double, const Value&,
                                       const HeroThumbStyle&);
    Ref<Image> helmet_;
};

// `hero` is a number, or "10001-20101": the number of the hero and that of the helmet he wears.
Ref<HeroThumb> makeHeroThum(const Ref<Group>& parent, double x, double y, const Value& hero,
                            const HeroThumbStyle& style);
// With the level and the stars that the player's own hero has; as `none` for whom he doesn't have.
Ref<HeroThumb> makeHeroThum(const Ref<Group>& parent, double x, double y, const Value& hero);

struct AvatarStyle {
    bool isMirrored = false;
    std::optional<int> lv = {};
    bool isVip = false;
};
// The player's icon from the pictures of avatars; 0 is the player character.
Ref<Group> makeAvatar(const Ref<Group>& parent, double x, double y, double width, int avatar,
                      AvatarStyle style = {});
