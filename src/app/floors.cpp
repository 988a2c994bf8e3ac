#include "app/floors.h"

#include "shell/game_master.h"
#include "shell/services.h"
#include "shell/view.h"
#include "ui/menu.h"
#include "ui/message.h"
#include "ui/notice.h"
#include "ui/push.h"

void fillServices() {
    services.cancelLongPress = cancelLongPress;
    services.makeNotice = makeNotice;
    services.deleteNoticeWindow = deleteNoticeWindow;
    services.showAlert = showAlert;
    services.removeMenu = removeMenu;
}

// One line a screen, under the name by which the game opens it.
void registerViews() {}
