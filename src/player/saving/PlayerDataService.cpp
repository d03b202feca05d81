#include "player/saving/PlayerDataService.h"

#include "engine/base/Files.h"
#include "gamedata/MasterCatalog.h"

namespace vexa {

// Reads a record that designers wrote, such as a new player's.
PlayerDataService::Record PlayerDataService::ReadTemplate(const std::string& contentFile) {
    auto record = std::make_shared<PlayerData>();
    if (contentFile.empty()) return record;
    Problems problems;
    FromJson(Files::ReadJson(Files::Content() / contentFile), *record, &problems);
    for (const std::string& problem : problems) LogWarning(contentFile + ": " + problem);
    // If the catalog doesn't know a car, GetCarAssetData returns another one, which the player gets instead.
    for (const auto& car : record->Inventory.CarDatas) car->Id = MasterCatalog::GetCarAssetData(car->Id).Id;
    for (const auto& build : record->PlayerBuilds.PlayerCarBuilds)
        if (build->Car) build->Car->Id = MasterCatalog::GetCarAssetData(build->Car->Id).Id;
    // A build shares its car with the inventory, so that an upgrade reaches both.
    for (const auto& build : record->PlayerBuilds.PlayerCarBuilds)
        for (const auto& car : record->Inventory.CarDatas)
            if (build->Car && build->Car->Id == car->Id) build->Car = car;
    return record;
}

}  // namespace vexa
