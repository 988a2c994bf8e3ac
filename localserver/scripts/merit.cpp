#include "localserver/scripts.h"

namespace localserver {

namespace {

// What each level of a good customer brings.
Value merits(Call& call) {
    const Value& texts = call.world.content.page("gemshop")["vipTexts"];
    int level = call.whole("viplv");
    if (level < 1 || level > int(texts.size())) return refuse("error");
    return ok({{"lv", level}, {"text", texts[level - 1]}});
}

}  // namespace

// The request names no command.
Script merit() { return {"merit.php", {{"", merits}}}; }

}  // namespace localserver
