#include "career/CupCareer.h"

#include "career/CupManager.h"
#include "career/Leagues.h"
#include "core/flow/MainController.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/StatsManager.h"
#include "track/display/PlacePanel.h"

namespace vexa {

// Goes on in the league of the car that the player drives. A new player begins in `league`, and so does one whose own
// league is closed.
void CupCareer::Initialize(const std::string& league) {
    const RacingLeague& own = Leagues::OfActiveCar();
    CupManager::Instance().Initialize(IsTutorialCupComplete() && Leagues::IsOpen(own) ? own.Id : league);
}

bool CupCareer::IsInitialized() { return CupManager::Instance().Initialized; }

std::string CupCareer::ActiveLeague() {
    const RacingLeague* league = CupManager::Instance().ActiveLeague;
    // Until a league is chosen, the port's own answer counts: the street league.
    return league ? league->Id : Career::ActiveLeague();
}

bool CupCareer::IsTutorialCupComplete() { return StatsManager::Instance().IsCompleted(StatIds::TUTORIAL_CUP_COMPLETE); }

void CupCareer::LaunchRace() { CupManager::Instance().LaunchRace(); }

bool CupCareer::IsCupUnfinished() {
    const MainController* main = MainController::Instance();
    const bool isHotLap =
        main && main->ActiveRaceObject && main->ActiveRaceObject->BaseData.RaceType == RaceType::VexaEvent;
    return !isHotLap && !CupManager::Instance().CupFinished;
}

bool CupCareer::HasLostCup() {
    const auto& reward = CupManager::Instance().LastReward;
    return reward && reward->Place > 0;  // 0 is the first place
}

std::optional<LeagueCurtain> CupCareer::FindCurtainOfLeague(const std::string& leagueId) {
    for (const RacingLeague& league : MasterCatalog::AllLeagues())
        if (league.Id == leagueId)
            return LeagueCurtain{.Name = league.Name(),
                                 .Icon = league.IconInLeagueSelect,
                                 .Background = league.IconInCardInfo,
                                 .Primary = league.LeagueColorDefault,
                                 .Secondary = league.LeagueColorLight};
    return {};
}

bool CupCareer::ShowNextTrack(Object& panel) {
    // Hot laps belong to no cup: only the main controller has their race.
    const MainController* main = MainController::Instance();
    const auto& race = main && main->ActiveRaceObject ? main->ActiveRaceObject : CupManager::Instance().ActiveRace;
    if (!race) return false;
    const bool isHotLap = race->BaseData.RaceType == RaceType::VexaEvent;
    panel.Get<PlacePanel>()->Show(race->TrackWithLaps(), isHotLap);
    return true;
}

}  // namespace vexa
