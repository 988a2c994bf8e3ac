// The small window in which the player types a new name for his party, or a code that brings a gift.
#pragma once

#include "ui/main_screen.h"

// No screen asks for codes yet.
enum class InputMode { name, code };
void makeInputView(MainScreen& screen, InputMode mode);
