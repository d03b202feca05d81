#pragma once

#include "core/UseEngine.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace vexa {

class NotificationIndicator;
class UIRankIcon;
struct CareerTrophyUpdateEvent;

// On the race page: the next reward of the career's reward track, and how far away it is.
class CareerPathPanelController : public Component {
public:
    Ref<Image> inspRewardIcon, inspProgressBarFill;
    Ref<UIRankIcon> inspCurrentRankIcon;
    Ref<Text> inspTrophyAmount;
    Ref<Object> inspClaim;               // shown while the reward can be claimed
    Ref<NotificationIndicator> Waiting;  // counts the rewards to claim

    void Initialize();

    static void Describe(auto& type) {
        type.Field("inspRewardIcon", &CareerPathPanelController::inspRewardIcon);
        type.Field("inspProgressBarFill", &CareerPathPanelController::inspProgressBarFill);
        type.Field("inspCurrentRankIcon", &CareerPathPanelController::inspCurrentRankIcon);
        type.Field("inspTrophyAmount", &CareerPathPanelController::inspTrophyAmount);
        type.Field("inspClaim", &CareerPathPanelController::inspClaim);
        type.Field("Waiting", &CareerPathPanelController::Waiting);
    }

private:
    void UpdatePathProgression(const CareerTrophyUpdateEvent& event);
    void Show(int trophies);
    void ShowClaim(bool canClaim);

    int _previous = 0;  // the trophies that the last claimed reward needed
    int _next = 0;      // the trophies that the next one needs
};

}  // namespace vexa
