#include "garage/Fitting.h"

#include "player/record/PlayerData.h"
#include "player/services/ServicesController.h"

namespace vexa {

bool ChooseCar(const std::shared_ptr<InventoryCarData>& car) {
    if (!car->IsUnlocked()) return false;
    PlayerBuilds& builds = PlayerData::Self->PlayerBuilds;
    if (builds.PlayerCarBuilds.empty()) builds.PlayerCarBuilds.push_back(builds.ActiveBuild());
    builds.ActiveBuild()->Car = car;
    builds.ActiveBuild()->FillSlots(PlayerData::Self->Inventory.CarPartDatas);
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
    return true;
}

bool FitPart(const std::shared_ptr<InventoryPartData>& part) {
    const auto build = PlayerData::Self->PlayerBuilds.ActiveBuild();
    if (!build->Car || build->Car->BaseData()->League != part->BaseData()->League) return false;
    build->Fit(part);
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
    return true;
}

}  // namespace vexa
