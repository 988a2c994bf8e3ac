// The window that fills up stamina for gems, at the price that the server names.
#pragma once

class View;

void makeStaminaChargeView(View& view);
