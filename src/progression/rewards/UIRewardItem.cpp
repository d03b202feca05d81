#include "progression/rewards/UIRewardItem.h"

#include "core/sound/SoundManager.h"
#include "core/values/FormattingExtensions.h"
#include "engine/ui/motion/Tween.h"
#include "gamedata/MasterCatalog.h"

namespace vexa {

static RegisterComponent<UIRewardItem> registered("UIRewardItem");

Sprite UIRewardItem::PictureOf(const RewardDataDTO& reward) {
    const SpriteCatalog& sprites = MasterCatalog::SpriteCatalog();
    if (reward.RewardType == RewardType::SilverChestPoints) return sprites.ChestPointsIcon;
    if (reward.RewardType == RewardType::EventMilestonePoints) return sprites.MilestonePointIcon;
    if (reward.RewardType == RewardType::RewardTrackUnlock) return sprites.GetRank(reward.Rank).BaseSprite;
    return MasterCatalog::GetRewardIcon(reward.Id, reward.RewardType);
}

std::string UIRewardItem::AmountOf(const RewardDataDTO& reward) {
    switch (reward.RewardType) {
        case RewardType::Car:
        case RewardType::LeagueUnlock:
        case RewardType::RewardTrackUnlock:
            return "";
        case RewardType::Currency:
        case RewardType::Trophies:
        case RewardType::SilverChestPoints:
        case RewardType::EventMilestonePoints:
            return ToMoneyFormat(reward.Amount);
        default:
            return ToUnitAmountFormat(reward.Amount);
    }
}

void UIRewardItem::Fill(const RewardDataDTO& reward) {
    Reward = reward;
    Icon->Sprite = PictureOf(reward);
    Amount->Value = AmountOf(reward);
}

void UIRewardItem::Show(float delay) {
    UICollectionItem::Show(delay);
    Scale(Owner(), 1, 0.3f).From(Vector3::One * 0.4f).SetEase(Ease::OutBack).SetDelay(delay);
    Tween::Count(0, Reward.Amount, 0.6f,
                 [this](std::int64_t now) {
                     RewardDataDTO counted = Reward;
                     counted.Amount = static_cast<int>(now);
                     Amount->Value = AmountOf(counted);
                 })
        .SetTarget(Amount.Get())
        .SetDelay(delay);
    After(delay, [] { SoundManager::PlayUISoundWithDuplicates("UI_main_card_flip"); });
}

}  // namespace vexa
