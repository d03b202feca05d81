#include "store/StoreManager.h"

#include <algorithm>
#include <optional>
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
#include "store/LootGrants.h"
#include "store/LootScreen.h"
#include "store/PlayerPrefsManager.h"

namespace vexa {

// The modifier in which the player's record counts his purchases. By this count, PlayerPrefsManager notices purchases
// that were never saved.
static constexpr std::string_view PurchasesModifier = "ShopPurchases";

static int PurchaseCount() {
    const PlayerModifier* count = PlayerData::Self->Progression.GetModifier(PurchasesModifier);
    return count ? static_cast<int>(count->Value) : 0;
}

static void CountPurchase() {
    PlayerProgression& progression = PlayerData::Self->Progression;
    if (!progression.HasModifier(PurchasesModifier)) progression.AddModifier(PurchasesModifier, 0);
    progression.GetModifier(PurchasesModifier)->Value += 1;
}

static void Save() { ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self); }

StoreManager& StoreManager::Instance() {
    static StoreManager store;
    return store;
}

// True for a set that begins each day with full stocks and other cards. `set` may be the catalog's StoreProductSetDTO
// or the player's StoreProductSetData: in both, only such a set has an ExpirationTime.
static bool ChangesDaily(const auto& set) { return set.ExpirationTime > 0; }

// A gift costs nothing or an advertisement, which is shown before Buy is called.
static bool IsGift(const StoreProductData& product) { return product.BuyCurrencyId == Gval::CURRENCY_AD; }

static void DrawCardFor(StoreProductData& product, const StoreProductSetData& set) {
    const DropGenerator generator;
    const RarityId rarity = DropGenerator::RarityForProductType(product.Type());
    // Two deals for the same card would look like a mistake.
    constexpr int tries = 12;  // not more, because there may be no other card
    std::string card;
    for (int i = 0; i < tries; ++i) {
        constexpr bool overrideEmptyPools = true;  // another rarity, when the player has all cards of this one
        card = generator.DropCardStack(rarity, product.StackSize, overrideEmptyPools).CardId;
        const bool isInSet = std::ranges::count(set.Products, card, &StoreProductData::ProductId) > 0;
        if (!isInSet) break;
    }
    product.ProductId = card;
}

// Draws what a daily set sells until midnight, and keeps it on this device.
static StoreProductSetData DrawDailySet(const StoreProductSetDTO& catalogSet) {
    StoreProductSetData set(catalogSet);
    set.ExpirationTime = TimeUtils::GetNextResetServerTime();
    for (StoreProductData& product : set.Products)
        if (product.IsCard() && product.ProductId.empty()) DrawCardFor(product, set);
    PlayerPrefsManager::SaveLocalProductSetData(set);
    return set;
}

// False when an update of the game has changed the catalog's set since this device kept it.
static bool IsStillSold(const StoreProductSetData& kept, const StoreProductSetDTO& set) {
    return std::ranges::equal(kept.Products, set.Products, [](const StoreProductData& own, const StoreProductDTO& now) {
        const bool isDrawn = now.ProductId.empty();  // each day another card
        const bool isSame = isDrawn ? MasterCatalog::CardExists(own.ProductId) : own.ProductId == now.ProductId;
        return isSame && own.ProductType == now.ProductType;
    });
}

static StoreProductSetData TodaysSet(const StoreProductSetDTO& set) {
    // What this device has kept of the set; nothing when that is from an earlier day.
    const std::optional<StoreProductSetData> kept = PlayerPrefsManager::IsLocalStoreProductSetActive(set.Id);
    if (kept && IsStillSold(*kept, set)) return *kept;
    PlayerPrefsManager::SetRefreshCountForDailyDeals(0);  // the first exchange of the deals is cheap again
    return DrawDailySet(set);
}

// The daily gifts that a player takes are counted in his record: all his devices share one stock of them.
static bool IsCountedInRecord(const StoreProductSetData& set, const StoreProductData& product) {
    const bool isDailyGift = ChangesDaily(set) && IsGift(product);
    return isDailyGift && PlayerData::Self->RewardTracks;  // before the record is loaded, it has no RewardTracks
}

// The name under which the record counts how often a gift was taken. Each day and each paid exchange of the daily deals
// bring a new name, and so a new count.
static std::string ClaimOf(const StoreProductSetData& set, const StoreProductData& gift) {
    const bool isDailyDeals = set.Id == GameConfig::Shop.ProductSets.front().Id;  // no other set can be exchanged
    const int exchanges = isDailyDeals ? PlayerPrefsManager::RefreshCountForDailyDeals() : 0;
    return "gift " + set.Id + " " + gift.ProductId + " " + std::to_string(set.ExpirationTime) + " " +
           std::to_string(exchanges);
}

// Lowers the stocks of the gifts by what the player has taken on his other devices.
static void TakeOutGiftsOfOtherDevices(StoreProductSetData& set) {
    for (StoreProductData& product : set.Products) {
        if (!IsCountedInRecord(set, product)) continue;
        // The record numbers the claims of a gift from 1 on. So the last number is how often the gift was taken.
        const int taken = PlayerData::Self->RewardTracks->LastClaim(ClaimOf(set, product));
        const int left = std::max(0, product.MaxStock - taken);
        product.CurrentStock = std::min(product.CurrentStock, left);
    }
}

LocalStoreCatalog& StoreManager::GetLocalStore() {
    PlayerPrefsManager::TakeBackWhatWasNotSaved(PurchaseCount());
    _store.ProductSets.clear();
    for (const StoreProductSetDTO& set : GameConfig::Shop.ProductSets)
        _store.ProductSets.push_back(ChangesDaily(set) ? TodaysSet(set) : StoreProductSetData(set));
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
            return IsGift(product) && !product.IsSoldOut() && !product.NeedsAd(isVIP);
        }));
    return count;
}

const StoreProductData* StoreManager::FindFirstForGems(ProductType type) {
    if (_store.ProductSets.empty()) GetLocalStore();  // fills _store
    for (const StoreProductSetData& set : _store.ProductSets)
        for (const StoreProductData& product : set.Products)
            if (product.Type() == type && product.BuyCurrencyId == Gval::CURRENCY_HARD) return &product;
    return nullptr;
}

int StoreManager::RefreshPrice() {
    const auto& prices = GameConfig::Shop.RefreshPricesGems;
    const auto exchangesToday = static_cast<std::size_t>(PlayerPrefsManager::RefreshCountForDailyDeals());
    return exchangesToday < prices.size() ? prices[exchangesToday] : 0;
}

bool StoreManager::BuyRefresh(const std::string& setId) {
    const int price = RefreshPrice();
    PlayerWalletManager& wallet = PlayerWalletManager::Instance();
    const StoreProductSetData* set = FindSet(setId);
    const bool isOffered = set && price > 0;
    if (!isOffered || !wallet.CanAfford(Gval::CURRENCY_HARD, price)) return false;
    CountPurchase();
    // If this purchase is never saved, the old deals come back.
    PlayerPrefsManager::KeepBefore(PurchaseCount(), *set);
    wallet.DecrementBy(Gval::CURRENCY_HARD, price, SaveLater, Constants::RESOURCE_ITEM_TYPE_DAILYDEAL, "refresh");
    PlayerPrefsManager::SetRefreshCountForDailyDeals(PlayerPrefsManager::RefreshCountForDailyDeals() + 1);
    RefreshDailyProductSet(setId);
    Save();
    return true;
}

void StoreManager::RefreshDailyProductSet(const std::string& setId) {
    // The set is looked up only now, because a payment may replace all sets: it can complete an objective, and then the
    // menu calls GetLocalStore.
    StoreProductSetData* shown = FindSet(setId);
    const auto listed = std::ranges::find(GameConfig::Shop.ProductSets, setId, &StoreProductSetDTO::Id);
    if (shown && listed != GameConfig::Shop.ProductSets.end()) *shown = DrawDailySet(*listed);
}

// Throws when HandOver couldn't give the product to the player.
static void CheckProduct(const StoreProductData& product) {
    const bool isOfShop = product.Type() >= ProductType::Gems && product.Type() <= ProductType::Tickets;
    if (!isOfShop) throw std::runtime_error("Purchased product's type doesnt match any known type!");
    if (product.IsCard() && !MasterCatalog::FindCard(product.ProductId))
        throw std::runtime_error("there is no card " + product.ProductId);
}

// Draws what is in the crate; nothing when the product is no crate. Throws when the catalog doesn't know the crate.
static std::optional<ChestContent> DrawChestOf(const StoreProductData& product) {
    if (product.Type() != ProductType::Chest) return {};
    return ChooseContent(MasterCatalog::GetChest(product.ProductId));
}

std::string_view StoreManager::WhyNotSold(const std::string& setId, std::size_t index) {
    const StoreProductData* product = FindProduct(setId, index);
    if (!product) return "Menu/Shop/Not Sold/Gone";
    if (product->IsSoldOut()) return IsGift(*product) ? "Menu/Shop/Not Sold/Claimed" : "Menu/Shop/Not Sold/Sold Out";
    if (product->IsUseless()) return "Menu/Shop/Not Sold/Complete";
    if (PlayerWalletManager::Instance().CanAfford(product->BuyCurrencyId, product->Price)) return "";
    return product->BuyCurrencyId == Gval::CURRENCY_HARD ? "Menu/Shop/Not Enough" : "Menu/Shop/Not Sold/Coins";
}

// Takes one piece out of the stock. The stocks of daily sets are kept on this device.
static void TakeOne(StoreProductSetData& set, StoreProductData& product) {
    const bool neverRunsOut = product.CurrentStock < 0;
    if (ChangesDaily(set)) PlayerPrefsManager::KeepBefore(PurchaseCount(), set);
    if (!neverRunsOut) --product.CurrentStock;
    if (ChangesDaily(set)) PlayerPrefsManager::SaveLocalProductSetData(set);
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

// Like the crates from races, the shop's free crate brings the player nearer to a golden one.
static void CountCrateOfTheDay() {
    ++PlayerData::Self->Wallet.LootBoxData.GoldChestPoints;
    PlayerWalletManager::Instance().AddLootBox(LootBoxType::Gold);  // does nothing while the points aren't enough
    StatsManager::Instance().Count(StatIds::FREE_CHESTS_OPENED);
}

// Gives the player what he has bought, and saves everything. `claim` names a gift that the record counts, and is empty
// for all else. Two devices that take the same gift at once use the same name, so it counts once.
static void HandOver(const StoreProductData& product, const std::optional<ChestContent>& chest,
                     const std::string& claim) {
    const std::string_view label = LabelOf(product);
    if (chest) {
        Ask<LootScreen>().Show(OpenChest(*chest, claim));
    } else if (product.IsCard()) {
        RewardDataDTO card{product.ProductId, RewardType::CardDrop, product.StackSize};
        card.Claim = claim;
        Ask<LootScreen>().Show(GiveRewards({card}, label));
    } else {
        if (!claim.empty()) PlayerData::Self->RewardTracks->NoteClaim(claim, product.ProductId, product.StackSize);
        PlayerWalletManager::Instance().IncrementBy(
            product.ProductId, product.StackSize, SaveLater, label,
            "shop_" + product.ProductId + "_" + std::to_string(product.StackSize), WithExplosion);
        Save();
    }
}

bool StoreManager::Buy(const std::string& setId, std::size_t index) {
    if (!WhyNotSold(setId, index).empty()) return false;
    StoreProductSetData& set = *FindSet(setId);
    std::optional<ChestContent> chest;
    // All that can fail is done before the player pays.
    try {
        CheckProduct(set.Products[index]);
        chest = DrawChestOf(set.Products[index]);
    } catch (const std::exception& error) {
        LogError(std::string("Not sold: ") + error.what());
        return false;
    }
    CountPurchase();
    TakeOne(set, set.Products[index]);
    const StoreProductData product = set.Products[index];  // a copy, because the payment may replace all sets
    const std::string claim =
        IsCountedInRecord(set, product) ? PlayerData::Self->RewardTracks->NextClaim(ClaimOf(set, product)) : "";
    if (product.IsCard()) StatsManager::Instance().Count(StatIds::DAILY_SELECTION_PURCHASE);
    if (!IsGift(product))
        PlayerWalletManager::Instance().DecrementBy(product.BuyCurrencyId, product.Price, SaveLater, LabelOf(product),
                                                    product.ProductId);
    if (chest && IsGift(product)) CountCrateOfTheDay();
    HandOver(product, chest, claim);
    return true;
}

bool StoreManager::BuyFirstForGems(ProductType type) {
    const StoreProductData* wanted = FindFirstForGems(type);
    for (const StoreProductSetData& set : _store.ProductSets)
        for (std::size_t i = 0; i < set.Products.size(); ++i)
            if (&set.Products[i] == wanted) {
                const std::string setId = set.Id;  // a copy, because Buy may replace the set
                return Buy(setId, i);
            }
    return false;
}

bool StoreManager::BuyEarlyAccess(const std::string& bundle, const std::string& chest) {
    const int price = GameConfig::Economy.EarlyAccessBundleGemPrice;
    PlayerWalletManager& wallet = PlayerWalletManager::Instance();
    if (!wallet.CanAfford(Gval::CURRENCY_HARD, price)) return false;
    // If this throws, nothing is paid yet.
    const ChestContent content = ChooseContent(MasterCatalog::GetChest(chest));
    wallet.DecrementBy(Gval::CURRENCY_HARD, price, SaveLater, Constants::RESOURCE_ITEM_TYPE_EARLY_ACCESS_BUNDLE,
                       bundle);
    Ask<LootScreen>().Show(OpenChest(content));  // saves the payment, too
    return true;
}

}  // namespace vexa
