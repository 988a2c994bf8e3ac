/*
 * Turns text lists into Picture records, one for each file name that their patterns stand for.
 * readLists hands the lines one by one to a ListReader, which remembers the folder, template,
 * shared parameters and table rows that earlier lines set, so the order of the lines matters. An
 * indented line becomes pictures: holes are filled from a row, expandName spreads the brackets,
 * and the parameters are merged. All readers add to one Catalogue, which decides what happens when
 * a path comes up twice.
 */
#include "art/catalogue.h"

#include <algorithm>
#include <fstream>
#include <map>
#include <optional>
#include <ranges>
#include <sstream>
#include <stdexcept>
#include <utility>

namespace art {

namespace {

// Blanks separate; quotes keep them together: button word="Game over" width=130.
std::vector<std::string> wordsOf(const std::string& line) {
    std::vector<std::string> words;
    std::string word;
    // started is kept apart from the word so that a pair of quotes with nothing between them still
    // gives an empty word. The quotes themselves are dropped, and they may open in the middle:
    // word=\"Game over\" is one word.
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
    for (std::size_t i = 1; i < words.size(); i++) {
        // The first = divides, so a value may hold more of them: a=b=c gives a the value b=c. Word
        // 0 is the name or template and is skipped.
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
    // \"|1..3\" begins with an empty part and so gives four members: the empty word, 1, 2 and 3. A
    // | at the very end adds nothing, because getline reports no empty last part.
    for (std::string part; std::getline(parts, part, '|');) {
        std::size_t dots = part.find("..");
        if (dots == std::string::npos) {
            members.push_back(part);
            continue;
        }
        std::string first = part.substr(0, dots);
        for (int i = std::stoi(first), last = std::stoi(part.substr(dots + 2)); i <= last; i++) {
            std::string number = std::to_string(i);
            // The first number sets the width: 08..11 gives 08, 09, 10 and 11, while 0..3 has no
            // zero to spare and stays as it is.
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
    for (std::size_t i = 0; i < members.size(); i++) {
        // The phase runs from 0 and stays below 1: four members get 0, 0.25, 0.5 and 0.75, so a
        // cycle doesn't show its start twice.
        Scope values{{"n", numberOrWord(members[i])},
                     {"count", std::to_string(members.size())},
                     {"phase", text(double(i) / double(members.size()))}};
        for (Choice& rest : expandName(pattern.substr(close + 1))) {
            // insert leaves existing keys alone, so with several brackets n, count and phase
            // belong to the last one. \"a[1..2]_[1..3]\" makes six names, and a2_3 has n 3 and
            // count 3.
            rest.values.insert(values.begin(), values.end());
            choices.push_back({pattern.substr(0, open) + members[i] + rest.name, rest.values});
        }
    }
    return choices;
}

namespace {

// A table of the game's content: "," separates the fields and stands in no text.
std::vector<Scope> readRows(const std::filesystem::path& table) {
    std::ifstream lines(table);
    if (!lines) throw std::runtime_error("cannot read " + table.string());
    auto fieldsOf = [](const std::string& line) {
        std::vector<std::string> fields;
        std::istringstream parts(line);
        for (std::string field; std::getline(parts, field, ',');)
            fields.push_back(field);
        return fields;
    };
    std::string line;
    std::getline(lines, line);
    std::vector<std::string> columns = fieldsOf(line);
    std::vector<Scope> rows;
    while (std::getline(lines, line)) {
        std::vector<std::string> fields = fieldsOf(line);
        // getline yields no field after a final comma, so \"7,wolf,\" has two. The resize fills up
        // with empty text and cuts off what has no column.
        fields.resize(columns.size());
        Scope row;
        for (std::size_t i = 0; i < columns.size(); i++)
            row[columns[i]] = fields[i];
        rows.push_back(row);
    }
    return rows;
}

class Catalogue {
public:
    // A picture that a list names itself takes the place of one that a table's row asks for.
    void add(Picture picture, bool isFromTable) {
        // The index is the place that the picture is about to take, so it must be read before the
        // push below. Of two table rows with the same path the first stays and the second is
        // dropped silently.
        auto [found, isNew] = places_.try_emplace(picture.path, Place{pictures.size(), isFromTable});
        if (isNew) {
            pictures.push_back(std::move(picture));
        } else if (found->second.isFromTable && !isFromTable) {
            found->second.isFromTable = false;
            // Replaced in place, so the other indices in places_ stay right. Whichever comes
            // first, the picture named by a list wins.
            pictures[found->second.index] = std::move(picture);
        } else if (!isFromTable) {
            throw std::runtime_error(picture.path + " is also listed in " +
                                     pictures[found->second.index].origin);
        }
    }

    std::vector<Picture> pictures;

private:
    struct Place {
        std::size_t index;
        bool isFromTable;
    };
    std::map<std::string, Place> places_;
};

// One list of pictures: a folder line, lines with a template and its shared parameters, and below each of
// them, indented, the pictures with their own.
class ListReader {
public:
    ListReader(Catalogue& catalogue, std::filesystem::path project)
        : catalogue_(catalogue), project_(std::move(project)) {}

    void line(const std::string& line, const std::string& origin) {
        std::vector<std::string> words = wordsOf(line);
        if (words.empty()) return;
        if (words[0] == "folder") {
            folder_ = words.at(1);
            // A table serves the indented lines up to the next folder line, even across new
            // templates.
            rows_.reset();
        } else if (words[0] == "rows") {
            readTable(words);
        } else if (line[0] != ' ') {
            template_ = words[0];
            shared_ = parametersIn(words);
        } else if (rows_) {
            for (const Scope& row : *rows_)
                add(words, row, origin);
        } else {
            add(words, {}, origin);
        }
    }

private:
    // rows FILE for all; no=10001..19999 or species=wolf behind it for some, a column's name for those that
    // have it. A second FILE adds its columns to the rows of the same number.
    void readTable(const std::vector<std::string>& words) {
        rows_ = readRows(project_ / words.at(1));
        // Words that end in .csv are further tables; the first one that doesn't is taken as the
        // wish for keepRows.
        std::size_t next = 2;
        for (; next < words.size() && words[next].ends_with(".csv"); next++)
            addColumns(readRows(project_ / words[next]));
        if (next < words.size()) keepRows(words[next]);
    }

    void addColumns(const std::vector<Scope>& others) {
        for (Scope& row : *rows_) {
            auto same =
                std::ranges::find(others, row.at("no"), [](const Scope& other) { return other.at("no"); });
            // Columns that the row already has keep their value, and a row without a partner stays
            // as it was. Both tables need a column no, or at() throws.
            if (same != others.end()) row.insert(same->begin(), same->end());
        }
    }

    void keepRows(const std::string& wish) {
        std::size_t equals = wish.find('='), dots = wish.find("..");
        std::string column = wish.substr(0, equals);
        // Three kinds of wish: a bare column drops the rows where it is empty, column=value keeps
        // equal text, and column=a..b compares numbers with both ends included. Without a = the
        // substr above takes the whole wish as the column.
        std::erase_if(*rows_, [&](const Scope& row) {
            const std::string& value = row.at(column);
            if (equals == std::string::npos) return value.empty();
            if (dots == std::string::npos) return value != wish.substr(equals + 1);
            return number(value) < number(wish.substr(equals + 1, dots - equals - 1)) ||
                   number(value) > number(wish.substr(dots + 2));
        });
    }

    void add(const std::vector<std::string>& words, const Scope& row, const std::string& origin) {
        std::string pattern = words[0];
        // Done before expandName, so that a value from the row can also stand inside the brackets,
        // for instance as the end of a range.
        for (const auto& [column, value] : row) {
            std::string hole = "{{" + column + "}}";
            if (std::size_t start = pattern.find(hole); start != std::string::npos)
                pattern.replace(start, hole.size(), value);
        }
        for (const Choice& choice : expandName(pattern)) {
            bool isPicture = choice.name.find('.') == std::string::npos;
            Picture picture{folder_ + "/" + choice.name + (isPicture ? ".png" : ""), template_,
                            parametersIn(words), origin};
            Scope& parameters = picture.parameters;
            // insert and emplace don't overwrite, so the order of these lines is the order of
            // rank: the picture's own parameters, the shared ones, those of the brackets, the
            // name, and last the columns of the row.
            parameters.insert(shared_.begin(), shared_.end());
            // Taken at this point so that settings holds the keys written in the list, without
            // those that the brackets and the row add below.
            std::ranges::copy(std::views::keys(parameters), std::back_inserter(picture.settings));
            parameters.insert(choice.values.begin(), choice.values.end());
            // Without a slash rfind gives npos, and adding 1 makes it 0, which takes the whole
            // name.
            parameters.emplace("name", choice.name.substr(choice.name.rfind('/') + 1));
            parameters.insert(row.begin(), row.end());
            catalogue_.add(std::move(picture), !row.empty());
        }
    }

    Catalogue& catalogue_;
    std::filesystem::path project_;
    std::string folder_, template_;
    Scope shared_;
    std::optional<std::vector<Scope>> rows_;
};

}  // namespace

std::vector<Picture> readCatalogue(const std::filesystem::path& folder,
                                   const std::filesystem::path& project) {
    std::vector<std::filesystem::path> lists;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (entry.path().extension() == ".txt") lists.push_back(entry.path());
    }
    // The directory comes in no fixed order; sorting gives the pictures the same order on each
    // run.
    std::sort(lists.begin(), lists.end());
    return readLists(lists, project);
}

std::vector<Picture> readLists(const std::vector<std::filesystem::path>& lists,
                               const std::filesystem::path& project) {
    Catalogue catalogue;
    for (const std::filesystem::path& list : lists) {
        std::ifstream lines(list);
        // A new reader for each list, so folder, template and rows don't carry over; the catalogue
        // is shared, so a path listed twice is noticed across lists.
        ListReader reader(catalogue, project);
        int number = 0;
        for (std::string line; std::getline(lines, line);) {
            std::string origin = list.filename().string() + ":" + std::to_string(++number);
            // Skips a line whose first sign after the blanks is //. For an empty or blank line
            // both searches give npos, which is equal too, so it is skipped as well.
            if (line.find_first_not_of(' ') == line.find("//")) continue;
            try {
                reader.line(line, origin);
            } catch (const std::exception& error) {
                throw std::runtime_error(origin + ": " + error.what());
            }
        }
    }
    // A member of a local object isn't moved by itself on return; without the move all pictures
    // would be copied.
    return std::move(catalogue.pictures);
}

}  // namespace art
