// Masters: the tables that every client downloads as SQLite files, made from the content.
#pragma once

#include "localserver/content.h"
#include "localserver/downloads.h"

namespace localserver {

// Writes the master databases into the folder and offers them, with the CSV tables of the levels.
void offerMasters(const Content& content, const std::filesystem::path& folder, Downloads& downloads);

// The skills of a weapon or hero; absent when there are none.
Value skillRow(const Content& content, int id);

// {recipe: [{no, qty}], cost}; absent when the item can't be composed.
Value recipeOf(const Content& content, int item);

// The rows of one master table as the client gets them.
std::vector<Value> masterRows(const Content& content, const std::string& table);

}  // namespace localserver
