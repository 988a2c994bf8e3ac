// newChara: a living figure on a screen. It steps itself until it is removed; the screen places and scales
// it.
#pragma once

#include "chara/character_body.h"

struct CharaEquipment {
    std::string weaponType = {};
    int type = 0;  // type code of the weapon's item; decides the weapon type when given
    int weapon = 0, armor = 0, helmet = 0;

    bool operator==(const CharaEquipment&) const = default;
};

class CharacterObject final : public Group {
public:
    // Plays another motion; `next` follows it when a looping one begins anew.
    void changeAnim(std::string_view name, std::string_view next = {});
    // The same alone; no screen uses it yet.
    void setNextAnim(std::string_view name);
    int getMaxFrame() const;   // 0 when nothing plays
    void setFrame(int frame);  // 0 and below count from the last one
    // Plays the rest at once and stays there, for the fallen.
    void loopToEnd();
    void changeEffect(const Filter& filter);
    void resetEffect();
    CharacterBody& motion();

    ~CharacterObject() override;

private:
    friend Ref<CharacterObject> newChara(const Ref<Group>&, std::string_view, std::string_view,
                                         const std::optional<CharaEquipment>&);
    struct Inside;
    std::unique_ptr<Inside> inside_;
};

// `who`: a character's number, also with a helmet behind it ("10001-2010001"), or a mannequin. Without
// equipment a hero carries a plain weapon of his kind.
Ref<CharacterObject> newChara(const Ref<Group>& parent, std::string_view who, std::string_view motion,
                              const std::optional<CharaEquipment>& equipment = {});
