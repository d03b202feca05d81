/*
 * Fills a race preview in one pass, from the active league to the play button. It works through
 * three components on the same object, which must be there, as they are used without a check. The
 * chosen race also becomes the MainController's ActiveRaceObject, from which the play button's
 * container later takes it to fetch opponents for an event.
 */
#include "spare/menu/RacePreviewSetUp.h"

#include "career/CupManager.h"
#include "core/flow/MainController.h"
#include "core/values/Constants.h"
#include "engine/base/Localization.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"
#include "gamedata/RacingLeague.h"
#include "gamedata/SpriteCatalog.h"
#include "spare/menu/RacePreviewRightPanel.h"
#include "spare/menu/TrackPreviewDescription.h"
#include "spare/menu/ViewRacePreviewPlayButtonContainer.h"

namespace vexa {

static const RegisterComponent<RacePreviewSetUp> registered("RacePreviewSetUp");

void RacePreviewSetUp::Initialize(RaceType raceType, const std::shared_ptr<RaceObject>& nextRace,
                                  const std::string& leagueId, std::function<void()> onPlayMatch,
                                  const std::function<void()>& onError) {
    const std::string league = leagueId.empty() ? std::string(Constants::LEAGUE_STREET) : leagueId;
    CupManager& cups = CupManager::Instance();
    // Switches only if another league is active, and does so before the race is checked, so the
    // league changes even when there is no race.
    if (!cups.ActiveLeague || cups.ActiveLeague->Id != league) cups.SetActiveLeague(league);
    auto& play = *Owner().Get<ViewRacePreviewPlayButtonContainer>();
    // Both are hidden first, so that none is left from an earlier race if this returns early;
    // play.Initialize shows the fitting one again.
    play.inspDefaultPlayButton->SetActive(false);
    play.inspEventContainerButtonContainer->SetActive(false);
    if (!nextRace) {
        inspTextRaceInfo->Value = Localization::Translate("Career/Preview/No Race");
        return onError();
    }
    // The race is shared with the caller, who sees the new type, too.
    nextRace->RaceInfo.RaceType = raceType;
    MainController::Instance()->ActiveRaceObject = nextRace;
    const TrackData track = nextRace->TrackWithLaps();
    inspTextRaceInfo->Value = track.TranslatedName();
    const bool isForest = track.TrackTheme == TrackTheme::Forest;  // the second of the two pictures shows a forest
    InspPreviewImage->Sprite = MasterCatalog::SpriteCatalog().ItemRaceInfoTrackThemeSprites[isForest];
    Owner().Get<TrackPreviewDescription>()->SetDescription(*nextRace);
    Owner().Get<RacePreviewRightPanel>()->Initialize(raceType);
    play.Initialize(raceType, std::move(onPlayMatch));
}

}  // namespace vexa
