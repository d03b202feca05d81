#pragma once

#include "core/UseEngine.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace vexa {

class ProgressBar;

// The part of a league's panel that shows the medals won there today, and the car cards that they earn.
class DailyRewardTrackController : public Component {
public:
    Ref<ProgressBar> inspProgressBar;
    Ref<Object> inspClaimButton;
    Ref<Image> Reward;
    Ref<Object> CardsAvailablePanel;    // shown while medals can still earn cards today
    Ref<Object> CardsUnavailablePanel;  // shown instead when today's last cards are claimed
    Ref<Text> ResetCountdown;

    void Initialize(const std::string& leagueId);
    void OnClaimButtonClicked();

    static void Describe(auto& type) {
        using T = DailyRewardTrackController;
        type.Field("inspProgressBar", &T::inspProgressBar);
        type.Field("inspClaimButton", &T::inspClaimButton);
        type.Field("Reward", &T::Reward);
        type.Field("CardsAvailablePanel", &T::CardsAvailablePanel);
        type.Field("CardsUnavailablePanel", &T::CardsUnavailablePanel);
        type.Field("ResetCountdown", &T::ResetCountdown);
    }

private:
    Routine CountDown();

    std::string _league;
};

}  // namespace vexa
