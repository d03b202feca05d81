#pragma once

#include "backend/Rewards.h"
#include "core/popups/PopUpManager.h"

namespace vexa {

class UICollection;

struct PopupLoginRewardContent : PopupBaseContent {
    std::vector<RewardDataDTO> Rewards;
};

// What the login of this day brings, by itself: the calendar gives it.
class PopUpLoginReward : public PopupBase {
public:
    Ref<UICollection> RewardContainer;
    std::string inspItemPrefab = "widgets/rewards/reward-item";

    void Initialize(PopupBaseContent& content) override;
    void ClearUI() override;
    void Deactivate() override;

    // For rewards that are gone: their pictures are black, their texts hidden.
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
