// What Engine tells the text field that has the focus. Nobody else includes this.
#pragma once

#include "engine/textfield.h"

#include <string>

class Keyboard {
public:
    static void type(const std::string& text);
    // Unfinished text of an input method, shown in the line but not part of it.
    static void compose(const std::string& text);
    // Answers whether a field has taken the key.
    static bool key(const std::string& name, bool withControl);
    // Tells fields of lost focus.
    static void step();
    static void reset();

private:
    friend class TextField;

    static void tell(const Ref<TextField>& field, TextField::Event event);
    static void insert(const std::string& text);
    static void erase(std::size_t from, std::size_t to);
    static std::size_t before(const std::string& text, std::size_t place);
    static std::size_t behind(const std::string& text, std::size_t place);

    static inline Ref<TextField> focus_;
    static inline std::vector<Ref<TextField>> left_;
    static inline std::string composing_;
    static inline std::size_t caret_ = 0;
};
