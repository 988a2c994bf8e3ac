// What this floor gives to the others: the functions that those below call, and its screens.
#pragma once

struct Services;

void fillServices(Services& services);
// From the logo to the title, and what a new or waiting player sees.
void registerServerViews();
