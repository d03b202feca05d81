#include "spare/garage/CarLevels.h"

#include <algorithm>
#include <numeric>

#include "core/values/Gval.h"
#include "garage/CardUpgrade.h"
#include "player/record/PlayerData.h"

namespace vexa {

int GetUpgradeableCarCount() {
    return static_cast<int>(std::ranges::count_if(PlayerData::Self->Inventory.CarDatas,
                                                  [](const auto& car) { return CardUpgrade::Of(*car).CanAfford; }));
}

bool CarIsMaxLevel(const std::string& carId) {
    const auto car = PlayerData::Self->Inventory.GetCardIfItExists(carId);
    return car && car->IsMaxed();
}

int CarCardsForMaxLevel(const std::string& carId, bool carUnlocked) {
    const std::vector<int>& steps = Gval::cardsToLevelUpCar;  // cards for level 2, for level 3, and so on
    const auto car = PlayerData::Self->Inventory.GetCardIfItExists(carId);
    // For an unlocked car that the player doesn't own, only the cards for the last level count.
    if (!car) return carUnlocked ? steps.back() : 0;
    if (CarIsMaxLevel(carId)) return 0;
    // The result is only an estimate: the cards for the next level aren't counted. For a car of level 1, the sum begins
    // with the cards for level 3, which stand at index 1.
    const auto aboveNextLevel = steps.begin() + car->StatLevel;
    return std::accumulate(aboveNextLevel, steps.end(), 0) - car->Amount;
}

}  // namespace vexa
