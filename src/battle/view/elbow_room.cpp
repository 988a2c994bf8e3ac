#include "battle/view/elbow_room.h"

#include "battle/view/leaning_stage.h"
#include "server/master_rows.h"

#include <cmath>

namespace {

constexpr double headWidth = 46, faceHeight = 70;  // what must be free between two
constexpr Point farthest = {40, 60};
// For feet. Higher up his face would lie behind the buttons.
constexpr double leftmost = 26, highest = 174, lowest = 380;

// Never further out of the picture than he stands anyway.
double within(double aside, double place, double least, double most) {
    return std::clamp(aside, std::min(0.0, least - place), std::max(0.0, most - place));
}

}  // namespace

void ElbowRoom::step(const std::vector<StageObject*>& stage, int steps) {
    constexpr double homesick = 0.03;
    std::erase_if(rooms_, [&](const auto& room) {
        return std::ranges::find(stage, room.first, &StageObject::serial) == stage.end();
    });
    std::vector<Room*> crowd;
    for (StageObject* object : stage) {
        const Actor* actor = asActor(object);
        if (!actor || !actor->aliveFlag || actor->clon || actor->sheet.no >= firstMonster) continue;
        Room& room = rooms_[actor->serial];
        room.actor = actor;
        room.place = {seenX(*actor), seenY(*actor)};
        crowd.push_back(&room);
    }
    // As they are drawn, from back to front.
    std::ranges::sort(crowd, [](const Room* a, const Room* b) {
        return a->place.y != b->place.y ? a->place.y < b->place.y : a->actor->index > b->actor->index;
    });
    for (int i = 0; i < steps; i++) {
        for (Room* room : crowd)
            room->aside = {room->aside.x * (1 - homesick), room->aside.y * (1 - homesick)};
        for (std::size_t before = 1; before < crowd.size(); before++)
            for (std::size_t behind = 0; behind < before; behind++)
                if (crowd[behind]->actor->type == crowd[before]->actor->type)
                    part(*crowd[behind], *crowd[before]);
        for (Room* room : crowd) {
            auto& [x, y] = room->aside;
            x = within(std::clamp(x, -farthest.x, farthest.x), room->place.x, leftmost,
                       screenWidth - leftmost);
            double top = highest - room->place.y;
            y = std::clamp(y, std::max(top, -farthest.y),
                           std::min(std::max(top, 0.0) + farthest.y, lowest - room->place.y));
        }
    }
}

// Without haste, and round about, so that nobody is stuck between two others.
void ElbowRoom::part(Room& behind, Room& before) {
    constexpr double haste = 10, fastest = 2;
    double x = (before.place.x + before.aside.x - behind.place.x - behind.aside.x) / headWidth;
    double y = (before.place.y + before.aside.y - behind.place.y - behind.aside.y) / faceHeight;
    double distance = std::hypot(x, y);
    if (distance >= 1) return;
    double push = std::min(fastest, haste * (1 - distance));
    // From one and the same place they part by their depth.
    x = distance > 0 ? x / distance : 0;
    y = distance > 0 ? y / distance : 1;
    behind.aside.x -= push * x;
    behind.aside.y -= push * y;
    before.aside.x += push * x;
    before.aside.y += push * y;
}

Point ElbowRoom::aside(const Actor& actor) const {
    if (auto own = rooms_.find(actor.serial); own != rooms_.end()) return own->second.aside;
    return actor.clon ? near({seenX(actor), seenY(actor)}) : Point{};
}

Point ElbowRoom::aside(const StagePicture& picture) const {
    double feet = picture.ground ? spread(*picture.ground) : seenY(picture) + CHARA_HEIGHT / 2;
    return near({seenX(picture), feet});
}

// It fades with the distance, so that a shot comes from the bow and still strikes its aim.
Point ElbowRoom::near(Point feet) const {
    constexpr double reach = 60, full = 20;
    Point sum;
    double weights = 0;
    for (const auto& [serial, room] : rooms_) {
        double distance = std::hypot(feet.x - room.place.x, feet.y - room.place.y);
        double weight = std::clamp((reach - distance) / (reach - full), 0.0, 1.0);
        sum.x += weight * room.aside.x;
        sum.y += weight * room.aside.y;
        weights += weight;
    }
    return {sum.x / std::max(1.0, weights), sum.y / std::max(1.0, weights)};
}
