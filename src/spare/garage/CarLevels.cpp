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

// Not all cards count: for the player's own car those of its very next level are left out, and for any other car those
// of all levels but the last.
int CarCardsForMaxLevel(const std::string& carId, bool carUnlocked) {
    const std::vector<int>& steps = Gval::cardsToLevelUpCar;
    const auto car = PlayerData::Self->Inventory.GetCardIfItExists(carId);
    if (!car) return carUnlocked ? steps.back() : 0;
    if (CarIsMaxLevel(carId)) return 0;
    return std::accumulate(steps.begin() + car->StatLevel, steps.end(), 0) - car->Amount;
}

}  // namespace vexa
