#pragma once

#include "backend/Rewards.h"
#include "core/popups/PopUpManager.h"

namespace vexa {

class UICollection;

struct PopupLoginRewardContent : PopupBaseContent {
    std::vector<RewardDataDTO> Rewards;
};

// Shows the rewards for today's login. The player gets them elsewhere, from the login calendar.
class PopUpLoginReward : public PopupBase {
public:
    Ref<UICollection> RewardContainer;
    std::string inspItemPrefab = "widgets/rewards/reward-item";

    void Initialize(PopupBaseContent& content) override;
    void ClearUI() override;
    void Deactivate() override;

    // Blackens the pictures of a reward's item, and hides its texts. The popup itself doesn't use it.
    static void SetAllObjectChildsDark(Object& item);

    static void Describe(auto& type) {
        PopupBase::Describe(type);
        type.Field("RewardContainer", &PopUpLoginReward::RewardContainer);
        type.Field("inspItemPrefab", &PopUpLoginReward::inspItemPrefab);
    }
};

void ShowLoginRewardPopUp(std::vector<RewardDataDTO> rewards, PopupPriority priority = PopupPriority::Default,
                          bool maskClosesPopup = true);

}  // namespace vexa
