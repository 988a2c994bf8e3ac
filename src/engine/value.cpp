/*
 * Holds, reads, writes and changes JSON-like data. Parsing feeds the events of the nlohmann parser
 * to a `Builder`, which keeps a stack of open lists and objects and hands each finished one to its
 * parent; `dump` walks the tree back into text. Copies share their lists and objects, so whatever
 * writes goes through `ownItems` or `ownMembers`, which first make the storage the value's own.
 * Readers return references to the shared data or to constant empty values, and change nothing.
 */
#include "engine/value.h"

#include <charconv>
#include <nlohmann/json.hpp>

namespace {

// Returned by reference wherever an entry is missing, so a chain of lookups can go on through it.
const Value absent;
constexpr std::size_t maxDepth = 200;  // deeper texts are damage or malice

// Sorts views of the keys, so the members keep their order. It spares objects without repeated
// keys the rebuilding in `lastOfEach`.
bool hasRepeatedKeys(const Value::Members& members) {
    std::vector<std::string_view> keys;
    for (const auto& [key, value] : members)
        keys.push_back(key);
    std::sort(keys.begin(), keys.end());
    return std::adjacent_find(keys.begin(), keys.end()) != keys.end();
}

// The last of equal keys holds, in the place of the first.
Value::Members lastOfEach(Value::Members members) {
    std::unordered_map<std::string, std::size_t> places;
    Value::Members kept;
    for (auto& [key, value] : members) {
        // The map copies the key, which may therefore be moved afterwards. For the keys a, b, a
        // with 1, 2, 3 the result is a: 3, b: 2.
        auto [place, isNew] = places.emplace(key, kept.size());
        if (isNew)
            kept.emplace_back(std::move(key), std::move(value));
        else
            kept[place->second].second = std::move(value);
    }
    return kept;
}

// Builds a Value while the parser reads; stops at the first fault.
class Builder : public nlohmann::json_sax<nlohmann::json> {
public:
    Value result;

    bool null() override { return add(nullptr); }
    bool boolean(bool flag) override { return add(flag); }
    // Numbers are doubles, so whole ones beyond 2^53 lose their last digits: 9007199254740993
    // becomes 9007199254740992.
    bool number_integer(number_integer_t number) override { return add(double(number)); }
    bool number_unsigned(number_unsigned_t number) override { return add(double(number)); }
    bool number_float(number_float_t number, const string_t&) override { return add(number); }
    bool string(string_t& text) override { return add(std::move(text)); }
    bool binary(binary_t&) override { return false; }
    bool start_object(std::size_t) override { return open(); }
    bool start_array(std::size_t) override { return open(); }
    bool end_array() override { return close(Value::list(std::move(open_.back().items))); }
    bool end_object() override {
        Value::Members members = std::move(open_.back().members);
        if (hasRepeatedKeys(members)) members = lastOfEach(std::move(members));
        return close(Value::object(std::move(members)));
    }
    bool key(string_t& name) override {
        // The empty value is a place that the next `add` fills, at once or when a nested list or
        // object closes.
        open_.back().members.emplace_back(std::move(name), Value());
        return true;
    }
    bool parse_error(std::size_t, const std::string&, const nlohmann::json::exception&) override {
        return false;
    }

private:
    // A list or an object whose end has not come yet.
    struct Open {
        Value::Items items;
        Value::Members members;
    };

    // Tells a list from an object by its members: in an object, `key` has already added one before
    // a value comes, while a list never gets any.
    bool add(Value value) {
        if (open_.empty())
            result = std::move(value);
        else if (open_.back().members.empty())
            open_.back().items.push_back(std::move(value));
        else
            open_.back().members.back().second = std::move(value);
        return true;
    }
    bool open() {
        open_.emplace_back();
        // False stops the parser, so the 201st level makes the whole text absent.
        return open_.size() <= maxDepth;
    }
    bool close(Value done) {
        // The finished value was moved out of this entry before; with the entry gone, `add` finds
        // the parent on top.
        open_.pop_back();
        return add(std::move(done));
    }

    std::vector<Open> open_;
};

void writeText(std::string& out, const std::string& text) {
    // Bytes that are no UTF-8 are replaced; the library's default would throw.
    out += nlohmann::json(text).dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
}

void write(std::string& out, const Value& value) {
    if (value.isAbsent()) {
        out += "null";
    } else if (value.isBool()) {
        out += value.isGiven() ? "true" : "false";
    } else if (value.isNumber()) {
        // JSON has no infinity and no NaN, so these become null.
        out += std::isfinite(*value.num()) ? numberText(*value.num()) : "null";
    } else if (value.isText()) {
        writeText(out, *value.text());
    } else if (value.isList()) {
        out += '[';
        for (const Value& item : value.items()) {
            if (&item != &value.items().front()) out += ',';
            write(out, item);
        }
        out += ']';
    } else {
        out += '{';
        bool first = true;
        for (const auto& [key, member] : value.members()) {
            if (!std::exchange(first, false)) out += ',';
            writeText(out, key);
            out += ':';
            write(out, member);
        }
        out += '}';
    }
}

}  // namespace

Value Value::list(Items items) {
    Value value;
    value.data_ = std::make_shared<Items>(std::move(items));
    return value;
}

Value Value::object(Members members) {
    Value value;
    value.data_ = std::make_shared<Members>(std::move(members));
    return value;
}

Value Value::parse(std::string_view json) {
    Builder builder;
    // A fault anywhere, or anything but space after the value, gives absent; what was built so far
    // is thrown away.
    if (!nlohmann::json::sax_parse(json.begin(), json.end(), &builder)) return {};
    return std::move(builder.result);
}

std::string Value::dump() const {
    std::string out;
    write(out, *this);
    return out;
}

std::optional<double> Value::num() const {
    if (isNumber()) return std::get<double>(data_);
    if (isText()) return parseNumber(std::get<std::string>(data_));
    return std::nullopt;
}

int Value::whole(int otherwise) const {
    auto number = num();
    // Written as a negation so that NaN fails as well. The bound keeps the cast within int: 2.9
    // gives 2, -2.9 gives -2, and 2147483648 gives `otherwise`.
    if (!number || !(std::abs(*number) < 2147483648.0)) return otherwise;
    return int(*number);
}

std::optional<std::string> Value::text() const {
    if (isText()) return std::get<std::string>(data_);
    if (isNumber()) return numberText(std::get<double>(data_));
    return std::nullopt;
}

std::string Value::text(std::string_view otherwise) const {
    auto found = text();
    return found ? std::move(*found) : std::string(otherwise);
}

std::size_t Value::size() const { return isList() ? items().size() : members().size(); }

const Value& Value::operator[](std::size_t index) const {
    const Items& all = items();
    // A negative int arrives here as a huge index and so finds nothing.
    return index < all.size() ? all[index] : absent;
}

const Value& Value::operator[](std::string_view key) const {
    for (const auto& [name, value] : members())
        if (name == key) return value;
    return absent;
}

const Value::Items& Value::items() const {
    static const Items none;
    return isList() ? *std::get<SharedItems>(data_) : none;
}

const Value::Members& Value::members() const {
    static const Members none;
    return isObject() ? *std::get<SharedMembers>(data_) : none;
}

Value::Items Value::sequence() const {
    if (isList()) return items();
    Items found;
    // A null member counts as missing too. The keys "1", "2" and "4" give two entries.
    for (int i = 1; has(std::to_string(i)); i++)
        found.push_back((*this)[std::to_string(i)]);
    return found;
}

Value& Value::push(Value item) {
    ownItems().push_back(std::move(item));
    return *this;
}

Value& Value::set(std::string_view key, Value value) {
    member(key) = std::move(value);
    return *this;
}

void Value::remove(std::string_view key) {
    // Asks for the kind first, since `ownMembers` would turn anything else into an empty object.
    if (isObject()) std::erase_if(ownMembers(), [&](const Member& each) { return each.first == key; });
}

Value& Value::member(std::string_view key) {
    Members& all = ownMembers();
    for (auto& [name, value] : all)
        if (name == key) return value;
    return all.emplace_back(key, Value()).second;
}

Value& Value::item(std::size_t index) {
    Items& all = ownItems();
    // Fills the gap with nulls: asking for index 2 of a list with one entry makes it three long.
    if (index >= all.size()) all.resize(index + 1, Value(nullptr));
    return all[index];
}

// Lists and objects compare by content, as `data_` would compare just their pointers. The order of
// members counts, and absent equals null.
bool Value::operator==(const Value& other) const {
    if (isList() && other.isList()) return items() == other.items();
    if (isObject() && other.isObject()) return members() == other.members();
    return (isAbsent() && other.isAbsent()) || data_ == other.data_;
}

// Copies the storage if another value shares it. The copy is shallow: nested lists and objects
// stay shared until they are written to themselves. Take the reference anew after copying the
// value, or the write shows in the copy too.
Value::Items& Value::ownItems() {
    if (!isList())
        data_ = std::make_shared<Items>();
    else if (std::get<SharedItems>(data_).use_count() > 1)
        data_ = std::make_shared<Items>(items());
    return *std::get<SharedItems>(data_);
}

Value::Members& Value::ownMembers() {
    if (!isObject())
        data_ = std::make_shared<Members>();
    else if (std::get<SharedMembers>(data_).use_count() > 1)
        data_ = std::make_shared<Members>(members());
    return *std::get<SharedMembers>(data_);
}

std::string numberText(double number) {
    char text[40];
    // The comparison turns -0 into 0. Fourteen digits hide the usual rounding noise, so 0.1 + 0.2
    // gives "0.3"; from 1e14 on the exponent form appears.
    std::snprintf(text, sizeof text, "%.14g", number == 0 ? 0.0 : number);
    return text;
}

std::optional<double> parseNumber(std::string_view text) {
    auto isSpace = [](char c) { return c == ' ' || (c >= '\t' && c <= '\r'); };
    while (!text.empty() && isSpace(text.front()))
        text.remove_prefix(1);
    while (!text.empty() && isSpace(text.back()))
        text.remove_suffix(1);
    // `from_chars` takes no plus sign. In "+-3" it stays, so that the text fails instead of
    // reading as -3.
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    double number = 0;
    auto [end, fault] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole text must be used up, so "12px" fails. `from_chars` also reads "inf" and "nan",
    // which the last test refuses.
    if (text.empty() || fault != std::errc() || end != text.data() + text.size() || !std::isfinite(number))
        return std::nullopt;
    return number;
}
