// Ways out of a screen that the screen did not choose: a message and then another view, or a view that
// nothing on the way can hold up.
#pragma once

#include "engine/value.h"

#include <string>

// Shows the message in place of any other; when it closes, music, story, toasts, header and footer go and the
// view follows. Without a view there is only the message.
void alertJump(const std::string& message, const std::string& viewName = "", Value post = {});

// For answers that send the player away, which may come while the screen is still fading in: asks until the
// switch is granted, unless he leaves before.
void leaveFor(const std::string& viewName, Value post = {}, const std::string& fadeCase = "");

// For what the device has no room to keep.
void tellOfFullDevice(const std::string& viewName);

// Takes the now-loading overlay away at once and asks for the view 150 ms later. Lost while a fade runs.
void setViewLater(const std::string& viewName, Value post = {});
