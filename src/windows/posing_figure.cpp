#include "windows/posing_figure.h"

#include "engine/tween.h"
#include "server/master_rows.h"

#include <array>

namespace {

constexpr double lyingAhead = 26;  // the middle of a fallen hero, from where he stood

}  // namespace

Ref<Group> makePosingFigure(const Ref<Group>& parent, int hero, const CharaEquipment& equipment,
                            FigurePlace place) {
    static constexpr std::array<const char*, 6> motions = {"idle", "victory", "attack",
                                                           "die",  "damage",  "walk"};
    auto holder = Group::make(parent, place.x, place.y);
    auto figure = newChara(holder, std::to_string(hero), motions[0], equipment);
    figure->xScale = figure->yScale = place.scale;
    auto area =
        Rectangle::make(holder, -place.width / 2, -place.height, place.width, place.height, {0, 0, 0, 0});
    area->onTap = [=, shown = std::make_shared<std::size_t>(0)](TouchEvent&) {
        *shown = (*shown + 1) % motions.size();
        std::string_view motion = motions[*shown];
        figure->changeAnim(motion);
        // Whoever lies takes the room behind him, too.
        tweenTo(figure, {.time = 400, .x = motion == "die" ? -lyingAhead * place.scale : 0});
        return true;
    };
    return holder;
}

void layDown(const Ref<CharacterObject>& hero) {
    constexpr double size = 0.57;
    hero->changeAnim("die");
    hero->loopToEnd();
    hero->xScale = std::copysign(size, hero->xScale);
    hero->yScale = size;
    hero->x -= hero->xScale * lyingAhead;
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
