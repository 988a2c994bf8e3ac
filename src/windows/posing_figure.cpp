#include "windows/posing_figure.h"

#include "server/master_rows.h"

#include <array>

Ref<Group> makePosingFigure(const Ref<Group>& parent, int hero, const CharaEquipment& equipment,
                            FigurePlace place) {
    static constexpr std::array<const char*, 6> motions = {"idle", "victory", "attack",
                                                           "die",  "damage",  "walk"};
    auto holder = Group::make(parent, place.x, place.y);
    auto figure = newChara(holder, std::to_string(hero), motions[0], equipment);
    figure->xScale = figure->yScale = place.scale;
    auto area =
        Rectangle::make(holder, -place.width / 2, -place.height, place.width, place.height, {0, 0, 0, 0});
    area->onTap = [figure, shown = std::make_shared<std::size_t>(0)](TouchEvent&) {
        *shown = (*shown + 1) % motions.size();
        figure->changeAnim(motions[*shown]);
        return true;
    };
    return holder;
}

CharaEquipment dressedIn(int weapon, int armor, int helmet) {
    return {
        .type = getITEMMASTER(weapon)["type"].whole(), .weapon = weapon, .armor = armor, .helmet = helmet};
}

CharaEquipment dressedAs(const Hero& hero) {
    return dressedIn(hero.at(EquipSlot::weapon).no, hero.at(EquipSlot::armor).no,
                     hero.at(EquipSlot::helmet).no);
}

CharaEquipment dressedAs(const Value& sheet) {
    return dressedIn(sheet["equip1no"].whole(), sheet["equip2no"].whole(), sheet["equip3no"].whole());
}
