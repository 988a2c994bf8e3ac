/*
 * Opens the storage behind a World and supplies its chance, its secrets and its list of downloads.
 * The constructor prepares the state file and a second database in memory with the same tables,
 * and throws if the file can't be used. Secrets are made on first demand and then read from that
 * file. The downloads are built from a base gathered once per World plus a folder that is looked
 * at again on each call. The draws come from the system until a seed switches them to a repeating
 * series.
 */
#include "localserver/world.h"

#include "localserver/masters.h"

namespace localserver {

// The distribution requires low <= high, so a high below low is raised and the answer is low.
int Draws::between(int low, int high) {
    std::uniform_int_distribution<int> range(low, std::max(low, high));
    return repeating_ ? range(*repeating_) : range(system_);
}

std::string Draws::code(int length) {
    std::string text;
    for (int i = 0; i < length; i++)
        text += codeSigns[std::size_t(between(0, int(codeSigns.size()) - 1))];
    return text;
}

namespace {

// Runs at every start, on the file and on the memory database. Tables that exist are left as they
// are, so a column added here doesn't reach an older file by itself. The name "case" is quoted
// because it is a keyword of SQL. AUTOINCREMENT keeps the id of a deleted row from being given out
// again.
bool makeTables(Database& state) {
    return state.runAll(R"(
        CREATE TABLE IF NOT EXISTS ids (id INTEGER PRIMARY KEY AUTOINCREMENT, oudid TEXT UNIQUE NOT NULL,
            first TEXT NOT NULL DEFAULT '0', code TEXT NOT NULL DEFAULT '', pass TEXT NOT NULL DEFAULT '');
        CREATE TABLE IF NOT EXISTS transfers (oudid TEXT PRIMARY KEY, account INTEGER NOT NULL);
        CREATE TABLE IF NOT EXISTS players (id INTEGER PRIMARY KEY, data TEXT NOT NULL);
        CREATE TABLE IF NOT EXISTS items (mid INTEGER, no INTEGER, qty INTEGER NOT NULL, PRIMARY KEY (mid, no));
        CREATE TABLE IF NOT EXISTS equips (id INTEGER PRIMARY KEY AUTOINCREMENT, mid INTEGER NOT NULL,
            data TEXT NOT NULL);
        CREATE INDEX IF NOT EXISTS equipsOfPlayer ON equips (mid);
        CREATE TABLE IF NOT EXISTS heroes (mid INTEGER, no INTEGER, data TEXT NOT NULL, PRIMARY KEY (mid, no));
        CREATE TABLE IF NOT EXISTS follows (mid INTEGER, target INTEGER, PRIMARY KEY (mid, target));
        CREATE TABLE IF NOT EXISTS presents (id INTEGER PRIMARY KEY AUTOINCREMENT, mid INTEGER NOT NULL,
            data TEXT NOT NULL, received INTEGER NOT NULL DEFAULT 0);
        CREATE TABLE IF NOT EXISTS products (pid TEXT PRIMARY KEY, mid INTEGER NOT NULL, inappid INTEGER NOT NULL,
            "case" INTEGER NOT NULL, credited INTEGER NOT NULL DEFAULT 0, data TEXT, sig TEXT, created INTEGER);
        CREATE TABLE IF NOT EXISTS payments (id TEXT PRIMARY KEY, buyer TEXT NOT NULL, nonce TEXT UNIQUE NOT NULL,
            product TEXT NOT NULL, state INTEGER NOT NULL, finished INTEGER NOT NULL DEFAULT 0,
            consumed INTEGER NOT NULL DEFAULT 0);
        CREATE TABLE IF NOT EXISTS answers (id INTEGER PRIMARY KEY AUTOINCREMENT, mid INTEGER NOT NULL,
            wish TEXT NOT NULL, answer TEXT NOT NULL, UNIQUE (mid, wish));
        CREATE TABLE IF NOT EXISTS replays (id INTEGER PRIMARY KEY AUTOINCREMENT, mid INTEGER NOT NULL,
            data TEXT NOT NULL);
        CREATE TABLE IF NOT EXISTS rooms (id TEXT PRIMARY KEY, open TEXT UNIQUE NOT NULL, made INTEGER NOT NULL,
            data TEXT NOT NULL);
        CREATE TABLE IF NOT EXISTS mails (id INTEGER PRIMARY KEY AUTOINCREMENT, mid INTEGER NOT NULL,
            writer INTEGER NOT NULL, data TEXT NOT NULL, open INTEGER NOT NULL DEFAULT 0, created INTEGER NOT NULL);
        CREATE TABLE IF NOT EXISTS logs (id INTEGER PRIMARY KEY AUTOINCREMENT, mid INTEGER NOT NULL,
            qty INTEGER NOT NULL, after INTEGER NOT NULL, "case" INTEGER NOT NULL, created INTEGER NOT NULL);
        CREATE TABLE IF NOT EXISTS black (id INTEGER PRIMARY KEY AUTOINCREMENT, mid INTEGER NOT NULL,
            "case" INTEGER NOT NULL, created INTEGER NOT NULL);
        CREATE TABLE IF NOT EXISTS secrets (name TEXT PRIMARY KEY, value TEXT NOT NULL);
    )");
}

std::shared_ptr<Database> openState(const std::filesystem::path& file) {
    // SQLite creates a missing file but not the folder around it.
    std::filesystem::create_directories(file.parent_path());
    auto state = Database::open(file);
    if (!state) return nullptr;
    // It holds the identities, which are all that opens an account.
    using std::filesystem::perms;
    // This comes before WAL is switched on, because SQLite gives the files it lays beside the
    // database the same permissions.
    std::filesystem::permissions(file, perms::owner_read | perms::owner_write);
    state->rows("PRAGMA journal_mode = WAL");
    state->run("PRAGMA synchronous = NORMAL");
    // The index below needs the players table, so the tables come first.
    if (!makeTables(*state)) return nullptr;
    // Whoever looks for helpers asks who has played of late.
    state->run("CREATE INDEX IF NOT EXISTS playersBySeen ON players (json_extract(data, '$.lastSeen'))");
    return state;
}

}  // namespace

// Members are initialised in the order of their declaration, not of this list. The state is
// declared before stateFolder_, so it is opened while the parameter still holds its path;
// declaring stateFolder_ earlier would move that path away first.
World::World(std::filesystem::path stateFolder, const std::filesystem::path& contentFolder,
             std::filesystem::path downloadsFolder)
    : state(openState(stateFolder / "players")),
      neighbours(Database::open(":memory:")),
      content(contentFolder),
      clock([] { return std::int64_t(std::time(nullptr)); }),
      stateFolder_(std::move(stateFolder)),
      downloadsFolder_(std::move(downloadsFolder)) {
    // The parameter has been moved from by now, hence the member in the message.
    if (!state) throw std::runtime_error("can't keep the players in " + stateFolder_.string());
    // The same tables let the same statements run on both databases; these rows end with the
    // process.
    makeTables(*neighbours);
}

// The name is the key: once a value is stored, make is no longer called for it.
std::string World::secret(const std::string& name, const std::function<std::string()>& make) {
    if (auto rows = state->rows("SELECT value FROM secrets WHERE name = ?", {name}); !rows.empty())
        return rows[0]["value"].text("");
    std::string made = make();
    state->run("INSERT INTO secrets (name, value) VALUES (?, ?)", {name, made});
    return made;
}

const Downloads& World::downloads() {
    // Done once, on the first call; later changes to the masters show only after a restart.
    if (!masters_) offerMasters(content, stateFolder_ / "masters", masters_.emplace());
    // With an error code a missing list.json doesn't throw but gives a fixed earliest time. That
    // equals itself on the next call, so a missing list doesn't cause a rebuild each time.
    std::error_code none;
    auto packed = std::filesystem::last_write_time(downloadsFolder_ / "list.json", none);
    if (!downloads_ || packed != packed_) {
        // Starts again from a copy of the masters, so entries of the folder's former list don't
        // linger. Callers hold a reference to this same object, whose contents a later call may
        // replace.
        downloads_ = masters_;
        downloads_->addFolder(downloadsFolder_);
        downloads_->renew(stateFolder_ / "offered.json");
        packed_ = packed;
    }
    return *downloads_;
}

}  // namespace localserver
