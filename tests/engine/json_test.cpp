/*
 * Reads members of a parsed document by name and kind, and checks that whatever is absent or of
 * another kind gives the fallback. Texts that aren't valid JSON have to parse to null, however
 * deeply they nest.
 */
#include "engine/json.h"

namespace json = engine::json;

TEST(Json, WhatIsMissingOrOfAnotherKindReadsAsTheFallback) {
    json::Document root = json::parse(
        R"({"name": "名\u0000x", "port": 9000000000, "rate": 0.5, "list": [{"id": 7}, 3], "none": null})");
    // The length is given because the text contains a zero byte: three bytes for the Chinese
    // character, the zero and the x.
    EXPECT_EQ(json::text(root, "name"), std::string("名\0x", 5));
    // Too large for 32 bits.
    EXPECT_EQ(json::integer(root, "port"), 9000000000);
    EXPECT_EQ(json::number(root, "rate"), 0.5);
    EXPECT_EQ(json::number(root, "port"), 9e9);
    for (const char* name : {"port", "list", "none", "nowhere"}) EXPECT_EQ(json::text(root, name, "-"), "-");
    for (const char* name : {"name", "rate", "list", "none", "nowhere"})
        EXPECT_EQ(json::integer(root, name, -1), -1);
    const json::Value& list = json::member(root, "list");
    ASSERT_TRUE(list.IsArray());
    EXPECT_EQ(json::integer(list[0], "id"), 7);
    // The second element is the number 3, which has no members to look in.
    EXPECT_EQ(json::integer(list[1], "id", -1), -1);
}

TEST(Json, BrokenTextsAreNull) {
    // A parser that called itself for each bracket would run out of stack here.
    std::string deep(1000000, '[');
    for (const std::string& text :
         {std::string(), std::string("{\"a\":"), std::string("{} x"), std::string("\"\xff\""), deep}) {
        EXPECT_TRUE(json::parse(text).IsNull()) << text.substr(0, 20);
    }
    EXPECT_TRUE(json::parse(deep + std::string(deep.size(), ']')).IsArray());
}
