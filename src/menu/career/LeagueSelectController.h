#pragma once

#include "core/flow/StateWithView.h"

namespace vexa {

struct RacingLeague;

// The page on which the player chooses the league to race in. It shows a card for each league.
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
    // Brings the cards up to date while the page is open, because each card counts down to its league's next crate.
    Routine KeepUpToDate();
    void OnSelectLeague(const RacingLeague& league);
};

}  // namespace vexa
