// In which order a draw is shown, and what its cards promise.
#pragma once

#include <vector>

struct DrawnItem {
    int no = 0, grade = 0;
    bool isPresent = false;  // it went to the present box
};

// The best one first, the others as they were drawn.
std::vector<DrawnItem> revealOrder(std::vector<DrawnItem> drawn);

// Colours are those of the card pictures, 2 to 6.
struct RevealCard {
    int color;
    int firstColor;  // a lower one when the card breaks to show better

    bool breaks() const { return firstColor != color; }
    // `coin` decides for the best cards, so that nobody can be sure.
    static RevealCard of(const std::vector<DrawnItem>& order, std::size_t index, bool coin);
};
