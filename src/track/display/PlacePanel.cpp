#include "track/display/PlacePanel.h"

#include <fmt/format.h>

#include "core/values/FormattingExtensions.h"
#include "engine/base/Localization.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"
#include "track/display/TrackOutline.h"
#include "track/display/TrackPicture.h"

namespace vexa {

static const RegisterComponent<PlacePanel> registered("PlacePanel");

// Finds one of the game's own tracks that looks the same, to borrow its picture.
static std::string TrackWithSameLook(const TrackData& track) {
    const std::string& look = track.EnvironmentData.TrackEnvironmentTypeId;
    for (const TrackAssetData& known : MasterCatalog::AllTracks())
        if (known.Data().EnvironmentData.TrackEnvironmentTypeId == look) return known.Id;
    return "";
}

void PlacePanel::Show(const TrackData& track, bool isForHotLaps) {
    Picture->SetTrack(track.Id);
    // The file of a friend's track comes without its picture.
    if (!Picture->Source) Picture->SetTrack(TrackWithSameLook(track));
    Outline->SetTrack(track);
    ShowTexts(track, isForHotLaps);
}

void PlacePanel::ShowTexts(const TrackData& track, bool isForHotLaps) {
    Name->Value = track.TranslatedName();
    const std::string laps =
        isForHotLaps ? Localization::Translate("Menu/Tracks/Best Lap") : ToCountFormat(track.Laps, "Menu/Tracks/Laps");
    // Nobody has tried how hard a player's own track is.
    if (Difficulty) Difficulty->Value = MasterCatalog::TrackExists(track.Id) ? track.Difficulty() : "";
    Facts->Value = fmt::format("{} km  ·  {}", ToDecimalFormat(Outline->Length() / 1000, 1), laps);
}

}  // namespace vexa
