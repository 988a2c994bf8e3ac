/*
 * Gathers the files on offer in a map keyed by their path below the client's folder. renew then
 * lifts their stamps by comparing them with the notes of the last run, so it has to come after the
 * files have been added. list filters the map by the client's SQL-like query, which is taken apart
 * as text and run by no database, and find turns a path into the place on disk.
 */
#include "localserver/downloads.h"

#include "engine/files.h"
#include "localserver/content.h"
#include "localserver/form.h"

namespace localserver {

namespace {

int typeOf(const std::string& directory) {
    if (directory.starts_with("bgm/")) return music;
    if (directory.starts_with("image/document/news/")) return newsPictures;
    return assets;
}

// The 32-bit FNV-1a hash with the top bit cleared, so that it is never negative as an int. It
// depends on the text alone and gives the same number in each run.
int numberOf(const std::string& text) {
    std::uint32_t hash = 2166136261u;
    for (unsigned char letter : text)
        hash = (hash ^ letter) * 16777619u;
    return int(hash & 0x7fffffffu);
}

// One "a AND b AND c" of the client's condition.
struct Wish {
    int type = 0;  // 0: any
    // Lets any stamp from 0 upwards pass when the clause has no "modified" term.
    double after = -1;
    bool wants(const OfferedFile& file) const {
        return (!type || type == file.type) && double(file.modified) > after;
    }
};

// "flag=1 AND type=5 AND modified > 100" becomes type 5, after 100. An unknown term makes the
// clause unreadable, and so does a missing "flag=1".
std::optional<Wish> readWish(std::string_view clause) {
    Wish wish;
    bool isOffered = false;
    while (!clause.empty()) {
        std::size_t end = clause.find(" AND ");
        std::string_view term = clause.substr(0, end);
        // Cuts off the term and the five characters of " AND "; after the last term nothing is
        // left, which ends the loop.
        clause.remove_prefix(end == std::string_view::npos ? clause.size() : end + 5);
        int type = term.starts_with("type=") ? wholeNumber(term.substr(5)) : -1;
        double after = term.starts_with("modified > ") ? parseNumber(term.substr(11)).value_or(-1) : -1;
        if (term == "flag=1")
            isOffered = true;
        else if (type >= 0)
            wish.type = type;
        else if (after >= 0)
            wish.after = after;
        else
            return std::nullopt;
    }
    return isOffered ? std::optional(wish) : std::nullopt;
}

// The brackets of the condition only group what belongs together anyway.
std::vector<Wish> readQuery(std::string_view query) {
    constexpr std::string_view start = "SELECT * FROM `loadfiles` WHERE ", end = " LIMIT 0 , 99999;";
    if (!query.starts_with(start) || !query.ends_with(end)) return {};
    std::string condition(query.substr(start.size(), query.size() - start.size() - end.size()));
    std::erase_if(condition, [](char sign) { return sign == '(' || sign == ')'; });
    std::vector<Wish> wishes;
    for (std::string_view rest = condition; !rest.empty();) {
        std::size_t next = rest.find(" OR ");
        auto wish = readWish(rest.substr(0, next));
        // One unreadable clause voids the whole query, so the client never gets a list that covers
        // only part of its wishes.
        if (!wish) return {};
        wishes.push_back(*wish);
        rest.remove_prefix(next == std::string_view::npos ? rest.size() : next + 4);
    }
    return wishes;
}

}  // namespace

std::int64_t stampOf(const std::filesystem::path& path) {
    auto time = std::chrono::file_clock::to_sys(std::filesystem::last_write_time(path));
    return std::chrono::floor<std::chrono::seconds>(time.time_since_epoch()).count();
}

void Downloads::addFolder(const std::filesystem::path& folder) {
    Value list = Value::parse(readFile(folder / "list.json").value_or(""));
    for (const Value& row : list.items())
        addSource(folder, folder / row["directory"].text("") / row["name"].text(""), row);
    // A readable list is final: files in the folder that it does not name are not offered.
    if (!list.isAbsent()) return;
    // With an error code, a folder that cannot be opened yields no entries instead of an
    // exception.
    std::error_code none;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder, none))
        if (entry.is_regular_file()) addSource(folder, entry.path(), {});
}

// `told` is what the list says about the file; the rest follows from the file itself.
void Downloads::addSource(const std::filesystem::path& folder, const std::filesystem::path& source,
                          const Value& told) {
    if (!std::filesystem::is_regular_file(source)) return;
    // A file right in the folder has the relative directory ".", which becomes "./" and then "",
    // so its key is the bare name.
    std::string directory = source.parent_path().lexically_relative(folder).generic_string() + "/";
    if (directory == "./") directory.clear();
    add({.directory = directory,
         .name = source.filename().string(),
         .type = told["type"].whole(typeOf(directory)),
         .size = std::int64_t(std::filesystem::file_size(source)),
         .modified = std::int64_t(told["stamp"].num(double(stampOf(source)))),
         .source = source});
}

void Downloads::add(OfferedFile file) {
    std::string path = file.directory + file.name;
    file.id = numberOf(path);
    // Two paths may hash alike; the later one takes the next free number.
    while (!ids_.insert(file.id).second)
        file.id++;
    files_[path] = std::move(file);
}

// Say the highest stamp in the notes is 500. A file stamped 300 whose content has changed, or that
// the notes do not know, becomes 501. An unchanged one noted with 450 gets 450 again, although its
// own stamp is 300. A stamp that is already higher stays.
void Downloads::renew(const std::filesystem::path& notes) {
    const Value before = Value::parse(readFile(notes).value_or(""));
    std::int64_t newest = 0;
    for (const auto& [path, known] : before.members())
        newest = std::max(newest, std::int64_t(known["modified"].num(0)));
    Value offered = Value::object();
    for (auto& [path, file] : files_) {
        // Tables have whole pages, so their size says little. Archives bear the time of their packing.
        bool isTable = file.type == masterDatabase || file.type == masterFile;
        // Neither a hash nor a size is negative, so the -1 that stands for an unknown path matches
        // no content.
        double content = isTable ? numberOf(readFile(file.source).value_or("")) : double(file.size);
        const Value& known = before[path];
        bool isSame = known["content"].num(-1) == content;
        file.modified = std::max(file.modified, isSame ? std::int64_t(known["modified"].num(0)) : newest + 1);
        offered.set(path, Value::object({{"content", content}, {"modified", file.modified}}));
    }
    if (offered != before) writeFile(notes, offered.dump());
}

std::int64_t Downloads::newest() const {
    std::int64_t newest = 0;
    for (const auto& [path, file] : files_)
        newest = std::max(newest, file.modified);
    return newest;
}

Value Downloads::list(std::string_view query) const {
    std::vector<Wish> wishes = readQuery(query);
    // Absent means that the query was not understood; an empty list means that it was, but no file
    // matches.
    if (wishes.empty()) return {};
    Value rows = Value::list();
    for (const auto& [path, file] : files_) {
        auto wanted = [&offered = file](const Wish& wish) { return wish.wants(offered); };
        // Clauses are alternatives, and a file that fits several of them is still listed once.
        if (std::none_of(wishes.begin(), wishes.end(), wanted)) continue;
        rows.push(Value::object({{"id", file.id},
                                 {"directory", file.directory},
                                 {"name", file.name},
                                 {"flag", 1},
                                 {"type", file.type},
                                 {"size", file.size},
                                 {"modified", file.modified}}));
    }
    return rows;
}

std::optional<std::filesystem::path> Downloads::find(std::string_view path) const {
    // The path serves only as a key and is not joined to a folder, so nothing but an offered file
    // can be found.
    auto found = files_.find(path);
    if (found == files_.end()) return std::nullopt;
    return found->second.source;
}

}  // namespace localserver
