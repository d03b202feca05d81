#pragma once

#include <string>
#include <vector>

#include "backend/ConfigBase.h"
#include "backend/Rewards.h"

// What the shop sells, from three files in content/config/. In shop.json are the things that the player pays for with
// coins or gems, or by watching an advertisement. In purchase-stores.json and purchase-products.json are those that he
// pays for with money.
//
// Some fields hold a term, or a part of one. A term is the name under which the game finds a translated text.
namespace vexa {

struct StoreProductDTO {
    int ProductType = 0;        // a vexa::ProductType
    std::string ProductId;      // a currency, a chest or a card; when empty, each day another card is drawn
    std::string BuyCurrencyId;  // "AD" is paid by watching an advertisement
    int Price = 0;
    int Stock = 0;      // how often it can be bought; below 0: without end
    int StackSize = 0;  // how much of it is bought at once
    // For gems, coins and tickets, the last part of a term. For other products, the text itself.
    std::string Description;
    std::string Tag;  // the term of a label on it, such as "Popular"; empty for none

    static void Describe(auto& type) {
        type.Field("ProductType", &StoreProductDTO::ProductType);
        type.Field("ProductId", &StoreProductDTO::ProductId);
        type.Field("BuyCurrencyId", &StoreProductDTO::BuyCurrencyId);
        type.Field("Price", &StoreProductDTO::Price);
        type.Field("Stock", &StoreProductDTO::Stock);
        type.Field("StackSize", &StoreProductDTO::StackSize);
        type.Field("Description", &StoreProductDTO::Description);
        type.Field("Tag", &StoreProductDTO::Tag);
    }
};

// A row of the shop.
struct StoreProductSetDTO {
    std::string Id;
    std::string Description;  // the last part of the term for its title
    int ProductSetType = 0;   // a vexa::ProductSetType
    int ProductSlots = 0;     // unused
    int ExpirationTime = 0;   // above 0: its products change each day
    std::vector<StoreProductDTO> Products;

    static void Describe(auto& type) {
        type.Field("Id", &StoreProductSetDTO::Id);
        type.Field("Description", &StoreProductSetDTO::Description);
        type.Field("ProductSetType", &StoreProductSetDTO::ProductSetType);
        type.Field("ProductSlots", &StoreProductSetDTO::ProductSlots);
        type.Field("ExpirationTime", &StoreProductSetDTO::ExpirationTime);
        type.Field("Products", &StoreProductSetDTO::Products);
    }
};

// shop.json.
struct StoreCatalogDTO : ConfigBaseDTO {
    std::vector<StoreProductSetDTO> ProductSets;
    // What it costs to exchange the day's deals for others: the first time on a day, the second time and so on.
    std::vector<int> RefreshPricesGems;
    // All fields below are unused.
    float CarPartPricePremiumBase = 0;
    float CarPartPricePremiumIncrease = 0;
    float CoinToGemExchangeMultiplier = 0;

    static void Describe(auto& type) {
        ConfigBaseDTO::Describe(type);
        type.Field("ProductSets", &StoreCatalogDTO::ProductSets);
        type.Field("RefreshPricesGems", &StoreCatalogDTO::RefreshPricesGems);
        type.Field("CarPartPricePremiumBase", &StoreCatalogDTO::CarPartPricePremiumBase);
        type.Field("CarPartPricePremiumIncrease", &StoreCatalogDTO::CarPartPricePremiumIncrease);
        type.Field("CoinToGemExchangeMultiplier", &StoreCatalogDTO::CoinToGemExchangeMultiplier);
    }
};

// An app store, where players pay with money.
struct IAPStoreDTO {
    std::string StoreID;
    std::vector<std::string> ProductIds;  // the ConsumableID of each product

    static void Describe(auto& type) {
        type.Field("StoreID", &IAPStoreDTO::StoreID);
        type.Field("ProductIds", &IAPStoreDTO::ProductIds);
    }
};

// purchase-stores.json.
struct IAPStoreConfigurationsDTO {
    std::vector<IAPStoreDTO> Stores;

    static void Describe(auto& type) { type.Field("Stores", &IAPStoreConfigurationsDTO::Stores); }
};

// A product that is paid with money.
struct IAPProductDTO {
    std::string IAPAssetId;    // under this id the catalog has the product's title and picture
    std::string ConsumableID;  // by this id the game buys the product
    // The product's ids in two other app stores. They aren't used yet.
    std::string ConsumableIDGoogle;
    std::string ConsumableIDApple;
    std::string Tag;                 // the term of a label on it, such as "Popular"; empty for none
    CurrencyInfoDTO RewardCurrency;  // what the player gets

    static void Describe(auto& type) {
        type.Field("IAPAssetId", &IAPProductDTO::IAPAssetId);
        type.Field("ConsumableID", &IAPProductDTO::ConsumableID);
        type.Field("ConsumableIDGoogle", &IAPProductDTO::ConsumableIDGoogle);
        type.Field("ConsumableIDApple", &IAPProductDTO::ConsumableIDApple);
        type.Field("Tag", &IAPProductDTO::Tag);
        type.Field("RewardCurrency", &IAPProductDTO::RewardCurrency);
    }
};

// purchase-products.json.
struct IAPProductCatalogDTO {
    std::vector<IAPProductDTO> Products;

    static void Describe(auto& type) { type.Field("Products", &IAPProductCatalogDTO::Products); }
};

}  // namespace vexa
