/*
 * Keeps the account's identity in small files, one set for each server number. loadIdentity gives
 * the present identity and repairs or makes it where needed; the spare key is its first source for
 * a repair. A takeover goes through three steps: rememberTakeover writes the new key as pending,
 * pendingTakeover finds it again after a break, and completeTakeover makes it the present one.
 */
#include "server/device_identity.h"

#include "engine/clock.h"
#include "engine/files.h"
#include "engine/random.h"
#include "shell/game_state.h"
#include "shell/local_data.h"
#include "shell/small_files.h"

#include <regex>

namespace {

// Server 2 gives "uuid_2"; while no server is chosen the number is 0.
std::string forServer(const std::string& name) { return name + std::to_string(game.SERVER_NO.value_or(0)); }

// Readable by its owner only, and only good when it reads back.
bool keep(const std::string& name, const std::string& text) {
    writeFile(folders().documents / name, text, true);
    return readFile(folders().documents / name) == text;
}

bool keep(const std::string& name, const AccountKey& key) {
    return keep(name, Value::object({{"identity", key.identity}, {"first", key.first}}).dump());
}

// A missing or unreadable file and one without an identity all give nothing. A missing stamp
// becomes "0".
std::optional<AccountKey> readKey(const std::string& name) {
    Value record = Value::parse(readFile(folders().documents / name).value_or(""));
    std::string identity = record["identity"].text("");
    if (identity.empty()) return std::nullopt;
    return AccountKey{identity, record["first"].text("0")};
}

// As newIdentity makes them.
bool isWhole(const std::string& identity) {
    static const std::regex form("[0-9A-F]{8}(-[0-9A-F]{4}){3}-[0-9A-F]{12}-[0-9]+");
    return std::regex_match(identity, form);
}

}  // namespace

std::string getUUID() {
    std::string uuid = newUuid();
    // The sign is taken as unsigned because toupper is undefined for negative values.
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
    if (isWhole(identity)) return identity;
    // Versions for a single server kept it under a plain name, in whatever form.
    auto spare = spareKey();
    // The spare goes before the plain name, which is read only when there is no spare. The text
    // that failed the check moves to `damaged`, and is saved only if neither source has an
    // identity.
    std::string damaged = std::exchange(identity, spare ? spare->identity : dataLoadSys("uuid"));
    if (identity.empty()) {
        // What is left of it may still tell the support whose account it was.
        if (!damaged.empty()) keep(forServer("uuidDamaged_"), damaged);
        identity = newIdentity();
    }
    keep(file, identity);
    return identity;
}

std::optional<AccountKey> spareKey() { return readKey(forServer("uuidSpare_")); }

void keepSpareKey(const AccountKey& key) {
    auto spare = spareKey();
    // Written only when something differs, so an unchanged spare is not put at risk by another
    // write.
    if (!spare || spare->identity != key.identity || spare->first != key.first)
        keep(forServer("uuidSpare_"), key);
}

std::optional<std::string> takeSpareIdentity() {
    auto spare = spareKey();
    // game.UDID is only compared here; the caller gets the new identity and has to put it to use.
    if (!spare || spare->identity == game.UDID) return std::nullopt;
    keep(forServer("uuid_"), spare->identity);
    return spare->identity;
}

bool rememberTakeover(const AccountKey& takeover) { return keep(forServer("uuidPending_"), takeover); }

std::optional<AccountKey> pendingTakeover() { return readKey(forServer("uuidPending_")); }

void forgetTakeover() {
    // With an error code, remove doesn't throw when the file is already gone.
    std::error_code fault;
    std::filesystem::remove(folders().documents / forServer("uuidPending_"), fault);
}

void completeTakeover(const AccountKey& takeover) {
    keepSpareKey(takeover);
    bool isKept = keep(forServer("uuid_"), takeover.identity) && keep(forServer("idsFirst_"), takeover.first);
    // The pending key goes only after both files have read back correctly. If one fails, it stays
    // and the takeover can be completed later.
    if (isKept) forgetTakeover();
    removeLocalData();
}
