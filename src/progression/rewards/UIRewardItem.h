#pragma once

#include "backend/Rewards.h"
#include "core/widgets/ProgressBar.h"
#include "core/widgets/UICollectionItem.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"

namespace vexa {

// A tile with one reward: its name, its picture and its amount. A card also shows its rarity.
class UIRewardItem : public UICollectionItem {
public:
    Ref<Image> Icon;
    Ref<Text> Amount;
    Ref<Text> Name;
    Ref<Text> Note;         // a line below the name, which the page may fill
    Ref<Image> Stars;       // the rarity of a card
    Ref<ProgressBar> Goal;  // shown by ShowCrate and ShowGoal
    RewardDataDTO Reward;

    void Fill(const RewardDataDTO& reward);
    void Show(float delay) override;
    // For a reward of crate points: shows how full the player's silver crate is, now that he has got them.
    void ShowCrate();
    // Shows how far the player is on the way to a goal for which he collects rewards like this one. `text` stands on
    // the bar.
    void ShowGoal(int current, int needed, const std::string& text);

    // The sprite that stands for a reward of any kind.
    static std::string PictureOf(const RewardDataDTO& reward);
    // The amount as the player reads it: "1,200" for coins, "x3" for crates. Empty for a car, a league or a rank.
    static std::string AmountOf(const RewardDataDTO& reward);
    static std::string NameOf(const RewardDataDTO& reward);

    static void Describe(auto& type) {
        type.Field("Icon", &UIRewardItem::Icon);
        type.Field("Amount", &UIRewardItem::Amount);
        type.Field("Name", &UIRewardItem::Name);
        type.Field("Note", &UIRewardItem::Note);
        type.Field("Stars", &UIRewardItem::Stars);
        type.Field("Goal", &UIRewardItem::Goal);
    }
};

}  // namespace vexa
