#pragma once

#include <string>
#include <vector>

#include "backend/StoreConfig.h"
#include "gamedata/CardTypes.h"

namespace vexa {

enum class ProductSetType { Daily, Chest, GemToCoinConversion, Gifts, Tickets };

// A product as this player sees it today.
struct StoreProductData {
    int ProductType = 0;        // a vexa::ProductType
    std::string ProductId;      // a currency, a chest or a card
    std::string BuyCurrencyId;  // "AD" is paid by watching an advertisement
    int Price = 0;
    int CurrentStock = 0;  // negative: never runs out
    int MaxStock = 0;
    int StackSize = 0;  // the amount that one purchase brings
    std::string Description;
    std::string Tag;  // the name of a text in the translations; that text is shown on the product

    StoreProductData() = default;
    explicit StoreProductData(const StoreProductDTO& product);

    vexa::ProductType Type() const { return static_cast<vexa::ProductType>(ProductType); }
    bool IsCard() const;
    bool IsSoldOut() const { return CurrentStock == 0; }
    // Whether the player pays by watching an advertisement. The first of a day's gifts needs none, and VIP players
    // never need one.
    bool NeedsAd(bool isVIP) const;
    // Whether the product is a card of which the player has all that he can use.
    bool IsUseless() const;
    std::string LocalizedDescription() const;

    bool operator==(const StoreProductData&) const = default;
    static void Describe(auto& type) {
        type.Field("ProductType", &StoreProductData::ProductType);
        type.Field("ProductId", &StoreProductData::ProductId);
        type.Field("BuyCurrencyId", &StoreProductData::BuyCurrencyId);
        type.Field("Price", &StoreProductData::Price);
        type.Field("CurrentStock", &StoreProductData::CurrentStock);
        type.Field("MaxStock", &StoreProductData::MaxStock);
        type.Field("StackSize", &StoreProductData::StackSize);
        type.Field("Description", &StoreProductData::Description);
        type.Field("Tag", &StoreProductData::Tag);
    }
};

// A row of the shop.
struct StoreProductSetData {
    std::string Id;
    std::string Description;          // the row's title is the translation "Menu/Shop/Title/<Description>"
    int ProductSetType = 0;           // a vexa::ProductSetType
    int ProductSlots = 0;             // unused: all products are shown
    std::int64_t ExpirationTime = 0;  // server's clock; 0 for a set that is always the same
    std::vector<StoreProductData> Products;

    StoreProductSetData() = default;
    explicit StoreProductSetData(const StoreProductSetDTO& set);

    vexa::ProductSetType Type() const { return static_cast<vexa::ProductSetType>(ProductSetType); }

    static void Describe(auto& type) {
        type.Field("Id", &StoreProductSetData::Id);
        type.Field("Description", &StoreProductSetData::Description);
        type.Field("ProductSetType", &StoreProductSetData::ProductSetType);
        type.Field("ProductSlots", &StoreProductSetData::ProductSlots);
        type.Field("ExpirationTime", &StoreProductSetData::ExpirationTime);
        type.Field("Products", &StoreProductSetData::Products);
    }
};

// What the shop offers today, except for what costs real money: that comes from the AppStore.
struct LocalStoreCatalog {
    std::vector<StoreProductSetData> ProductSets;
};

}  // namespace vexa
