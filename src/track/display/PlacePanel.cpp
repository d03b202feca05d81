#include "track/display/PlacePanel.h"

#include <fmt/format.h>

#include "engine/base/Localization.h"
#include "engine/ui/text/Text.h"
#include "track/display/TrackOutline.h"
#include "track/display/TrackPicture.h"

namespace vexa {

static const RegisterComponent<PlacePanel> registered("PlacePanel");

void PlacePanel::Show(const TrackData& track) {
    Picture->SetTrack(track.Id);
    Outline->SetTrack(track);
    Name->Value = track.TranslatedName();
    Facts->Value = fmt::format("{:.1f} km  ·  {} {}", Outline->Length() / 1000, track.Laps,
                               Localization::Translate("Menu/Tracks/Laps"));
}

}  // namespace vexa
