#include "menu/career/LeagueSelectController.h"

#include "career/Leagues.h"
#include "core/popups/Deny.h"
#include "engine/base/Localization.h"
#include "engine/scene/Make.h"
#include "engine/ui/motion/Tween.h"
#include "gamedata/MasterCatalog.h"
#include "menu/career/UILeagueItem.h"
#include "store/LootGrants.h"
#include "store/LootScreen.h"

namespace vexa {

static const RegisterComponent<LeagueSelectController> registered("LeagueSelectController");

void LeagueSelectController::OnStateActivated() {
    StateFullView::OnStateActivated();
    UpdateLeagueEntries();
    float delay = 0;
    for (Object* card : leaguesParent->Children())
        Scale(*card, 1, 0.3f).From(Vector3::One * 0.7f).SetEase(Ease::OutBack).SetDelay(delay += 0.05f);
    StopAllRoutines();  // KeepUpToDate still runs from the last visit
    Start(KeepUpToDate());
}

void LeagueSelectController::OnChildStateEnded(StateBase& childState) {
    StateFullView::OnChildStateEnded(childState);
    UpdateLeagueEntries();
}

void LeagueSelectController::UpdateLeagueEntries() {
    const std::vector<RacingLeague>& leagues = MasterCatalog::AllLeagues();
    for (std::size_t i = 0; i < leagues.size(); ++i) {
        Object& card =
            i < leaguesParent->Children().size() ? *leaguesParent->Children()[i] : Make(LeagueCard, leaguesParent);
        card.Name = leagues[i].Id;
        card.Get<UILeagueItem>()->SetLeagueInfo(leagues[i], [this, league = &leagues[i]] { OnSelectLeague(*league); });
    }
}

Routine LeagueSelectController::KeepUpToDate() {
    for (;;) {
        co_await Seconds(20);  // the cards count down to the leagues' next crates
        if (State == StateActive) UpdateLeagueEntries();
    }
}

void LeagueSelectController::OnSelectLeague(const RacingLeague& league) {
    if (State != StateActive) return;
    if (!Leagues::IsOpen(league)) return Deny();
    if (Leagues::HasKit(league)) return ShowLeagueUnlock(league);  // its first crate waits to be opened
    if (&league != &Leagues::OfActiveCar() && !Leagues::Enter(league))
        return Deny(Localization::Translate("Career/League/No Car"));
    EndState();
}

void LeagueSelectController::ShowLeagueUnlock(const RacingLeague& league) {
    const ChestContent content = ChooseContent(*league.LeagueUnlockChest);
    Leagues::MarkKitAsOpened(league);  // OpenChest saves the mark together with the content
    // The player's record remembers the crate by this name. So it counts once, even if two devices have opened it.
    const std::string claim = "LeagueKit " + league.Id;
    Ask<LootScreen>().Show(OpenChest(content, claim));
}

}  // namespace vexa
