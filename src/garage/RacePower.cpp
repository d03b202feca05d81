#include "garage/RacePower.h"

#include <cmath>

#include "core/ports/RaceEvents.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Localization.h"
#include "gamedata/CardDataCalculator.h"
#include "player/record/PlayerData.h"

namespace vexa {

int RacePower(const CarPartBuild& build) {
    // While a car's challenge runs, it lends the car some power.
    const double factor = build.Car ? Ask<RaceEvents>().AttributeFactor(build.Car->Id) : 1;
    return CardDataCalculator().CalculateBuildSpec(build.GetBuildAttributes(factor));
}

int RacePower(const std::shared_ptr<InventoryCarData>& car) {
    return RacePower(PlayerData::Self->PlayerBuilds.With(car));
}

std::string LentShare(const InventoryCarData& car) {
    const auto lent = std::lround(100 * Ask<RaceEvents>().AttributeFactor(car.Id)) - 100;
    return lent > 0 ? "+" + ToPercentFormat(static_cast<int>(lent)) : "";
}

std::string PowerText(std::int64_t power) {
    return Localization::Translate("General/Terms/Power") + " " + std::to_string(power);
}

std::string PowerText(const InventoryCarData& car, std::int64_t power) {
    const std::string lent = LentShare(car);
    return PowerText(power) + (lent.empty() ? "" : " <size=80%><color=accent>" + lent + "</color></size>");
}

std::string PowerChange(std::int64_t change) {
    if (change == 0) return "";
    return (change > 0 ? " <size=80%><color=green-light>+" : " <size=80%><color=red-light>") + std::to_string(change) +
           "</color></size>";
}

// How much longer the challenge lends the car its power.
std::string LentFor(const InventoryCarData& car) {
    RaceEvents& challenge = Ask<RaceEvents>();
    return challenge.AttributeFactor(car.Id) > 1 ? TimeUtils::GetDuration(TimeUtils::RemainingTime(challenge.EndsAt()))
                                                 : "";
}

}  // namespace vexa
