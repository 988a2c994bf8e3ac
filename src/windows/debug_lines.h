// Short lines at the top left of the screen, for developers. Only builds for the test servers show them.
#pragma once

#include <string>

void tamu_drawText(const std::string& text);
void tamu_deleteText();
