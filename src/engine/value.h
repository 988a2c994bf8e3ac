// Value: the one open type of the game, for whatever crosses a border: requests, replies, rows of
// databases, room messages, settings. Ordered JSON with forgiving readers: reading what is not there,
// or is of another kind, gives "absent" and never fails.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

class Value {
public:
    using Items = std::vector<Value>;
    using Member = std::pair<std::string, Value>;
    using Members = std::vector<Member>;

    Value() = default;
    Value(std::nullptr_t) : data_(nullptr) {}
    Value(bool flag) : data_(flag) {}
    Value(double number) : data_(number) {}
    Value(int number) : data_(double(number)) {}
    Value(std::int64_t number) : data_(double(number)) {}
    Value(std::size_t number) : data_(double(number)) {}
    Value(std::string text) : data_(std::move(text)) {}
    Value(std::string_view text) : data_(std::string(text)) {}
    Value(const char* text) : data_(std::string(text)) {}
    static Value list(Items items = {});
    static Value object(Members members = {});

    // Absent when the text is no JSON. Members keep their order, the last of equal keys holds.
    static Value parse(std::string_view json);
    // Whole numbers have no point, others up to 14 digits; UTF-8 stays as it is.
    std::string dump() const;

    // Null counts as absent, but keeps its place in a list.
    bool isAbsent() const { return data_.index() <= 1; }
    // Neither absent nor false: 0 and "" are given.
    bool isGiven() const { return !isAbsent() && !(isBool() && !std::get<bool>(data_)); }
    bool isBool() const { return std::holds_alternative<bool>(data_); }
    bool isNumber() const { return std::holds_alternative<double>(data_); }
    bool isText() const { return std::holds_alternative<std::string>(data_); }
    bool isList() const { return std::holds_alternative<SharedItems>(data_); }
    bool isObject() const { return std::holds_alternative<SharedMembers>(data_); }

    // A number, or a text that is a decimal number: servers send both.
    std::optional<double> num() const;
    double num(double otherwise) const { return num().value_or(otherwise); }
    // As num, cut to a whole number.
    int whole(int otherwise = 0) const;
    // A text, or a number written as text.
    std::optional<std::string> text() const;
    std::string text(std::string_view otherwise) const;

    // Lists and objects: how many entries; 0 for everything else.
    std::size_t size() const;
    bool empty() const { return size() == 0; }
    const Value& operator[](std::size_t index) const;
    const Value& operator[](int index) const { return (*this)[std::size_t(index)]; }
    const Value& operator[](std::string_view key) const;
    const Value& operator[](const char* key) const { return (*this)[std::string_view(key)]; }
    bool has(std::string_view key) const { return !(*this)[key].isAbsent(); }
    const Items& items() const;
    const Members& members() const;
    // The entries of a list, or of an object keyed "1", "2", ... up to the first missing key.
    Items sequence() const;

    // Writing turns anything else into an empty list or object first.
    Value& push(Value item);
    Value& set(std::string_view key, Value value);
    void remove(std::string_view key);
    // The member itself, made when missing; valid until the object is changed.
    Value& member(std::string_view key);
    Value& item(std::size_t index);

    bool operator==(const Value& other) const;

private:
    // Shared between copies until one of them writes, so that passing a reply on costs nothing.
    using SharedItems = std::shared_ptr<Items>;
    using SharedMembers = std::shared_ptr<Members>;

    Items& ownItems();
    Members& ownMembers();

    std::variant<std::monostate, std::nullptr_t, bool, double, std::string, SharedItems, SharedMembers> data_;
};

// "12", "-3.5"; 14 digits at most, no point when whole.
std::string numberText(double number);
// The number that a whole text spells in decimal form, spaces around it allowed.
std::optional<double> parseNumber(std::string_view text);
