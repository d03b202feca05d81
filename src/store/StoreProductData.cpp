/*
 * Turns the product sets that come from the backend into the player's copy of the shop, and
 * answers what a product's state means for this player. A set builds its products through the
 * product constructor, whose two stocks NeedsAd later compares.
 */
#include "store/StoreProductData.h"

#include "core/values/Gval.h"
#include "engine/base/Localization.h"
#include "player/record/PlayerData.h"

namespace vexa {

StoreProductData::StoreProductData(const StoreProductDTO& product)
    : ProductType(product.ProductType),
      ProductId(product.ProductId),
      BuyCurrencyId(product.BuyCurrencyId),
      Price(product.Price),
      CurrentStock(product.Stock),
      MaxStock(product.Stock),
      StackSize(product.StackSize),
      Description(product.Description),
      Tag(product.Tag) {}

// Relies on the order of the enum: the card types must stay together, from CommonCard up to
// LegendaryCard.
bool StoreProductData::IsCard() const {
    return Type() >= vexa::ProductType::CommonCard && Type() <= vexa::ProductType::LegendaryCard;
}

bool StoreProductData::NeedsAd(bool isVIP) const {
    // The first of a day's gifts needs no advertisement.
    const bool isFirstGift = Type() == vexa::ProductType::AdCurrencyGain && CurrentStock == MaxStock;
    // With a MaxStock of 3, the gift is free at stock 3 and takes an advertisement at 2 and 1.
    return BuyCurrencyId == Gval::CURRENCY_AD && !isFirstGift && !isVIP;
}

// False as long as there is no player data, so no card is held back before that.
bool StoreProductData::IsUseless() const {
    return IsCard() && PlayerData::Self && !PlayerData::Self->Inventory.NeedsCard(ProductId);
}

std::string StoreProductData::LocalizedDescription() const {
    const char* path = Type() == vexa::ProductType::Gems      ? "Menu/Shop/Gem Packs/"
                       : Type() == vexa::ProductType::Coins   ? "Menu/Shop/Coin Packs/"
                       : Type() == vexa::ProductType::Tickets ? "Menu/Shop/Ticket Packs/"
                                                              : nullptr;
    return path ? engine::Localization::Translate(path + Description) : Description;
}

StoreProductSetData::StoreProductSetData(const StoreProductSetDTO& set)
    : Id(set.Id),
      Description(set.Description),
      ProductSetType(set.ProductSetType),
      ProductSlots(set.ProductSlots),
      ExpirationTime(set.ExpirationTime),
      Products(set.Products.begin(), set.Products.end()) {}

}  // namespace vexa
