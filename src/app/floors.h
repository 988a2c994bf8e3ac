// What the floors above the shell bring along: functions that the floors below call, and the screens.
#pragma once

void fillServices();
void registerViews();
