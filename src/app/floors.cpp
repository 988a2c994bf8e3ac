#include "app/floors.h"

#include "shell/services.h"
#include "shell/view.h"
#include "ui/push.h"

void fillServices() { services.cancelLongPress = cancelLongPress; }

// One line a screen, under the name by which the game opens it.
void registerViews() {}
