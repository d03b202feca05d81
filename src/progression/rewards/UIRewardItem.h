#pragma once

#include "backend/Rewards.h"
#include "core/widgets/UICollectionItem.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"

namespace vexa {

// A tile with one reward: its picture and its amount.
class UIRewardItem : public UICollectionItem {
public:
    Ref<Image> Icon;
    Ref<Text> Amount;
    RewardDataDTO Reward;

    void Fill(const RewardDataDTO& reward);
    void Show(float delay) override;

    // A sprite, for any kind of reward.
    static std::string PictureOf(const RewardDataDTO& reward);
    // "1,200" coins, "x3" crates; empty for what there is only one of.
    static std::string AmountOf(const RewardDataDTO& reward);

    static void Describe(auto& type) {
        type.Field("Icon", &UIRewardItem::Icon);
        type.Field("Amount", &UIRewardItem::Amount);
    }
};

}  // namespace vexa
