#include "localserver/scripts.h"

namespace localserver {

namespace {

// The records are made before any command runs; this one tells the client whether they are new.
Value initialise(Call& call) { return call.isNewPlayer ? "INIT END" : "EXIST"; }

}  // namespace

Script init() { return {"init.php", {{"init", initialise}}}; }

}  // namespace localserver
