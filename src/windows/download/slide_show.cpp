/*
 * Shows heroes from a data file one at a time, each a picture with a caption that follows it. The
 * show drives itself in a circle: showNext() fades a slide in, a timer or a touch leads to
 * fadeOut(), and that calls showNext() again. The callbacks share ownership of the show.
 */
#include "windows/download/slide_show.h"

#include "engine/files.h"
#include "engine/random.h"
#include "engine/tween.h"
#include "shell/images.h"
#include "ui/label.h"

namespace {

constexpr double fadeTime = 500, captionDelay = 750, showTime = 25000;

// The first to begin with, then any but the one just shown.
int nextOf(int count, int shown) {
    // With four slides and number 2 shown, a step of 1 to 3 leads to 3, 0 or 1. A single slide
    // follows itself.
    return shown < 0 ? 0 : (shown + showRandom().between(1, std::max(1, count - 1))) % count;
}

}  // namespace

SlideShow::SlideShow(const Ref<Group>& layer)
    : layer_(layer),
      heroes_(Value::parse(readFile(folders().application / "data/slides.json").value_or(""))) {}

void SlideShow::showNext() {
    if (heroes_.empty()) return;
    shown_ = nextOf(int(heroes_.size()), shown_);
    const Value& hero = heroes_[shown_];
    slide_ = Group::make(layer_);
    setImage(slide_, "image/ui/filedl/" + hero["hero"].text("") + ".png", 160, 240, 0.5);
    tweenFrom(slide_, {.time = fadeTime, .alpha = 0});
    auto caption = buildCaption(hero);
    caption->alpha = 0;
    tweenTo(caption,
            {.time = fadeTime, .delay = captionDelay, .alpha = 1, .onEnd = [self = shared_from_this()] {
                 // The time starts when the caption is fully there, 1250 ms after the slide began
                 // to appear.
                 self->waiting_ = after(showTime, self->slide_, [self] { self->fadeOut(); });
             }});
}

Ref<Group> SlideShow::buildCaption(const Value& hero) {
    auto caption = Group::make(slide_);
    Rectangle::make(caption, 0, 245, screenWidth, 112, {0, 0, 0, 150});
    newText(caption, hero["epithet"].text(""), 160, 257, {.size = 11, .color = white});
    newText(caption, hero["name"].text(""), 160, 273, {.size = 15, .color = white});
    auto text = newText(caption, hero["text"].text(""), 160, 0, {.size = 11, .color = white, .width = 290});
    // The height depends on the words, so the text is placed by its upper edge.
    placeTop(text, 286);
    return caption;
}

void SlideShow::skip() {
    // Without a running timer the slide is still coming in, and the touch does nothing.
    if (waiting_) fadeOut();
}

void SlideShow::fadeOut() {
    // After a skip the timer is still pending and would fade the slide a second time.
    cancel(waiting_);
    tweenTo(slide_, {.time = fadeTime, .alpha = 0, .onEnd = [self = shared_from_this()] {
                         // The old slide goes first, since showNext() puts the new one into the
                         // same field.
                         del(self->slide_);
                         self->showNext();
                     }});
}
