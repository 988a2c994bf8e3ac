// What the player types, for the text field that has the focus. Only Engine and Input include this.
#pragma once

#include "engine/textfield.h"

#include <string>

class Keyboard {
public:
    // At the start of a frame: tells fields of focus that came or went.
    static void step();
    static void type(const std::string& text);
    // Unfinished text of an input method, shown in the line but not part of it.
    static void compose(const std::string& text);
    // Answers whether a field has taken the key.
    static bool key(const std::string& name, bool released, bool withControl);
    // Where the field with the focus lies on the logical screen; nowhere without one.
    static Box line();
    static void reset();

private:
    friend class TextField;

    struct News {
        Ref<TextField> field;
        TextField::Event event;
    };

    static void setFocus(const Ref<TextField>& field);
    static void tellNews();
    static void tell(const Ref<TextField>& field, TextField::Event event);
    static void insert(const std::string& text);
    static void erase(std::size_t from, std::size_t to);

    static inline Ref<TextField> focus_;
    static inline std::vector<News> news_;
    static inline std::string composing_;
    static inline std::size_t caret_ = 0;  // a place between two signs of the focused text
};
