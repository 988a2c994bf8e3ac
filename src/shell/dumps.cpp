#include "shell/dumps.h"

#include "engine/log.h"

namespace {

constexpr int anyDepth = 1000;

bool isTable(const Value& value) { return value.isList() || value.isObject(); }

std::string described(const Value& value) {
    std::string type = "(" + typeof(value) + ")";
    if (isTable(value) || value.isAbsent()) return type;
    return type + " " + (value.isText() ? value.text("") : value.dump());
}

Value::Members entriesOf(const Value& table) {
    Value::Members entries = table.members();
    for (const Value& item : table.items())
        entries.emplace_back(std::to_string(entries.size() + 1), item);
    return entries;
}

void write(const Value& table, int levels, bool inOneLine, int depth = 0) {
    std::string indent(std::size_t(depth), '\t'), line = indent;
    for (const auto& [key, value] : entriesOf(table)) {
        if (inOneLine && !isTable(value))
            line += key + ": " + described(value) + "  ";
        else
            print(indent + key + ": " + described(value));
        if (depth + 1 < levels) write(value, levels, inOneLine, depth + 1);
    }
    if (line.size() > indent.size()) print(line);
}

}  // namespace

std::string typeof(const Value& value) {
    if (isTable(value)) return value["_NAME"].text("table");
    if (value.isText()) return "text";
    if (value.isNumber()) return "number";
    return value.isBool() ? "flag" : "nothing";
}

void print_ro(const Value& value) {
    print("-----print_r start-----");
    print(described(value));
    write(value, 3, false);
    print("-----print_r end-----");
}

void pr(const Value& value) {
    print(described(value));
    write(value, anyDepth, false);
}

void var_dump(const Value& value) {
    print(described(value));
    write(value, anyDepth, true);
}
