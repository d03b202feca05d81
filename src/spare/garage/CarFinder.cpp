#include "spare/garage/CarFinder.h"

#include <algorithm>

#include "gamedata/MasterCatalog.h"

namespace vexa {

const CarValues& CarFinder::FindCar(BaseCar body) {
    const auto& cars = MasterCatalog::AllCars();
    const auto found = std::ranges::find(cars, body, [](const CarValues* car) { return car->Base; });
    // The first car stands in when none has that body.
    return **(found == cars.end() ? cars.begin() : found);
}

}  // namespace vexa
