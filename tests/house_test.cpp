// The floors of the house: a folder includes only what stands beneath it.
#include "engine/files.h"
#include "engine/strings.h"

#include <fstream>
#include <gtest/gtest.h>
#include <set>

namespace {

const std::vector<std::string> floors = {"engine", "text", "shell",   "server",
                                         "chara",  "ui",   "windows", "battle"};
// They open each other by name.
const std::set<std::string> screens = {"start", "home", "hero", "equip", "quest", "shop", "coop", "devtools"};

// Screens stand side by side above the floors, the application above everything.
int heightOf(const std::string& folder) {
    if (screens.contains(folder)) return int(floors.size());
    if (folder == "app") return int(floors.size()) + 1;
    auto found = std::ranges::find(floors, folder);
    return found == floors.end() ? -1 : int(found - floors.begin());
}

bool mayInclude(const std::string& folder, const std::string& other) {
    return folder == other || (heightOf(other) >= 0 && heightOf(other) < heightOf(folder));
}

// "ui" of a line `#include "ui/push.h"`; nothing for other lines.
std::string includedFolder(const std::string& line) {
    constexpr std::string_view begin = "#include \"";
    if (!line.starts_with(begin)) return "";
    return line.substr(begin.size(), line.find('/') - begin.size());
}

}  // namespace

TEST(House, NoFolderIncludesOneAboveIt) {
    const std::filesystem::path source = SOURCE_FOLDER;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(source)) {
        if (!entry.is_regular_file()) continue;
        auto file = std::filesystem::relative(entry.path(), source);
        std::string folder = file.begin()->string();
        EXPECT_GE(heightOf(folder), 0) << "a folder that is in no floor: " << folder;
        std::ifstream in(entry.path());
        std::string line;
        for (int number = 1; std::getline(in, line); number++)
            if (std::string other = includedFolder(line); !other.empty()) {
                EXPECT_TRUE(mayInclude(folder, other))
                    << "src/" << file.string() << ":" << number << ": " << line;
            }
    }
}
