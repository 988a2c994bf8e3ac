/*
 * Lays out the download page on a layer it is given, and updates its bar and texts as the caller
 * reports progress. From back to front come the background, the slides, a shield that takes the
 * touches, and the panel with message, bar and numbers.
 */
#include "windows/download/download_page.h"

#include "shell/images.h"
#include "shell/shields.h"
#include "text/rvt_text_data.h"
#include "ui/label.h"
#include "windows/download/slide_show.h"

namespace {

constexpr double barWidth = 200, barLeft = 60, barY = 448;

void setRight(const Ref<Text>& text, const std::string& words) {
    // New words change the width, so the text is set first and then aligned again to the bar's
    // right end at 260.
    text->setText(words);
    placeRight(text, barLeft + barWidth);
}

}  // namespace

DownloadPage::DownloadPage(const Ref<Group>& layer, bool showSlides) {
    setImage(layer, "image/ui/bg/gathering.png", 160, 240, 0.5)->filter = Filter::sepia(1);
    auto slides = std::make_shared<SlideShow>(Group::make(layer));
    auto catcher = addShield(layer);
    // The end of a touch asks for the next slide. The handler shares ownership of the slide show,
    // which the page itself doesn't keep.
    catcher->onTouch = [slides](TouchEvent& event) {
        if (event.phase == TouchEvent::Phase::ended) slides->skip();
        return true;
    };
    if (showSlides) slides->showNext();

    setImage(layer, "image/ui/adv/window.png", 160, 426, 0.5);
    message_ = newText(layer, getTextData(600121), 160, 408, {.size = 12, .color = white});
    Rectangle::make(layer, barLeft, barY - 3, barWidth, 6, white);
    bar_ = Rectangle::make(layer, barLeft, barY - 3, barWidth, 6, {185, 135, 0});
    percent_ = newText(layer, "", 0, barY - 12, {.size = 12, .color = white});
    bytes_ = newText(layer, "", 0, barY + 10, {.size = 8, .color = white});
    showProgress(0, "0");
}

void DownloadPage::showProgress(double percent, const std::string& text) {
    // The layer may have been cleared under the page, and the bar with it.
    if (!alive(bar_)) return;
    bar_->visible = percent > 0;
    // 37.5 percent gives a width of 75. The left end is then put back to 60, so that the bar grows
    // to the right only.
    bar_->setWidth(barWidth * percent / 100);
    placeLeft(bar_, barLeft);
    setRight(percent_, text + " / 100%");
}

void DownloadPage::showBytes(const std::string& text) { setRight(bytes_, text); }

void DownloadPage::showMessage(const std::string& text) { message_->setText(text); }
