#include "garage/Fitting.h"

#include "career/CupManager.h"
#include "career/Leagues.h"
#include "player/record/PlayerData.h"
#include "player/services/ServicesController.h"

namespace vexa {

bool ChooseCar(const std::shared_ptr<InventoryCarData>& car) {
    if (!Leagues::Drive(car)) return false;
    // Another league's car goes to that league's races.
    CupManager& cups = CupManager::Instance();
    const RacingLeague& league = Leagues::OfActiveCar();
    if (cups.ActiveLeague && cups.ActiveLeague != &league) cups.SetActiveCup(league.Id);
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
