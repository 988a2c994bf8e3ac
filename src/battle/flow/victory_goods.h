// What a won fight has brought: the chests of the fallen, and the bonus chests of a lucky party.
#pragma once

#include "engine/display.h"
#include "engine/value.h"

#include <map>
#include <optional>

// Give where they end, or nothing when there is nothing to show.
std::optional<double> addDrops(const Ref<Group>& content, double y, const std::map<int, int>& drops);
std::optional<double> addLuckyChests(const Ref<Group>& content, double y, const Value& reply);
