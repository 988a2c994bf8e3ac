// The options: music and sounds on or off, which this device keeps.
#pragma once

void makeOptionWindow();
