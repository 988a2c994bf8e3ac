#include "localserver/masters.h"

#include "engine/database.h"
#include "engine/log.h"
#include "localserver/form.h"
#include "localserver/own.h"
#include "localserver/scenes.h"
#include "localserver/stats.h"

#include <set>

namespace localserver {

namespace {

using Rows = std::vector<Value>;

// Item number → the stages where it can be found, for the lists that lead a player there.
std::map<int, Value> findPlaces(const Content& content) {
    std::map<int, Value> places;
    for (const Value& stage : content.table("stages").rows)
        for (const std::string& item : split(stage["drops"].text(""), ' '))
            places[wholeNumber(item)].push(
                Value::object({{"chapter", stage["chapter"]}, {"stage", stage["no"]}}));
    return places;
}

Rows itemMasters(const Content& content) {
    Rows rows = content.table("masters/itemMasters").rows;
    std::map<int, Value> places = findPlaces(content);
    for (Value& row : rows) {
        int no = row["no"].whole();
        if (row["type"].whole() == 0) row.set("type", no / 10000);
        row.set("description", row["info"]);
        Value recipe = recipeOf(content, no);
        row.set("recipe", recipe.isAbsent() ? "" : recipe.dump());
        auto place = places.find(no);
        row.set("drop", place == places.end() ? "" : place->second.dump());
        // Clients lay a weapon's own skill over the set of its kind, and show the signs of both.
        int skill = row["skillID"].whole(),
            base = content.table("masters/skillMasters")[skill]["like"].whole();
        if (!base || row["skillUID"].whole()) continue;
        row.set("skillUID", skill);
        row.set("skillID", base);
    }
    return rows;
}

Rows skillMasters(const Content& content) {
    Rows rows = content.table("masters/skillMasters").rows;
    for (Value& row : rows)
        row.remove("like");
    return rows;
}

Rows campaignMasters(const Content& content) {
    Rows rows;
    for (const Value& stage : content.table("stages").rows) {
        Value row = Value::object();
        for (const char* column : {"no", "chapter", "mapno", "name", "type", "stamina", "info"})
            row.set(column, stage[column]);
        rows.push_back(std::move(row));
    }
    return rows;
}

Rows equipSlotMasters(const Content& content) {
    Rows rows;
    for (const Value& item : content.table("masters/itemMasters").rows) {
        if (!isEquipment(item["no"].whole())) continue;
        Value equip = Value::object({{"no", item["no"]}, {"color", 1}});
        for (Value slots; !(slots = materialsFor(content, equip)).isAbsent();) {
            slots.remove("kinds");
            slots.set("no", item["no"]);
            rows.push_back(slots);
            equip.set("color", equip["color"].whole() + 1);
        }
    }
    return rows;
}

Rows heroSlotMasters(const Content& content) {
    Rows rows;
    const Value& slots = content.table("slots").rows.front();
    for (const Value& hero : content.table("masters/heroMasters").rows) {
        if (hero["no"].whole() >= firstMonster) continue;
        Value row = Value::object({{"no", hero["no"]}});
        for (int i = 1; i <= 6; i++) {
            std::string slot = "slot" + std::to_string(i) + "no";
            row.set(slot, slots[slot]);
        }
        rows.push_back(std::move(row));
    }
    return rows;
}

Rows advTextMasters(const Content& content) {
    Rows rows;
    for (const Scene& scene : allScenes(content))
        rows.push_back(Value::object({{"no", scene.no}, {"data", scene.steps.dump()}}));
    return rows;
}

// By number the scenes stand in the order of their moments.
Rows advMasters(const Content& content) {
    Rows rows;
    for (const Scene& scene : allScenes(content)) {
        const Value& stage = content.table("stages")[scene.stage];
        if (!scene.stage) continue;
        auto moment = std::ranges::find(sceneMoments, scene.moment);
        rows.push_back(Value::object({{"id", rows.size() + 1},
                                      {"no", 10 * scene.stage + int(moment - sceneMoments.begin())},
                                      {"campno", scene.stage},
                                      {"mapno", stage["mapno"].whole()},
                                      {"timing", scene.moment},
                                      {"data", Value::object({{"1", scene.no}}).dump()}}));
    }
    return rows;
}

Rows heroMasters(const Content& content) { return content.table("masters/heroMasters").rows; }

using Maker = Rows (*)(const Content&);
const std::map<std::string, Maker> makers = {
    {"itemMasters", itemMasters},
    {"heroMasters", heroMasters},
    {"skillMasters", skillMasters},
    {"campaignMasters", campaignMasters},
    {"equipSlotMasters", equipSlotMasters},
    {"heroSlotMasters", heroSlotMasters},
    {"advMasters", advMasters},
    {"advTextMasters", advTextMasters},
};

// A column holds numbers when its rows have some and no words; what a row leaves out is then 0, else "".
struct Column {
    std::string name;
    bool hasNumbers = false, hasWords = false;
    bool isText() const { return hasWords || !hasNumbers; }
};

std::vector<Column> columnsOf(const Rows& rows) {
    std::vector<Column> columns;
    std::map<std::string, std::size_t> places;
    for (const Value& row : rows) {
        for (const auto& [name, value] : row.members()) {
            auto [place, isNew] = places.emplace(name, columns.size());
            if (isNew) columns.push_back({name});
            Column& column = columns[place->second];
            column.hasNumbers |= value.isNumber();
            column.hasWords |= value.isText() && !value.text("").empty();
        }
    }
    return columns;
}

void writeTable(const std::filesystem::path& file, const std::string& name, const Rows& rows) {
    std::filesystem::remove(file);
    auto database = Database::open(file);
    if (!database) return;
    std::string definition, marks;
    std::vector<Column> columns = columnsOf(rows);
    for (const Column& column : columns) {
        definition +=
            (definition.empty() ? "\"" : ", \"") + column.name + (column.isText() ? "\" TEXT" : "\" INTEGER");
        marks += marks.empty() ? "?" : ", ?";
    }
    database->run("PRAGMA synchronous = OFF");
    database->together([&] {
        database->run("CREATE TABLE " + name + " (" + definition + ")");
        for (const Value& row : rows) {
            std::vector<Value> values;
            for (const Column& column : columns) {
                const Value& value = row[column.name];
                values.push_back(column.isText() ? Value(value.text("")) : Value(value.num(0)));
            }
            database->run("INSERT INTO " + name + " VALUES (" + marks + ")", values);
        }
        return true;
    });
}

std::int64_t newestChange(const std::filesystem::path& folder) {
    std::int64_t newest = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.is_regular_file()) newest = std::max(newest, stampOf(entry.path()));
    return newest;
}

}  // namespace

// Written as "24010001*3+24010002*1 100": ingredients and the gold that mixing costs.
Value recipeOf(const Content& content, int item) {
    std::string written = content.item(item)["recipe"].text("");
    std::size_t space = written.find(' ');
    if (space == std::string::npos) return {};
    Value ingredients = Value::list();
    for (const std::string& part : split(std::string_view(written).substr(0, space), '+')) {
        std::vector<std::string> pair = split(part, '*');
        ingredients.push(Value::object({{"no", wholeNumber(pair[0])}, {"qty", wholeNumber(pair.back())}}));
    }
    return Value::object({{"recipe", ingredients}, {"cost", wholeNumber(written.substr(space + 1))}});
}

// A set that leaves a skill empty has that of the row named by `like`.
Value skillRow(const Content& content, int id) {
    const Table& table = content.table("masters/skillMasters");
    Value row = table[id];
    const Value& base = table[row["like"].whole()];
    if (row.isAbsent()) return row;
    for (std::string slot : {"skill1", "skill2", "skill3"}) {
        bool isBorrowed = row[slot + "name"].text("").empty();
        for (const char* part : {"type", "name", "dis", "res", "def", "growth"}) {
            const Value& value = (isBorrowed ? base : row)[slot + part];
            row.set(slot + part, value.text(""));
        }
        // A borrowed skill keeps its picture.
        std::string owner = row[isBorrowed ? "like" : "id"].text("");
        bool isThere = !row[slot + "name"].text("").empty();
        row.set(slot + "thum", isThere ? owner + "_" + slot.back() : "");
    }
    row.remove("like");
    return row;
}

std::vector<Value> masterRows(const Content& content, const std::string& table) {
    auto maker = makers.find(table);
    return maker == makers.end() ? Rows() : maker->second(content);
}

void offerMasters(const Content& content, const std::filesystem::path& folder, Downloads& downloads) {
    std::filesystem::create_directories(folder);
    std::int64_t stamp = newestChange(content.folder());
    auto offer = [&](std::string directory, std::string name, int type, std::filesystem::path source) {
        auto size = std::int64_t(std::filesystem::file_size(source));
        downloads.add({std::move(directory), std::move(name), type, size, stamp, std::move(source)});
    };
    for (const auto& [name, maker] : makers) {
        writeTable(folder / name, name, maker(content));
        offer("dbdata/", name, masterDatabase, folder / name);
    }
    for (const char* name : {"lvexptable", "heroexptable", "skillcosttable"})
        offer("csv/", name, masterFile, content.folder() / "csv" / name);
}

}  // namespace localserver
