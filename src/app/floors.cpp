/*
 * Fills `services` with functions from ui, then passes the table on for further entries, and
 * registers the screens of server and home.
 */
#include "app/floors.h"

#include "home/floor.h"
#include "server/floor.h"
#include "shell/services.h"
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
    // A different overload, which takes the table, so this is no recursion.
    fillServices(services);
}

void registerViews() {
    registerServerViews();
    registerHomeViews();
}
