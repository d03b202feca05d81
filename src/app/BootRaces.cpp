/*
 * Lets the start code, the player's builds, the opponents, the catalog and the transitions ask
 * about the current cup and league without knowing who answers. ConnectRaces puts functions into
 * their hooks, and most of these read CupManager at the moment they are called, so the answers
 * follow the running cup. It also passes loaded player data and statistics on to the progression
 * and the daily objectives.
 */
#include "app/Boot.h"
#include "career/CupManager.h"
#include "career/EventTierCalculator.h"
#include "core/flow/MainController.h"
#include "engine/base/Localization.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"
#include "player/StatsManager.h"
#include "progression/DailyObjectiveManager.h"
#include "progression/PlayerProgressionManager.h"
#include "race/drivers/OpponentCar.h"
#include "track/build/PlacePanel.h"

namespace vexa {

// Falls back to "street" when no league is active. Three hooks share this function, so they agree
// on the league.
static std::string ActiveLeague() {
    const RacingLeague* league = CupManager::Instance().ActiveLeague;
    return league ? league->Id : "street";
}

// The row is shared with the standings, not copied: what the caller changes in it shows up there.
// The first row with exactly this name counts; null means no cup or no such name.
static std::shared_ptr<CompetitorData> StandingsRow(const std::string& name) {
    if (const auto& cup = CupManager::Instance().ActiveCupData)
        for (const auto& row : cup->CupStandings)
            if (row->Name == name) return row;
    return nullptr;
}

static bool IsCupUnfinished() {
    const CupManager& cups = CupManager::Instance();
    // One remaining race isn't enough: with two ids left the answer is true, with one or none it
    // is false.
    return cups.ActiveCupData && !cups.CupFinished && cups.ActiveCupData->RemainingRaceIDs.size() > 1;
}

// Missing when no league has this id. The values are matched by position, so their order must
// follow LeagueCurtain.
static std::optional<LeagueCurtain> FindLeague(const std::string& id) {
    for (const RacingLeague& league : MasterCatalog::AllLeagues())
        if (league.Id == id)
            return LeagueCurtain{league.Name(), league.IconInLeagueSelect, "", Color::Hex("#1E1633"),
                                 league.LeagueColorDefault};
    return std::nullopt;
}

// Without an active race, it returns false and leaves the panel untouched. Otherwise the panel
// must have a PlacePanel and a child "League" with a Text, since neither is checked.
static bool FillPlace(Object& panel) {
    const auto& race = CupManager::Instance().ActiveRace;
    if (!race) return false;
    panel.Get<PlacePanel>()->Show(race->RaceInfo.TrackData);
    const RacingLeague* league = CupManager::Instance().ActiveLeague;
    // A missing league is no failure: the text is emptied, so that no earlier league's name
    // remains.
    panel.Find("League")->Get<Text>()->Value =
        league ? league->Name() + " " + Localization::Translate("General/Terms/League") : "";
    return true;
}

// Call it once. The hooks would merely be set again, but the handler for loaded data would be
// added a second time.
void ConnectRaces() {
    BootHooks& boot = MainController::Hooks;
    boot.InitializeCupManager = [](const std::string& league) { CupManager::Instance().Initialize(league); };
    boot.IsCupManagerInitialized = [] { return CupManager::Instance().Initialized; };
    boot.ActiveLeagueId = ActiveLeague;
    boot.IsTutorialCupComplete = [] { return StatsManager::Instance().IsCompleted("TutorialCupComplete"); };
    boot.SelectActiveCar = [] {
        // Needs an active race and a loaded player. The race gets a pointer to the car in the
        // player's builds, not a copy, so the builds must outlive its use.
        CupManager::Instance().ActiveRace->Player.SelectedCar = &PlayerData::Self->PlayerBuilds.ActiveCar();
    };
    // While CupFinished is set, IsCupUnfinished answers false; opening the menu makes the
    // remaining races count again.
    boot.OnMenuOpened = [](bool) { CupManager::Instance().CupFinished = false; };
    PlayerData::OnLoaded.Add([](PlayerData& player, bool) {
        PlayerProgressionManager::Instance().Initialize(player.Progression, player.RewardTracks);
    });
    StatsManager::OnInitialized([](StatsManager& stats, const std::shared_ptr<DailyObjectives>& objectives) {
        if (objectives) DailyObjectiveManager::Instance().Initialize(stats, objectives);
    });
    PlayerBuilds::ActiveLeague = ActiveLeague;
    AiDifficultyCalculator::ActiveLeague = ActiveLeague;
    OpponentCar::StandingsRow = StandingsRow;
    MasterCatalog::EventTierOf = [](int position, int poolSize) {
        return EventTierCalculator().CalculatePlayerEventTier(position, poolSize);
    };
    TransitionManager::Hooks.IsCupUnfinished = IsCupUnfinished;
    TransitionManager::Hooks.FindLeague = FindLeague;
    TransitionManager::Hooks.FillPlace = FillPlace;
}

}  // namespace vexa
