// TextInput: whatever the player can type into, a text field or a page of the web. At most one has the focus;
// it loses it when it is hidden or goes.
#pragma once

#include "engine/display.h"

struct TypedKey {
    std::string name;  // as in KeyEvent
    bool withControl = false, withShift = false;
};

class TextInput : public DisplayObject {
public:
    // The object hears of it in the next frame, and only when something has changed.
    void setFocus(bool on);
    bool hasFocus() const;

protected:
    friend class Keyboard;

    void dropAll() override;

    virtual void focusCame() {}
    virtual void focusWent() {}
    virtual void type(const std::string& text) = 0;
    // Unfinished text of an input method, until `type` brings what became of it.
    virtual void compose(const std::string& text) = 0;
    virtual void press(const TypedKey& key) = 0;
    // In turns of the wheel, downwards.
    virtual void turnWheel(double) {}
    // Where the player writes: the input method shows its choice beside it.
    virtual Box line() const { return box(); }
};
