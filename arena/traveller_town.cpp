// What a traveller does between his fights.
#include "arena/traveller.h"
#include "localserver/own.h"
#include "localserver/stats.h"

namespace {

constexpr int minute = 60, day = 24 * 60 * minute;
constexpr int spareGold = 1000;  // what he keeps for the shop

}  // namespace

void Traveller::rest(int seconds) {
    pass(seconds);
    visitTown();
}

void Traveller::sleep() {
    pass(day);
    fightsToday_ = 0;
    visitTown();
}

// The order matters: missions, draws and presents come before putOnWhatIsNew, so that a piece they
// bring is noticed on this visit, and selling comes after dressing, because sellOldGear takes just
// what nobody wears. A guided traveller draws nothing here and leaves before buying, selling and
// tending.
void Traveller::visitTown() {
    pass(3 * minute);
    send("loginpresent.php", "t@check&mid@MID");
    send("add_loginpresent.php", "t@check&mid@MID");
    claimMissions();
    if (!habits_.isGuided) draw();
    send("present.php", "t@allget&mid@MID");
    putOnWhatIsNew();
    if (habits_.isGuided) return;
    buyMissingGear();
    sellOldGear();
    tendGear();
}

// A draw after the first fight, a promotion after the second, another draw after the fourth.
void Traveller::followTutorial() {
    if (victories_ == 1) send("tutorial.php", "t@gacha1st&mid@MID");
    if (victories_ == 4) send("tutorial.php", "t@gacha2nd&mid@MID");
    putOnWhatIsNew();
    if (victories_ == 2) forge(ask("localdbgetfunc.php", "t@getHeros&mid@MID")[0]["equip1id"].text(""));
}

// The answer to seteqall is not looked at; what counts is whether promoeq goes through after it.
// tendPiece repeats the same pair until it fails.
bool Traveller::forge(const std::string& piece) {
    send("equipment.php", "t@seteqall&mid@MID&eqid@" + piece);
    return does("equipment.php", "t@promoeq&mid@MID&eqid@" + piece);
}

// True once at least one forge and one strengeq have succeeded, perhaps on different pieces. Both
// are tried on all four slots of each hero even when the flags are already set, since |= doesn't
// stop early as || would.
bool Traveller::heedAdvice() {
    bool hasForged = false, hasEvolved = false;
    for (const Value& hero : heroes())
        for (int slot = 1; slot <= 4; slot++) {
            std::string piece = hero["equip" + std::to_string(slot) + "id"].text("");
            hasForged |= forge(piece);
            hasEvolved |= does("equipment.php", "t@strengeq&mid@MID&equipid@" + piece);
        }
    return hasForged && hasEvolved;
}

void Traveller::claimMissions() {
    for (const char* script : {"mission.php", "dailymission.php", "limitedmission.php"}) {
        Value missions = ask(script, "t@check&mid@MID");
        for (const auto& [key, mission] : missions.members()) {
            // mission.php gives a mission's number in its field, the other two scripts as the
            // member's key. The string_view makes this a comparison of letters and not of two
            // pointers.
            std::string id = script == std::string_view("mission.php") ? mission["no"].text("") : key;
            if (mission["flag"].whole() == 1) send(script, "t@get&mid@MID&no@" + id);
        }
    }
}

// Asks anew at each call, so that the loops in draw and learnSkills see what is left after the
// last purchase.
int Traveller::gold() { return ask("playerdata_proc.php", "t@mainStatus&mid@MID")["money"].whole(); }

// What is free, all that his gems pay for, and for gold when he is rich.
void Traveller::draw() {
    constexpr int wealth = 6 * spareGold;
    Value gachas = ask("gacha_proc.php", "t@check&mid@MID")["data"];
    for (const Value& gacha : gachas.items()) {
        bool isForGold = gacha["gachatype"].text("") == "0";
        // Asked before each roll. With wealth at 6000, a gacha for gold that isn't free is rolled
        // at 6001 and left alone at 6000; for the others gold isn't even looked up.
        auto mayDraw = [&] { return !isForGold || gacha["free"].whole() || gold() > wealth; };
        std::string roll = "t@roll&mid@MID&gid@" + gacha["id"].text("") + "&cnt@1";
        for (int most = 10; most > 0 && mayDraw(); most--)
            if (!does("gacha_proc.php", roll)) break;
    }
}

// The strongest heroes choose first.
void Traveller::putOnTheBest() {
    for (const Value& hero : heroes())
        send("equipment.php", "t@recommendEq&mid@MID&heroNO@" + hero["no"].text("") + "&check@0");
}

// What hangs on the wall doesn't grow, so only a new piece can be better than what they wear.
void Traveller::putOnWhatIsNew() {
    int newest = 0;
    Value pieces = ask("localdbgetfunc.php", "t@getEquips&mid@MID");
    for (const Value& piece : pieces.items())
        newest = std::max(newest, piece["id"].whole());
    if (newest > newestPiece_) putOnTheBest();
    // Stored even when it has fallen: if piece 57 is sold and 52 is now the highest, a later 53
    // still counts as new.
    newestPiece_ = newest;
}

void Traveller::buyMissingGear() {
    Value shop = ask("store.php", "t@check&mid@MID");
    for (const Value& product : shop["list"].items()) {
        // Slot 0 stands for a product that isn't worn; !slot is tested first below, so no hero is
        // asked for an equip0id.
        int no = product["no"].whole(), slot = localserver::slotOf(no);
        std::string place = "equip" + std::to_string(slot) + "id";
        for (const Value& hero : heroes()) {
            if (!slot || hero[place].whole() || !localserver::canWear(content_, hero["no"].whole(), no))
                continue;
            send("store.php", "t@buy&mid@MID&no@" + std::to_string(no) + "&q@1");
            // Worn at once, because heroes() is asked again for the next product and should show
            // this slot as filled; otherwise a second piece could be bought for the same place.
            putOnTheBest();
            break;
        }
    }
}

void Traveller::sellOldGear() {
    constexpr std::size_t nearlyFull = 40;  // of 50 places
    std::string list;
    Value pieces = ask("localdbgetfunc.php", "t@getEquips&mid@MID");
    // With 39 pieces those of grade 3 stay, with 40 they go too. What a hero wears is kept at any
    // grade.
    int worthKeeping = pieces.size() < nearlyFull ? 3 : 4;  // from this grade on
    for (const Value& piece : pieces.items())
        if (!piece["heroNo"].whole() && content_.item(piece["no"].whole())["grade"].whole() < worthKeeping)
            list += (list.empty() ? "" : "-") + piece["id"].text("") + "*" + piece["no"].text("") + "*1";
    if (!list.empty()) send("inventory.php", "t@sell&mid@MID&type@eq&list@" + list);
}

// A weapon with more stars than the one in hand is worth all his hammers, until it is the better one.
void Traveller::raiseNewWeapons() {
    auto gradeOf = [&](const Value& piece) { return content_.item(piece["no"].whole())["grade"].whole(); };
    std::vector<Value> party = heroes();
    party.resize(std::min(party.size(), places));
    for (const Value& hero : party) {
        // Asked again for each hero, since dressing the one before may have changed which pieces
        // are free.
        Value pieces = ask("localdbgetfunc.php", "t@getEquips&mid@MID"), worn, best;
        for (const Value& piece : pieces.items())
            if (piece["id"].whole() == hero["equip1id"].whole()) worn = piece;
        best = worn;
        for (const Value& piece : pieces.items()) {
            bool isFree = !piece["heroNo"].whole() && localserver::slotOf(piece["no"].whole()) == 1;
            if (isFree && gradeOf(piece) > gradeOf(best) &&
                localserver::canWear(content_, hero["no"].whole(), piece["no"].whole()))
                best = piece;
        }
        if (best["id"].whole() == worn["id"].whole()) continue;
        // The hammers come before recommendEq, so that the choice is made with the weapon already
        // raised.
        hammer(best["id"].text(""));
        send("equipment.php", "t@recommendEq&mid@MID&heroNO@" + hero["no"].text("") + "&check@0");
    }
}

void Traveller::hammer(const std::string& weapon) {
    for (const char* tool : {"26010003", "26010002", "26010001"})
        while (does("inventory.php", "t@lvupeq&mid@MID&eqid@" + weapon + "&use@" + tool + "*1")) {
        }
}

// What the five strongest wear.
void Traveller::tendGear() {
    // Comes first because it may change what the heroes wear; the pieces and the party are asked
    // for afterwards.
    raiseNewWeapons();
    std::map<int, Value> pieces;
    Value all = ask("localdbgetfunc.php", "t@getEquips&mid@MID");
    for (const Value& piece : all.items())
        pieces.emplace(piece["id"].whole(), piece);
    std::vector<Value> party = heroes();
    party.resize(std::min(party.size(), places));
    for (const Value& hero : party)
        for (int slot = 1; slot <= 4; slot++)
            if (auto piece = pieces.find(hero["equip" + std::to_string(slot) + "id"].whole());
                piece != pieces.end())
                tendPiece(piece->second);
    learnSkills(party);
}

// All weapons in turn, so that none stays behind.
void Traveller::learnSkills(const std::vector<Value>& party) {
    // A round offers one step to each of the three skills of each weapon, and the loop ends after
    // a round in which nothing was learnt. Gold is checked before each step: at 1001 one more is
    // tried, at 1000 none.
    for (bool isLearning = true; isLearning;) {
        isLearning = false;
        for (const Value& hero : party)
            for (const char* skill : {"1", "2", "3"})
                if (gold() > spareGold)
                    isLearning |= does("equipskill.php", "t@skillup&mid@MID&eqid@" +
                                                             hero["equip1id"].text("") + "&sno@" + skill);
    }
}

void Traveller::tendPiece(const Value& piece) {
    std::string id = piece["id"].text("");
    while (does("equipment.php", "t@strengeq&mid@MID&equipid@" + id)) {
    }
    // isDone starts as true, so seteqall is sent before the first promotion and again after each
    // one that succeeds.
    for (bool isDone = true; isDone; isDone = does("equipment.php", "t@promoeq&mid@MID&eqid@" + id))
        send("equipment.php", "t@seteqall&mid@MID&eqid@" + id);
    if (localserver::slotOf(piece["no"].whole()) == 1) hammer(id);
}

// The levels of the carried weapons as a percentage of the sum of their caps, not a mean of
// percentages: levels 2, 3 and 1 with caps 5, 5 and 10 give 100 * 6 / 20 = 30. With nothing to
// count, the max makes the result 0.
double Traveller::skillsLearnt() {
    int learnt = 0, most = 0;
    std::vector<Value> party = heroes();
    party.resize(std::min(party.size(), places));
    Value pieces = ask("localdbgetfunc.php", "t@getEquips&mid@MID");
    for (const Value& piece : pieces.items())
        for (int skill = 1; skill <= 3; skill++) {
            bool isCarried = std::ranges::any_of(
                party, [&](const Value& hero) { return hero["equip1id"].whole() == piece["id"].whole(); });
            if (!isCarried) continue;
            learnt += piece["skill" + std::to_string(skill) + "lv"].whole();
            most += localserver::skillCap(content_, piece, skill);
        }
    return 100.0 * learnt / std::max(1, most);
}
