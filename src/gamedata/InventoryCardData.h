#pragma once

#include <memory>

#include "gamedata/CarLook.h"
#include "gamedata/CarValues.h"

namespace vexa {

// A stack of equal cards that somebody owns: which card, how many, and how far it was upgraded.
struct InventoryCardData {
    std::string Id;
    int Amount = 0;
    int StatLevel = 0;  // the card's level; a new card has 1
    int PerkLevel = 0;  // without effect; kept in stored records
    int SPEC = 0;       // power rating

    InventoryCardData() = default;
    InventoryCardData(std::string id, int amount, int statLevel = 1)
        : Id(std::move(id)), Amount(amount), StatLevel(statLevel) {}
    virtual ~InventoryCardData() = default;

    // The catalog's entry for this card; null when the catalog doesn't know the id.
    const CardAssetData* BaseData() const;
    // True when there are enough cards and coins for the next level.
    bool CanUpgrade() const;
    bool IsMaxed() const;
    // True until there are enough cards for all levels to come.
    bool NeedsCards() const;
    // Coins for the next level; 0 for a card that the catalog doesn't know.
    int UpgradePrice() const;
    void UpdateSpec();

    static void Describe(auto& type) {
        type.Field("Id", &InventoryCardData::Id);
        type.Field("Amount", &InventoryCardData::Amount);
        type.Field("StatLevel", &InventoryCardData::StatLevel);
        type.Field("PerkLevel", &InventoryCardData::PerkLevel);
        type.Field("SPEC", &InventoryCardData::SPEC);
    }

private:
    friend class MasterCatalog;  // sets _baseData for cards of leagues to come, which can't be found by their id
    int MaxLevel() const;

    mutable const CardAssetData* _baseData = nullptr;  // what BaseData has found
};

struct InventoryCarData : InventoryCardData {
    using InventoryCardData::InventoryCardData;

    // The paints of the car's three paint channels: red, green and blue. A channel whose id is empty or missing has the
    // colour with which the car was made.
    std::vector<std::string> ColorIds;
    int Trophies = 0;        // won with this car
    std::string SplatMapId;  // the skin; when empty, the car has the skin with which it was made

    static constexpr int CardsToUnlock = 10;
    // True when the player has found enough cards of the car to drive it. An upgrade spends some of these cards, but
    // the car stays unlocked: then its level is above 1.
    bool IsUnlocked() const { return Amount >= CardsToUnlock || StatLevel > 1; }
    const CarValues* BaseCarValues() const;
    // Index in Gval::trophyRankLimits.
    int GetRank() const;
    bool IsAtMaxRank() const;
    // The trophies at which the car's present rank begins.
    int GetCurrentRankTrophies() const;
    // The trophies at which the next rank begins; -1 when there is none.
    int GetNextRankTrophies() const;
    // Makes sure that ColorIds has an entry for each of the three channels, and returns the list for the caller to
    // change.
    std::vector<std::string>& GetColorIds();
    const std::string& GetSplatMapId() const { return SplatMapId; }
    CarLook Look() const { return {ColorIds, SplatMapId}; }
    // The car in its owner's paint. Only for a car that the catalog knows.
    Sprite Picture() const;
    // The car's attributes at the level `statLevel`, or with -1 at the level that the car has now.
    static AttributeData GetCarAttributes(const InventoryCarData& car, int statLevel = -1);

    static void Describe(auto& type) {
        InventoryCardData::Describe(type);
        type.Field("ColorIds", &InventoryCarData::ColorIds);
        type.Field("Trophies", &InventoryCarData::Trophies);
        type.Field("SplatMapId", &InventoryCarData::SplatMapId);
    }
};

struct InventoryPartData : InventoryCardData {
    using InventoryCardData::InventoryCardData;
};

enum class CustomizationType { Skin, Color };

struct CarCustomizationData {
    std::string Name;
    CustomizationType Type = CustomizationType::Skin;
    std::string SplatMap;  // the skin's texture

    static void Describe(auto& type) {
        type.Field("Name", &CarCustomizationData::Name);
        type.Field("Type", &CarCustomizationData::Type);
        type.Field("SplatMap", &CarCustomizationData::SplatMap);
    }
};

// The cards that a player has of one colour or skin. Each time that he puts it on a car, he spends a card. When none is
// left, the record stays, with an Amount of 0.
struct InventoryCustomizationData : InventoryCardData {
    using InventoryCardData::InventoryCardData;
    CarCustomizationData Data;

    static void Describe(auto& type) {
        InventoryCardData::Describe(type);
        type.Field("Data", &InventoryCustomizationData::Data);
    }
};

}  // namespace vexa
