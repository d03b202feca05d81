#include "store/StoreManager.h"

#include <algorithm>
#include <stdexcept>

#include "backend/GameConfig.h"
#include "core/values/Constants.h"
#include "core/values/Gval.h"
#include "core/values/TimeUtils.h"
#include "gamedata/MasterCatalog.h"
#include "player/DropGenerator.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerWalletManager.h"
#include "player/record/RewardTracks.h"
#include "player/record/StatsManager.h"
#include "player/saving/ServicesController.h"
#include "store/LootScreen.h"
#include "store/PlayerPrefsManager.h"

namespace vexa {

// The record counts the player's purchases under this name. By their number PlayerPrefsManager knows which of them were
// never saved.
static constexpr std::string_view Purchases = "ShopPurchases";

static int PurchaseCount() {
    const PlayerModifier* count = PlayerData::Self->Progression.GetModifier(Purchases);
    return count ? static_cast<int>(count->Value) : 0;
}

static void CountPurchase() {
    PlayerProgression& progression = PlayerData::Self->Progression;
    if (!progression.HasModifier(Purchases)) progression.AddModifier(Purchases, 0);
    progression.GetModifier(Purchases)->Value += 1;
}

static void Save() { ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self); }

StoreManager& StoreManager::Instance() {
    static StoreManager store;
    return store;
}

// An update of the game may have changed what a set holds since this device kept it.
static bool IsStillSold(const StoreProductSetData& kept, const StoreProductSetDTO& set) {
    return std::ranges::equal(kept.Products, set.Products, [](const StoreProductData& own, const StoreProductDTO& now) {
        const bool isDrawn = now.ProductId.empty();  // each day another card
        const bool isSame = isDrawn ? MasterCatalog::CardExists(own.ProductId) : own.ProductId == now.ProductId;
        return isSame && own.ProductType == now.ProductType;
    });
}

// The player's record counts the gifts that he takes: all his devices share one stock of them a day.
static bool IsCountedGift(const StoreProductSetData& set, const StoreProductData& product) {
    return set.ExpirationTime > 0 && product.BuyCurrencyId == Gval::CURRENCY_AD && PlayerData::Self->RewardTracks;
}

static std::string ClaimOf(const StoreProductSetData& set, const StoreProductData& gift) {
    return "gift " + gift.ProductId + " " + std::to_string(set.ExpirationTime) + " " +
           std::to_string(PlayerPrefsManager::RefreshCountForDailyDeals());
}

// Takes out the gifts that the player has taken on his other devices.
static void TakeOutGiftsOfOtherDevices(StoreProductSetData& set) {
    for (StoreProductData& product : set.Products)
        if (IsCountedGift(set, product)) {
            const int taken = PlayerData::Self->RewardTracks->LastClaim(ClaimOf(set, product));
            product.CurrentStock = std::min(product.CurrentStock, std::max(0, product.MaxStock - taken));
        }
}

LocalStoreCatalog& StoreManager::GetLocalStore() {
    PlayerPrefsManager::TakeBackWhatWasNotSaved(PurchaseCount());
    _store.ProductSets.clear();
    for (const StoreProductSetDTO& set : GameConfig::Shop.ProductSets) {
        const bool changesDaily = set.ExpirationTime > 0;
        if (!changesDaily) {
            _store.ProductSets.emplace_back(set);
            continue;
        }
        auto cached = PlayerPrefsManager::IsLocalStoreProductSetActive(set.Id);  // the set itself, if it is of today
        if (cached && IsStillSold(*cached, set)) {
            _store.ProductSets.push_back(std::move(*cached));
            continue;
        }
        PlayerPrefsManager::SetRefreshCountForDailyDeals(0);  // new deals: the price of exchanging them begins anew
        _store.ProductSets.push_back(DrawTodaysSet(set));
    }
    for (StoreProductSetData& set : _store.ProductSets) TakeOutGiftsOfOtherDevices(set);
    return _store;
}

StoreProductSetData* StoreManager::FindSet(const std::string& id) {
    const auto found = std::ranges::find(_store.ProductSets, id, &StoreProductSetData::Id);
    return found == _store.ProductSets.end() ? nullptr : &*found;
}

const StoreProductData* StoreManager::FindProduct(const std::string& setId, std::size_t index) {
    const StoreProductSetData* set = FindSet(setId);
    return set && index < set->Products.size() ? &set->Products[index] : nullptr;
}

int StoreManager::FreeProductCount() {
    const bool isVIP = PlayerData::Self->Profile.IsVIP;
    int count = 0;
    for (const StoreProductSetData& set : GetLocalStore().ProductSets)
        count += static_cast<int>(std::ranges::count_if(set.Products, [isVIP](const StoreProductData& product) {
            return product.BuyCurrencyId == Gval::CURRENCY_AD && !product.IsSoldOut() && !product.NeedsAd(isVIP);
        }));
    return count;
}

const StoreProductData* StoreManager::FindFirstOfType(ProductType type) {
    if (_store.ProductSets.empty()) GetLocalStore();  // lists them
    for (const StoreProductSetData& set : _store.ProductSets)
        for (const StoreProductData& product : set.Products)
            if (product.Type() == type && product.BuyCurrencyId == Gval::CURRENCY_HARD) return &product;
    return nullptr;
}

StoreProductSetData StoreManager::DrawTodaysSet(const StoreProductSetDTO& catalogSet) {
    StoreProductSetData set(catalogSet);
    set.ExpirationTime = TimeUtils::GetNextResetServerTime();
    for (StoreProductData& product : set.Products)
        if (product.IsCard() && product.ProductId.empty()) DrawCardFor(product, set);
    PlayerPrefsManager::SaveLocalProductSetData(set);
    return set;
}

void StoreManager::DrawCardFor(StoreProductData& product, const StoreProductSetData& set) const {
    const DropGenerator generator;
    const RarityId rarity = DropGenerator::RarityForProductType(product.Type());
    // Two deals for the same card look like a mistake; a short list may leave no choice.
    constexpr int tries = 12;
    std::string card;
    for (int i = 0; i < tries; ++i) {
        constexpr bool overrideEmptyPools = true;  // another rarity, when the player has all cards of this one
        card = generator.DropCardStack(rarity, product.StackSize, overrideEmptyPools).CardId;
        if (!std::ranges::count(set.Products, card, &StoreProductData::ProductId)) break;
    }
    product.ProductId = card;
}

void StoreManager::RefreshDailyProductSet(const std::string& setId) {
    StoreProductSetData* shown = FindSet(setId);
    const auto listed = std::ranges::find(GameConfig::Shop.ProductSets, setId, &StoreProductSetDTO::Id);
    if (shown && listed != GameConfig::Shop.ProductSets.end()) *shown = DrawTodaysSet(*listed);
}

int StoreManager::RefreshPrice() {
    const auto& prices = GameConfig::Shop.RefreshPricesGems;
    const auto count = static_cast<std::size_t>(PlayerPrefsManager::RefreshCountForDailyDeals());
    return count < prices.size() ? prices[count] : 0;  // 0: no more exchanges today
}

bool StoreManager::BuyRefresh(const std::string& setId) {
    const int price = RefreshPrice();
    PlayerWalletManager& wallet = PlayerWalletManager::Instance();
    const StoreProductSetData* set = FindSet(setId);
    if (price <= 0 || !set || !wallet.CanAfford(Gval::CURRENCY_HARD, price)) return false;
    CountPurchase();
    PlayerPrefsManager::KeepBefore(PurchaseCount(), *set);  // brings the old deals back if the purchase is never saved
    wallet.DecrementBy(Gval::CURRENCY_HARD, price, SaveLater, Constants::RESOURCE_ITEM_TYPE_DAILYDEAL, "refresh");
    PlayerPrefsManager::SetRefreshCountForDailyDeals(PlayerPrefsManager::RefreshCountForDailyDeals() + 1);
    RefreshDailyProductSet(setId);
    Save();
    return true;
}

// What is in the product, if it is a crate. Throws when the product can't be handed over. This is called before
// anything is paid, so that a failure costs nothing.
static std::optional<ChestContent> DrawChestOf(const StoreProductData& product) {
    if (product.Type() < ProductType::Gems || product.Type() > ProductType::Tickets)
        throw std::runtime_error("Purchased product's type doesnt match any known type!");
    if (product.IsCard() && !MasterCatalog::FindCard(product.ProductId))
        throw std::runtime_error("there is no card " + product.ProductId);
    if (product.Type() != ProductType::Chest) return {};
    return DrawContent(MasterCatalog::GetChest(product.ProductId));
}

std::string_view StoreManager::WhyNotSold(const std::string& setId, std::size_t index) {
    const StoreProductData* product = FindProduct(setId, index);
    if (!product) return "Menu/Shop/Not Sold/Gone";
    if (product->IsSoldOut())
        return product->BuyCurrencyId == Gval::CURRENCY_AD ? "Menu/Shop/Not Sold/Claimed"
                                                           : "Menu/Shop/Not Sold/Sold Out";
    if (product->IsUseless()) return "Menu/Shop/Not Sold/Complete";
    if (PlayerWalletManager::Instance().CanAfford(product->BuyCurrencyId, product->Price)) return "";
    return product->BuyCurrencyId == Gval::CURRENCY_HARD ? "Menu/Shop/Not Enough" : "Menu/Shop/Not Sold/Coins";
}

bool StoreManager::Buy(const std::string& setId, std::size_t index) {
    if (!WhyNotSold(setId, index).empty()) return false;
    StoreProductSetData* set = FindSet(setId);
    StoreProductData& product = set->Products[index];
    std::optional<ChestContent> chest;
    try {
        chest = DrawChestOf(product);
    } catch (const std::exception& error) {
        LogError(std::string("Not sold: ") + error.what());
        return false;
    }
    CountPurchase();
    const bool changesDaily = set->ExpirationTime > 0;  // the device keeps only such sets
    if (changesDaily) PlayerPrefsManager::KeepBefore(PurchaseCount(), *set);
    if (product.CurrentStock > 0) --product.CurrentStock;  // a negative stock never runs out
    if (changesDaily) PlayerPrefsManager::SaveLocalProductSetData(*set);
    const std::string claim =
        IsCountedGift(*set, product) ? PlayerData::Self->RewardTracks->NextClaim(ClaimOf(*set, product)) : "";
    PayAndHandOver(product, chest, claim);
    return true;
}

bool StoreManager::BuyEarlyAccess(const std::string& bundle, const std::string& chest) {
    const int price = GameConfig::Economy.EarlyAccessBundleGemPrice;
    PlayerWalletManager& wallet = PlayerWalletManager::Instance();
    if (!wallet.CanAfford(Gval::CURRENCY_HARD, price)) return false;
    // If this throws, nothing is paid yet.
    const ChestContent content = DrawContent(MasterCatalog::GetChest(chest));
    wallet.DecrementBy(Gval::CURRENCY_HARD, price, SaveLater, Constants::RESOURCE_ITEM_TYPE_EARLY_ACCESS_BUNDLE,
                       bundle);
    Ask<LootScreen>().Show(OpenChest(content));  // saves the price, too
    return true;
}

bool StoreManager::BuyFirstOfType(ProductType type) {
    const StoreProductData* wanted = FindFirstOfType(type);
    for (const StoreProductSetData& set : _store.ProductSets)
        for (std::size_t i = 0; i < set.Products.size(); ++i)
            if (&set.Products[i] == wanted) return Buy(std::string(set.Id), i);
    return false;
}

static std::string_view LabelOf(const StoreProductData& product) {
    switch (product.Type()) {
        case ProductType::Coins:
            return Constants::RESOURCE_ITEM_TYPE_COINPACK;
        case ProductType::Tickets:
            return Constants::RESOURCE_ITEM_TYPE_TICKETPACK;
        case ProductType::Chest:
            return Constants::RESOURCE_ITEM_TYPE_PREMIUMCHEST;
        default:
            return Constants::RESOURCE_ITEM_TYPE_DAILYDEAL;
    }
}

void StoreManager::PayAndHandOver(const StoreProductData& bought, const std::optional<ChestContent>& chest,
                                  const std::string& claim) {
    // A copy: as soon as this purchase completes an objective, the menu's badges have the shop listed anew.
    const StoreProductData product = bought;
    if (product.IsCard()) StatsManager::Instance().Count(StatIds::DAILY_SELECTION_PURCHASE);
    PlayerWalletManager& wallet = PlayerWalletManager::Instance();
    const std::string_view label = LabelOf(product);
    if (product.BuyCurrencyId != Gval::CURRENCY_AD)
        wallet.DecrementBy(product.BuyCurrencyId, product.Price, SaveLater, label, product.ProductId);
    // The shop's crate of the day counts for the next golden crate, as crates from races do.
    if (chest && product.BuyCurrencyId == Gval::CURRENCY_AD) {
        ++PlayerData::Self->Wallet.LootBoxData.GoldChestPoints;
        wallet.AddLootBox(LootBoxType::Gold);  // if the points are enough for one
        StatsManager::Instance().Count(StatIds::FREE_CHESTS_OPENED);
    }
    if (chest || product.IsCard()) {  // OpenChest and GiveRewards save everything
        RewardDataDTO card{product.ProductId, RewardType::CardDrop, product.StackSize};
        card.Claim = claim;
        Ask<LootScreen>().Show(chest ? OpenChest(*chest, claim) : GiveRewards({card}, label));
        return;
    }
    if (!claim.empty()) PlayerData::Self->RewardTracks->NoteClaim(claim, product.ProductId, product.StackSize);
    wallet.IncrementBy(product.ProductId, product.StackSize, SaveLater, label,
                       "shop_" + product.ProductId + "_" + std::to_string(product.StackSize), WithExplosion);
    Save();
}

}  // namespace vexa
