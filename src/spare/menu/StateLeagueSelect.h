#pragma once

#include "core/flow/StateWithView.h"

namespace vexa {

struct RacingLeague;
class LeagueSelectScroller;

// Leagues in a row to choose from, for a caller that only wants to know which one.
class StateLeagueSelect : public StateFullView {
public:
    Ref<LeagueSelectScroller> scroller;
    std::function<void(const std::string& leagueId)> OnClick;

    void Initialize(std::function<void(const std::string& leagueId)> onClick);
    void OnStateActivated() override;
    void OnChildStateEnded(StateBase& childState) override;

    static void Describe(auto& type) {
        StateFullView::Describe(type);
        type.Field("scroller", &StateLeagueSelect::scroller);
    }

private:
    void ShowLeagues();
    void OnLeagueButtonClicked(const RacingLeague& league);
};

}  // namespace vexa
