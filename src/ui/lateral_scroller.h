// Makes a strip of buttons scroll sideways under a touch area: the drag follows the finger at three quarters
// of its way, coasts after the release and stops at both ends. The buttons of the strip go on working.
#pragma once

#include "engine/display.h"

// The content's x stays between the left limit and 0, or at a left limit above 0: a short strip. The
// scrolling lasts as long as the content exists.
void setScrollLateral(const Ref<DisplayObject>& touchArea, const Ref<DisplayObject>& content,
                      double leftLimit, double start = 15);
