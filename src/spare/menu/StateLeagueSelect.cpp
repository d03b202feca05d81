/*
 * Leads the choice of a league from the list to the caller. Initialize hands the scroller its two
 * actions, each activation and each return from a child state sets the cards anew, and a click
 * passes through OnLeagueButtonClicked to OnClick.
 */
#include "spare/menu/StateLeagueSelect.h"

#include "career/Leagues.h"
#include "core/popups/Deny.h"
#include "core/ports/Tutorial.h"
#include "core/values/Constants.h"
#include "gamedata/MasterCatalog.h"
#include "menu/career/LeagueSelectController.h"
#include "player/record/StatsManager.h"
#include "spare/menu/LeagueSelectScroller.h"

namespace vexa {

static const RegisterComponent<StateLeagueSelect> registered("StateLeagueSelect");

void StateLeagueSelect::Initialize(std::function<void(const std::string& leagueId)> onClick) {
    OnClick = std::move(onClick);
    scroller->Initialize([this](const RacingLeague& league) { OnLeagueButtonClicked(league); },
                         &LeagueSelectController::ShowLeagueUnlock);  // for a league whose first crate is still closed
}

void StateLeagueSelect::OnStateActivated() {
    StateFullView::OnStateActivated();
    // Must come before ScrollToLeague, which finds a league only among the items already set.
    ShowLeagues();
    Ask<Tutorial>().Trigger(Tutorials::LeagueUnlocking);
    if (StatsManager::Instance().IsCompleted(StatIds::ALL_TUTORIALS_COMPLETE))
        scroller->ScrollToLeague(Constants::LEAGUE_RALLY);  // the first league that players unlock
}

void StateLeagueSelect::OnChildStateEnded(StateBase& childState) {
    StateFullView::OnChildStateEnded(childState);
    ShowLeagues();  // a league's crate may have been opened
}

void StateLeagueSelect::ShowLeagues() {
    std::vector<const RacingLeague*> leagues;
    // The scroller keeps these pointers, so the catalog's leagues must stay in place while it
    // shows them.
    for (const RacingLeague& league : MasterCatalog::AllLeagues()) leagues.push_back(&league);
    scroller->SetItems(std::move(leagues));
}

void StateLeagueSelect::OnLeagueButtonClicked(const RacingLeague& league) {
    // A closed league is refused before Enter is tried, and the caller hears only of a league that
    // Enter has accepted.
    if (!Leagues::IsOpen(league)) return Deny();
    if (!Leagues::Enter(league)) return Deny(Localization::Translate("Career/League/No Car"));
    if (OnClick) OnClick(league.Id);
}

}  // namespace vexa
