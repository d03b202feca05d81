#include "store/LootGrants.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <stdexcept>

#include "backend/GameConfig.h"
#include "career/RankNews.h"
#include "core/values/Constants.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/ItemConversions.h"
#include "player/record/PlayerWalletManager.h"
#include "player/record/RewardTracks.h"
#include "player/record/StatsManager.h"
#include "player/record/UIUpdateManager.h"
#include "player/saving/ServicesController.h"

namespace vexa {

static std::string_view SourceOf(ChestTypes type) {
    switch (type) {
        case ChestTypes::Free:
            return Constants::RESOURCE_ITEM_TYPE_FREECHEST;
        case ChestTypes::Premium:
            return Constants::RESOURCE_ITEM_TYPE_PREMIUMCHEST;
        case ChestTypes::Bundle:
            return Constants::RESOURCE_ITEM_TYPE_STOREBUNDLE;
        default:
            return Constants::RESOURCE_ITEM_TYPE_CUPCHEST;
    }
}

// Notes in the player's record what a reward has brought. `claim` is the reward's name there. If two of the player's
// devices have taken the same reward, it then counts only once. Without a claim, nothing is noted.
static void Note(const std::string& claim, const std::string& what, int amount) {
    if (PlayerData::Self->RewardTracks) PlayerData::Self->RewardTracks->NoteClaim(claim, what, amount);
}

static void AddCard(Loot& loot, std::shared_ptr<InventoryCardData> card) {
    if (card->Id.empty()) return;
    Note(loot.Claim, card->Id, card->Amount);
    // The inventory gets a stack of its own, whose amount may grow. The loot's stack goes on showing what was gained.
    PlayerData::Self->Inventory.AddCard(ConvertToInventoryStack(
        {card->Id, card->Amount, card->BaseData() ? card->BaseData()->Type : CarPartType::Car}));
    loot.Cards.push_back(std::move(card));
}

static void AddMoney(Loot& loot, const CurrencyDrop& money, std::string_view source, const std::string& itemId) {
    PlayerWalletManager::Instance().IncrementBy(money.Id, money.Amount, SaveLater, source, itemId);
    Note(loot.Claim, money.Id, money.Amount);
    loot.Currencies.push_back(money);
}

ChestContent ChooseContent(const ChestAssetData& chest) {
    const DropGenerator generator;
    return {&chest, generator.GenerateChestContent(chest), generator.GetCurrencyDrops(chest)};
}

static void AddChest(Loot& loot, const ChestContent& content) {
    const ChestAssetData& chest = *content.Chest;
    if (loot.ChestIcon.empty()) loot.ChestIcon = chest.Icon;
    // The counters of coins and gems on the screen wait until the player has seen the loot.
    UIUpdateManager::Instance().HoldCurrencies();
    for (const CurrencyDrop& currency : content.Currencies)
        if (currency.Amount > 0) AddMoney(loot, currency, SourceOf(chest.ChestType), chest.Id);
    for (const DropCardStack& stack : content.Cards) {
        const auto card = ConvertToInventoryStack(stack);
        if (stack.OnlyForVIP && !PlayerData::Self->Profile.IsVIP)
            loot.VipCards.push_back(card);
        else
            AddCard(loot, card);
    }
}

static void SaveLoot() { ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self); }

Loot OpenChest(const ChestContent& content, const std::string& claim) {
    Loot loot;
    loot.Claim = claim;
    AddChest(loot, content);
    SaveLoot();
    return loot;
}

Loot OpenChest(const ChestAssetData& chest) { return OpenChest(ChooseContent(chest)); }

bool IsWelcomeChestDue() {
    const StatsManager& stats = StatsManager::Instance();
    return stats.IsCompleted(StatIds::TUTORIAL_CUP_COMPLETE) &&
           !stats.IsCompleted(StatIds::TUTORIAL_CHEST_OPENING_COMPLETE);
}

static constexpr const char* WelcomeChest = "tc1";

Loot OpenWelcomeChest() {
    const ChestContent content = ChooseContent(MasterCatalog::GetChest(WelcomeChest));
    StatsManager::Instance().Complete(StatIds::TUTORIAL_CHEST_OPENING_COMPLETE);
    StatsManager::Instance().Complete(StatIds::ALL_TUTORIALS_COMPLETE);  // opening this chest is the last lesson
    return OpenChest(content, WelcomeChest);
}

static const ChestAssetData& OwnedChestAsset(LootBoxType boxType) {
    return MasterCatalog::GetChest(boxType == LootBoxType::Silver ? "dcSilver"
                                   : boxType == LootBoxType::Gold ? "dcGold"
                                                                  : "fcDaily");
}

const ChestAssetData& TakeOwnedChest(LootBoxType boxType) {
    PlayerWalletManager& wallet = PlayerWalletManager::Instance();
    LootBoxData& box = PlayerData::Self->Wallet.LootBoxData;
    LootBoxData& shown = PlayerData::Self->Wallet.LootBoxDataDisplayValues;
    if (boxType == LootBoxType::Silver && box.SilverChestsUnlocked > 0) {
        shown.SilverChestsUnlocked = --box.SilverChestsUnlocked;
        shown.SilverChestPoints = box.SilverChestPoints;
        // Each opened silver chest brings a point towards the next golden chest. The slot of the golden chest shows the
        // old number of points until an icon has flown there from the slot of the silver chests.
        shown.GoldChestPoints = box.GoldChestPoints;
        ++box.GoldChestPoints;
        shown.GoldChestsUnlocked = box.GoldChestsUnlocked;
        // Despite its name, AddLootBox only makes a golden chest if there are enough points for one.
        wallet.AddLootBox(LootBoxType::Gold);
        StatsManager::Instance().Count(StatIds::DROP_CHESTS_OPENED);  // counts only silver ones
        return OwnedChestAsset(boxType);
    }
    if (boxType == LootBoxType::Gold && box.GoldChestsUnlocked > 0) {
        shown.GoldChestsUnlocked = --box.GoldChestsUnlocked;
        shown.GoldChestPoints = box.GoldChestPoints;
        return OwnedChestAsset(boxType);
    }
    if (boxType == LootBoxType::Free && wallet.FreeChestIsReady()) {
        wallet.ResetFreeLootBox();
        StatsManager::Instance().Count(StatIds::FREE_CHESTS_OPENED);
        return OwnedChestAsset(boxType);
    }
    throw std::logic_error("The player has no such chest to open");
}

Loot OpenOwnedChest(LootBoxType boxType) {
    const ChestContent content = ChooseContent(OwnedChestAsset(boxType));
    const std::string& chest = content.Chest->Id;
    const bool isFree = boxType == LootBoxType::Free;
    std::string claim;  // the same on two devices that open the same chest
    if (isFree)
        claim = chest + " " + std::to_string(PlayerData::Self->Wallet.FreeLootBox.ReadyTime);
    else if (const auto& tracks = PlayerData::Self->RewardTracks)
        claim = tracks->NextClaim(chest);
    TakeOwnedChest(boxType);
    if (!isFree) Note(claim, chest, -1);  // the player has one such chest less
    return OpenChest(content, claim);
}

// How many cards of a league drop at once, by rarity; the number grows with the player's level.
static int LeagueCardAmount(RarityId rarity) {
    static constexpr std::array base{10.0, 3.0, 1.0, 1.0};  // from Common to Legendary
    static constexpr std::array growth{0.22, 0.29, 0.29, 0.0};
    const auto i = static_cast<std::size_t>(rarity);
    return static_cast<int>(std::floor((growth[i] * (PlayerData::Self->Progression.Level - 1) + 1) * base[i]));
}

static void Give(Loot& loot, const RewardDataDTO& reward, std::string_view source) {
    const DropGenerator generator;
    switch (reward.RewardType) {
        case RewardType::Chest:
            for (int i = 0; i < reward.Amount; ++i) AddChest(loot, ChooseContent(MasterCatalog::GetChest(reward.Id)));
            break;
        case RewardType::Currency:
            AddMoney(loot, {reward.Id, reward.Amount}, source, reward.Id + std::to_string(reward.Amount));
            break;
        case RewardType::Car:
        case RewardType::Part:
        case RewardType::CardDrop:
            if (const CardAssetData* card = MasterCatalog::FindCard(reward.Id))
                AddCard(loot, ConvertToInventoryStack({reward.Id, reward.Amount, card->Type}));
            break;
        case RewardType::CommonCard:
        case RewardType::RareCard:
        case RewardType::EpicCard:
        case RewardType::LegendaryCard: {
            constexpr bool overrideEmptyPools = true;  // another rarity, when the player has all cards of this one
            AddCard(loot, ConvertToInventoryStack(generator.DropCardStack(MasterCatalog::RarityOf(reward.RewardType),
                                                                          reward.Amount, overrideEmptyPools)));
            break;
        }
        case RewardType::LeagueCardDrop: {
            const std::string& league = reward.Id;
            const RarityId rarity = generator.DropRarity(GameConfig::Economy.GeneralRarityWeights);
            AddCard(loot, ConvertToInventoryStack(generator.DropCardStack(league, LeagueCardAmount(rarity), rarity)));
            break;
        }
        case RewardType::LeagueUnlock: {
            // What the player finds in the league is shown, not given.
            const RacingLeague& league = MasterCatalog::GetLeague(reward.Id);
            loot.Pictures.push_back(league.IconInLeagueSelect);
            loot.Pictures.push_back(league.DefaultLeagueBuild.Car->BaseData()->CardIcon);
            for (const auto& part : league.DefaultLeagueBuild.Parts)
                loot.Pictures.push_back(part->BaseData()->CardIcon);
            break;
        }
        case RewardType::RewardTrackUnlock: {
            const RankAssetData& rank = MasterCatalog::SpriteCatalog().GetRank(reward.Rank);
            loot.Pictures.push_back(rank.BaseSprite);
            loot.Title = rank.FullName();
            loot.News = NewsOfRank(reward.Rank);
            break;
        }
        default:
            break;  // granted elsewhere
    }
}

Loot GiveRewards(const std::vector<RewardDataDTO>& rewards, std::string_view source) {
    Loot loot;
    for (const RewardDataDTO& reward : rewards) {
        loot.Claim = reward.Claim;  // under this name, the record notes what the reward brings
        try {
            Give(loot, reward, source);
        } catch (const std::exception& error) {
            // When one reward can't be given, the player still gets the others.
            LogError("Reward " + reward.Id + ": " + error.what());
        }
    }
    SaveLoot();
    return loot;
}

void GiveVipCard(const std::shared_ptr<InventoryCardData>& card) {
    Loot unseen;  // AddCard needs one, but no screen shows it
    AddCard(unseen, card);
    SaveLoot();
}

CardGain GainOf(const InventoryCardData& stack) {
    const auto owned = PlayerData::Self->Inventory.GetCardIfItExists(stack.Id);
    const CardAssetData* asset = stack.BaseData();
    // A card above level 1 isn't new, even if the player had none left: he has used up others to raise its level.
    const bool wasKnown = owned && owned->StatLevel > 1;
    if (!owned || !asset || asset->Type == CarPartType::Cosmetic || wasKnown) return {};
    const int before = owned->Amount - stack.Amount;  // the stack is in the inventory already
    constexpr int enough = InventoryCarData::CardsToUnlock;
    return {.IsNew = before <= 0,
            .UnlocksCar = asset->Type == CarPartType::Car && before < enough && owned->Amount >= enough};
}

}  // namespace vexa
