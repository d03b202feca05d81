#pragma once

#include "backend/Rewards.h"
#include "core/popups/PopUpManager.h"

namespace vexa {

class UIRewardItem;

struct PopupBonusRewardContent : PopupBaseContent {
    RewardDataDTO Reward;
};

// Offers the player a reward after a race, if he watches an advertisement. A VIP gets it without one. When the player
// doesn't answer, the popup closes after a while.
class PopupBonusRewardNotification : public PopupBase {
public:
    Ref<UIRewardItem> inspUIRewardItem;
    Ref<Object> inspNoThanksButton, inspWatchButton, inspVIPOpenButton;
    Ref<Text> inspTimeLeftLabel;

    void Initialize(PopupBaseContent& content) override;
    void OnOpenPopup(PopUpManager& manager) override;
    void OnOkClicked();  // plays the advertisement
    void OnCancelClicked();
    void ClaimRewards();  // after the advertisement, or at once for a VIP

    static void Describe(auto& type) {
        using P = PopupBonusRewardNotification;
        PopupBase::Describe(type);
        type.Field("inspUIRewardItem", &P::inspUIRewardItem);
        type.Field("inspNoThanksButton", &P::inspNoThanksButton);
        type.Field("inspWatchButton", &P::inspWatchButton);
        type.Field("inspVIPOpenButton", &P::inspVIPOpenButton);
        type.Field("inspTimeLeftLabel", &P::inspTimeLeftLabel);
    }

private:
    Routine CountDown(int seconds);

    RoutineHandle _countdown;
};

// Shows the offer. It does nothing while the player has tutorials to finish, or while another bonus offer waits for its
// turn.
void ShowPopupBonusOffer(const RewardDataDTO& reward, PopupPriority priority = PopupPriority::Default);

}  // namespace vexa
