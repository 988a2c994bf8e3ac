/*
 * Builds two kinds of button as groups already placed in their parent. GeneralButton stacks a
 * label on a picture; its muted look comes from two independent parts, a filter and fill on the
 * picture and a second text laid over the label, which can be set or reset apart. PlainButton is a
 * label on a filled rectangle around its own centre.
 */
#include "ui/general_button.h"

#include "shell/images.h"
#include "shell/setting.h"

namespace {

constexpr Color greyed = {232, 230, 236};

Color outlineOf(const std::string& kind) {
    if (kind == "blue") return {15, 15, 50};
    if (kind == "brown") return {50, 20, 0};
    return {58, 54, 66};
}

}  // namespace

Ref<GeneralButton> makeGeneralButton(const Ref<Group>& parent, const std::string& image, double x, double y,
                                     const std::string& label, ButtonStyle style) {
    auto button = std::make_shared<GeneralButton>();
    button->x = x;
    button->y = y;
    button->img = setImage(button, image);
    button->img->xScale = button->img->yScale = style.scaleY;
    // The scale stays uniform and the picture itself is widened: 200 wide with scaleX 0.8 and
    // scaleY 0.5 becomes 320, shown as 160.
    if (style.scaleX != style.scaleY) {
        button->img->setWidth(button->img->width() * style.scaleX / style.scaleY);
        button->img->keepsEnds = true;
    }
    button->text = newText(button, label, 0, 0,
                           {.size = style.size, .color = style.color, .outline = setting().fontColor});
    // room() reads the picture's shown width, so the picture must have its final size by now.
    fitWords(button->text, button->room());
    parent->insert(button);
    return button;
}

// A kind other than the three sets no filter, so the picture keeps the one it has.
void GeneralButton::changeEffect(const std::string& kind) {
    // Grey gold would be brighter than any button in colour.
    img->fill = kind.empty() ? Color{170, 164, 180} : white;
    if (kind.empty()) img->filter = Filter::greyscale();
    if (kind == "blue") img->filter = Filter::monotone(0.05, 0.05, 0.35, 0.5);
    if (kind == "brown") img->filter = Filter::monotone(0.4, 0.05, 0, 0.5);
    changeTextEffect(kind);
}

void GeneralButton::resetEffect() {
    img->filter.reset();
    img->fill = white;
    resetTextEffect();
}

// Removes the earlier overlay first, so that repeated calls don't pile up texts.
void GeneralButton::changeTextEffect(const std::string& kind) {
    resetTextEffect();
    auto self = std::static_pointer_cast<Group>(shared_from_this());
    overlay_ = newText(self, text->text(), 0, 0,
                       {.size = text->fontSize(), .color = greyed, .outline = outlineOf(kind)});
    overlay_->xScale = text->xScale;  // covers the label exactly
}

void GeneralButton::resetTextEffect() { del(overlay_); }

void GeneralButton::setText(const std::string& label) { text->setText(withLineBreaks(label)); }

Ref<PlainButton> newButton(const Ref<Group>& parent, const std::string& label, double x, double y,
                           double width, double height, PlainButtonStyle style) {
    auto button = std::make_shared<PlainButton>();
    button->x = x;
    button->y = y;
    button->rect =
        Rectangle::make(button, -width / 2, -height / 2, width, height, style.fill, style.cornerRadius);
    button->text = newText(button, label, 0, 0.5, {.size = style.size, .color = style.textColor});
    // A label 200 wide on a button 100 wide gets the scale 0.475 and shows at 95.
    if (button->text->width() > width) button->text->xScale = 0.95 * width / button->text->width();
    parent->insert(button);
    return button;
}

// x is the label's centre. With a label of 40, a button of 100 and a pad of 10 it becomes -20, so
// the label starts at -40, 10 from the edge at -50.
void PlainButton::setAlign(const std::string& alignMode, double pad) {
    text->x = alignMode == "left" ? pad + (text->shownWidth() - rect->width()) / 2 : 0;
}

void PlainButton::setPos(double toX, double toY) {
    x = toX;
    y = toY;
}
