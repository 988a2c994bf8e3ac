// The frames of the game: the ornamental window on which popups, messages, alerts and nearly every panel are
// built, and the small label frame that sits on the upper edge of panels.
#pragma once

#include "engine/display.h"

#include <string>

// The plain body of windows that have no picture: dark as old wood.
constexpr Color umber(double alpha) { return {34, 18, 11, alpha}; }

struct WindowStyle {
    double width = 290, height = 150;
    Color fill = {0, 0, 0, 0};    // a plain body, in place of the picture
    std::string frameKind = "1";  // the art of the border: "1" or the lighter "2"
    std::string image = "image/ui/window/ground.png";
    bool keepsNotice = false;  // which tells why the window opens
};

// Centred on (x, y). Opening a window takes away the notice on screen, unless told otherwise.
Ref<Group> makeGeneralWindow(const Ref<Group>& parent, double x, double y, WindowStyle style = {});

// A rounded label on two stems. Callers put a short text into it.
class InfoWaku final : public Group {
public:
    Ref<Rectangle> frame;

    void setStrokeColor(Color color) { frame->stroke = color; }
};

struct InfoWakuStyle {
    double height = 12;
    Color fill = {0, 0, 0, 200};
    bool stems = true;
};

Ref<InfoWaku> makeInfoWaku(const Ref<Group>& parent, double x, double y, double width,
                           InfoWakuStyle style = {});
