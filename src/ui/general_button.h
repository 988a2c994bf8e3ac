// The buttons of the game: GeneralButton, a picture with an outlined label, and PlainButton, a filled
// rectangle. Neither listens: `Push(button, ...)` makes it work.
#pragma once

#include "ui/label.h"

struct ButtonStyle {
    double size = 12;
    Color color = white;
    double scaleX = 0.5, scaleY = 0.5;
};

class GeneralButton final : public Group {
public:
    Ref<Image> img;
    Ref<Text> text;

    // How the button looks when it can't be used or is not chosen: "" grey, "blue", "brown".
    void changeEffect(const std::string& kind = "");
    void resetEffect();
    void changeTextEffect(const std::string& kind = "");
    void resetTextEffect();
    // A greyed button shows the new text from the next changeEffect on.
    void setText(const std::string& label);

private:
    friend Ref<GeneralButton> makeGeneralButton(const Ref<Group>&, const std::string&, double, double,
                                                const std::string&, ButtonStyle);
    double room() const { return img->shownWidth() - 15; }

    Ref<Text> overlay_;
};

Ref<GeneralButton> makeGeneralButton(const Ref<Group>& parent, const std::string& image, double x, double y,
                                     const std::string& label = "", ButtonStyle style = {});

class PlainButton final : public Group {
public:
    Ref<Rectangle> rect;
    Ref<Text> text;

    // "left" moves the label to so many points from the left edge; else it is centred.
    void setAlign(const std::string& alignMode, double pad = 0);
    // No screen moves one yet.
    void setPos(double toX, double toY);
};

struct PlainButtonStyle {
    double size = 16;
    Color textColor = black;
    Color fill = white;
    double cornerRadius = 0;
};

Ref<PlainButton> newButton(const Ref<Group>& parent, const std::string& label, double x, double y,
                           double width, double height, PlainButtonStyle style = {});
