// What a won fight has brought: the chests of the fallen, and the bonus chests of a lucky party.
#pragma once

#include "engine/display.h"
#include "engine/value.h"

#include <map>

// False when there is nothing to show.
bool addDrops(const Ref<Group>& content, double y, const std::map<int, int>& drops);
bool addLuckyChests(const Ref<Group>& content, double y, const Value& reply);
