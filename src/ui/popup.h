// Popups: the dimmed modal window in which most feature windows are built, and the short movements with which
// windows open and close.
#pragma once

#include "engine/display.h"

#include <functional>
#include <string>

struct PopupStyle {
    enum class Close {
        back,   // a back button below the lower left corner
        cross,  // on the upper right corner
        none,
    };

    double x = 160, y = 230;
    double width = 288, height = 408;
    Close close = Close::back;
    std::function<void()> onClose = {};
    bool isPlain = false;  // a plain dark brown body without the ornamental frame
    bool animate = true;
    Color baseColor = {0, 0, 0, 0};  // in place of the windows' usual ground
    bool keepsNotice = false;        // for a window that opens by itself: what was told stays to be read
};

// Centred on its own origin: callers put their content into it, laid out against the edges in `pos`.
class Popup final : public Group {
public:
    explicit Popup(PopupStyle style);

    Ref<Rectangle> bg;           // the dimmed rest of the screen
    Ref<Image> closeBt;          // none for Close::none
    std::function<void()> push;  // what the close button does instead of closing, once a caller sets it
    Box pos;                     // the frame's edges

    // Empties the group that holds the popup.
    void closeWindowFunc();
    double getWidth() const { return style_.width; }
    double getHeight() const { return style_.height; }

protected:
    void dropAll() override;

private:
    PopupStyle style_;
};

// The holder should hold nothing but the popup and what belongs to it: closing empties it.
Ref<Popup> makePopupWindow(const Ref<Group>& holder, PopupStyle style = {});

// Opening: "" rises into place, "A" unfolds. Closing: "" and "A" fade and grow a little; the caller removes
// the object in `onDone`. An object that is gone does nothing and calls nothing.
void makePopupWindowTransition(const Ref<DisplayObject>& object, const std::string& kind = "",
                               std::function<void()> onDone = {});
void closePopupWindowTransition(const Ref<DisplayObject>& object, const std::string& kind = "",
                                std::function<void()> onDone = {});

// A layer laid out in the coordinates of the screen grows out of a point ("set") or shrinks into it ("del"),
// its backdrop fading along. Nothing can be touched meanwhile. After "del" the layer is as it was before.
enum class Popping { set, del };
void popupWindow(const Ref<DisplayObject>& object, const Ref<DisplayObject>& backdrop, double x, double y,
                 double duration, Popping mode, std::function<void()> onDone = {});

// What all of these let hear; windows that open within one another sound once.
void soundWindow(Popping mode);
