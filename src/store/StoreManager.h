#pragma once

#include <optional>

#include "store/LootGrants.h"
#include "store/StoreProductData.h"

namespace vexa {

// The shop's rules: what is on sale today, and what happens when something is bought. It knows no screen.
class StoreManager {
public:
    static StoreManager& Instance();

    // Lists anew what the shop sells for gems, coins and advertisements, with today's content of the sets that change
    // daily.
    LocalStoreCatalog& GetLocalStore();
    // What GetLocalStore listed last.
    const LocalStoreCatalog& ActiveStore() const { return _store; }
    // Gifts that wait: they cost nothing, not even an advertisement.
    int FreeProductCount();
    // Null when there is none.
    const StoreProductData* FindProduct(const std::string& setId, std::size_t index);
    const StoreProductData* FindFirstOfType(ProductType type);  // among products that cost gems

    // Gems for the next exchange of today's deals; 0 when there are no more today.
    static int RefreshPrice();
    // False when the player can't pay, or has used up today's exchanges.
    bool BuyRefresh(const std::string& setId);

    // Why Buy would refuse, as a term; empty when it wouldn't.
    std::string_view WhyNotSold(const std::string& setId, std::size_t index);
    // Buys the product that FindFirstOfType finds.
    bool BuyFirstOfType(ProductType type);
    // Takes the price, lowers the stock and hands over, all of it saved together. False, with nothing changed, when the
    // product is sold out, can't be paid or can't be handed over. Where watching an advertisement is the price, the
    // caller has shown it.
    bool Buy(const std::string& setId, std::size_t index);

    // Buys a bundle of a league that isn't open yet, for gems: the player gets what is drawn from `chest`. False, with
    // nothing changed, when he can't pay.
    bool BuyEarlyAccess(const std::string& bundle, const std::string& chest);

private:
    StoreProductSetData* FindSet(const std::string& id);
    void RefreshDailyProductSet(const std::string& setId);
    // Draws what the set sells today, and keeps it on this device.
    StoreProductSetData DrawTodaysSet(const StoreProductSetDTO& set);
    void DrawCardFor(StoreProductData& product, const StoreProductSetData& set) const;
    // `claim` names a gift in the player's record, so that it counts once when two of his devices take it; empty for
    // all other products.
    void PayAndHandOver(const StoreProductData& product, const std::optional<ChestContent>& chest,
                        const std::string& claim);

    LocalStoreCatalog _store;
};

}  // namespace vexa
