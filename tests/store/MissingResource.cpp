/*
 * Checks how a player who lacks coins, tickets or cards can make up for it with gems. Buy gets the
 * missing and the needed amount. It takes the gems and adds what was lacking, or returns false
 * when the gems don't suffice. Find tells whether such a purchase is offered at all. Coins have a
 * rate in gems, while tickets and cards come from products of the shop.
 */
#include "store/MissingResource.h"

#include "store/StoreManager.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

class Lack : public SignedIn {
protected:
    Currency& Has(std::string_view id) { return PlayerWalletManager::Instance().GetCurrencyById(id); }
};

// A gem buys 80 coins.
TEST_F(Lack, OfCoinsIsPaidInGemsRoundedUp) {
    EXPECT_EQ(MissingResource::GemsForCoins(1), 1);
    EXPECT_EQ(MissingResource::GemsForCoins(800), 10);
    EXPECT_EQ(MissingResource::GemsForCoins(801), 11);
    Has("SC").Amount = 300;
    Has("HC").Amount = 8;
    // 700 coins cost 700 / 80 = 8.75, rounded up to 9 gems. So 8 gems are too few, and 10 leave 1.
    EXPECT_FALSE(MissingResource::Buy(MissingResourceType::Coin, /*missing=*/700, /*needed=*/1000));
    EXPECT_EQ(Has("HC").Amount, 8);
    Has("HC").Amount = 10;
    EXPECT_TRUE(MissingResource::Buy(MissingResourceType::Coin, 700, 1000));
    EXPECT_EQ(Has("HC").Amount, 1);
    EXPECT_EQ(Has("SC").Amount, 1000) << "the player pays for what he wanted only after this";
}

TEST_F(Lack, OfTicketsAndCardsIsEndedByProductsOfTheShop) {
    StoreManager::Instance().GetLocalStore();  // lists anew what the shop sells
    Has("HC").Amount = 75;                     // enough for three tickets and a crate with cards
    // Only one ticket is missing, but the product holds three, and the player gets them all.
    EXPECT_TRUE(MissingResource::Buy(MissingResourceType::EventTicket, /*missing=*/1, /*needed=*/1));
    EXPECT_EQ(Has("ET").Amount, 3);
    EXPECT_TRUE(MissingResource::Buy(MissingResourceType::Card, /*missing=*/5, /*needed=*/20));
    EXPECT_EQ(Has("HC").Amount, 0);
    EXPECT_FALSE(Player->Inventory.CarDatas.empty());
    EXPECT_FALSE(MissingResource::Find(MissingResourceType::Card, 5, 20).IsOffered)
        << "no gems are left for another crate";
}

}  // namespace
}  // namespace vexa
