#include "player/record/PlayerBuilds.h"

#include "core/ports/Career.h"
#include "gamedata/MasterCatalog.h"

namespace vexa {

// The first build is the active one.
std::shared_ptr<CarPartBuild> PlayerBuilds::ActiveBuild() const {
    if (!PlayerCarBuilds.empty() && PlayerCarBuilds.front()) return PlayerCarBuilds.front();
    return std::make_shared<CarPartBuild>(MasterCatalog::GetLeague(Ask<Career>().ActiveLeague()).DefaultLeagueBuild);
}

const CarValues& PlayerBuilds::ActiveCar() const {
    const auto build = ActiveBuild();
    // For an empty id the catalog returns its fallback car.
    return MasterCatalog::GetCarAssetData(build->Car ? build->Car->Id : "");
}

std::shared_ptr<CarPartBuild> PlayerBuilds::InLeague(const std::string& id) const {
    for (const auto& build : PlayerCarBuilds)
        if (build && build->LeagueId == id) return build;
    return nullptr;
}

CarPartBuild PlayerBuilds::With(const std::shared_ptr<InventoryCarData>& car) const {
    const auto known = InLeague(car->BaseData()->League->Id);
    CarPartBuild raced = known ? *known : CarPartBuild();
    raced.Car = car;
    return raced;
}

// What the part adds to a car that has no part in its place.
int PlayerBuilds::PowerOf(const std::shared_ptr<InventoryPartData>& part) const {
    const RacingLeague& league = *part->BaseData()->League;
    const auto known = InLeague(league.Id);
    // The default build stands in for a missing one: an empty build would have no car, and so no power.
    CarPartBuild build = known ? *known : league.DefaultLeagueBuild;
    build.Fit(part);  // takes out the part that was in its place, and puts the new one at the end of Parts
    const int powerWith = build.GetBuildSpecValue();
    build.Parts.pop_back();  // now the place is empty
    return powerWith - build.GetBuildSpecValue();
}

}  // namespace vexa
