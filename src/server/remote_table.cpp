#include "server/remote_table.h"

#include "engine/clock.h"
#include "server/request.h"
#include "shell/game_state.h"
#include "shell/setting.h"
#include "shell/text_helpers.h"

namespace {

std::string doubled(std::string text, std::string_view signs, char before) {
    for (std::size_t at = text.find_first_of(signs); at != std::string::npos;
         at = text.find_first_of(signs, at + 2))
        text.insert(at, 1, before);
    return text;
}

std::string literal(const std::string& text) { return "'" + doubled(text, "'", '\'') + "'"; }

std::string column(const std::string& name) { return "`" + name + "`"; }

// A text matches only itself, whatever signs it holds.
std::string comparison(const std::string& name, const std::string& value) {
    if (!value.empty() && isHanAlphaNum(value)) return column(name) + "=" + value;
    return column(name) + " LIKE " + literal(doubled(value, "%_\\", '\\'));
}

std::string equality(const std::string& name, const std::string& value) {
    return column(name) + "=" + (parseNumber(value) ? value : literal(value));
}

// ">=5" in the list of a group; every other entry is a value.
std::string groupClause(const std::string& name, const std::string& entry) {
    for (std::string_view sign : {">=", "<=", "!=", ">", "<"})
        if (entry.starts_with(sign) && parseNumber(entry.substr(sign.size()))) return column(name) + entry;
    return equality(name, entry);
}

// One clause for each value; a plain value counts as a list of one.
template <typename Clause>
std::string each(const std::string& name, const Value& values, const std::string& between, Clause clause) {
    std::vector<std::string> clauses;
    for (const Value& value : values.isList() ? values.items() : Value::Items{values})
        clauses.push_back(clause(name, value.text("")));
    return joined(clauses, between);
}

std::string groups(const Value& columns, const std::string& between) {
    std::vector<std::string> all;
    for (const auto& [name, values] : columns.members())
        all.push_back("(" + each(name, values, between, groupClause) + ")");
    return "(" + joined(all, " OR ") + ")";
}

}  // namespace

std::optional<std::string> rowCondition(const Value& condition) {
    std::vector<std::string> clauses;
    for (const auto& [name, value] : condition.members()) {
        if (name == "freeFields")
            clauses.push_back(value.text(""));
        else if (name == "cOR" || name == "cAND")
            clauses.push_back(groups(value, name == "cOR" ? " OR " : " AND "));
        else if (value.isList())
            clauses.push_back(each(name, value, " OR ", equality));
        else if (value.text("").empty())
            return std::nullopt;
        else
            clauses.push_back(comparison(name, value.text("")));
    }
    return joined(clauses, " AND ");
}

void loadDB(const std::string& table, const std::string& type, const LoadParams& params,
            ReplyHandler onResponse) {
    auto condition = rowCondition(params.condition);
    if (!condition) {
        after(0, nobody, [=] { onResponse({}); });
        return;
    }
    getDBdata(setting().url_main,
              "type@" + type + "&findCase@load&table@" + table + "&key@" + *condition + "&limit@" +
                  params.limit + "&offset@" + params.offset + "&order@" + params.order,
              std::move(onResponse));
}

void saveDB(const std::string& table, const Value& key, const Value& values, ReplyHandler onResponse,
            bool autoTime) {
    std::vector<std::string> keys, pairs;
    for (const auto& [name, value] : key.members())
        keys.push_back(column(name) + "=" + value.text(""));
    for (const auto& [name, value] : values.members())
        pairs.push_back(name + "=" + value.text(""));
    bool isNew = key["id"].text() == "";  // a second row would stay
    getDBdata(getServerURL(table),
              "findCase@save&table@" + table + "&key@" + joined(keys, " AND ") + "&values@" +
                  joined(pairs, ";") + "&autoTime@" + (autoTime ? "true" : "false"),
              std::move(onResponse), {.bringsLostAnswer = isNew});
}

void getDBtime(ReplyHandler onResponse) {
    auto read = [onResponse = std::move(onResponse)](const ReplyEvent& event) {
        bool isTime = isHanAlphaNum(event.response) && parseNumber(event.response) > 0;
        onResponse(isTime ? event : ReplyEvent());
    };
    getDBdata(setting().url_main, "getTime", std::move(read), {.tries = 1});
}

void SuspendtimeCheckFnc() {
    getDBtime([](const ReplyEvent& reply) {
        if (!reply.isError()) game.TimeMaster = parseNumber(reply.response).value_or(game.TimeMaster);
    });
}

void getDBsql(const std::string& sqlText, ReplyHandler onResponse) {
    std::string host = game.SERVER_SQL_NAME;
    getDBdataSQL(host.empty() ? setting().url_main_sql : "http://" + host + "/php/dbiosql.php", sqlText,
                 std::move(onResponse));
}
