// The window that changes gems into gold, as often as the server allows in a day, with luck for some.
#pragma once

#include <functional>

class View;

void makeGoldChargeView(View& view, std::function<void()> onClose = {});
