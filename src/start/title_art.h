// The art of the title screen: heroes fly past into a burst of light, and out of it comes the title. A touch
// skips it.
#pragma once

#include "engine/display.h"

class TitleArt {
public:
    // `onTouch` hears every touch that ends on the art, `onSettled` comes once the title stands.
    // Its pictures are read from here on, so that the intro needn't wait for them.
    TitleArt(const Ref<Group>& group, std::function<void()> onTouch, std::function<void()> onSettled);

    void playIntro();
    void skip();

private:
    Ref<Image> add(const std::string& name);
    void listen(const Ref<Image>& image);
    void burst();

    Ref<Group> group_;
    Ref<Image> background_, light_, title_;
    std::vector<Ref<Image>> heroes_;
    std::function<void()> onTouch_, onSettled_;
};
