#pragma once

#include "core/ports/Ads.h"
#include "core/widgets/UICollection.h"
#include "engine/ui/text/Text.h"
#include "progression/rewards/UIRewardItem.h"

namespace vexa {

struct TripleOffer;

// What a finished cup pays, with the offer to triple some of it by watching an advertisement. Among the rewards are
// crate points. They come out of a tank, which fills again with time: while it is empty, races pay none.
class RaceRewardPanel : public Component {
public:
    std::string inspUIRewardItem;  // a template
    Ref<UICollection> inspUIRewardItemCollection;
    Ref<Object> inspExitButton, inspPlayAgainButton;
    Ref<Object> inspDoubleRewardsButton;  // no template has this button yet
    Ref<Text> inspCupPosition;
    Ref<Object> inspTripleOfferContainer;
    Ref<Text> unclaimedChestTokensText;  // tells when the tank fills again, if it was empty before the race

    // `position` is the player's place in the cup, from 1; 0 shows none. `onDisplay` runs when the rewards appear.
    void Initialize(int position, const std::vector<RewardDataDTO>& rewards, std::function<void()> onDisplay);
    void DisplayRewards();  // called by the panel's animation
    // Multiplies the event points, which count in the challenge of the featured car, and the crate points as far as the
    // tank allows. Both were paid once already, so this pays only the difference. Then it shows the new amounts.
    void MultiplyRewards(int multiplier);
    void OnMultiplyRewardsClicked();
    // Closes the offer; the rewards stay as they are.
    void OnMissOutMultiplyClicked();
    void OnRewardAdCallback(ShowResult result);
    void AllowContinue();  // shows the buttons that lead on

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
    void ShowOffer(const TripleOffer& offer);
    UIRewardItem* FindTile(RewardType type) const;  // null for a reward that the player hasn't won
    // Tells on the tile of the crate points how many points the tank still holds, or when it fills again. If the tank
    // was empty before the race, there is no such tile. Then unclaimedChestTokensText tells when the tank fills again.
    void ShowTank();

    std::function<void()> _onDisplay;
    // Whether ShowTank shows anything. It does after a race for trophies, if the player's tank can run empty at all.
    // Other races never pay crate points, and the tank of a player with few trophies is always kept full.
    bool _showsTank = false;
};

}  // namespace vexa
