#pragma once

#include "backend/Rewards.h"
#include "core/popups/PopUpManager.h"

namespace vexa {

class UICollection;

struct PopupLoginRewardContent : PopupBaseContent {
    std::vector<RewardDataDTO> Rewards;
};

// Only shows what today's login brings: the calendar gives it.
class PopUpLoginReward : public PopupBase {
public:
    Ref<UICollection> RewardContainer;
    std::string inspItemPrefab = "widgets/rewards/reward-item";

    void Initialize(PopupBaseContent& content) override;
    void ClearUI() override;
    void Deactivate() override;

    // Blackens the pictures of a reward that is gone, and hides its texts.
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
