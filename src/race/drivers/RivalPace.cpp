#include "race/drivers/RivalPace.h"

#include <algorithm>
#include <cmath>

#include "core/UseEngine.h"
#include "core/ports/RaceEvents.h"
#include "engine/base/Files.h"
#include "gamedata/CardDataCalculator.h"
#include "player/record/PlayerData.h"
#include "progression/AiDifficultyCalculator.h"

namespace vexa {

static const RivalPace& Authored() {
    static const RivalPace pace = [] {
        const char* file = "config/rival-pace.json";
        Problems problems;
        auto read = FromJson<RivalPace>(Files::ReadJson(Files::Content() / file), &problems);
        for (const std::string& problem : problems) LogError(std::string(file) + ": " + problem);
        return read;
    }();
    return pace;
}

// What that car, as it is without parts, asks for beside the one that he has raced most. The more he has raced it
// himself the less that counts: by then his results tell.
static float PaceForNewCar(const InventoryCarData& car, const InventoryCarData& mostRaced, const Curve& byPower) {
    const auto powerOf = [](const InventoryCarData& one) {
        return static_cast<float>(CardDataCalculator().CalculateCardSpec(&one));
    };
    if (mostRaced.Trophies <= car.Trophies) return 1;
    const float driven = static_cast<float>(car.Trophies) / static_cast<float>(mostRaced.Trophies);
    return Lerp(byPower.At(powerOf(car) / powerOf(mostRaced)), 1.0f, driven);
}

float RivalPace::For(const PlayerData* player, float difficulty) {
    const RivalPace& pace = Authored();
    if (!player) return pace.ByCareer.At(0);
    const auto& cars = player->Inventory.CarDatas;
    const auto mostRaced = std::ranges::max_element(cars, {}, [](const auto& car) { return car->Trophies; });
    const int trophies = mostRaced == cars.end() ? 0 : (*mostRaced)->Trophies;
    const auto own = player->ActiveCarCards();
    return pace.ByCareer.At(static_cast<float>(player->Progression.CareerTrophies)) *
           pace.ByStrength.At(AiDifficultyCalculator::OpponentFactor(0, trophies, 1)) *
           (own ? PaceForNewCar(*own, **mostRaced, pace.ByPower) : 1) * std::pow(difficulty, pace.ByResults);
}

float RivalPace::Against(const CarValues& car) {
    const RivalPace& pace = Authored();
    const auto own = std::ranges::find(pace.ByCar, car.Id, &Correction::Car);
    const auto stronger = static_cast<float>(Ask<RaceEvents>().AttributeFactor(car.Id));
    return (own == pace.ByCar.end() ? 1 : own->Pace) * Lerp(1.0f, pace.ByPower.At(stronger), pace.ByEvent);
}

}  // namespace vexa
