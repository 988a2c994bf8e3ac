// Asks for consent to the terms of use, once on each device. It can't be dismissed.
#pragma once

#include "engine/display.h"

void askForTerms(const Ref<Group>& layer, std::function<void()> onAccept);
