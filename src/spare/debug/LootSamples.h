#pragma once

#include "gamedata/CarPartBuild.h"
#include "gamedata/LootTable.h"

// Things that drop, to try loot tables with.
namespace vexa::Testing {

class Goblin : public RGMCreatableObject {
public:
    int Level;
    Goblin(int level, double probability) : RGMCreatableObject(probability), Level(level) {}
    std::string Text() const override { return engine::TypeName(typeid(*this)) + " - Level " + std::to_string(Level); }
};

class Warrior : public Goblin {
public:
    using Goblin::Goblin;
    RGMEntry CreateInstance() const override { return std::make_shared<Warrior>(Level, Probability); }
};

class Shaman : public Goblin {
public:
    using Goblin::Goblin;
    RGMEntry CreateInstance() const override { return std::make_shared<Shaman>(Level, Probability); }
};

// Drops at most once in each result of its table. It becomes more likely with each result, until it drops.
class Boss : public Warrior {
public:
    Boss(int level, double probability) : Warrior(level, probability) { IsUnique = true; }
    RGMEntry CreateInstance() const override { return std::make_shared<Boss>(Level, Probability); }
    void OnPreResult() override { Probability *= 1.1; }
    void OnResultHit() override;
    void OnPostResult(const RGMResults& results) override;
};

class GoblinTable : public RGMTable {
public:
    GoblinTable();
};

class TestLoot : public RGMObject {
public:
    std::string Name;
    int Level;
    RarityId Rarity;
    TestLoot(std::string name, int level, RarityId rarity, double probability)
        : RGMObject(probability), Name(std::move(name)), Level(level), Rarity(rarity) {}
    std::string Text() const override;
};

class TestCatalogDrop : public RGMObject {
public:
    std::string Id;
    int Level = 0;
    RarityId Rarity = RarityId::Common;
    explicit TestCatalogDrop(std::string id) : Id(std::move(id)) {}
    std::string Text() const override { return "Part ID: " + Id; }
};

// Always 10 gold: the player's league and level make no difference yet.
class TestGold : public RGMValue<int> {
public:
    TestGold(int /*playerLeague*/, int /*playerLevel*/) : RGMValue(10, 1) {}
    std::string Text() const override { return "Gold amount: " + std::to_string(Value); }
};

}  // namespace vexa::Testing

namespace vexa {

// A car with one part of each type. The car and all its parts have this level.
CarPartBuild CreateDummyBuild(int level);

}  // namespace vexa
