/*
 * Checks how values are read from JSON, changed and written back. The reading is lenient about
 * types and gaps but strict about the text: what is broken gives an absent value instead of an
 * error, and looking further into an absent value stays absent.
 */
#include "engine/value.h"

#include <gtest/gtest.h>

TEST(Value, ReadsForgivingly) {
    Value reply =
        Value::parse(R"({"gold":"120","rate":2.5,"none":null,"off":false,"name":"","list":[1,null,3]})");
    EXPECT_EQ(reply["gold"].whole(), 120);
    EXPECT_EQ(reply["rate"].text(""), "2.5");
    EXPECT_FALSE(reply.has("none"));
    EXPECT_FALSE(reply["off"].isGiven());
    EXPECT_TRUE(reply["name"].isGiven());
    // An empty text counts as given, but it is no number.
    EXPECT_FALSE(reply["name"].num());
    EXPECT_EQ(reply["list"].size(), 3u);
    EXPECT_TRUE(reply["missing"]["deeper"][7].isAbsent());
}

TEST(Value, WhatIsNoJsonIsAbsent) {
    for (const char* text : {"", "NoData", "<html>", "{\"a\":1", "[1,2]x", "{\"a\":\"\xff\"}"})
        EXPECT_TRUE(Value::parse(text).isAbsent()) << text;
    // Nesting this deep has to be refused before it uses up the stack.
    EXPECT_TRUE(Value::parse(std::string(100000, '[')).isAbsent());
}

TEST(Value, TheLastOfEqualKeysHoldsAtThePlaceOfTheFirst) {
    EXPECT_EQ(Value::parse(R"({"a":1,"b":{"c":1,"c":2},"a":[3]})").dump(), R"({"a":[3],"b":{"c":2}})");
}

TEST(Value, WritesAsItRead) {
    // Members keep the order they were read in, even a key that looks like a number.
    const char* text = R"({"20001":3,"b":[2.5,-1,true,null],"a":"勇者\n\"x\"","e":{}})";
    EXPECT_EQ(Value::parse(text).dump(), text);
    EXPECT_EQ(Value(1.0 / 3).dump(), "0.33333333333333");
    EXPECT_EQ(Value::parse(R"({"a":1,"b":2,"a":3})").dump(), R"({"a":3,"b":2})");
}

TEST(Value, CopiesDoNotShareWrites) {
    Value first = Value::object({{"list", Value::list({1, 2})}});
    Value second = first;
    second.member("list").push(3);
    EXPECT_EQ(first["list"].size(), 2u);
    EXPECT_EQ(second["list"].size(), 3u);
}

TEST(Value, SequenceEndsAtTheFirstGap) {
    // "3" is missing, so "4" no longer belongs to it.
    EXPECT_EQ(Value::parse(R"({"1":"a","2":"b","4":"d"})").sequence().size(), 2u);
    EXPECT_EQ(Value::parse(R"(["a","b"])").sequence().size(), 2u);
}

TEST(Value, NumbersInTexts) {
    EXPECT_EQ(parseNumber(" 12 "), 12);
    EXPECT_EQ(parseNumber("-0.5"), -0.5);
    // The whole text has to be a plain decimal number; "inf", "nan" and "0x10", which strtod would
    // take, are refused.
    for (const char* text : {"", " ", "12a", "1,2", "inf", "nan", "0x10", "--1", "+-1"})
        EXPECT_FALSE(parseNumber(text)) << text;
}
