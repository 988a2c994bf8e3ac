// The two boxes at the foot of both crusade pages: the points with their shop, and the retries.
#pragma once

#include "coop/crusade/crusade_run.h"
#include "engine/display.h"

#include <functional>

void showCoinPanel(const Ref<Group>& page, const CrusadeState& state, std::function<void()> onRetry);
