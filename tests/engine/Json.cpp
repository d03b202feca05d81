/*
 * Checks JSON in both directions, as text and as C++ structs. A ParsedJson is true if the text was
 * read; otherwise its Error says why and its Value is null. Part and Car list their fields in
 * Describe, each with a long name for JsonStyle::Content and a short one for JsonStyle::Wire, and
 * ToJson and FromJson work from that list.
 */
#include "engine/base/text/ForeignJson.h"

#include <gtest/gtest.h>

#include "engine/base/text/Describe.h"

using namespace engine;

TEST(Json, KeepsWhatItReads) {
    // The big number is 2^53 + 1, which a double can't hold, so it comes back right only if whole
    // numbers are kept as integers.
    const std::string text = R"({"b":1,"a":[true,null,-2.5,"x\"\n\u00e9\ud83d\ude00"],"big":9007199254740993,"o":{}})";
    const ParsedJson parsed = ParseJson(text);
    ASSERT_TRUE(parsed) << parsed.Error;
    EXPECT_EQ(parsed.Value.At("a[3]").AsString(), "x\"\né😀");
    EXPECT_EQ(parsed.Value["big"].AsInt(), 9007199254740993);
    // Compares values instead of texts, since indenting changes the text but not what it means.
    EXPECT_EQ(ParseJson(parsed.Value.Text()).Value, parsed.Value);
    EXPECT_EQ(ParseJson(parsed.Value.Text(/*indented=*/true)).Value, parsed.Value);
    EXPECT_EQ(ParseJson(R"("\ud83d\u0041")").Value.AsString(), "\uFFFDA") << "half a character, and then a whole one";
}

TEST(Json, NamesTheLineOfAMistake) {
    const std::pair<std::string, const char*> cases[] = {{"{\n\"a\": 1,\n}", "line 3"},
                                                         {"[1, 2", "line 1"},
                                                         {"{\"a\" 1}", "line 1"},
                                                         {"\"open", "line 1"},
                                                         {"", "line 1"},
                                                         {"1 2", "line 1"},
                                                         {"-inf", "expected a number"},
                                                         {"[1, -nan]", "expected a number"},
                                                         {"1e999", "out of range"},
                                                         {std::string(100000, '['), "nested"}};
    for (const auto& [text, expected] : cases) {
        const ParsedJson parsed = ParseJson(text);
        EXPECT_FALSE(parsed) << text.substr(0, 20);
        EXPECT_NE(parsed.Error.find(expected), std::string::npos) << parsed.Error;
        EXPECT_TRUE(parsed.Value.IsNull());
    }
}

// Each text holds four values: lists and objects count, too.
TEST(Json, ReadsNoMoreValuesThanAllowed) {
    // In the last text the two objects and the numbers 1 and 2 make four. Keys don't count.
    for (const char* text : {"[1,2,3]", "[[[0]]]", R"({"a":{"b":1},"c":2})"}) {
        EXPECT_TRUE(ParseForeignJson(text, 4)) << text;
        EXPECT_EQ(ParseForeignJson(text, 3).Error, "line 1: too many values") << text;
    }
}

namespace {

enum class Rarity { Common, Rare };
constexpr std::string_view RarityNames[] = {"Common", "Rare"};
// The argument only selects the enum by its type. The names have to stand in the order of the
// enum's values.
constexpr std::span<const std::string_view> NamesOf(Rarity) { return RarityNames; }

struct Part {
    std::string Id;
    // Holds 127 at most, which is why a level of 300 is refused when read.
    std::int8_t Level = 1;
    static void Describe(auto& type) {
        type.Field("Id", "I", &Part::Id);
        type.Field("Level", "L", &Part::Level);
    }
};

struct Car {
    Rarity Kind = Rarity::Common;
    float Mass = 1.5f;
    std::vector<Part> Parts;
    std::optional<Part> Spoiler;
    std::map<std::string, int> Wins;
    Vector3 Size;
    static void Describe(auto& type) {
        type.Field("Kind", "K", &Car::Kind);
        type.Field("Mass", "M", &Car::Mass);
        type.Field("Parts", "P", &Car::Parts);
        type.Field("Spoiler", "S", &Car::Spoiler);
        type.Field("Wins", "W", &Car::Wins);
        type.Field("Size", "Z", &Car::Size);
    }
};

}  // namespace

TEST(Describe, WritesBothStylesAndReadsThemBack) {
    Car car{Rarity::Rare, 0.1f, {{"wing", 3}}, {}, {{"street", 2}}, {1, 2, 3}};
    // The empty Spoiler is left out, the enum is written as its number, and 0.1f stays 0.1 without
    // the digits a double would add.
    EXPECT_EQ(ToJson(car, JsonStyle::Wire).Text(),
              R"({"K":1,"M":0.1,"P":[{"I":"wing","L":3}],"W":{"street":2},"Z":[1.0,2.0,3.0]})");
    EXPECT_EQ(ToJson(car)["Kind"].AsString(), "Rare");
    // FromJson isn't told the style, so it has to understand long and short names alike.
    for (const JsonStyle style : {JsonStyle::Wire, JsonStyle::Content})
        EXPECT_TRUE(Same(FromJson<Car>(ToJson(car, style)), car));
}

TEST(Describe, SaysWhatIsWrongAndKeepsTheRest) {
    Problems problems;
    const Car car = FromJson<Car>(
        ParseJson("{\"Kind\": \"Epic\",\n\"Mass\": \"heavy\", \"Parts\": [{\"Level\": 300}], \"Wins\": {\"a\": 4}}")
            .Value,
        &problems);
    // Kind, Mass and the level of the part are wrong. The missing Spoiler and Size are no problem.
    // An assert, because the lines below index into the list.
    ASSERT_EQ(problems.size(), 3u);
    EXPECT_EQ(problems[1], "line 2: Mass: expected a number");
    EXPECT_EQ(problems[2], "line 2: Parts[0].Level: number out of range");
    // A field that can't be read keeps the default from its declaration.
    EXPECT_EQ(car.Mass, 1.5f);
    EXPECT_EQ(car.Wins.at("a"), 4);
}
