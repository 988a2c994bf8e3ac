#include "server/special_quest.h"

#include "engine/strings.h"

namespace {

constexpr const char* kind = "ordeal";

}  // namespace

SpecialQuest SpecialQuest::of(const Value& record) {
    auto whole = [&](const char* name, const char* otherName) {
        return record[record.has(name) ? name : otherName].whole();
    };
    return {whole("type", "stageType"), whole("no", "campno"), record["difficulty"].whole(1)};
}

std::optional<SpecialQuest> SpecialQuest::named(const std::string& reference) {
    auto parts = split(reference, ",");
    if (parts.size() != 4 || parts[0] != kind) return std::nullopt;
    return SpecialQuest{Value(parts[1]).whole(), Value(parts[2]).whole(), Value(parts[3]).whole()};
}

std::string SpecialQuest::reference() const {
    return joined({kind, std::to_string(type), std::to_string(no), std::to_string(difficulty)}, ",");
}

Value::Members SpecialQuest::pairs() const { return {{"type", type}, {"no", no}, {"diff", difficulty}}; }

Value::Members SpecialQuest::roomPairs() const {
    return {{"stageType", type}, {"campno", no}, {"diff", difficulty}};
}

void SpecialQuest::describe(Value& post) const {
    post.set("mode", kind);
    post.set("cid", joined({std::to_string(type), std::to_string(no), std::to_string(difficulty)}, "."));
    post.set("stagetype", type);
    post.set("diff", difficulty);
}

void handOnQuest(const Value& from, Value& to) {
    for (const char* member : {"mode", "cid", "stagetype", "diff"})
        to.set(member, from[member]);
}
