// The header and footer that frame every main screen: gold, gems and stamina above, six tabs below. With them
// comes the refresh of the player's values from the server and the timer that asks for each new stamina
// point.
//
// A screen that shows them sets `game.BUTTONCASE` to its tab and calls `makeMenu(*this)` first in its `init`;
// a screen without them calls `removeMenu()`. Both empty `front_ui`, `button_ui` and `back_ui`.
#pragma once

#include "engine/display.h"

#include <string>

class View;

void makeMenu(View& view);
// While the white fade runs, this only ends the countdown.
void removeMenu();

// Asks the server for the player's values, and lets the header count to them if `redraw` is set.
void setTopValue(bool redraw = true);
// Lets the header count from what it shows to the given values. Nothing without a header.
void drawTopValue(double money, double gem, double stamina, double staminaMax);
void drawTopValue();  // to the player's present values
void stopStaminaTimer();

// The plate behind the tabs, for the screen's own background and for whatever covers that.
void showFooterBG(const Ref<Group>& background);
// Fades header, footer and plates out (0) and in again (1).
void fadeMenu(double alpha, double ms);
// A layer beneath header and footer, for guidance. None without them.
Ref<Group> tutoGroup();
// "home", "camp", "multi", "party", "gacha", "kingdom": the tab's picture, or nothing without a footer.
Ref<Image> footerTab(const std::string& name);
// Shows a locked tab in full colour and lets it react.
void enableFooterTab(const std::string& name);
