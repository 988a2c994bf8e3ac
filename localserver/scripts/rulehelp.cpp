/*
 * Serves help texts: both commands share one handler, and the form's `t` picks the entry of the
 * content page "help".
 */
#include "localserver/scripts.h"

namespace localserver {

namespace {

Value page(Call& call) {
    const Value& text = call.world.content.page("help")[call.text("t")];
    return ok({{"title", text["title"]}, {"text", text["text"]}, {"fontSize", 13.5}, {"linePadding", 3}});
}

}  // namespace

Script rulehelp() { return {"rulehelp.php", {{"crusade", page}, {"invite", page}}}; }

}  // namespace localserver
