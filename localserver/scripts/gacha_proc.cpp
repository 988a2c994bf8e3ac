/*
 * Passes two commands on to the shared gacha code; a draw counts as free only when free is exactly
 * 1.
 */
#include "localserver/gachas.h"
#include "localserver/scripts.h"

namespace localserver {

namespace {

Value check(Call& call) { return gachaList(call); }
Value roll(Call& call) {
    return rollGacha(call, call.whole("gid"), call.whole("cnt"), call.whole("free") == 1);
}

}  // namespace

Script gacha() { return {"gacha_proc.php", {{"check", check}, {"roll", roll}}}; }

}  // namespace localserver
