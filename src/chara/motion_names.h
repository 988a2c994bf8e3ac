// The motions that a fight asks for, under the names that art/motion gives them.
#pragma once

#include <string_view>

namespace MotionName {
inline constexpr std::string_view idle = "idle", walk = "walk", attack = "attack", special = "a.skill",
                                  second = "skill1", third = "skill2", damage = "damage", die = "die",
                                  victory = "victory";
}  // namespace MotionName
