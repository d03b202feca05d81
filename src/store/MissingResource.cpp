/*
 * Works out what the shop can offer a player who falls short in a purchase, and carries that offer
 * out. Gems come from an app store pack, coins are exchanged for gems at the configured ratio, and
 * tickets and cards come as a store product. Buy calls Find again and shares its helpers for
 * choosing and pricing, so both follow the same rules. Nothing is remembered between the two
 * calls.
 */
#include "store/MissingResource.h"

#include <cmath>

#include "backend/GameConfig.h"
#include "core/values/Constants.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerWalletManager.h"
#include "player/saving/ServicesController.h"
#include "store/Purchaser.h"
#include "store/StoreManager.h"

namespace vexa {

// At a ratio of 0.05, for example, 101 coins come to 5.05 and cost 6 gems.
int MissingResource::GemsForCoins(int coins) {
    const auto gemsPerCoin = static_cast<float>(GameConfig::Economy.GemToCoinRatio);
    return static_cast<int>(std::ceil(static_cast<float>(coins) * gemsPerCoin));
}

// The smallest pack of gems after which the player has enough. ActiveIAPCatalog holds only packs of gems.
static const IAPProductItem* FindGemPack(int needed) {
    // With 30 gems owned and 100 needed, packs of 50, 80 and 200 leave 80 as the choice: 50 falls
    // short, and 200 is larger than necessary. Of two packs of equal size, the earlier one stays.
    // Null means that no single pack is enough.
    const IAPProductItem* smallest = nullptr;
    const int owned = PlayerWalletManager::Instance().GetCurrencyById(Gval::CURRENCY_HARD).Amount;
    for (const IAPProductItem& pack : Purchaser::Instance().ActiveIAPCatalog())
        if (pack.RewardCurrencyAmount + owned >= needed &&
            (!smallest || pack.RewardCurrencyAmount < smallest->RewardCurrencyAmount))
            smallest = &pack;
    return smallest;
}

// Cards are offered in a chest.
static ProductType ProductFor(MissingResourceType type) {
    // Gems and coins never get here, since Find and Buy deal with them first.
    return type == MissingResourceType::EventTicket ? ProductType::Tickets : ProductType::Chest;
}

MissingResource MissingResource::Find(MissingResourceType type, int missing, int needed) {
    PlayerWalletManager& wallet = PlayerWalletManager::Instance();
    const SpriteCatalog& sprites = MasterCatalog::SpriteCatalog();
    if (type == MissingResourceType::Gem) {
        const IAPProductItem* pack = FindGemPack(needed);
        if (!pack) return {};
        // No check of the wallet here: the pack is paid for in the app store.
        return {.Picture = pack->Icon,
                .Gained = ToMoneyFormat(pack->RewardCurrencyAmount, pack->RewardCurrencyId),
                .Price = pack->LocalizedPrice,
                .IsOffered = true};
    }
    if (type == MissingResourceType::Coin) {
        const int price = GemsForCoins(missing);
        // Picture and price are filled in even when the player has too few gems; only IsOffered
        // tells the difference.
        return {.Picture = "coins-medium",
                .Gained = ToMoneyFormat(missing, Gval::CURRENCY_SOFT),
                .Price = ToMoneyFormat(price, Gval::CURRENCY_HARD),
                .IsOffered = wallet.CanAfford(Gval::CURRENCY_HARD, price)};
    }
    const StoreProductData* product = StoreManager::Instance().FindFirstForGems(ProductFor(type));
    if (!product) return {};
    const bool isChest = type == MissingResourceType::Card;
    return {.Picture = isChest ? MasterCatalog::GetRewardIcon(product->ProductId, RewardType::Chest)
                               : sprites.TicketCurrencyIcon,
            .Gained = isChest ? MasterCatalog::GetChest(product->ProductId).Name()
                              : ToMoneyFormat(product->StackSize, Gval::CURRENCY_TICKET),
            .Price = ToMoneyFormat(product->Price, product->BuyCurrencyId),
            .IsOffered = wallet.CanAfford(product->BuyCurrencyId, product->Price)};
}

bool MissingResource::Buy(MissingResourceType type, int missing, int needed) {
    // The wallet may have changed since the offer was shown. For gems, this check also ensures
    // that FindGemPack below doesn't return null.
    if (!Find(type, missing, needed).IsOffered) return false;
    PlayerWalletManager& wallet = PlayerWalletManager::Instance();
    if (type == MissingResourceType::Gem) {
        Purchaser::Instance().BuyProductID(FindGemPack(needed)->ConsumableID);
        return true;
    }
    if (type == MissingResourceType::Coin) {
        // Both changes wait for the one save below, so gems can't be recorded as spent without the
        // coins.
        wallet.DecrementBy(Gval::CURRENCY_HARD, GemsForCoins(missing), SaveLater,
                           Constants::RESOURCE_ITEM_TYPE_COINPACK);
        wallet.IncrementBy(Gval::CURRENCY_SOFT, missing, SaveLater, Constants::RESOURCE_ITEM_TYPE_COINPACK,
                           /*itemId=*/{}, WithExplosion);
        ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
        return true;
    }
    return StoreManager::Instance().BuyFirstForGems(ProductFor(type));
}

}  // namespace vexa
