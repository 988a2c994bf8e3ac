/*
 * Keeps a player's items, equipment and heroes in the database that homeOf names for him. Items
 * are plain counts, while pieces and heroes are stored as JSON in a `data` column. A worn piece is
 * recorded twice, in the hero's equip columns and in the piece's heroNo, heroId and heroEquip, and
 * wear and bring write both sides. Hero stats are derived: saveHero reads the worn pieces back
 * from the database, so changed pieces must be written before it runs.
 */
#include "localserver/own.h"

#include "localserver/form.h"
#include "localserver/neighbours.h"
#include "localserver/sheets.h"
#include "localserver/stats.h"

namespace localserver {

namespace {

constexpr std::array stateColumns = {"heroId", "heroNo", "heroEquip", "no",       "lv",       "exp",
                                     "star",   "color",  "power",     "skill1lv", "skill2lv", "skill3lv"};

std::string wornName(int slot) { return "equip" + std::to_string(slot); }

Value emptyHero(int player, int no) {
    Value row = Value::object({{"mid", player},
                               {"no", no},
                               {"lv", 1},
                               {"exp", 0},
                               {"rank", 1},
                               {"maxhp", 0},
                               {"power", 0},
                               {"state", 0}});
    for (int i = 1; i <= 4; i++) {
        row.set(wornName(i) + "id", 0);
        row.set(wornName(i) + "no", 0);
        row.set(wornName(i) + "view", "");
    }
    for (int i = 1; i <= 6; i++)
        for (const char* part : {"no", "lv", "exp"})
            row.set(slotName(i) + part, 0);
    // Only the first skill starts at level 1; the others stay at 0.
    for (int i = 1; i <= 5; i++)
        row.set("skill" + std::to_string(i) + "lv", i == 1 ? 1 : 0);
    row.set("merGuild", 0);
    row.set("merTime", 0);
    return row;
}

std::vector<Value> parsed(const std::vector<Value>& rows) {
    std::vector<Value> out;
    for (const Value& row : rows)
        out.push_back(Value::parse(row["data"].text("")));
    return out;
}

}  // namespace

Value lookOf(const Value& hero) {
    Value look = Value::object();
    for (const char* column : {"no", "equip1no", "equip2no", "equip3no"})
        look.set(column, hero[column]);
    return look;
}

// Without a helmet the number stands alone: "10003" instead of "10003-2010001".
std::string avatarOf(const Value& hero) {
    int helmet = hero["equip3no"].whole();
    return hero["no"].text("") + (helmet ? "-" + std::to_string(helmet) : "");
}

Value newPiece(std::int64_t id, int player, int item) {
    Value row = Value::object({{"id", id}, {"mid", player}});
    // First every column is laid down with 0 in the client's order, then the few with other
    // starting values are overwritten, so that these don't upset the order.
    for (const char* column : stateColumns)
        row.set(column, 0);
    for (int i = 1; i <= 6; i++)
        for (const char* part : {"no", "lv", "exp"})
            row.set(slotName(i) + part, 0);
    for (const char* stat : equipStats)
        row.set(stat, 0);
    for (const char* stat : equipStats)
        row.set(std::string("add_") + stat, 0);
    row.set("viewflag", 1);
    row.set("no", item);
    for (const char* column : {"lv", "color", "skill1lv"})
        row.set(column, 1);
    return row;
}

// Choosing the home can write: for a neighbour not yet looked at, homeOf creates his record and
// gear here.
Own::Own(World& world, int player) : world_(world), home_(homeOf(world, player)), player_(player) {}

int Own::qty(int item) const {
    return home_.row("SELECT qty FROM items WHERE mid = ? AND no = ?", {player_, item})["qty"].whole();
}

void Own::add(int item, int qty) {
    constexpr int most = 99'999;
    // Keeps the count between 0 and `most`: 99,990 and 20 more make 99,999, and 3 less 5 make 0.
    // The insert needs its own limits, as the update's apply only when the row exists.
    home_.run(R"(INSERT INTO items (mid, no, qty) VALUES (?, ?, max(0, ?))
                         ON CONFLICT (mid, no) DO UPDATE SET qty = min(?, max(0, qty + ?)))",
              {player_, item, std::min(qty, most), most, qty});
}

bool Own::take(int item, int qty) {
    // A negative amount is refused because add would turn it into a gift.
    if (qty < 0 || this->qty(item) < qty) return false;
    add(item, -qty);
    return true;
}

Value Own::items() const {
    // Items whose count has fallen to 0 keep their row and are listed too.
    return Value::list(home_.rows("SELECT mid, no, qty FROM items WHERE mid = ? ORDER BY no", {player_}));
}

Value Own::equip(int id) const {
    // Asking for `mid` as well keeps a player from reaching another one's piece by its id.
    auto rows = parsed(home_.rows("SELECT data FROM equips WHERE id = ? AND mid = ?", {id, player_}));
    return rows.empty() ? Value() : rows[0];
}

std::vector<Value> Own::equips() const {
    return parsed(home_.rows("SELECT data FROM equips WHERE mid = ? ORDER BY id", {player_}));
}

int Own::equipCount() const {
    return home_.row("SELECT count(*) AS n FROM equips WHERE mid = ?", {player_})["n"].whole();
}

Value Own::addEquip(int item) {
    // The empty row is there to obtain an id, which the piece must carry inside its own data; save
    // then writes the real contents.
    home_.run("INSERT INTO equips (mid, data) VALUES (?, '{}')", {player_});
    return save(newPiece(home_.lastId(), player_, item));
}

Value Own::save(Value equip) {
    workOutEquip(world_.content, equip);
    home_.run("UPDATE equips SET data = ? WHERE id = ? AND mid = ?", {equip.dump(), equip["id"], player_});
    // Comes after the update, since saveHero reads the piece from the database and would otherwise
    // count its old stats. A free piece has heroNo 0 and finds no hero.
    if (Value wearer = hero(equip["heroNo"].whole()); !wearer.isAbsent()) saveHero(wearer);
    return equip;
}

// Deletes the row alone. A hero who wears the piece keeps its number in his columns, so it should
// be taken off with wear beforehand.
void Own::remove(const Value& equip) {
    home_.run("DELETE FROM equips WHERE id = ? AND mid = ?", {equip["id"], player_});
}

void Own::workOutAnew() {
    for (const Value& piece : equips()) {
        Value now = piece;
        workOutEquip(world_.content, now);
        // Only pieces whose stats came out differently are written. The heroes below are all saved
        // regardless, because their own tables may have changed even where no piece did.
        if (now != piece) save(piece);
    }
    for (const Value& hero : heroes())
        saveHero(hero);
}

Value Own::hero(int no) const {
    auto rows = parsed(home_.rows("SELECT data FROM heroes WHERE mid = ? AND no = ?", {player_, no}));
    return rows.empty() ? Value() : rows[0];
}

std::vector<Value> Own::heroes() const {
    return parsed(home_.rows("SELECT data FROM heroes WHERE mid = ? ORDER BY no", {player_}));
}

Value Own::addHero(int no) {
    // Looks first because bring would replace the hero's row and put him back to level 1.
    if (Value known = hero(no); !known.isAbsent()) return known;
    return bring(no, 1, piecesOf(world_.content, {.no = no, .skillLv = 1}));
}

Value Own::welcome(const Value& hero) {
    Outfit outfit = readOutfit(hero["outfit"].text(""));
    outfit.lv = hero["lv"].whole(1);
    outfit.skillLv = 1;
    return bring(outfit.no, outfit.lv, piecesOf(world_.content, outfit));
}

// Starts from an empty hero and replaces any row of that number, so callers have to deal with one
// who is there already. The pieces are stored with the stats they come with, as workOutEquip is
// not called here.
Value Own::bring(int no, int level, const std::vector<Value>& pieces) {
    Value hero = emptyHero(player_, no);
    hero.set("lv", level);
    for (Value piece : pieces) {
        home_.run("INSERT INTO equips (mid, data) VALUES (?, '{}')", {player_});
        int slot = slotOf(piece["no"].whole());
        piece.set("id", home_.lastId());
        piece.set("mid", player_);
        piece.set("heroNo", no);
        piece.set("heroId", no);
        piece.set("heroEquip", slot);
        // Each piece has to be stored before saveHero at the end, which looks the pieces up by the
        // ids noted in the hero.
        home_.run("UPDATE equips SET data = ? WHERE id = ?", {piece.dump(), piece["id"]});
        hero.set(wornName(slot) + "id", piece["id"]);
        hero.set(wornName(slot) + "no", piece["no"]);
    }
    return saveHero(hero);
}

Value Own::saveHero(Value hero) {
    // Whatever maxhp and power the caller passes is overwritten by what level and gear yield.
    Value sheet = heroSheet(world_.content, hero, wornBy(hero));
    hero.set("maxhp", sheet["maxhp"]);
    hero.set("power", powerOf(sheet));
    home_.run("INSERT OR REPLACE INTO heroes (mid, no, data) VALUES (?, ?, ?)",
              {player_, hero["no"], hero.dump()});
    return hero;
}

// Goes by the ids in the hero's columns, not by heroNo in the pieces. Empty slots are left out, so
// a place in the result doesn't tell the slot.
std::vector<Value> Own::wornBy(const Value& hero) const {
    std::vector<Value> worn;
    for (int slot = 1; slot <= 4; slot++)
        if (Value piece = equip(hero[wornName(slot) + "id"].whole()); !piece.isAbsent())
            worn.push_back(piece);
    return worn;
}

void Own::wear(int no, int slot, const Value& piece) {
    // Writes the piece's side only. An absent wearer gives heroNo, heroId and heroEquip 0, which
    // makes the piece free; an absent piece is skipped.
    auto put = [&](Value wearer, Value what) {
        if (!what.isAbsent()) {
            what.set("heroNo", wearer["no"].whole());
            what.set("heroId", wearer["no"].whole());
            what.set("heroEquip", wearer.isAbsent() ? 0 : slot);
            home_.run("UPDATE equips SET data = ? WHERE id = ?", {what.dump(), what["id"]});
        }
        return what;
    };
    // When hero A takes piece 9 from hero B, B's slot is emptied and his stats are worked out
    // without it. If the wearer is the same hero, nothing is taken from him here.
    if (Value before = hero(piece["heroNo"].whole()); !before.isAbsent() && before["no"].whole() != no) {
        before.set(wornName(slot) + "id", 0);
        before.set(wornName(slot) + "no", 0);
        saveHero(before);
    }
    Value wearer = hero(no);
    // Freeing comes before putting on: if the hero already wears this very piece, the second write
    // gives it back to him, while the other order would leave it marked as free.
    put({}, equip(wearer[wornName(slot) + "id"].whole()));
    put(wearer, piece);
    wearer.set(wornName(slot) + "id", piece["id"].whole());
    wearer.set(wornName(slot) + "no", piece["no"].whole());
    // Last, so that the stats are taken from the pieces as just written. Whether the piece fits
    // the slot or the hero is not checked; canWear and slotOf answer that.
    saveHero(wearer);
}

const Value& materialsFor(const Content& content, const Value& equip) {
    // Static, so that the reference handed out for "no such row" stays valid after the return.
    static const Value none;
    int kind = equip["no"].whole() / 10000;
    for (const Value& slots : content.table("slots").rows) {
        // `kinds` is a range such as "201-203" or a single number, for which front and back are
        // the same. Piece 2010001 is kind 201 and falls within that range.
        std::vector<std::string> kinds = split(slots["kinds"].text(""), '-');
        bool isKind = kind >= wholeNumber(kinds[0]) && kind <= wholeNumber(kinds.back());
        if (isKind && slots["color"].whole() == equip["color"].whole()) return slots;
    }
    return none;
}

int slotOf(int item) {
    int kind = item / 10000;
    // The kind is the number without its last four digits: 30401 gives 3, a weapon, and 1030303
    // gives 103, armour. Numbers 70001 to 70011 would count as kind 7 but are no equipment, so
    // they drop through to 0.
    if (kind >= 1 && kind <= 9 && !(item > 70000 && item <= 70011)) return 1;
    if (kind >= 101 && kind <= 103) return 2;
    if (kind >= 201 && kind <= 203) return 3;
    return kind >= 301 && kind <= 303 ? 4 : 0;
}

bool isEquipment(int item) { return slotOf(item) > 0; }

bool canWear(const Content& content, int hero, int item) {
    const Value& master = content.table("masters/heroMasters")[hero];
    const Value& piece = content.item(item);
    // The brackets make the match exact: "[1]" is not found in "[101]", whereas a bare 1 would be.
    auto allows = [](const Value& list, const std::string& word) {
        return list.text("").find("[" + word + "]") != std::string::npos;
    };
    std::string kind = std::to_string(item / 10000);
    int slot = slotOf(item);
    // Accessories are open to every kind of hero; weapons go by weaponType, armour and helmets
    // both by armorType.
    bool isOwnKind = slot == 4 || allows(master[slot == 1 ? "weaponType" : "armorType"], kind);
    // An empty restriction means that anybody may wear it; a filled one has to name this hero.
    bool isForHim = piece["onlyEquip"].text("").empty() || allows(piece["onlyEquip"], std::to_string(hero));
    bool isForSex = piece["onlySex"].text("").empty() || allows(piece["onlySex"], master["gender"].text(""));
    return slot && isOwnKind && isForHim && isForSex;
}

}  // namespace localserver
