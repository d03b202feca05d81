#include "spare/menu/ItemRaceInfo.h"

#include "career/RaceObject.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"
#include "gamedata/SpriteCatalog.h"

namespace vexa {

static const RegisterComponent<ItemRaceInfo> registered("ItemRaceInfo");
static const RegisterComponent<UICupRaceContainer> registeredContainer("UICupRaceContainer");

void ItemRaceInfo::SetupItem(const RaceObject& race, const std::string& activeTrackId) {
    const SpriteCatalog& sprites = MasterCatalog::SpriteCatalog();
    const TrackData& track = race.RaceInfo.TrackData;
    const bool isNext = track.Id == activeTrackId;
    // Both of the catalog's lists used here have two pictures. In the list of themes, the second picture is for the
    // forest. In the list of race types, the second one is for a race of the career.
    const bool isForest = track.TrackTheme == TrackTheme::Forest;
    const bool isCareer = race.RaceInfo.RaceType == RaceType::Championship;
    inspTrackThemeImage->Sprite = sprites.ItemRaceInfoTrackThemeSprites[isForest];
    inspTrackThemeName->Value = track.ThemeName();
    inspRaceTypeIcon->Sprite = sprites.ItemRaceInfoRaceTypeSprites[isCareer];
    inspTrackThemeImage->Greyscale = Owner().Get<Image>()->Greyscale = !isNext;
    inspNextRaceIcon->SetActive(isNext);
    inspRaceResultIcon->SetActive(race.RaceInfo.Completed);
}

void UICupRaceContainer::SelectCurrentTrack(int index) {
    Owner().Get<Text>()->Value = std::to_string(index + 1) + "/" + std::to_string(_tracksCount);
}

}  // namespace vexa
