// The headings of screens and windows, and the way back.
#pragma once

#include "ui/push.h"

// The screen's title at the upper left, sliding in: a picture where the word has one ("camp", "gacha", ...),
// else the plate with the word on it, in the style "" or "red". Without a word it is that of the footer's
// tab.
struct TitleStyle {
    std::string plate = "";
    double duration = 300;
};
Ref<DisplayObject> setTitle(const Ref<Group>& parent, const std::string& word = "", TitleStyle style = {});

// The plate on the upper edge of a window. `style`: "", "long", "red", or "stage" for two lines.
class WindowTitle final : public Group {
public:
    Ref<Image> img;
    Ref<Text> text;

    // Greys the title.
    void changeEffect();

private:
    Ref<Image> cover_;
};
Ref<WindowTitle> setWindowTitle(const Ref<Group>& parent, const std::string& text, double x, double y,
                                const std::string& style = "");

// At the lower left, above the footer, unless a place is given. Without an action it only keeps touches off
// what lies beneath.
struct BackButtonPlace {
    std::optional<double> x = {}, y = {};
};
Ref<Image> setBackButton(const Ref<Group>& parent, PressAction onBack = {}, BackButtonPlace place = {});

// The cross at the upper right of a window.
Ref<Image> setCloseButton(const Ref<Group>& parent, double x, double y, std::function<void()> onClose);

// A badge that shows for a moment that there is no way back from here.
void drawBackBan();
