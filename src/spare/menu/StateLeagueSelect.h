#pragma once

#include "core/flow/StateWithView.h"

namespace vexa {

struct RacingLeague;
class LeagueSelectScroller;

// Lets the player choose among leagues in a row, and tells its caller which one he took.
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
