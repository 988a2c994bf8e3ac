// The list of all screens.
#pragma once

void registerViews();
