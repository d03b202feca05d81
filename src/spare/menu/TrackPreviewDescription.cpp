#include "spare/menu/TrackPreviewDescription.h"

#include <array>

#include "career/RaceObject.h"
#include "core/values/FormattingExtensions.h"
#include "engine/ui/text/Text.h"

namespace vexa {

static const RegisterComponent<TrackPreviewDescription> registered("TrackPreviewDescription");

void TrackPreviewDescription::SetDescription(const RaceObject& race) {
    static constexpr std::array Surfaces{"Asphalt", "Gravel", "Mixed"};  // not translated yet
    const TrackData track = race.TrackWithLaps();
    InspThemeText->Value = track.ThemeName();
    // In spite of its name, this text is for the surface: the laps stand beside the race's type.
    InspLapCountText->Value = Surfaces[static_cast<std::size_t>(track.TrackSurface)];
    InspTrackDifficultyText->Value = track.Difficulty();
    InspRaceTypeText->Value = track.Type() + ", " + ToCountFormat(track.Laps, "Menu/Tracks/Laps");
}

}  // namespace vexa
