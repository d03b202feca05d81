/*
 * Checks the JSON helpers of the backend: finding and applying differences, reading with defaults,
 * objects kept in text fields, and the callback that turns a server's answer into a record. Diff
 * describes how one value becomes another, and Patch applies such a description to the old value.
 * Fixed cases pin down the written form of a difference, and random trees then check that Diff,
 * the text form and Patch together lead to the new value.
 */
#include "spare/backend/JsonExtensions.h"

#include <gtest/gtest.h>

#include "engine/base/Random.h"
#include "spare/backend/BackendExtensions.h"

using namespace vexa;

// Gives null for anything but a JSON object, without an exception, so a typing error in a table
// below would show up as a null value.
static Json Parse(std::string_view text) { return JsonExtensions::ParseJson(text); }

// A delta is [new] for an added value, [old, new] for a changed one and [old, 0, 0] for a removed
// one. Equal values give null, which Patch takes as no change. In the list case, removing place 0
// leaves [2,3], and 4 then goes to place 2 of the result.
TEST(JsonExtensions, DescribesTheDifference) {
    const struct {
        const char *From, *To, *Delta;
    } cases[] = {
        {R"({"a":1})", R"({"a":1})", "null"},
        {R"({})", R"({"x":1})", R"({"x":[1]})"},
        {R"({"s":"ab"})", R"({"s":"ac"})", R"({"s":["ab","ac"]})"},
        {R"({"x":1,"y":2})", R"({"y":2})", R"({"x":[1,0,0]})"},
        {R"({"o":{"x":1,"y":2}})", R"({"o":{"x":3,"y":2}})", R"({"o":{"x":[1,3]}})"},
        // "_t":"a" marks the changes of a list. "_0" was removed from place 0 of the old list, and "2" was added at
        // place 2 of the new one.
        {R"({"l":[1,2,3]})", R"({"l":[2,3,4]})", R"({"l":{"_t":"a","_0":[1,0,0],"2":[4]}})"},
    };
    for (const auto& [from, to, delta] : cases) {
        EXPECT_EQ(JsonExtensions::Diff(Parse(from), Parse(to)).Text(), delta);
        EXPECT_EQ(JsonExtensions::Patch(Parse(from), Parse(delta)), Parse(to));
    }

    // When one of two texts is long, only the differences between them are kept, in a list of three values.
    const Json grown = JsonExtensions::Diff(Parse(R"({"s":"short"})"), Json::Object({{"s", std::string(60, 'x')}}));
    // The size tells this form from a plain change, which would hold just the old and the new
    // text.
    EXPECT_EQ(grown["s"].Size(), 3u);

    // A patch from another program can also move an item: here from place 0 to place 2.
    EXPECT_EQ(JsonExtensions::Patch(Parse(R"({"l":[1,2,3]})"), Parse(R"({"l":{"_t":"a","_0":["",2,3]}})")),
              Parse(R"({"l":[2,3,1]})"));
}

// Range leaves out its upper end. At depth 0 only the cases 0 to 3 can come up, none of which
// calls this function again, so the recursion ends.
static Json RandomTree(Random& random, int depth) {
    switch (random.Range(0, depth > 0 ? 6 : 4)) {
        case 0:
            // Values come from small ranges, so that two trees often agree in places and Diff
            // meets equal parts as well as changed ones.
            return random.Range(0, 4);
        case 1:
            return random.Range(0, 2) == 1;
        case 2:
            return std::string(static_cast<std::size_t>(random.Range(0, 3)), 'x');
        case 3: {  // a long text, with characters that a difference writes as %XX
            std::string text(60, 'a');
            // At most three insertions into 60 equal letters, so two such texts have long
            // stretches in common. The places stay below 50 and thus inside the text.
            for (int i = random.Range(0, 4); i > 0; --i)
                text.insert(static_cast<std::size_t>(random.Range(0, 50)), "é%");
            return text;
        }
        case 4: {
            Json list = Json::Array();
            for (int i = random.Range(0, 6); i > 0; --i) list.Add(RandomTree(random, depth - 1));
            return list;
        }
        default: {
            Json object = Json::Object();
            // Each name is present about half the time, so two objects differ in missing members,
            // in added ones and in the values of those they share.
            for (const char* name : {"a", "b", "c", "d"})
                if (random.Range(0, 2)) object.Set(name, RandomTree(random, depth - 1));
            return object;
        }
    }
}

TEST(JsonExtensions, PatchingGivesTheNewValue) {
    // The fixed seed makes every run use the same trees, so a failure can be repeated.
    Random random(3);
    for (int i = 0; i < 3000; ++i) {
        // The trees are wrapped in an object because Parse reads nothing else. The delta of two
        // bare numbers would be a list, and Parse would turn it into null.
        const Json from = Json::Object({{"v", RandomTree(random, 3)}}),
                   to = Json::Object({{"v", RandomTree(random, 3)}});
        const Json delta = JsonExtensions::Diff(from, to);
        // Patch may put an object's members into another order. Unlike ==, Diff doesn't count that as a difference.
        EXPECT_TRUE(JsonExtensions::Diff(JsonExtensions::Patch(from, Parse(delta.Text())), to).IsNull())
            << from.Text() << "\n"
            << to.Text() << "\n"
            << delta.Text();
    }
}

TEST(JsonExtensions, ReadsWithDefaults) {
    // A null value counts as an object without members and gives the default, while a number in
    // its place is an error.
    EXPECT_EQ(JsonExtensions::GetValue<int>(Json(), "a", 7), 7);
    EXPECT_EQ(JsonExtensions::GetValue<int>(Parse(R"({"a":3})"), "a", 7), 3);
    EXPECT_THROW(JsonExtensions::GetValue<int>(Json(5), "a", 7), std::invalid_argument);
    Json root = Parse(R"({"a":1,"b":1})");
    // Members of the second object win over those of the same name, and the others stay as they
    // are.
    JsonExtensions::Insert(root, Parse(R"({"b":2,"c":3})"));
    EXPECT_EQ(root.Text(), R"({"a":1,"b":2,"c":3})");
    EXPECT_TRUE(JsonExtensions::ParseJson("{").IsNull());
    EXPECT_TRUE(JsonExtensions::ParseJson("[1, 2]").IsNull()) << "without a type, only an object is read";
    EXPECT_EQ(JsonExtensions::ParseJson<std::vector<int>>("[1, 2]"), (std::vector{1, 2}));
}

TEST(JsonExtensions, ATextFieldCanHoldAnObject) {
    const Json object = Parse(R"({"a":{"b":1}})");
    EXPECT_EQ(StringJObjectConverter::WriteJson(object).AsString(), R"({"a":{"b":1}})");
    // Reading accepts the object itself as well as its text, so both forms of the field lead to
    // the same value.
    for (const Json& token : {object, StringJObjectConverter::WriteJson(object)})
        EXPECT_EQ(StringJObjectConverter::ReadJson(token), object);
    // Null, a number and the text of a list all hold no object, and each gives an empty one
    // instead of an exception.
    for (const Json& token : {Json(), Json(5), Json("[1]")})
        EXPECT_EQ(StringJObjectConverter::ReadJson(token), Json::Object());
}

TEST(BackendExtensions, ACallbackGetsTheRecordOrNothing) {
    // Sends nothing. The test fills in the state and the response by hand, as if a server had
    // answered.
    struct Answer : second::HttpRequest {
        void Request() override {}
    } answer;
    int score = 0;
    // The second function edits the record before the first one gets it, which turns the score 4
    // into 5. The text "busy" is no record, so the first function gets null, although the request
    // itself succeeded.
    const auto callback = BackendExtensions::CreateCallback<HighscorePost>(
        [&](const auto&, const HighscorePost* post) { score = post ? static_cast<int>(post->Score) : -1; },
        [](HighscorePost& post) { post.Score += 1; });
    answer.State = second::HttpRequestState::SUCCESS;
    answer.ResponseString = R"({"Score":4})";
    callback(answer);
    EXPECT_EQ(score, 5);
    answer.ResponseString = "busy";
    callback(answer);
    EXPECT_EQ(score, -1);
}
