#pragma once

#include "core/flow/StateWithView.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace vexa {

class MapScrollPanel;
class RewardTrackScroller;

// The career at a glance: the road to the next rank, the climb through all tiers, and the rivals. Their RivalsPanel
// fills itself. A tier begins at a certain number of trophies, and some tiers open a league. A rank comes with the last
// reward of a road.
class CareerPathController : public StateFullView {
public:
    Ref<RewardTrackScroller> Scroller;  // the road to the next rank, with a reward for each step
    Ref<Image> LeagueIcon;              // of the next league that trophies open
    Ref<Text> LeagueGoal;               // its name, and how many trophies open it
    Ref<MapScrollPanel> Map;            // the climb through all tiers

    void OnStateActivated() override;
    void OnChildStateEnded(StateBase& childState) override;

    static void Describe(auto& type) {
        StateFullView::Describe(type);
        type.Field("Scroller", &CareerPathController::Scroller);
        type.Field("LeagueIcon", &CareerPathController::LeagueIcon);
        type.Field("LeagueGoal", &CareerPathController::LeagueGoal);
        type.Field("Map", &CareerPathController::Map);
    }

private:
    void Show();
    void ClaimStep();  // takes the reward of the next step
};

}  // namespace vexa
