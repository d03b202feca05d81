#include "track/display/PlacePanel.h"

#include <fmt/format.h>

#include "engine/base/Localization.h"
#include "engine/ui/text/Text.h"
#include "track/display/TrackOutline.h"
#include "track/display/TrackPicture.h"

namespace vexa {

static const RegisterComponent<PlacePanel> registered("PlacePanel");

void PlacePanel::Show(const TrackData& track, bool isForHotLaps) {
    Picture->SetTrack(track.Id);
    Outline->SetTrack(track);
    Name->Value = track.TranslatedName();
    ShowFacts(track, isForHotLaps);
}

void PlacePanel::ShowFacts(const TrackData& track, bool isForHotLaps) {
    const std::string laps =
        isForHotLaps ? Localization::Translate("Menu/Tracks/Best Lap")
                     : fmt::format("{} {}", track.Laps,
                                   Localization::Translate(track.Laps == 1 ? "Menu/Tracks/Lap" : "Menu/Tracks/Laps"));
    Facts->Value = fmt::format("{:.1f} km  ·  {}", Outline->Length() / 1000, laps);
}

}  // namespace vexa
