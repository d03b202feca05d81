#include "player/record/PlayerBuilds.h"

#include "core/ports/Career.h"
#include "gamedata/MasterCatalog.h"

namespace vexa {

std::shared_ptr<CarPartBuild> PlayerBuilds::ActiveBuild() const {
    if (!PlayerCarBuilds.empty() && PlayerCarBuilds.front()) return PlayerCarBuilds.front();
    return std::make_shared<CarPartBuild>(MasterCatalog::GetLeague(Ask<Career>().ActiveLeague()).DefaultLeagueBuild);
}

CarValues& PlayerBuilds::ActiveCar() const {
    const auto build = ActiveBuild();
    return MasterCatalog::GetCarAssetData(build->Car ? build->Car->Id : "");
}

int PlayerBuilds::PowerOf(const std::shared_ptr<InventoryCarData>& car) const {
    CarPartBuild raced;
    if (car->IsUnlocked())
        for (const auto& build : PlayerCarBuilds)
            if (build && build->LeagueId == car->BaseData()->League->Id) raced = *build;
    raced.Car = car;
    return raced.GetBuildSpecValue();
}

}  // namespace vexa
