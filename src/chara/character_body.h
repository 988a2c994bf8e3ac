// CharacterBody: a figure made of parts, which shows what its MotionClock says. Fights and screens alike
// build one for each figure; the pictures of worn weapon, armour and helmet take the place of the figure's
// own.
#pragma once

#include "chara/motion_clock.h"
#include "engine/display.h"

#include <string>
#include <string_view>

struct Figure {
    FigureKind kind;
    int armor = 0, helmet = 0;  // item numbers
    char gender = 'n';          // 'f' wears women's armour where there is some
};

class CharacterBody {
public:
    // The body stands with its feet at the group's origin, in half the size that it was drawn in.
    CharacterBody(const Ref<Group>& parent, const Figure& figure);
    ~CharacterBody();
    CharacterBody(const CharacterBody&) = delete;
    CharacterBody& operator=(const CharacterBody&) = delete;

    // Once a displayed frame, however many frames of the motion have gone by. `ms`: how much of the host's
    // time has passed, for pictures that change by themselves; 0 holds them.
    void show(const MotionClock& clock, double ms);

    // On every part.
    void setFill(Color fill);
    void setFilter(const std::optional<Filter>& filter);
    void removeEffects();

    // How the figure is moved from its feet, in points: jumping is negative `y`. The ground shadow follows
    // `x`.
    Point offset() const;
    // How much of the ground shadow is left, of its size and of its alpha: 1 for whoever stands.
    double shadow() const;
    const Ref<Group>& group() const;
    // Where the figure's pictures lie, "image/document/01_Lanta".
    const std::string& folder() const;

private:
    struct Parts;
    std::unique_ptr<Parts> parts_;
};
