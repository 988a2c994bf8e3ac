// Small files: what the device keeps beside the local tables, one text a key: volumes, identities, marks of
// what was shown once, download stamps. And the level tables, which the downloader brings.
#pragma once

#include "engine/value.h"

#include <map>
#include <string>
#include <vector>

// Numbers are written as text, yes and no as "true" and "false". `perServer` keeps a value apart for each
// game server.
void dataSaveSys(const std::string& key, const Value& value, bool perServer = false);
// "" for a key that was never written.
std::string dataLoadSys(const std::string& key, bool perServer = false);

// "herolv", "teamlv" or "skillcost": for each level, counted from 1, its fields by the names of the columns.
// Empty when the file has not been downloaded yet.
std::map<int, Value> csv_to_keyedArray(const std::string& kind);
// The lines that are not blank, cut at the commas.
std::vector<std::vector<std::string>> csv_to_array(const std::string& text,
                                                   const std::string& separator = ",");
