#pragma once

#include "gamedata/InventoryCardData.h"

namespace vexa {

// Every card that the player owns. One stack for each id; cards that come again add to it.
class PlayerInventory {
public:
    std::vector<std::shared_ptr<InventoryPartData>> CarPartDatas;
    std::vector<std::shared_ptr<InventoryCarData>> CarDatas;
    std::vector<std::shared_ptr<InventoryCustomizationData>> CustomizationDatas;

    // Adding doesn't save the player's record, unless `save` is true.
    void AddCard(const std::shared_ptr<InventoryCardData>& card);
    void AddMultipleCards(const std::vector<std::shared_ptr<InventoryCardData>>& newCards, bool save = false);
    void AddPart(const std::shared_ptr<InventoryPartData>& newPart);
    void AddCar(const std::shared_ptr<InventoryCarData>& newCar);
    void AddCustomizationCard(const std::shared_ptr<InventoryCustomizationData>& newCustomization);

    std::shared_ptr<InventoryCardData> GetCardIfItExists(const std::string& id) const;
    bool HasCard(const std::string& id) const;  // of a car or part
    // True when the player has no card with this id yet, or too few of them to reach the highest level.
    bool NeedsCard(const std::string& id) const;
    bool HasCustomization(const std::string& id) const;
    // A car of the signed-in player; empty when he owns none. Not used yet.
    static std::string GetRandomOwnedCarId();

    int ActiveBuildIndex = 7;  // read by nothing; other versions of the game write this value into new records

    static void Describe(auto& type) {
        type.Field("CarPartDatas", &PlayerInventory::CarPartDatas);
        type.Field("CarDatas", &PlayerInventory::CarDatas);
        type.Field("CustomizationDatas", &PlayerInventory::CustomizationDatas);
        type.Field("ActiveBuildIndex", &PlayerInventory::ActiveBuildIndex);
    }
};

}  // namespace vexa
