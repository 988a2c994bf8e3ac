// PosterStrip: the pictures of a gacha, one at a time. They move on by themselves, by two arrows and by a
// swipe.
#pragma once

#include "engine/clock.h"
#include "engine/display.h"

#include <string>
#include <vector>

class PosterStrip final : public Group {
public:
    // Centred on (x, y); each picture is as high as the strip.
    static Ref<PosterStrip> make(const Ref<Group>& parent, const std::vector<std::string>& files, double x,
                                 double y, double width, double height);

private:
    void addArrows();
    void listenForSwipes();
    void startPeriod();
    // 1 to the next, -1 to the one before. While one moves, nothing.
    void slide(int direction);
    void slideByHand(int direction);

    double width_ = 0, height_ = 0;
    std::vector<Ref<Image>> posters_;
    std::size_t shown_ = 0;
    bool isSliding_ = false;
    TimerId period_ = 0;
};
