/*
 * Declares a component that OnEnabled fills with the player's statistics; it keeps no state
 * besides the references to its texts.
 */
#pragma once

#include "core/UseEngine.h"

namespace engine {
// The declaration is enough for the references here; the source file includes the full type
// because it writes to the texts.
class Text;
}

namespace vexa {

// The player's career in nine lines. "Gold" is coins.
class PlayerStatisticsPanel : public Component {
public:
    // OnEnabled writes to all nine texts without testing for null, so each must be set before the
    // component is enabled.
    Ref<Text> inspTotalRaceTime, inspFavoriteCar, inspTotalDriftPoints, inspTotalAirPoints, inspTotalCupsWon;
    Ref<Text> inspUniqueCars, inspUniqueParts, inspTotalGoldEarned, inspTotalGoldSpent;

    void OnEnabled() override;

    static void Describe(auto& type) {
        using T = PlayerStatisticsPanel;
        type.Field("inspTotalRaceTime", &T::inspTotalRaceTime);
        type.Field("inspFavoriteCar", &T::inspFavoriteCar);
        type.Field("inspTotalDriftPoints", &T::inspTotalDriftPoints);
        type.Field("inspTotalAirPoints", &T::inspTotalAirPoints);
        type.Field("inspTotalCupsWon", &T::inspTotalCupsWon);
        type.Field("inspUniqueCars", &T::inspUniqueCars);
        type.Field("inspUniqueParts", &T::inspUniqueParts);
        type.Field("inspTotalGoldEarned", &T::inspTotalGoldEarned);
        type.Field("inspTotalGoldSpent", &T::inspTotalGoldSpent);
    }
};

}  // namespace vexa
