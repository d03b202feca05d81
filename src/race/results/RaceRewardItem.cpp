/*
 * Presents one reward as a tile. Fill stores the reward and sets its picture and text; Show then
 * animates the tile in and counts up to the stored amount, so Fill has to come first.
 */
#include "race/results/RaceRewardItem.h"

#include "core/sound/SoundManager.h"
#include "engine/ui/motion/Tween.h"
#include "gamedata/MasterCatalog.h"

namespace vexa {

static RegisterComponent<RaceRewardItem> registered("RaceRewardItem");

// Two kinds of points have fixed icons; other rewards are looked up by id and type.
static std::string PictureOf(const RewardDataDTO& reward) {
    const SpriteCatalog& sprites = MasterCatalog::SpriteCatalog();
    if (reward.RewardType == RewardType::SilverChestPoints) return sprites.ChestPointsIcon;
    if (reward.RewardType == RewardType::EventMilestonePoints) return sprites.MilestonePointIcon;
    return MasterCatalog::GetRewardIcon(reward.Id, reward.RewardType);
}

void RaceRewardItem::Fill(const RewardDataDTO& reward) {
    Reward = reward;
    Icon->Sprite = PictureOf(reward);
    Amount->Value = "+" + std::to_string(reward.Amount);
}

void RaceRewardItem::Show(float delay) {
    UICollectionItem::Show(delay);
    // Grows from 0.4 of full size, and starts after the same delay as the sound and the count.
    Scale(Owner(), 1, 0.3f).From(Vector3::One * 0.4f).SetEase(Ease::OutBack).SetDelay(delay);
    After(delay, [] { SoundManager::PlayUISoundWithDuplicates("UI_main_card_flip"); });
    CountText(*Amount, 0, Reward.Amount, 0.6f).SetDelay(delay);
}

}  // namespace vexa
