#pragma once

#include <string>
#include <string_view>

#include "store/StoreProductData.h"

namespace vexa {

// The shop's rules: what is on sale today, and what happens when something is bought. It knows no screen.
//
// Each row of the shop is a set of products. Some sets change daily: they begin each day with full stocks and other
// cards. The first set holds the daily deals: the player may pay to have these exchanged at once. A product that costs
// no gems or coins is a gift. Most gifts are given for watching an advertisement.
class StoreManager {
public:
    static StoreManager& Instance();

    // Lists anew what the shop sells today.
    LocalStoreCatalog& GetLocalStore();
    // What GetLocalStore listed last.
    const LocalStoreCatalog& ActiveStore() const { return _store; }
    // How many gifts the player can take now without watching an advertisement.
    int FreeProductCount();
    // Null when there is none.
    const StoreProductData* FindProduct(const std::string& setId, std::size_t index);
    const StoreProductData* FindFirstForGems(ProductType type);

    // What it costs in gems to exchange the daily deals once more; 0 when the player has used up all exchanges of
    // today.
    static int RefreshPrice();
    // Exchanges the daily deals; `setId` is the id of their set. False when the player can't pay, or has used up all
    // exchanges of today.
    bool BuyRefresh(const std::string& setId);

    // Why Buy would refuse the product, as the name of a translated text. Empty when Buy would sell it.
    std::string_view WhyNotSold(const std::string& setId, std::size_t index);
    // Buys the product that FindFirstForGems finds.
    bool BuyFirstForGems(ProductType type);
    // Takes the price, lowers the stock, gives the product to the player, and saves all of this together. False, with
    // nothing changed, when the product is sold out, can't be paid or can't be handed over. When a gift needs an
    // advertisement, the caller must show it before he calls this.
    bool Buy(const std::string& setId, std::size_t index);

    // Buys a bundle of a league that isn't open yet, for gems: the player gets what is drawn from `chest`. False, with
    // nothing changed, when he can't pay.
    bool BuyEarlyAccess(const std::string& bundle, const std::string& chest);

private:
    StoreProductSetData* FindSet(const std::string& id);
    void RefreshDailyProductSet(const std::string& setId);  // draws other products

    LocalStoreCatalog _store;
};

}  // namespace vexa
