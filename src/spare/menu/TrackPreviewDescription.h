#pragma once

#include "core/UseEngine.h"

namespace engine {
class Text;
}

namespace vexa {

struct RaceObject;

// Where a race goes, in four short lines.
class TrackPreviewDescription : public Component {
public:
    Ref<Text> InspThemeText;
    Ref<Text> InspLapCountText;  // in spite of its name, this text shows the surface
    Ref<Text> InspTrackDifficultyText;
    Ref<Text> InspRaceTypeText;  // shows the kind of track and the laps

    void SetDescription(const RaceObject& race);

    static void Describe(auto& type) {
        using T = TrackPreviewDescription;
        type.Field("InspThemeText", &T::InspThemeText);
        type.Field("InspLapCountText", &T::InspLapCountText);
        type.Field("InspTrackDifficultyText", &T::InspTrackDifficultyText);
        type.Field("InspRaceTypeText", &T::InspRaceTypeText);
    }
};

}  // namespace vexa
