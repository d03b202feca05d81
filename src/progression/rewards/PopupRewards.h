#pragma once

#include "backend/Rewards.h"
#include "core/popups/PopUpManager.h"

namespace vexa {

class UICollection;

struct PopupRewardsContent : PopupBaseContent {
    std::vector<RewardDataDTO> Rewards;
    std::function<void()> OnClosed;
};

// Shows rewards one after the other, a tile each. They are the player's already.
class PopupRewards : public PopupBase {
public:
    std::string inspUIRewardItem = "widgets/rewards/reward-item";
    Ref<UICollection> inspUIRewardItemCollection;
    Ref<Object> inspOkButton;

    void Initialize(PopupBaseContent& content) override;
    void OnOpenPopup(PopUpManager& manager) override;
    void ClearUI() override;
    void Deactivate() override;

    static void Describe(auto& type) {
        PopupBase::Describe(type);
        type.Field("inspUIRewardItem", &PopupRewards::inspUIRewardItem);
        type.Field("inspUIRewardItemCollection", &PopupRewards::inspUIRewardItemCollection);
        type.Field("inspOkButton", &PopupRewards::inspOkButton);
    }

private:
    Routine DisplayRewards();

    std::function<void()> _onClosed;
};

// Only shows the rewards: `ShowRewards` in the store also gives them. False when the loaded interface has no popups.
bool ShowPopupRewards(std::vector<RewardDataDTO> rewards, std::function<void()> onClosed = {},
                      PopupPriority priority = PopupPriority::Default);

}  // namespace vexa
