/*
 * Works out the cost of a card's next level and carries out the purchase. LevelUp takes one quote
 * from Of and keeps to it, since a new quote would differ once the level has risen. Payment comes
 * first, then experience and statistics, and the save comes last so that it covers them all.
 */
#include "garage/CardUpgrade.h"

#include "core/ports/Teams.h"
#include "core/values/Constants.h"
#include "core/values/Gval.h"
#include "gamedata/CardDataCalculator.h"
#include "gamedata/RacingLeague.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerWalletManager.h"
#include "player/record/RewardTracks.h"
#include "player/record/StatsManager.h"
#include "player/saving/ServicesController.h"
#include "progression/PlayerProgressionManager.h"

namespace vexa {

CardUpgrade CardUpgrade::Of(const InventoryCardData& card) {
    CardUpgrade step;
    step.IsMaxed = card.IsMaxed() || !card.BaseData();  // a card that the catalog lacks has no BaseData
    // Price and RequiredAmount stay 0 here, but CanAfford stays false, so LevelUp refuses the card
    // instead of raising it for nothing.
    if (step.IsMaxed) return step;
    step.RequiredAmount = CardDataCalculator().GetRequiredAmountForNextLevel(card.StatLevel);
    step.Price = card.UpgradePrice();
    step.HasCards = card.Amount >= step.RequiredAmount;
    // With 7 cards where 5 are needed, but 60 coins for a price of 100, HasCards is true and
    // CanAfford is false.
    step.CanAfford = step.HasCards && PlayerWalletManager::Instance().CanAfford(Gval::CURRENCY_SOFT, step.Price);
    return step;
}

bool CardUpgrade::LevelUp(InventoryCardData& card) {
    const CardUpgrade step = Of(card);
    if (!step.CanAfford) return false;
    // Noted as a claim: when the player buys the same level on two devices, he pays for it once.
    if (const auto& tracks = PlayerData::Self->RewardTracks) {
        // Built before the level rises: a step from level 3 to 4 is noted under the card's id and
        // 3.
        const std::string claim = card.Id + " " + std::to_string(card.StatLevel);
        tracks->NoteClaim(claim, std::string(Gval::CURRENCY_SOFT), -step.Price);
        tracks->NoteClaim(claim, card.Id, -step.RequiredAmount);
    }
    PlayerWalletManager::Instance().DecrementBy(Gval::CURRENCY_SOFT, step.Price, SaveLater,
                                                Constants::RESOURCE_ITEM_TYPE_CARDUPGRADE, card.Id);
    card.Amount -= step.RequiredAmount;
    ++card.StatLevel;
    card.UpdateSpec();
    // Not null here, because Of leaves CanAfford false for a card without BaseData.
    const CardAssetData& asset = *card.BaseData();
    PlayerProgressionManager::Instance().IncrementPlayerExp(asset.RarityId(), card.StatLevel);
    StatsManager& stats = StatsManager::Instance();
    stats.Count(StatIds::CARDS_LEVELED_UP);
    if (asset.League) {
        LeagueStat upgraded(asset.League->StatId);
        if (asset.Type == CarPartType::Car)
            upgraded.CarsUpgraded = 1;
        else
            upgraded.PartsUpgraded = 1;
        stats.UpdateStat(upgraded);
    }
    Ask<Teams>().SendTeamBoardProgress();
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
    return true;
}

}  // namespace vexa
