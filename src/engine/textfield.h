// TextField: a line for typing, with Japanese input. It goes with the group it was put into, and loses the
// focus when it is hidden.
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
    // The field hears of it in the next frame, and only when something has changed.
    void setFocus(bool on);
    bool hasFocus() const;
    Box box() const override { return {-size_.x / 2, -size_.y / 2, size_.x / 2, size_.y / 2}; }

protected:
    void paint(Painter& painter) override;
    void dropAll() override;

private:
    friend class Keyboard;

    // A part of the text as it can be read: hidden signs are dots.
    std::string shown(const std::string& part) const;
    double widthOf(const std::string& part) const;
    // With what is being composed there.
    std::string textBeforeCaret() const;
    // Where the text begins, which a long one does outside the field.
    double lineStart() const;
    Ref<Group> line() const;
    void putCaret(double x);

    std::string text_;
    Style style_;
    Point size_;
    std::function<void(Event)> onEvent_;
};
