/*
 * Checks how a table draws its results: entries that always drop come first, then entries are
 * picked by weight until the count is reached or none is left to pick. Entries are shared pointers
 * with lists of callbacks, which may count calls or even change the table during a draw. All draws
 * use one shared generator, seeded anew for each test.
 */
#include "gamedata/LootTable.h"

#include <gtest/gtest.h>

#include <map>
#include <set>

namespace vexa {
namespace {

using Number = RGMValue<int>;

RGMEntry Make(int value, double probability, bool unique = false, bool always = false, bool enabled = true) {
    return std::make_shared<Number>(value, probability, unique, always, enabled);
}

// With a weight of 0 it can't be picked by chance, so it can come only through its flag.
RGMEntry MakeAlwaysDropping(int value) { return Make(value, 0, /*unique=*/false, /*always=*/true); }

// The cast isn't checked, so this may be used only for entries from Make.
int ValueOf(const RGMEntry& entry) { return static_cast<const Number&>(*entry).Value; }

class LootTable : public testing::Test {
protected:
    // A fixed seed gives the same draws in each run, so the test of the weights can't fail now and
    // then.
    void SetUp() override { RandomNumberGenerator::SetRandomizer(engine::Random(7)); }
};

TEST_F(LootTable, AlwaysDropsComeFirstAndWeightsDecideTheRest) {
    RGMTable table;
    table.ResultCount = 3;
    table.AddEntry(Make(1, 1));
    table.AddEntry(Make(3, 3));
    table.AddEntry(MakeAlwaysDropping(0));
    std::map<int, int> hits;
    // One of the three results is the fixed one, which leaves 20000 weighted picks. Weights of 1
    // and 3 split them into about 5000 and 15000, a ratio of 3.
    for (int i = 0; i < 10000; ++i) {
        const RGMResults results = table.Result();
        ASSERT_EQ(results.size(), 3u);
        EXPECT_EQ(ValueOf(results[0]), 0);
        ++hits[ValueOf(results[1])];
        ++hits[ValueOf(results[2])];
    }
    EXPECT_NEAR(hits[3] / static_cast<double>(hits[1]), 3.0, 0.2);
}

// Entries that always drop use up the count; they don't come on top of it.
TEST_F(LootTable, NothingIsDrawnByWeightWhenAlwaysDropsFillTheCount) {
    RGMTable table;
    table.ResultCount = 1;
    table.AddEntry(MakeAlwaysDropping(0));
    table.AddEntry(Make(1, 1));
    EXPECT_EQ(table.Result().size(), 1u);
}

TEST_F(LootTable, WeightsOfZeroAndDisabledEntriesNeverDrop) {
    RGMTable table;
    table.ResultCount = 5;
    int calls = 0;
    // Being disabled outweighs both the always flag and the great weight. The other entry has no
    // weight, so nothing can be picked and the result stays empty instead of reaching 5.
    RGMEntry disabled = Make(1, 100, /*unique=*/false, /*always=*/true, /*enabled=*/false);
    disabled->PreResult.push_back([&](RGMObject&) { ++calls; });
    table.AddEntry(disabled);
    table.AddEntry(Make(2, 0));
    EXPECT_TRUE(table.Result().empty());
    EXPECT_EQ(calls, 1) << "disabled entries are called, too";
}

TEST_F(LootTable, AUniqueEntryDropsOnceInEachDraw) {
    RGMTable table;
    table.ResultCount = 4;
    table.AddEntry(Make(1, 1, /*unique=*/true));
    // After the entry has dropped, nothing is left for the other three picks. The second draw
    // shows that this is forgotten between draws.
    EXPECT_EQ(table.Result().size(), 1u);
    EXPECT_EQ(table.Result().size(), 1u);
}

TEST_F(LootTable, AnEntryThatRemovesItselfIsDrawnWithoutReplacement) {
    RGMTable table;
    table.ResultCount = 3;
    for (int i = 0; i < 3; ++i) {
        RGMEntry entry = Make(i, 1);
        // The entry leaves the table in the middle of the draw. The results share ownership of it,
        // so it can still be read afterwards.
        entry->ResultHit.push_back([](RGMObject& self) { self.MyLootTable->RemoveEntry(self); });
        table.AddEntry(entry);
    }
    std::set<int> values;
    for (const RGMEntry& entry : table.Result()) values.insert(ValueOf(entry));
    EXPECT_EQ(values, (std::set{0, 1, 2}));
    EXPECT_EQ(table.ContentCount(), 0);
}

TEST_F(LootTable, ANestedTableGivesItsOwnResultsAndAnnouncesEachTwice) {
    const auto inner = std::make_shared<RGMTable>();
    inner->ResultCount = 2;
    int told = 0;
    RGMEntry entry = Make(5, 1);
    entry->PostResult.push_back([&](RGMObject&, const RGMResults&) { ++told; });
    inner->AddEntry(entry);
    RGMTable outer;
    outer.AddEntry(inner);
    // One hit on the inner table brings in its two results, not the table itself.
    EXPECT_EQ(outer.Result().size(), 2u);
    // Two results, each announced by the inner draw and again by the outer one.
    EXPECT_EQ(told, 2 * 2);
}

TEST_F(LootTable, CreatableEntriesDropNewObjects) {
    struct Fresh : RGMCreatableObject {
        using RGMCreatableObject::RGMCreatableObject;
        // The table puts what this returns into the results. The entry itself only serves as the
        // pattern and carries the weight.
        RGMEntry CreateInstance() const override { return std::make_shared<Fresh>(); }
    };
    RGMTable table;
    table.ResultCount = 2;
    const auto entry = std::make_shared<Fresh>(1.0);
    table.AddEntry(entry);
    const RGMResults results = table.Result();
    ASSERT_EQ(results.size(), 2u);
    EXPECT_NE(results[0], results[1]);
    EXPECT_NE(results[0], entry);
}

TEST_F(LootTable, AChanceOfNothingStillTellsItsListeners) {
    RGMTable table;
    const auto nothing = std::make_shared<RGMNullValue>(1.0);
    int hits = 0;
    nothing->ResultHit.push_back([&](RGMObject&) { ++hits; });
    table.AddEntry(nothing);
    // The pick is used up and its listeners are called, but no entry is added, so results can be
    // fewer than the count.
    EXPECT_TRUE(table.Result().empty());
    EXPECT_EQ(hits, 1);
}

TEST_F(LootTable, NumbersStayInTheirRange) {
    // The upper bound is left out, except that equal bounds give that one value. Bounds in the
    // wrong order throw.
    EXPECT_EQ(RandomNumberGenerator::GetIntValue(5, 5), 5);
    EXPECT_EQ(RandomNumberGenerator::GetIntValue(1, 2), 1);  // 2 itself never comes
    EXPECT_THROW(RandomNumberGenerator::GetIntValue(2, 1), std::invalid_argument);
}

TEST_F(LootTable, DescribesItsEntriesForTheLog) {
    RGMTable table;
    table.AddEntry(Make(5, 0.5, /*unique=*/true));
    // UAE: is it unique, does it always drop, is it enabled?
    EXPECT_EQ(table.Contents()[0]->ToString(/*indentationLevel=*/1),
              "    (RGMValue)vexa::RGMValue<int> \"5\",Prob:0.5,UAE:101");
    // The text of the table calls each entry an RGMObject, whatever its class.
    EXPECT_TRUE(table.ToString().starts_with("(LootTable)RGMTable Entries:1,Prob:1,UAE:001\r\n    (RGMObject)"));
}

}  // namespace
}  // namespace vexa
