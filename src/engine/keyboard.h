// What the player types, for the object that has the focus. Only Engine, Input and TextInput include this.
#pragma once

#include "engine/text_input.h"

#include <string>

class Keyboard {
public:
    // At the start of a frame: tells of focus that came or went.
    static void step();
    static void type(const std::string& text);
    static void compose(const std::string& text);
    // Answers whether somebody has taken the key.
    static bool key(const TypedKey& key, bool released);
    static void turnWheel(double turns);
    // Where the player writes, on the logical screen; nowhere without a focus.
    static Box line();
    static void reset();

private:
    friend class TextInput;

    struct News {
        Ref<TextInput> object;
        void (TextInput::*event)();
    };

    static void setFocus(const Ref<TextInput>& object);
    static void tellNews();

    static inline Ref<TextInput> focus_;
    static inline std::vector<News> news_;
    static inline bool isComposing_ = false;
};
