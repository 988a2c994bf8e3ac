// TextField: a native line for typing, above everything drawn, with Japanese input. It goes with the group it
// was put into.
#pragma once

#include "engine/display.h"

class TextField final : public DisplayObject {
public:
    enum class Event {
        began,      // got the focus
        editing,    // finished text came or went; not while the player is still composing
        ended,      // lost the focus
        submitted,  // the enter key
    };
    struct Style {
        double fontSize = 14;
        Color color = black;
        std::string hint = {};
        bool numeric = false;
        bool hidden = false;  // shows dots
    };

    // x and y are the centre.
    static Ref<TextField> make(const Ref<Group>& parent, double x, double y, double width, double height,
                               Style style, std::function<void(Event)> onEvent = {});
    ~TextField() override;

    const std::string& text() const { return text_; }
    // Sends no event.
    void setText(std::string text);
    // Taking the focus away sends "ended" once, in the next frame, and only when the field had it.
    void setFocus(bool on);
    bool hasFocus() const;
    Box box() const override { return {-size_.x / 2, -size_.y / 2, size_.x / 2, size_.y / 2}; }

protected:
    void paint(Painter& painter) override;
    void dropAll() override;

private:
    friend class Keyboard;

    std::string text_;
    Style style_;
    Point size_;
    std::function<void(Event)> onEvent_;
};
