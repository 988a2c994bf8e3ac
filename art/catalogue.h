// What pictures there are: the readable lists below art/pictures.
#pragma once

#include "art/expression.h"

#include <filesystem>
#include <string>
#include <vector>

namespace art {

struct Picture {
    std::string path;  // "image/ui/button/buy.png", without the folder that it is drawn into
    std::string templateName;
    Scope parameters;
    std::string origin;                      // list and line, for messages
    std::vector<std::string> settings = {};  // the parameters that the list itself names
};

// project: where the tables lie that the lists name.
std::vector<Picture> readCatalogue(const std::filesystem::path& folder, const std::filesystem::path& project);
std::vector<Picture> readLists(const std::vector<std::filesystem::path>& lists,
                               const std::filesystem::path& project);

struct Choice {
    std::string name;
    Scope values;
};

// "now[1..3]" is now1, now2, now3; "[00..10]" keeps its zeros; "tab[home|camp]" takes either word. The
// values say which one it is: n the number or word, count how many, phase from 0 towards 1.
std::vector<Choice> expandName(const std::string& pattern);

}  // namespace art
