// FriendRow: one row in lists of players' heroes: friends, helpers for a fight, one's own heroes. It shows
// the hero, his power, his owner, and his weapon on a small panel that the list turns over.
//
// A friend record carries another player's hero through lists, party and fight: `mid` of the owner, his
// `name` and `lv`, the hero's `avatar` and `power`, the `weapon` he holds, `login`, and `follow`: 0 a
// stranger, 1 followed, 2 a follower, 3 both. Rows of the player's own heroes serve as well.
#pragma once

#include "engine/display.h"
#include "engine/value.h"

class FriendRow final : public Group {
public:
    // The weapon's name, its attack values, its first skill, and from the start. Nothing without a weapon.
    void changeWeaponStatus();
    // A pulsing frame; called again it takes the frame away and tells so.
    bool setSelectLine();
    double getWidth() const;
    double getHeight() const;

private:
    friend Ref<FriendRow> makeFriendListItem(const Ref<Group>&, double, double, Value&, double);
    void addWeapon(const Value& weapon, double height);

    Ref<Image> plate_;
    std::vector<Ref<Group>> panels_;
    std::size_t panel_ = 0;
    Ref<Rectangle> selection_;
};

// Why the server lets nobody follow him.
std::string notFollowedText(const Value& reply);

// Centred on (x, y). What the record lacks (`power`, `avatar`, `weapon`) is written into it.
Ref<FriendRow> makeFriendListItem(const Ref<Group>& parent, double x, double y, Value& record,
                                  double height = 70);
