/*
 * Adds cards to the player's stacks and looks them up by id. AddMultipleCards counts the earned
 * stacks and passes each on by its type; Merge then either raises the stack already owned or adds
 * a new one, and new cars and parts are counted as unlocked. Calling AddPart or AddCar directly
 * skips the count of earned cards.
 */
#include "player/record/PlayerInventory.h"

#include <algorithm>

#include "engine/base/Random.h"
#include "player/record/StatsManager.h"
#include "player/saving/ServicesController.h"

namespace vexa {

// Leaves the saving to the caller.
void PlayerInventory::AddCard(const std::shared_ptr<InventoryCardData>& card) { AddMultipleCards({card}); }

void PlayerInventory::AddMultipleCards(const std::vector<std::shared_ptr<InventoryCardData>>& newCards, bool save) {
    // Each stack counts as one, however many cards it has.
    StatsManager::Instance().Count(StatIds::CARDS_EARNED, static_cast<float>(newCards.size()));
    // The object's real type picks the list. A card that is none of the three types is stored
    // nowhere.
    for (const auto& card : newCards) {
        if (const auto part = std::dynamic_pointer_cast<InventoryPartData>(card)) AddPart(part);
        if (const auto car = std::dynamic_pointer_cast<InventoryCarData>(card)) AddCar(car);
        if (const auto custom = std::dynamic_pointer_cast<InventoryCustomizationData>(card))
            AddCustomizationCard(custom);
    }
    // Saved once, after the last card, so that the record holds them all.
    if (save) ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
}

// Gives a shared pointer to the stack itself, so Merge can change its amount through it. Null when
// the id is missing.
static auto FindIn(const auto& stacks, const std::string& id) {
    const auto found = std::ranges::find_if(stacks, [&](const auto& stack) { return stack->Id == id; });
    return found == stacks.end() ? nullptr : *found;
}

// True when the stack is a new one.
static bool Merge(auto& stacks, const auto& added) {
    // Only the amount is taken over: 4 owned and 3 added make 7, while the owned stack keeps its
    // levels.
    if (const auto own = FindIn(stacks, added->Id)) {
        own->Amount += added->Amount;
        return false;
    }
    // The caller's object itself becomes the stack, so later changes to it show in the inventory.
    stacks.push_back(added);
    return true;
}

void PlayerInventory::AddPart(const std::shared_ptr<InventoryPartData>& newPart) {
    if (Merge(CarPartDatas, newPart)) StatsManager::Instance().Count(StatIds::PARTS_UNLOCKED);
}

void PlayerInventory::AddCar(const std::shared_ptr<InventoryCarData>& newCar) {
    if (Merge(CarDatas, newCar)) StatsManager::Instance().Count(StatIds::CARS_UNLOCKED);
}

// Merge's result is ignored, as no statistic counts unlocked customizations.
void PlayerInventory::AddCustomizationCard(const std::shared_ptr<InventoryCustomizationData>& newCustomization) {
    Merge(CustomizationDatas, newCustomization);
}

// Searches customizations, then cars, then parts, and returns null when none has the id.
std::shared_ptr<InventoryCardData> PlayerInventory::GetCardIfItExists(const std::string& id) const {
    if (const auto customization = FindIn(CustomizationDatas, id)) return customization;
    if (const auto car = FindIn(CarDatas, id)) return car;
    return FindIn(CarPartDatas, id);
}

// Only for cars and parts: HasCustomization knows colours and skins.
bool PlayerInventory::HasCard(const std::string& id) const { return FindIn(CarDatas, id) || FindIn(CarPartDatas, id); }

bool PlayerInventory::NeedsCard(const std::string& id) const {
    const auto owned = GetCardIfItExists(id);
    return !owned || owned->NeedsCards();
}

bool PlayerInventory::HasCustomization(const std::string& id) const {
    return FindIn(CustomizationDatas, id) != nullptr;
}

// Static: it asks for the signed-in player's cars.
std::string PlayerInventory::GetRandomOwnedCarId() {
    // Pick needs a car to choose from, so no player or an empty garage gives an empty id.
    if (!PlayerData::Self || PlayerData::Self->Inventory.CarDatas.empty()) return {};
    return Random::Shared().Pick(PlayerData::Self->Inventory.CarDatas)->Id;
}

}  // namespace vexa
