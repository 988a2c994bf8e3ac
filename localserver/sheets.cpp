/*
 * Turns a short description of a fighter into the sheets the fight works with. sheetOf() hands
 * monsters straight to monsterSheet(); for a hero piecesOf() has pieceOf() build every piece from
 * nothing, and heroSheet() adds them to him. No player takes part and nothing is stored: a call
 * reads the content and gives new values.
 */
#include "localserver/sheets.h"

#include "localserver/form.h"
#include "localserver/own.h"
#include "localserver/stats.h"
#include "localserver/waves.h"

namespace localserver {

namespace {

Value pieceOf(const Content& content, int item, const Outfit& outfit) {
    Value piece = newPiece(0, 0, item);
    piece.set("lv", outfit.gearLv ? outfit.gearLv : outfit.lv);
    piece.set("star", std::min(outfit.evolutions, content.item(item)["grade"].whole()));
    // materialsFor() is asked anew in each round, since promoteEquip() has changed the piece.
    // Where it has nothing more to offer, the promotions end early.
    for (int i = 0; i < outfit.promotions && !materialsFor(content, piece).isAbsent(); i++) {
        Value materials = materialsFor(content, piece);
        for (int slot = 1; slot <= 6; slot++)
            piece.set(slotName(slot) + "no", materials[slotName(slot) + "no"]);
        promoteEquip(content, piece);
    }
    for (int skill = 1; skill <= 3 && slotOf(item) == 1; skill++) {
        // Asked after the level is set, which the cap depends on. A wish of 30 ends at the cap, 20
        // at most and 0 for a skill that is not open yet.
        int most = skillCap(content, piece, skill);
        piece.set("skill" + std::to_string(skill) + "lv",
                  outfit.skillLv ? std::min(outfit.skillLv, most) : most);
    }
    // Last, since it reads the level, stars, colour and added stats from above.
    workOutEquip(content, piece);
    return piece;
}

}  // namespace

Outfit readOutfit(std::string_view text) {
    std::vector<std::string> parts = split(text, '-');
    // Keeps parts[3] valid for a text as short as "10003".
    parts.resize(4);
    auto number = [&](std::size_t part) { return std::max(0, wholeNumber(parts[part])); };
    return {.no = number(0), .weapon = number(1), .armour = number(2), .helmet = number(3)};
}

std::vector<Value> piecesOf(const Content& content, const Outfit& outfit) {
    int weapon = outfit.weapon ? outfit.weapon : content.table("heroes")[outfit.no]["weapon"].whole();
    std::vector<Value> pieces;
    for (int item : {weapon, outfit.armour, outfit.helmet, outfit.accessory})
        if (isEquipment(item)) pieces.push_back(pieceOf(content, item, outfit));
    return pieces;
}

Value sheetOf(const Content& content, const Outfit& outfit) {
    if (outfit.no >= firstMonster)
        return monsterSheet(content, outfit.no, outfit.lv, outfit.color, outfit.rank);
    if (content.table("masters/heroMasters")[outfit.no].isAbsent()) return {};
    Value hero = Value::object({{"no", outfit.no}, {"lv", outfit.lv}, {"rank", 1}});
    return heroSheet(content, hero, piecesOf(content, outfit));
}

Value wavesOf(const Content& content, int stage) {
    const Value& row = content.table("stages")[stage];
    return row.isAbsent() ? Value() : plainWaves(row["waves"].text(""), row["lv"].whole());
}

}  // namespace localserver
