#include "spare/debug/LootSamples.h"

#include "core/UseEngine.h"

namespace vexa::Testing {

void Boss::OnResultHit() {
    Warrior::OnResultHit();
    Log("Boss has spawned");
    // The boss in the table becomes more likely with each result. Now that a copy of him drops, his chance starts
    // anew.
    Probability = 1;
}

void Boss::OnPostResult(const RGMResults& results) {
    Warrior::OnPostResult(results);
    // This is called for the copy that dropped. The copy was made before OnResultHit, so it still has the high chance.
    // If it is put into a table itself, its chance shall start anew there, too.
    Probability = 1;
}

GoblinTable::GoblinTable() {
    const auto level = [](int from, int to) { return RandomNumberGenerator::GetIntValue(from, to + 1); };
    // The last number of each entry is its weight: the higher it is, the more often the entry drops.
    for (int i = 0; i < 4; ++i) AddEntry(std::make_shared<Shaman>(level(1, 10), 300));
    for (const int lowest : {5, 1, 1}) AddEntry(std::make_shared<Warrior>(level(lowest, 7), 150));
    AddEntry(std::make_shared<Boss>(20, 1));
    ResultCount = 10;
}

std::string TestLoot::Text() const {
    return Name + " - Level: " + std::to_string(Level) + " - Rarity: " + ValueName(Rarity);
}

}  // namespace vexa::Testing

namespace vexa {

CarPartBuild CreateDummyBuild(int level) {
    CarPartBuild build;
    build.Car = std::make_shared<InventoryCarData>("v_str#1", /*amount=*/1);
    build.Car->StatLevel = level;
    for (const char* id : {"cp_eng#1", "cp_gea#1", "cp_sus#1", "cp_tir#1", "cp_boo#1"}) {
        build.Parts.push_back(std::make_shared<InventoryPartData>(id, /*amount=*/1));
        build.Parts.back()->StatLevel = level;
    }
    return build;
}

}  // namespace vexa
