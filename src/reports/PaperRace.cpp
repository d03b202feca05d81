#include "reports/PaperRace.h"

#include "career/CupManager.h"
#include "race/drivers/OpponentCar.h"

namespace vexa {

std::shared_ptr<RaceObject> DriveOnPaper(int place) {
    const std::shared_ptr<RaceObject> race = CupManager::Instance().ActiveRace;
    race->Player.SelectedCar = &PlayerData::Self->PlayerBuilds.ActiveCar();
    static Ref<Object> lastGrid;
    if (lastGrid) lastGrid->DestroyNow();
    Object& grid = Object::Create("Grid");
    lastGrid = &grid;
    std::vector<CarBaseData*> order;
    for (const auto& driver : *race->RaceInfo.OpponentData) {
        auto& car = Object::Create(driver->Name, &grid).Add<OpponentCar>();
        car.Data = driver;
        order.push_back(&car);
    }
    auto& player = Object::Create("Driver", &grid).Add<PlayerCar>();
    race->Player.PlayerCar = &player;
    order.insert(order.begin() + place, &player);

    RaceObjectResults& results = race->Results;
    results.LapTimes = std::make_shared<std::vector<std::shared_ptr<PlayerLapTimes>>>();
    results.FinalPositions.clear();
    float end = 60;
    for (CarBaseData* car : order) {
        const auto laps = std::make_shared<PlayerLapTimes>(car, 1);
        laps->AddLapTime(end++);
        results.FinalPositions.push_back(laps);
        if (car == &player)
            results.LapTimes->insert(results.LapTimes->begin(), laps);
        else
            results.LapTimes->push_back(laps);
    }
    return race;
}

}  // namespace vexa
