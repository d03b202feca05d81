/*
 * Checks the shop in which players spend the game's currencies or watch advertisements: stock,
 * prices, the exchange of the daily deals, and gifts. GetLocalStore lists the shop anew from
 * GameConfig, the device's preferences and the player's record, and Buy and BuyRefresh work with
 * the products listed. So many tests change one of these sources, list the shop again and look at
 * what is on sale. The server's time decides when the daily deals are over.
 */
#include "core/values/Gval.h"
#include "engine/base/Preferences.h"
#include "player/record/PlayerWalletManager.h"
#include "store/PlayerPrefsManager.h"
#include "store/StoreManager.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

class Shop : public SignedIn {
protected:
    void SetUp() override {
        SignedIn::SetUp();  // also loads GameConfig anew: some tests change it
        // The preferences must be empty before the shop is listed, or purchases and exchanges of
        // an earlier test would change its stock and prices.
        Preferences::DeleteAll();
        Store().GetLocalStore();  // each call lists anew what is on sale
    }
    StoreManager& Store() { return StoreManager::Instance(); }
    int AmountOf(std::string_view currency) { return PlayerWalletManager::Instance().GetCurrencyById(currency).Amount; }
    void SetAmount(std::string_view currency, int amount) {
        PlayerWalletManager::Instance().GetCurrencyById(currency).Amount = amount;
    }
    // The daily deals are the first set of the shop. This is a reference into the current list, so
    // tests copy what they still need after the shop is listed anew.
    const StoreProductSetData& Daily() { return Store().ActiveStore().ProductSets.front(); }
    // Gives the number of products if none is a card. The callers use the result as an index
    // without a check, so the daily deals must hold a card.
    std::size_t FirstCard() {
        const auto& products = Daily().Products;
        return static_cast<std::size_t>(std::ranges::find_if(products, &StoreProductData::IsCard) - products.begin());
    }
};

TEST_F(Shop, WhatIsBoughtIsPaidAndRunsOut) {
    const std::string id = Daily().Id;
    const std::size_t card = FirstCard();
    const StoreProductData deal = Daily().Products[card];
    EXPECT_FALSE(Store().Buy(id, card)) << "without money";
    // The money is enough for ten, so MaxStock may be 10 at most. With a stock of 3, the price of
    // 7 is left at the end.
    SetAmount(deal.BuyCurrencyId, deal.Price * 10);
    for (int i = 0; i < deal.MaxStock; ++i) EXPECT_TRUE(Store().Buy(id, card));
    EXPECT_FALSE(Store().Buy(id, card)) << "sold out";
    EXPECT_EQ(AmountOf(deal.BuyCurrencyId), deal.Price * (10 - deal.MaxStock));
    EXPECT_EQ(Player->Inventory.GetCardIfItExists(deal.ProductId)->Amount, deal.StackSize * deal.MaxStock);
    // Listing the shop anew must not fill the stock up again.
    EXPECT_EQ(Store().GetLocalStore().ProductSets.front().Products[card].CurrentStock, 0) << "after a restart";
}

TEST_F(Shop, NobodyPaysForCardsThatHeCannotUse) {
    const std::string id = Daily().Id;
    const std::size_t card = FirstCard();
    const StoreProductData deal = Daily().Products[card];
    SetAmount(deal.BuyCurrencyId, deal.Price);
    // The player has the card at the highest level and just enough money for one purchase, so only
    // the level can be the reason for the refusal.
    Player->Inventory.CarDatas = {std::make_shared<InventoryCarData>(deal.ProductId, /*amount=*/10, Gval::carMaxLevel)};
    EXPECT_FALSE(Store().Buy(id, card));
    EXPECT_EQ(AmountOf(deal.BuyCurrencyId), deal.Price);
}

TEST_F(Shop, ACrateFromTheDailyDealsCountsTowardsAGoldenOne) {
    const auto& products = Daily().Products;
    // It is a gift, so the player needs no money.
    const auto crate = std::ranges::find(products, ProductType::Chest, &StoreProductData::Type);
    ASSERT_NE(crate, products.end());
    // One point is missing. The crate brings it, and the full count turns into a golden crate and
    // starts again from 0.
    Player->Wallet.LootBoxData.GoldChestPoints = Gval::silverChestOpensPerGoldChest - 1;
    ASSERT_TRUE(Store().Buy(std::string(Daily().Id), static_cast<std::size_t>(crate - products.begin())));
    EXPECT_EQ(Player->Wallet.LootBoxData.GoldChestPoints, 0);
    EXPECT_EQ(Player->Wallet.LootBoxData.GoldChestsUnlocked, 1);
}

TEST_F(Shop, ACrateThatCannotBeOpenedCostsNothing) {
    auto& sets = GameConfig::Shop.ProductSets;
    // The change reaches the shop only when it is listed anew. The set must exist, since the
    // result of the search is used without a check.
    std::ranges::find(sets, "set_chests", &StoreProductSetDTO::Id)->Products[0].ProductId = "withdrawn";
    Store().GetLocalStore();
    SetAmount("HC", 1000);
    EXPECT_FALSE(Store().Buy("set_chests", 0));
    EXPECT_EQ(AmountOf("HC"), 1000);
    // The other product of the same set can still be bought, so one bad entry doesn't close the
    // whole set.
    EXPECT_TRUE(Store().Buy("set_chests", 1));
    EXPECT_LT(AmountOf("HC"), 1000);
}

TEST_F(Shop, AProductThatTheShopCannotGiveCostsNothing) {
    auto& crate = std::ranges::find(GameConfig::Shop.ProductSets, "set_chests", &StoreProductSetDTO::Id)->Products[0];
    SetAmount("HC", 1000);
    // The product keeps its place and its price, and only its kind changes. With 1000 gems at
    // hand, the refusal can't come from a lack of money.
    for (const ProductType kind : {ProductType::VIP, ProductType::Cosmetic}) {
        crate.ProductType = static_cast<int>(kind);
        Store().GetLocalStore();
        EXPECT_FALSE(Store().Buy("set_chests", 0));
        EXPECT_EQ(AmountOf("HC"), 1000);
    }
}

// The player can also exchange the deals before the day is over. The price rises with each exchange.
TEST_F(Shop, EveryDayBringsOtherDeals) {
    const auto first = Daily();
    for (const StoreProductData& product : first.Products) EXPECT_FALSE(product.ProductId.empty());
    SetAmount("HC", 1000);
    EXPECT_EQ(StoreManager::RefreshPrice(), 10);
    EXPECT_TRUE(Store().BuyRefresh(first.Id));
    EXPECT_EQ(AmountOf("HC"), 1000 - 10);
    EXPECT_EQ(StoreManager::RefreshPrice(), 25);
    // The deals are over at the very second of ExpirationTime. The new ones end one day after
    // that, and the price of an exchange falls from 25 back to 10.
    TimeUtils::SaveServerTime(first.ExpirationTime);
    Store().GetLocalStore();
    EXPECT_EQ(Daily().ExpirationTime, first.ExpirationTime + TimeUtils::DAY_AS_SECONDS);
    EXPECT_EQ(StoreManager::RefreshPrice(), 10);
}

TEST_F(Shop, AnUpdateThatWithdrawsOneOfTodaysDealsBringsOthers) {
    // The first turn withdraws the crates among the deals, the second the cards.
    for (const char* withdrawn : {"crate", "v_gone#1"}) {
        StoreProductSetData kept = Daily();
        const bool isCrate = withdrawn == std::string("crate");
        for (StoreProductData& product : kept.Products)
            if (isCrate ? product.Type() == ProductType::Chest : product.IsCard()) product.ProductId = withdrawn;
        // The device now holds deals with a product that GameConfig doesn't know, as it would
        // after an update. Listing the shop has to replace them instead of showing them.
        PlayerPrefsManager::SaveLocalProductSetData(kept);
        Store().GetLocalStore();
        for (const StoreProductData& product : Daily().Products) EXPECT_NE(product.ProductId, withdrawn);
    }
}

TEST_F(Shop, DealsCanBeExchangedSixTimesADay) {
    // These are the prices of all six exchanges, 410 gems together, so the sixth leaves exactly 0.
    // The seventh is refused although there is money again.
    SetAmount("HC", 10 + 25 + 50 + 75 + 100 + 150);
    // An exchange keeps the id of the set, so the same id serves for all of them.
    const std::string id = Daily().Id;
    for (int i = 0; i < 6; ++i) EXPECT_TRUE(Store().BuyRefresh(id));
    EXPECT_EQ(AmountOf("HC"), 0);
    SetAmount("HC", 1000);
    EXPECT_FALSE(Store().BuyRefresh(id));
}

// DeleteAll makes this device forget what was taken, as if the player came with another device.
TEST_F(Shop, AGiftIsHadOnceOnAllDevices) {
    // In RewardTracks, the player's record counts the gifts that he has taken.
    Player->RewardTracks = std::make_shared<Vexa2RewardTracks>(TrackProgressions());
    const std::string id = Daily().Id;
    // The first and the last of the daily deals are gifts. The assert on the currency below fails
    // if their places change.
    const std::size_t gifts[] = {0, Daily().Products.size() - 1};
    // Each call lists the shop anew, so the stock is worked out again from the preferences and the
    // player's record.
    const auto onSale = [&](std::size_t gift) { return Store().GetLocalStore().ProductSets.front().Products[gift]; };
    const std::int64_t tomorrow = Daily().ExpirationTime;
    for (const std::size_t gift : gifts) {
        SCOPED_TRACE(gift);
        const StoreProductData first = onSale(gift);
        ASSERT_EQ(first.BuyCurrencyId, Gval::CURRENCY_AD);
        ASSERT_TRUE(Store().Buy(id, gift));
        Preferences::DeleteAll();
        // The device has forgotten the purchase, so the missing piece can only be known from the
        // player's record.
        EXPECT_EQ(onSale(gift).CurrentStock, first.MaxStock - 1);
        EXPECT_TRUE(onSale(gift).IsSoldOut() || onSale(gift).NeedsAd(/*isVIP=*/false)) << "no second one is free";
        // Taking a daily gift must not count against products of other sets.
        for (const StoreProductSetData& set : Store().GetLocalStore().ProductSets)
            for (const StoreProductData& product : set.Products)
                if (set.Id != id) EXPECT_EQ(product.CurrentStock, product.MaxStock) << set.Id << product.ProductId;
        // The purchase of this turn was the last thing claimed, so its claim is at the end.
        const ClaimData& claim = Player->RewardTracks->Claims.back();
        EXPECT_FALSE(claim.Gained.empty()) << "it tells what to take back when two devices took the gift";
    }

    // An exchange brings back the gifts of the daily deals, but not the one from another row of the shop.
    const auto otherGift = [&] { return Store().FindProduct("set_gifts", 0); };
    Store().GetLocalStore();
    ASSERT_TRUE(otherGift() && Store().Buy("set_gifts", 0));
    SetAmount("HC", 1000);
    ASSERT_TRUE(Store().BuyRefresh(id));
    for (const std::size_t gift : gifts)
        EXPECT_EQ(onSale(gift).CurrentStock, onSale(gift).MaxStock) << "after an exchange";
    // The device forgets what was taken, but not that the deals were exchanged.
    const int exchanges = PlayerPrefsManager::RefreshCountForDailyDeals();
    Preferences::DeleteAll();
    PlayerPrefsManager::SetRefreshCountForDailyDeals(exchanges);
    Store().GetLocalStore();
    // The product is looked up again, because the shop was listed anew since the purchase.
    EXPECT_TRUE(otherGift()->IsSoldOut()) << "only the daily deals are exchanged";
    TimeUtils::SaveServerTime(tomorrow);
    for (const std::size_t gift : gifts)
        EXPECT_EQ(onSale(gift).CurrentStock, onSale(gift).MaxStock) << "on the next day";
}

// The game was killed: the device knows of the purchase, but the player's record doesn't.
TEST_F(Shop, APurchaseThatWasNeverSavedLeavesTheShopAsItWas) {
    const std::string id = Daily().Id;
    const StoreProductData gift = Daily().Products[0];
    ASSERT_EQ(gift.BuyCurrencyId, Gval::CURRENCY_AD);
    // A copy, since the purchase changes the count in the player's record.
    const PlayerProgression saved = Player->Progression;  // its count of purchases tells the shop what was saved
    ASSERT_TRUE(Store().Buy(id, 0));
    EXPECT_EQ(AmountOf(gift.ProductId), gift.StackSize);
    EXPECT_EQ(Store().GetLocalStore().ProductSets.front().Products[0].CurrentStock, gift.CurrentStock - 1);
    // Only the progression goes back, while the preferences still hold the purchase. The shop must
    // notice the difference and put the gift back on sale.
    Player->Progression = saved;
    EXPECT_EQ(Store().GetLocalStore().ProductSets.front().Products[0].CurrentStock, gift.CurrentStock);
}

}  // namespace
}  // namespace vexa
