// The house as its sources tell it: a folder includes only what stands beneath it, and what the code asks for
// by name is there.
#include "engine/files.h"
#include "engine/strings.h"
#include "engine/value.h"
#include "text/text_table.h"
#include "tools/folders.h"

#include <fstream>
#include <gtest/gtest.h>
#include <map>
#include <regex>
#include <set>

namespace {

const std::vector<std::string> floors = {"engine", "text",    "shell", "server", "chara",
                                         "ui",     "windows", "equip", "battle"};
// They open each other by name.
const std::set<std::string> screens = {"start", "home", "hero", "quest", "shop", "coop", "devtools"};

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

std::vector<std::filesystem::path> sourcesIn(std::initializer_list<const char*> folders) {
    std::vector<std::filesystem::path> files;
    for (const char* folder : folders)
        for (const auto& entry : std::filesystem::recursive_directory_iterator(projectFolder() / folder))
            if (entry.path().extension() == ".cpp" || entry.path().extension() == ".h")
                files.push_back(entry.path());
    return files;
}

// The classes that other files can meet, with their namespaces. In formatted files all of them begin a line.
std::vector<std::string> classesIn(const std::filesystem::path& file) {
    static const std::regex definition(R"((?:class|struct) (\w+)(?: final)?(?:| [:{].*))");
    std::vector<std::string> found, spaces;
    std::ifstream in(file);
    for (std::string line, before; std::getline(in, line); before = line) {
        std::smatch match;
        // What a function holds is indented; what a namespace holds is not.
        bool endsNames = line == "}" && before.ends_with(";") && !before.starts_with(" ");
        if (line.starts_with("namespace ") && line.ends_with("{")) {
            spaces.push_back(line);
        } else if (line.starts_with("}  // namespace") || endsNames) {
            spaces.pop_back();
        } else if (std::regex_match(line, match, definition) &&
                   std::ranges::count(spaces, "namespace {") == 0) {
            found.push_back(joined(spaces, " ") + match.str(1));
        }
    }
    return found;
}

}  // namespace

TEST(House, NoFolderIncludesOneAboveIt) {
    const std::filesystem::path source = projectFolder() / "src";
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

// Two classes of one name in one program take each other's functions when nothing is inlined.
TEST(House, NoClassHasTheNameOfAnother) {
    std::map<std::string, std::filesystem::path> homes;
    for (const auto& file : sourcesIn({"src", "localserver", "art", "tests"}))
        for (const std::string& name : classesIn(file)) {
            auto [home, isNew] = homes.emplace(name, file);
            EXPECT_TRUE(isNew) << name << " stands in " << home->second << " and in " << file;
        }
}

// A slip in a key changes nothing: nobody reads what it says.
TEST(House, WhateverSettingsAndPagesSayIsRead) {
    std::set<std::string> words;  // between two quotes of the sources
    for (const auto& file : sourcesIn({"src", "localserver"}))
        for (std::string& word : split(readFile(file).value(), '"'))
            words.insert(std::move(word));
    const std::regex pattern(R"re("([^"]+)":)re");
    for (const char* folder : {"data", "localserver/content"})
        for (const auto& entry : std::filesystem::directory_iterator(projectFolder() / folder)) {
            std::string file = entry.path().filename();
            // Lines have names of their own, and the editions of the game theirs.
            if (entry.path().extension() != ".json" || file == "guide_lines.json" ||
                file == "appMasters.json")
                continue;
            std::ifstream in(entry.path());
            std::string line;
            for (int number = 1; std::getline(in, line); number++)
                for (std::sregex_iterator key(line.begin(), line.end(), pattern), end; key != end; ++key)
                    EXPECT_TRUE(words.contains(key->str(1)) || parseNumber(key->str(1)))
                        << file << ":" << number << ": nobody reads " << key->str(1);
        }
}

// A slip in a name shows nothing, and that only to those who come by.
TEST(House, WhateverTheCodeNamesIsThere) {
    const std::filesystem::path project = projectFolder(), made = outputFolder();
    const std::string views = readFile(project / "src/app/views.cpp").value();
    const TextTable texts = readTextTable(project / "data/text/texts.txt");
    const Value lines = Value::parse(readFile(project / "data/guide_lines.json").value());
    std::string scripts;
    for (const auto& entry : std::filesystem::directory_iterator(project / "localserver/scripts"))
        scripts += readFile(entry.path()).value();
    struct Naming {
        const char* where;
        std::regex pattern;  // the name is its first group
        std::function<bool(const std::string& name)> isThere;
    };
    const Naming namings[] = {
        {"among the pictures and sounds", std::regex(R"re("((?:image|sound)/[^" ]+\.(?:png|wav))")re"),
         [&](const std::string& name) {
             return exists(made / "app" / name) || exists(made / "downloads" / name);
         }},
        {"in src/app/views.cpp", std::regex(R"re("(mode_\w+)")re"),
         [&](const std::string& name) {
             // No screen of the grand arena has been built.
             return name == "mode_grandArena" || views.find("registerView(\"" + name + "\"") != views.npos;
         }},
        {"among the commands in localserver/scripts", std::regex(R"re(command\("(\w+)")re"),
         [&](const std::string& name) { return scripts.find("{\"" + name + "\",") != scripts.npos; }},
        {"in data/text/texts.txt", std::regex(R"(getTextData\((\d+))"),
         [&](const std::string& name) { return texts.contains(std::stoi(name)); }},
        {"in data/guide_lines.json", std::regex(R"re("([a-z]\w*-\d+)")re"),
         [&](const std::string& name) { return lines.has(name) || lines.has(name + "_1"); }},
    };
    for (const auto& entry : std::filesystem::recursive_directory_iterator(project / "src")) {
        if (entry.path().extension() != ".cpp") continue;
        std::ifstream in(entry.path());
        std::string line;
        for (int number = 1; std::getline(in, line); number++)
            for (const auto& [where, pattern, isThere] : namings)
                for (std::sregex_iterator name(line.begin(), line.end(), pattern), end; name != end; ++name)
                    if (!isThere(name->str(1)))
                        ADD_FAILURE() << entry.path().lexically_relative(project).string() << ":" << number
                                      << ": there is no " << name->str(1) << " " << where;
    }
}
