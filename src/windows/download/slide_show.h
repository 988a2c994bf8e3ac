// The heroes introduce themselves, one after another, while the player waits. data/slides.json holds their
// words.
#pragma once

#include "engine/clock.h"
#include "engine/display.h"

class SlideShow : public std::enable_shared_from_this<SlideShow> {
public:
    explicit SlideShow(const Ref<Group>& layer);

    void showNext();
    // Ends the long wait for the next one; while a slide fades, nothing.
    void skip();

private:
    Ref<Group> buildCaption(const Value& hero);
    void fadeOut();

    Ref<Group> layer_, slide_;
    Value heroes_;
    int shown_ = -1;
    TimerId waiting_ = 0;
};
