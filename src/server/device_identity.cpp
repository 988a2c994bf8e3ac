#include "server/device_identity.h"

#include "engine/clock.h"
#include "engine/files.h"
#include "engine/random.h"
#include "shell/game_state.h"
#include "shell/local_data.h"
#include "shell/small_files.h"

namespace {

std::string forServer(const std::string& name) { return name + std::to_string(game.SERVER_NO.value_or(0)); }

// Readable by its owner only, and only good when it reads back.
bool keep(const std::string& name, const std::string& text) {
    writeFile(folders().documents / name, text, true);
    return readFile(folders().documents / name) == text;
}

}  // namespace

std::string getUUID() {
    std::string uuid = newUuid();
    std::ranges::transform(uuid, uuid.begin(), [](unsigned char sign) { return char(std::toupper(sign)); });
    return uuid;
}

std::string newIdentity() { return getUUID() + "-" + std::to_string(deviceSeconds()); }

std::string loadIdentity() {
    std::string file = forServer("uuid_");
    std::string identity = dataLoadSys(file);
    // An editor may have added a line end.
    while (!identity.empty() && std::isspace(std::uint8_t(identity.back())))
        identity.pop_back();
    if (!identity.empty()) return identity;
    // Versions for a single server kept it under a plain name.
    identity = dataLoadSys("uuid");
    if (identity.empty()) identity = newIdentity();
    keep(file, identity);
    return identity;
}

bool rememberTakeover(const Takeover& takeover) {
    Value record = Value::object({{"identity", takeover.identity}, {"first", takeover.first}});
    return keep(forServer("uuidPending_"), record.dump());
}

std::optional<Takeover> pendingTakeover() {
    Value record = Value::parse(readFile(folders().documents / forServer("uuidPending_")).value_or(""));
    std::string identity = record["identity"].text("");
    if (identity.empty()) return std::nullopt;
    return Takeover{identity, record["first"].text("0")};
}

void forgetTakeover() {
    std::error_code fault;
    std::filesystem::remove(folders().documents / forServer("uuidPending_"), fault);
}

void completeTakeover(const Takeover& takeover) {
    bool isKept = keep(forServer("uuid_"), takeover.identity) && keep(forServer("idsFirst_"), takeover.first);
    if (isKept) forgetTakeover();
    removeLocalData();
}
