// The mascot's change of form: at a tap the small figure grows in a light and becomes the guide.
#pragma once

#include <functional>

void changeMascot(std::function<void()> onEnd);
