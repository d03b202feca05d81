/*
 * Turns a reward into what a tile shows. The static functions choose picture, amount and name by
 * the reward's type, and Fill stores the reward and puts all three on the tile. Show and ShowCrate
 * read that stored reward, so Fill must come before them. Show brings the tile in while its amount
 * counts up, and ShowCrate works out a crate's progress and passes it to ShowGoal, which draws the
 * bar.
 */
#include "progression/rewards/UIRewardItem.h"

#include "core/sound/SoundManager.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "engine/base/Localization.h"
#include "engine/ui/motion/Tween.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"

namespace vexa {

static RegisterComponent<UIRewardItem> registered("UIRewardItem");

// The type is checked before the id: points and ranks take their sprites straight from the sprite
// catalog, and only the other kinds are looked up by id.
std::string UIRewardItem::PictureOf(const RewardDataDTO& reward) {
    const SpriteCatalog& sprites = MasterCatalog::SpriteCatalog();
    if (reward.RewardType == RewardType::SilverChestPoints) return sprites.ChestPointsIcon;
    if (reward.RewardType == RewardType::EventMilestonePoints) return sprites.MilestonePointIcon;
    const bool isRank = reward.RewardType == RewardType::RewardTrackUnlock;
    if (isRank) return sprites.GetRank(reward.Rank).BaseSprite;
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
            return ToMoneyFormat(reward.Amount);  // "1,200"
        default:
            return ToUnitAmountFormat(reward.Amount);  // "x3"
    }
}

std::string UIRewardItem::NameOf(const RewardDataDTO& reward) {
    switch (reward.RewardType) {
        case RewardType::Car:
        case RewardType::CardDrop:
            // FindCard can return null for an id it doesn't know; the name then stays empty.
            if (const CardAssetData* card = MasterCatalog::FindCard(reward.Id)) return card->Name();
            return "";
        case RewardType::Chest:
            return MasterCatalog::GetChest(reward.Id).Name();
        case RewardType::LeagueUnlock:
            return MasterCatalog::GetLeague(reward.Id).Name();
        case RewardType::Currency:
            // The currency's id is the last part of the translation key, so "SC" is looked up as
            // "General/Rewards/SC". A new currency needs a text under such a key.
            return Localization::Translate("General/Rewards/" + reward.Id);
        case RewardType::RewardTrackUnlock:
            return MasterCatalog::SpriteCatalog().GetRank(reward.Rank).FullName();
        case RewardType::Trophies:
            return Localization::Translate("General/Rewards/Trophies");
        case RewardType::SilverChestPoints:
            return Localization::Translate("General/Rewards/Crate Points");
        case RewardType::EventMilestonePoints:
            return Localization::Translate("General/Rewards/Challenge Points");
        default:  // random cards of one rarity, named after that rarity
            return MasterCatalog::GetRarity(MasterCatalog::RarityOf(reward.RewardType)).Name();
    }
}

void UIRewardItem::Fill(const RewardDataDTO& reward) {
    Reward = reward;
    Name->Value = NameOf(reward);
    // Only a CardDrop gets the look of its rarity. A Car takes its name from the card catalog too,
    // but shows no stars.
    const CardAssetData* card =
        reward.RewardType == RewardType::CardDrop ? MasterCatalog::FindCard(reward.Id) : nullptr;
    Stars->Owner().SetActive(card != nullptr);
    if (card) {
        Owner().Get<Image>()->Sprite = card->Rarity->CardIcon;
        Stars->Sprite = card->Rarity->Stars;
    }
    Icon->Sprite = PictureOf(reward);
    Amount->Value = AmountOf(reward);
}

void UIRewardItem::ShowCrate() {
    const int points = PlayerData::Self->Wallet.LootBoxData.SilverChestPoints;
    const int full = Gval::chestPointsPerSilverChest;
    // The reward's points are already in the wallet. If the crate now has fewer points than the reward brought, the
    // reward has filled a crate and begun the next one.
    const bool hasFilledCrate = points < Reward.Amount;
    // Suppose a crate took 10 points. With 8 before and a reward of 5, the wallet now holds 3, and
    // 3 < 5 shows the full crate. With 2 before, it holds 7, and the bar shows 7/10.
    if (hasFilledCrate)
        ShowGoal(full, full, Localization::Translate("General/Rewards/Crate Full"));
    else
        ShowGoal(points, full, std::to_string(points) + "/" + std::to_string(full));
}

void UIRewardItem::ShowGoal(int current, int needed, const std::string& text) {
    Goal->Owner().SetActive(true);
    // Returning here also keeps a goal of 0 away from the division below. Otherwise the bar gets a
    // fraction: 3 of 12 fills it to 0.25.
    if (current >= needed) return Goal->SetMaxedProgression(text);
    Goal->SetProgressionInstantWithBarTextOnly(static_cast<float>(current) / static_cast<float>(needed), text);
}

void UIRewardItem::Show(float delay) {
    UICollectionItem::Show(delay);
    Scale(Owner(), 1, 0.3f).From(Vector3::One * 0.4f).SetEase(Ease::OutBack).SetDelay(delay);
    Tween::Count(0, Reward.Amount, 0.6f,
                 [this](std::int64_t now) {
                     // The count runs on a copy, so Reward keeps its full amount for ShowCrate.
                     // AmountOf gives each passing number the same form as the final one: "x1" and
                     // "x2" on the way to "x3", and still nothing for a car.
                     RewardDataDTO counted = Reward;
                     counted.Amount = static_cast<int>(now);
                     Amount->Value = AmountOf(counted);
                 })
        .SetTarget(Amount.Get())
        .SetDelay(delay);
    // Waits as long as the two tweens above, so the sound falls together with the start of the
    // tile's movement.
    After(delay, [] { SoundManager::PlayUISoundWithDuplicates("UI_main_card_flip"); });
}

}  // namespace vexa
