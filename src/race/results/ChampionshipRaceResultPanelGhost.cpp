/*
 * Shows the outcome of a cup's ghost race and offers one way out, to the menu. Initialize reads
 * the settled race, fills the labels and starts ShowResults, which reveals the rows and then,
 * after a fixed wait, calls AllowContinue to bring the exit button.
 */
#include "race/results/ChampionshipRaceResultPanelGhost.h"

#include "core/ports/Ads.h"
#include "core/ports/Shop.h"
#include "player/record/StatsManager.h"
#include "race/rules/SettleRace.h"

namespace vexa {

static const RegisterComponent<ChampionshipRaceResultPanelGhost> registered("ChampionshipRaceResultPanelGhost");

void ChampionshipRaceResultPanelGhost::Initialize(std::shared_ptr<RaceObject> raceObject, Action onPanelClose, Action,
                                                  Action) {
    BackToMenuAction = std::move(onPanelClose);
    const RaceSettlement& settled = SettleRace(*raceObject);  // the finish has settled the race: this only reads it
    // Only the button is held back: Escape can already leave through BackToMenuAction.
    InspExitButton->SetActive(false);
    inspRaceName->Value = raceObject->RaceInfo.TrackData.TranslatedName();
    inspRaceCounter->Value = settled.RaceCounter;
    if (raceObject->Results.RaceWon) Celebrate();
    Start(ShowResults(settled.Results));
}

Routine ChampionshipRaceResultPanelGhost::ShowResults(CupRows results) {
    inspResultsLeaderboard->Initialize(results, /*atOnce=*/false);
    inspResultsLeaderboard->Display(0.5f, 0.2f);  // seconds: before the first row, and between two
    // Counted from the call of Display: an eighth row is due at 0.5 + 7 * 0.2 = 1.9 seconds, just
    // before the button.
    co_await Seconds(2);
    AllowContinue();
}

void ChampionshipRaceResultPanelGhost::AllowContinue() {
    InspExitButton->SetActive(true);
    if (Ask<Ads>().EligibleForBonusRewardAd() && StatsManager::Instance().IsCompleted(StatIds::TUTORIAL_CUP_COMPLETE))
        Ask<Shop>().OfferBonusReward();
}

}  // namespace vexa
