// A special quest in one of its difficulties. It travels through requests, replies, the posts of screens and
// the messages of rooms, each of which spells it in a way of its own: only this knows them.
#pragma once

#include "engine/value.h"

struct SpecialQuest {
    int type = 0, no = 0, difficulty = 1;

    // From a quest's record, or from that of a room: {stageType, campno, difficulty}.
    static SpecialQuest of(const Value& record);
    // From its name among fights, "ordeal,2,1,3"; nothing for any other.
    static std::optional<SpecialQuest> named(const std::string& reference);
    std::string reference() const;

    // For a command about it, and for the one that opens a room.
    Value::Members pairs() const;
    Value::Members roomPairs() const;
    // What a battle's post says of it.
    void describe(Value& post) const;
};

// The same from a post to the host's word to his guests, and from that to theirs.
void handOnQuest(const Value& from, Value& to);
