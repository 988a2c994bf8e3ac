// The mascot as a small figure that moves, and the bubble in which it gives tips on the home screen.
#pragma once

#include "shell/frame_animation.h"

#include <string>

// Runs at once, without end. Pictures 0 to `last` of that name; "tips", 39, is the figure that waits.
Ref<FrameAnimation> makeNaviChara(const Ref<Group>& parent, const std::string& name, int last);

// At the lower right above the footer. `messages` is a text, or a list of texts that take turns. One bubble
// at a time: a new one takes the place of the old.
Ref<Group> makeTips(const Ref<Group>& parent, const Value& messages);
