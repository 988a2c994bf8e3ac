/*
 * Draws the page that is seen during a download: a progress bar with its texts, and above it an
 * optional show of slides. The constructor builds the layers from back to front and starts the
 * show. From then on the slides run by themselves, from showNext through a wait to goOn and back,
 * while the show... methods only change the bar and the texts.
 */
#include "server/download_page.h"

#include "engine/clock.h"
#include "engine/files.h"
#include "engine/random.h"
#include "engine/tween.h"
#include "shell/images.h"
#include "text/rvt_text_data.h"
#include "ui/label.h"

namespace {

constexpr double barWidth = 200, barLeft = 60, barY = 448;

// Placed anew after each change, because the width of the words changes while the right edge must
// stay at 60 + 200 = 260.
void setRight(const Ref<Text>& text, const std::string& words) {
    text->setText(words);
    placeRight(text, barLeft + barWidth);
}

}  // namespace

// Each slide lies between the page's background and what catches the touches.
struct DownloadPage::Slides : std::enable_shared_from_this<Slides> {
    Ref<Group> layer;
    Value entries;
    Ref<Group> slide;
    // -1 until the first slide, which is entry 0.
    int shown = -1;
    TimerId waiting = 0;

    void showNext() {
        int count = int(entries.size());
        if (count == 0) return;
        // A step from 1 to count - 1 never lands on the same slide: of 5 slides, 3 and a step of 4
        // give 7 % 5 = 2. A single slide follows itself.
        int next = shown < 0 ? 0 : (shown + showRandom().between(1, std::max(1, count - 1))) % count;
        shown = next;
        slide = Group::make(layer);
        const Value& entry = entries[next];
        setImage(slide, "image/ui/filedl/" + entry["hero"].text("") + ".png", 160, 240, 0.5);
        auto caption = buildCaption(entry);
        // Hidden at once, or it would be seen during the 750 ms before its own fade begins.
        caption->alpha = 0;
        tweenFrom(slide, {.time = 500, .alpha = 0});
        // The caption is full after 1250 ms, and only then do the 25 seconds begin. `self` keeps
        // the slides alive until the tween has ended.
        tweenTo(caption, {.time = 500, .delay = 750, .alpha = 1, .onEnd = [self = shared_from_this()] {
                              self->waiting = after(25000, self->slide, [self] { self->goOn(); });
                          }});
    }

    Ref<Group> buildCaption(const Value& entry) {
        auto caption = Group::make(slide);
        Rectangle::make(caption, 0, 185, screenWidth, 110, {0, 0, 0, 150});
        newText(caption, entry["epithet"].text(""), 160, 198, {.size = 11, .color = white});
        newText(caption, entry["name"].text(""), 160, 214, {.size = 15, .color = white});
        auto text =
            newText(caption, entry["text"].text(""), 160, 0, {.size = 11, .color = white, .width = 290});
        // The height depends on how the words wrap at 290, so the upper edge is set once the text
        // exists.
        placeTop(text, 226);
        return caption;
    }

    void goOn() {
        // A touch can come here before the timer does; without the cancel, the timer would start a
        // second change.
        cancel(waiting);
        tweenTo(slide, {.time = 500, .alpha = 0, .onEnd = [self = shared_from_this()] {
                            del(self->slide);
                            self->showNext();
                        }});
    }

    // A touch ends the long wait; while a slide fades it does nothing.
    bool touch(const TouchEvent& event) {
        if (event.phase == TouchEvent::Phase::ended && waiting) goOn();
        return true;
    }
};

DownloadPage::DownloadPage(const Ref<Group>& layer, bool showSlides) : slides_(std::make_shared<Slides>()) {
    setImage(layer, "image/ui/bg/chara.png", 160, 240, 0.5)->filter = Filter::sepia(1);
    slides_->layer = Group::make(layer);
    auto catcher = Rectangle::make(layer, 0, 0, screenWidth, screenHeight, {0, 0, 0, 1});
    // The handler holds a share of the slides, so they last as long as the catcher does.
    catcher->onTouch = [slides = slides_](TouchEvent& event) { return slides->touch(event); };
    catcher->onTap = [](TouchEvent&) { return true; };

    setImage(layer, "image/ui/adv/window.png", 160, 426, 0.5);
    message_ = newText(layer, getTextData(600121), 160, 408, {.size = 12, .color = white});
    Rectangle::make(layer, barLeft, barY - 3, barWidth, 6, white);
    bar_ = Rectangle::make(layer, barLeft, barY - 3, barWidth, 6, {185, 135, 0});
    percent_ = newText(layer, "", 0, barY - 12, {.size = 12, .color = white});
    bytes_ = newText(layer, "", 0, barY + 10, {.size = 8, .color = white});
    showProgress(0, "0");

    if (!showSlides) return;
    slides_->entries = Value::parse(readFile(folders().application / "data/slides.json").value_or(""));
    slides_->showNext();
}

void DownloadPage::showProgress(double percent, const std::string& text) {
    // Progress may still be reported after the page has been removed.
    if (!alive(bar_)) return;
    bar_->visible = percent > 0;
    bar_->setWidth(barWidth * percent / 100);
    // The left edge is set again after each change of width, so the bar grows to the right: 25
    // percent is 50 wide, from 60 to 110.
    placeLeft(bar_, barLeft);
    setRight(percent_, text + " / 100%");
}

void DownloadPage::showBytes(const std::string& text) { setRight(bytes_, text); }

void DownloadPage::showMessage(const std::string& text) { message_->setText(text); }
