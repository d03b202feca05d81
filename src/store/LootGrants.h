#pragma once

#include "gamedata/InventoryCardData.h"
#include "player/DropGenerator.h"
#include "player/record/PlayerWalletManager.h"

namespace vexa {

// What the player has just got, for the screen that shows it.
struct Loot {
    std::vector<CurrencyDrop> Currencies;
    std::vector<std::shared_ptr<InventoryCardData>> Cards;
    // Pictures of a new rank, or of a new league, its first car and the car's parts. What they show isn't given here.
    std::vector<Sprite> Pictures;
    std::string Title, News;  // the name of a new rank, and what the rank brings
    Sprite ChestIcon;         // of the first chest that the loot came out of
    // The name by which the player's record remembers a reward that can be had only once. So the reward counts once,
    // even if two devices of the player have taken it. Empty for other rewards.
    std::string Claim;
    // Cards that were held back, one of each chest, because only VIP players get them.
    std::vector<std::shared_ptr<InventoryCardData>> VipCards;
};

// What a chest holds. It is chosen before the chest is paid for, because ChooseContent throws for a chest that can't be
// opened.
struct ChestContent {
    const ChestAssetData* Chest;
    std::vector<DropCardStack> Cards;
    std::vector<CurrencyDrop> Currencies;
};
ChestContent ChooseContent(const ChestAssetData& chest);

// Takes a chest that the player owns, and gives him its content. Both are saved together: if the game ends on the way,
// either the chest is still there or its content is.
Loot OpenOwnedChest(LootBoxType boxType);
// The first half of OpenOwnedChest: the chest leaves its counter or slot, and nothing is saved yet. Throws
// std::logic_error, with nothing changed, when the player has none.
const ChestAssetData& TakeOwnedChest(LootBoxType boxType);
// Opens a chest from the catalog, and gives the player its content. If the chest has a price, the caller has already
// taken the price from the wallet without saving: the payment and the content are saved together here. `claim` is as in
// Loot.
Loot OpenChest(const ChestContent& content, const std::string& claim = "");
// Calls ChooseContent, and then the OpenChest above.
Loot OpenChest(const ChestAssetData& chest);
// A new player's first cup ends with a chest of its own. It is due until he has opened it.
bool IsWelcomeChestDue();
Loot OpenWelcomeChest();
// Gives the rewards of reward tracks, events and messages, and saves. When a reward is a chest, its amount says how
// many such chests are opened. `source` labels where the rewards come from, as in
// Constants::RESOURCE_ITEM_TYPE_CAREERPATH.
Loot GiveRewards(const std::vector<RewardDataDTO>& rewards, std::string_view source);
// Gives the player a card that was held back until he became a VIP.
void GiveVipCard(const std::shared_ptr<InventoryCardData>& card);

// What the player gains by a stack of cards that was just added to his inventory.
struct CardGain {
    bool IsNew = false;       // the first of its kind
    bool UnlocksCar = false;  // with it the car can be driven
};
CardGain GainOf(const InventoryCardData& stack);

}  // namespace vexa
