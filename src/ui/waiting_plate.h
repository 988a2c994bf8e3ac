// What a screen shows while it waits: a plate with a message that keeps all touches off the view, and the
// small turning mark beside a panel whose data are on their way.
#pragma once

#include "engine/display.h"
#include "engine/tween.h"

#include <string>

// One plate at a time; the text "del" only takes it away.
void setInfomation(const std::string& text);

Ref<Group> newLoadingImg(const Ref<Group>& parent, double x, double y);
// Turns without end.
void repeateRotation(const Ref<DisplayObject>& object, double duration = 1500, Ease ease = Ease::inOutSine);

// Gold, for the kind of weapon that a hero handles best.
void fillspWeapon(const Ref<DisplayObject>& image);
