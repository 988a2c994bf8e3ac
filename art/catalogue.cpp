#include "catalogue.h"

#include <algorithm>
#include <fstream>
#include <set>
#include <sstream>
#include <stdexcept>

namespace {

// Blanks separate; quotes keep them together: button word="Game over" width=130.
std::vector<std::string> wordsOf(const std::string& line) {
    std::vector<std::string> words;
    std::string word;
    bool quoted = false, started = false;
    for (char sign : line) {
        if (sign == '"') {
            quoted = !quoted;
            started = true;
        } else if (!quoted && std::isspace(static_cast<unsigned char>(sign))) {
            if (started) words.push_back(word);
            word.clear();
            started = false;
        } else {
            word += sign;
            started = true;
        }
    }
    if (quoted) throw std::runtime_error("a \" is missing");
    if (started) words.push_back(word);
    return words;
}

Scope parametersIn(const std::vector<std::string>& words) {
    Scope parameters;
    for (std::size_t i = 1; i < words.size(); ++i) {
        std::size_t equals = words[i].find('=');
        if (equals == std::string::npos) throw std::runtime_error("\"" + words[i] + "\" has no value");
        parameters[words[i].substr(0, equals)] = words[i].substr(equals + 1);
    }
    return parameters;
}

// "home|camp", "1..5", "|1..14": words and ranges; the empty word is for a file without a number.
std::vector<std::string> membersOf(const std::string& inside) {
    std::vector<std::string> members;
    std::istringstream parts(inside);
    for (std::string part; std::getline(parts, part, '|');) {
        std::size_t dots = part.find("..");
        if (dots == std::string::npos) {
            members.push_back(part);
            continue;
        }
        std::string first = part.substr(0, dots);
        for (int i = std::stoi(first), last = std::stoi(part.substr(dots + 2)); i <= last; ++i) {
            std::string number = std::to_string(i);
            if (first[0] == '0' && first.size() > number.size()) {
                number.insert(0, first.size() - number.size(), '0');
            }
            members.push_back(number);
        }
    }
    return members;
}

// What a member is called in a template: 07 is 7, and a file without a number is 0.
std::string numberOrWord(const std::string& member) {
    if (member.empty()) return "0";
    return isNumber(member) ? std::to_string(std::stoi(member)) : member;
}

}  // namespace

std::vector<Choice> expandName(const std::string& pattern) {
    std::size_t open = pattern.find('['), close = pattern.find(']');
    if (open == std::string::npos || close == std::string::npos) return {{pattern, {}}};
    std::vector<std::string> members = membersOf(pattern.substr(open + 1, close - open - 1));
    std::vector<Choice> choices;
    for (std::size_t i = 0; i < members.size(); ++i) {
        Scope values{{"n", numberOrWord(members[i])},
                     {"count", std::to_string(members.size())},
                     {"phase", text(double(i) / double(members.size()))}};
        for (Choice& rest : expandName(pattern.substr(close + 1))) {
            rest.values.insert(values.begin(), values.end());
            choices.push_back({pattern.substr(0, open) + members[i] + rest.name, rest.values});
        }
    }
    return choices;
}

namespace {

// One list of pictures: a folder line, lines with a template and its shared parameters, and below each of
// them, indented, the pictures with their own.
class ListReader {
public:
    ListReader(std::vector<Picture>& pictures, std::set<std::string>& paths)
        : pictures_(pictures), paths_(paths) {}

    void line(const std::string& line, const std::string& origin) {
        std::vector<std::string> words = wordsOf(line);
        if (words.empty()) return;
        if (words[0] == "folder") {
            folder_ = words.at(1);
        } else if (line[0] != ' ') {
            template_ = words[0];
            shared_ = parametersIn(words);
        } else {
            for (const Choice& choice : expandName(words[0]))
                add(choice, parametersIn(words), origin);
        }
    }

private:
    void add(const Choice& choice, Scope parameters, const std::string& origin) {
        bool isPicture = choice.name.find('.') == std::string::npos;
        std::string path = folder_ + "/" + choice.name + (isPicture ? ".png" : "");
        if (!paths_.insert(path).second) throw std::runtime_error(path + " is listed twice");
        parameters.insert(shared_.begin(), shared_.end());
        parameters.insert(choice.values.begin(), choice.values.end());
        parameters.emplace("name", choice.name.substr(choice.name.rfind('/') + 1));
        pictures_.push_back({path, template_, parameters, origin});
    }

    std::vector<Picture>& pictures_;
    std::set<std::string>& paths_;
    std::string folder_, template_;
    Scope shared_;
};

}  // namespace

std::vector<Picture> readCatalogue(const std::filesystem::path& folder) {
    std::vector<std::filesystem::path> lists;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (entry.path().extension() == ".txt") lists.push_back(entry.path());
    }
    std::sort(lists.begin(), lists.end());

    std::vector<Picture> pictures;
    std::set<std::string> paths;
    for (const std::filesystem::path& list : lists) {
        std::ifstream lines(list);
        ListReader reader(pictures, paths);
        int number = 0;
        for (std::string line; std::getline(lines, line);) {
            std::string origin = list.filename().string() + ":" + std::to_string(++number);
            if (line.find_first_not_of(' ') == line.find("//")) continue;
            try {
                reader.line(line, origin);
            } catch (const std::exception& error) {
                throw std::runtime_error(origin + ": " + error.what());
            }
        }
    }
    return pictures;
}
