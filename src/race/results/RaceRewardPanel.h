#pragma once

#include "core/ports/Ads.h"
#include "core/widgets/UICollection.h"
#include "engine/ui/text/Text.h"
#include "progression/rewards/UIRewardItem.h"

namespace vexa {

// What a finished cup pays.
class RaceRewardPanel : public Component {
public:
    std::string inspUIRewardItem;  // a template
    Ref<UICollection> inspUIRewardItemCollection;
    Ref<Object> inspExitButton, inspPlayAgainButton;
    Ref<Object> inspDoubleRewardsButton;  // no template has one yet: the offer below triples
    Ref<Text> inspCupPosition;
    Ref<Object> inspTripleOfferContainer;
    // Shown when the tank was empty, and the race could pay no crate points: says when the tank fills again.
    Ref<Text> unclaimedChestTokensText;

    // `position` in the cup counts from 1; 0 shows none. `onDisplay` runs as the rewards appear.
    void Initialize(int position, const std::vector<RewardDataDTO>& rewards, std::function<void()> onDisplay);
    void DisplayRewards();  // called by the panel's animation
    void MultiplyRewards(int multiplier);
    void OnMultiplyRewardsClicked();
    // Closes the offer; the rewards stay as they are.
    void OnMissOutMultiplyClicked();
    void OnRewardAdCallback(ShowResult result);
    void AllowContinue();

    static void Describe(auto& type) {
        using R = RaceRewardPanel;
        type.Field("inspUIRewardItem", &R::inspUIRewardItem);
        type.Field("inspUIRewardItemCollection", &R::inspUIRewardItemCollection);
        type.Field("inspExitButton", &R::inspExitButton);
        type.Field("inspDoubleRewardsButton", &R::inspDoubleRewardsButton);
        type.Field("inspPlayAgainButton", &R::inspPlayAgainButton);
        type.Field("inspCupPosition", &R::inspCupPosition);
        type.Field("inspTripleOfferContainer", &R::inspTripleOfferContainer);
        type.Field("unclaimedChestTokensText", &R::unclaimedChestTokensText);
    }

private:
    // Shows beside the crate points won how many the tank still holds, or when it fills again.
    void ShowTank();

    std::function<void()> _onDisplay;
    bool _tellsTank = false;  // true after a race for trophies, except for a newcomer, whose tank is always full
};

}  // namespace vexa
