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
    Ref<Text> InspLapCountText;  // what one drives on: the laps stand beside the kind of track
    Ref<Text> InspTrackDifficultyText;
    Ref<Text> InspRaceTypeText;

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
