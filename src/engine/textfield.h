// TextField: a line for typing, with Japanese input. A part of it can be chosen: with the finger, with Shift
// and the arrows, or all with Ctrl+A. Tab leads to the next field of the same group.
#pragma once

#include "engine/text_input.h"

class TextField final : public TextInput {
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

    const std::string& text() const { return text_; }
    // Sends no event.
    void setText(std::string text);
    // What is typed next takes the place of the whole text.
    void chooseAll();
    Box box() const override { return {-size_.x / 2, -size_.y / 2, size_.x / 2, size_.y / 2}; }

protected:
    void paint(Painter& painter) override;
    void dropAll() override;
    void focusCame() override { tell(Event::began); }
    void focusWent() override { tell(Event::ended); }
    void type(const std::string& text) override;
    void compose(const std::string& text) override;
    void press(const TypedKey& key) override;

private:
    // A part of the text as it can be read: hidden signs are dots.
    std::string shown(const std::string& part) const;
    double widthOf(const std::string& part) const;
    // With what is being composed there.
    std::string textBeforeCaret() const;
    // Where the text begins, which a long one does outside the field.
    double lineStart() const;
    Ref<Group> content() const;

    void touch(const TouchEvent& event);
    std::size_t placeAt(double x) const;
    void moveCaret(std::size_t place, bool keepsMark);
    std::string chosen() const;
    void replace(std::size_t from, std::size_t to, const std::string& with);
    void replaceChosen(const std::string& with);
    void goToNeighbour(bool backwards);
    void tell(Event event);

    std::string text_, composing_;
    // Places between two signs; what lies between them is chosen.
    std::size_t caret_ = 0, mark_ = 0;
    Style style_;
    Point size_;
    std::function<void(Event)> onEvent_;
};
