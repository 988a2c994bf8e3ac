/*
 * Creates texts and fits them to a given room. `newLabel` and `flexibleLengthText` go through
 * `newText`, which settles line breaks, default colours and outlines in one place. The fitting
 * functions measure a finished text, so they must run again after its content changes.
 */
#include "ui/label.h"

#include "shell/setting.h"
#include "shell/text_helpers.h"

namespace {

constexpr Color darkBrown = {20, 10, 0};
constexpr double mostAlpha = 220;  // of outlines that name no colour of their own

std::optional<Color> outlineColor(const Outline& outline, const Color& text) {
    switch (outline.kind) {
        case Outline::Kind::none:
            return std::nullopt;
        case Outline::Kind::color:
            return outline.color;
        case Outline::Kind::white:
            return Color{255, 255, 255, mostAlpha};
        case Outline::Kind::dark:
            break;
    }
    bool isBlack = text.r == 0 && text.g == 0 && text.b == 0;
    // Opaque black text gets alpha 0, which `newText` takes as no outline. Black at alpha 100 gets
    // an outline of 100, and other colours get 220.
    double alpha = !isBlack ? mostAlpha : text.a < 255 ? std::min(text.a, mostAlpha) : 0;
    return Color{darkBrown.r, darkBrown.g, darkBrown.b, alpha};
}

}  // namespace

std::string withLineBreaks(const std::string& text) {
    std::string out = text;
    replaceAll(out, "\\n", "\n");
    replaceAll(out, "￥ｎ", "\n");
    return out;
}

Ref<Text> newText(const Ref<Group>& parent, const std::string& content, double x, double y, TextStyle style) {
    bool isPlain = style.outline.kind == Outline::Kind::none;
    Color color = style.color.value_or(isPlain ? black : white);
    auto text =
        Text::make(parent, withLineBreaks(content), x, y, style.size, color, style.width, style.height);
    auto around = outlineColor(style.outline, color);
    if (style.emboss && isPlain) around = Color{255, 255, 255, 110};
    // The outline grows with the letters: 1.5 at size 20, 0.9 at size 12.
    if (around && around->a > 0) text->outline = Text::Outline{*around, 1.5 * style.size / 20};
    return text;
}

Ref<Text> newLabel(const Ref<Group>& parent, const std::string& text, double x, double y, double size) {
    return newText(parent, text, x, y, {.size = size, .outline = setting().fontColor});
}

Ref<Text> flexibleLengthText(const Ref<Group>& parent, const std::string& content, double x, double y,
                             int mostBytes, TextStyle style) {
    style.color = style.color.value_or(white);
    auto text = newText(parent, content, x, y, style);
    fitWidthLen(text, mostBytes);
    return text;
}

void fitWidth(const Ref<Text>& text, double most) {
    if (!alive(text)) return;
    // Replaces an earlier scale instead of multiplying it: a text 200 wide with room for 150 gets
    // 0.75.
    if (most < text->width()) text->xScale = most / text->width();
    text->xScale = std::min(text->xScale, 1.0);
}

void fitHeight(const Ref<Text>& text, double most) {
    if (!alive(text)) return;
    if (most < text->height()) text->yScale = most / text->height();
    text->yScale = std::min(text->yScale, 1.0);
}

void fitWords(const Ref<Text>& text, double most, double leastSize) {
    if (!alive(text)) return;
    double wanted = text->fontSize(), least = leastSize * wanted;
    // At size 8, 200 wide with room for 100, the text would need size 4 but stops at 6 for a
    // `leastSize` of 0.75; `fitWidth` squeezes the rest.
    if (text->width() > most) text->setSize(std::max(least, wanted * most / text->width()));
    fitWidth(text, most);
}

void fitWidthLen(const Ref<Text>& text, int mostBytes) {
    double length = double(text->text().size());
    // Bytes, not letters: fifteen kana are 45 bytes in UTF-8, so a limit of 30 squeezes them to
    // two thirds.
    if (mostBytes < length) text->xScale = mostBytes / length;
    text->xScale = std::min(text->xScale, 1.0);
}
