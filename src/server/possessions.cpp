#include "server/possessions.h"

namespace {

std::string field(const char* what, std::size_t place, const char* part) {
    return what + std::to_string(place + 1) + part;
}

}  // namespace

Hero Hero::of(const Value& row) {
    Hero hero;
    hero.no = row["no"].whole();
    hero.lv = row["lv"].whole(1);
    hero.rank = row["rank"].whole();
    hero.exp = row["exp"].num(0);
    hero.power = row["power"].whole();
    hero.maxhp = row["maxhp"].num(0);
    for (std::size_t i = 0; i < hero.worn.size(); i++)
        hero.worn[i] = {row[field("equip", i, "id")].whole(), row[field("equip", i, "no")].whole(),
                        row[field("equip", i, "view")].whole()};
    return hero;
}

std::string faceOf(int hero, int helmet) {
    return std::to_string(hero) + (helmet > 0 ? "-" + std::to_string(helmet) : "");
}

Equip Equip::of(const Value& row) {
    Equip equip;
    equip.id = row["id"].whole();
    equip.no = row["no"].whole();
    equip.lv = row["lv"].whole();
    equip.exp = row["exp"].num(0);
    equip.star = row["star"].whole();
    equip.color = row["color"].whole(1);
    equip.power = row["power"].whole();
    equip.heroNo = row["heroNo"].whole();
    for (std::size_t i = 0; i < equip.skillLv.size(); i++)
        equip.skillLv[i] = row[field("skill", i, "lv")].whole();
    for (std::size_t i = 0; i < equip.slots.size(); i++)
        equip.slots[i] = {row[field("slot", i, "no")].whole(), row[field("slot", i, "lv")].whole(),
                          row[field("slot", i, "exp")].num(0)};
    equip.stats = row;
    return equip;
}

Stage Stage::of(const Value& row) {
    return {.no = row["no"].whole(),
            .chapter = row["chapter"].whole(),
            .mapno = row["mapno"].whole(),
            .name = row["name"].text(""),
            .info = row["info"].text(""),
            .stamina = row["stamina"].whole(),
            .type = Kind(row["type"].whole())};
}
