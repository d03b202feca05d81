#pragma once

#include "core/flow/StateWithView.h"

namespace vexa {

struct RacingLeague;

// The page on which the player chooses the league to race in: a card for each.
class LeagueSelectController : public StateFullView {
public:
    Ref<Object> leaguesParent;
    std::string LeagueCard;  // a template

    void OnStateActivated() override;
    void OnChildStateEnded(StateBase& childState) override;
    // Opens the crate with the player's first car for that league.
    static void ShowLeagueUnlock(const RacingLeague& league);

    static void Describe(auto& type) {
        StateFullView::Describe(type);
        type.Field("leaguesParent", &LeagueSelectController::leaguesParent);
        type.Field("LeagueCard", &LeagueSelectController::LeagueCard);
    }

private:
    void UpdateLeagueEntries();
    // Each card tells when the league's next crate comes: this counts down while the page is open.
    Routine KeepUpToDate();
    void OnSelectLeague(const RacingLeague& league);
};

}  // namespace vexa
