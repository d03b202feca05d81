/*
 * Tries a loot table with a small set of monsters and shows how often each came out. GoblinTable
 * rolls its entries when it is built, and LootTester draws from it again and again, counting
 * results by their text.
 */
#include "debug/LootSamples.h"

#include <map>

#include "engine/scene/Call.h"

namespace vexa::Testing {

void Boss::OnResultHit() {
    Warrior::OnResultHit();
    Log("Boss has spawned");
}

void Boss::OnPostResult(const RGMResults& results) {
    Warrior::OnPostResult(results);
    // Comes after the base's call, so the boss ends up at 1 whatever that call has set.
    Probability = 1;
}

GoblinTable::GoblinTable() {
    const auto level = [](int from, int to) { return RandomNumberGenerator::GetIntValue(from, to + 1); };
    for (int i = 0; i < 4; ++i) AddEntry(std::make_shared<Shaman>(level(1, 10), 300));
    for (const int lowest : {5, 1, 1}) AddEntry(std::make_shared<Warrior>(level(lowest, 7), 150));
    // The weights are 4 * 300 + 3 * 150 + 1 = 1651, of which the boss has 1.
    AddEntry(std::make_shared<Boss>(20, 1));
    ResultCount = 10;
}

}  // namespace vexa::Testing

namespace vexa {

static RegisterComponent<LootTester> registered("LootTester");
static RegisterCall<&LootTester::RunMassiveBatchLootTest> runs("LootTester.Run");

void LootTester::RunMassiveBatchLootTest() {
    // One table serves all runs, so the rolled levels stay the same between them.
    Testing::GoblinTable table;
    std::map<std::string, int> counts;
    for (int i = 0; i < DropRuns; ++i)
        for (const RGMEntry& drop : table.Result()) ++counts[drop->ToString()];
    std::string text;
    for (const auto& [name, count] : counts) text += std::to_string(count) + " x " + name + "\n";
    ResultLabel->Value = text;
}

}  // namespace vexa
