#pragma once

#include "gamedata/InventoryCardData.h"
#include "player/DropGenerator.h"
#include "player/PlayerWalletManager.h"

namespace vexa {

// What the player has just got, for the screen that shows it.
struct Loot {
    std::vector<CurrencyDrop> Currencies;
    std::vector<std::shared_ptr<InventoryCardData>> Cards;
    std::vector<Sprite> Pictures;
    // Held back: only VIP players get it.
    std::shared_ptr<InventoryCardData> VipCard;
};

// The owned chest leaves the counters or the free slot, and its content goes to the player. All of it is saved
// together: whatever is interrupted, the chest is still there or its content is.
Loot OpenOwnedChest(LootBoxType boxType);
// One from the catalog, that the caller has taken payment for.
Loot OpenChest(const ChestAssetData& chest);
// Rewards of tracks, events and messages; chests among them are opened as often as they say.
Loot GiveRewards(const std::vector<RewardDataDTO>& rewards, std::string_view itemType);

}  // namespace vexa
