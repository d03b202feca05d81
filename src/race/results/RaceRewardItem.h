#pragma once

#include "backend/Rewards.h"
#include "core/widgets/UICollectionItem.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"

namespace vexa {

// One reward of a cup: its picture and its amount.
class RaceRewardItem : public UICollectionItem {
public:
    Ref<Image> Icon;
    Ref<Text> Amount;
    RewardDataDTO Reward;

    void Fill(const RewardDataDTO& reward);
    void Show(float delay) override;

    static void Describe(auto& type) {
        type.Field("Icon", &RaceRewardItem::Icon);
        type.Field("Amount", &RaceRewardItem::Amount);
    }
};

}  // namespace vexa
