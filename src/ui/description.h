// Texts made from master rows: the labels of stats, and what an item is good for.
#pragma once

#include "engine/value.h"

#include <string>
#include <utility>
#include <vector>

// Key and label of every stat that equipment, heroes and bonuses carry, in the order of lists.
std::vector<std::pair<std::string, std::string>> descriptionTable();
// The label of one stat, "" for what is none.
std::string statLabel(const std::string& key);

// What the detail windows of shops say: one line for each bonus of equipment, a sentence for everything else.
// "" for a row without a type.
std::string makeDescription(const Value& itemMaster);
