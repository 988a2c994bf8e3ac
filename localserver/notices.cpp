/*
 * Filters the news page down to the notices whose `day` visitsOf has reached, keeping the page's
 * order.
 */
#include "localserver/notices.h"

#include "localserver/missions.h"

namespace localserver {

Value noticesFor(Call& call) {
    Value notices = Value::list();
    int day = visitsOf(call);
    for (const Value& notice : call.world.content.page("news")["list"].items())
        if (notice["day"].whole() <= day) notices.push(notice);
    return notices;
}

}  // namespace localserver
