/*
 * Checks when a tank of chest points offers a refill for an advertisement or for gems, what each
 * refill adds, and how a new day brings back the advertisements and the lowest price. The fixture
 * prepares the player, the gems and the prices before it loads the tank. Tests set the points
 * directly in the player's wallet data, and the refills change that same number.
 */
#include "core/values/Gval.h"
#include "engine/base/Preferences.h"
#include "store/crates/ChestPointTank.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

class Tank : public SignedIn {
protected:
    using Refuel = ChestPointTank::Refuel;
    static constexpr bool IsAdThere = true;

    void SetUp() override {
        SignedIn::SetUp();
        // Must come before Load(), which would otherwise read advertisements that an earlier test
        // has left in the preferences.
        engine::Preferences::DeleteAll();
        PlayerWalletManager::Instance().SetCurrencyToValue({"HC", 1000});
        PointTank = {};
        GameConfig::Economy.RefuelPricesGems = {10, 25, 50};
        PointTank.Load();
    }
    int& Points() { return Player->Wallet.LootBoxData.UnclaimedChestPoints; }
    int Gems() { return PlayerWalletManager::Instance().GetCurrencyById("HC").Amount; }

    ChestPointTank PointTank;
};

TEST_F(Tank, GetsHalfOfItsPointsAgainWhenItIsHalfEmpty) {
    // A refill adds 100 points but stops at 200: 90 becomes 190, while 101 ends at 200 and not at
    // 201. An offer needs a tank that is at most half full, so 100 gets one and 101 doesn't.
    static constexpr struct {
        int Points;  // a full tank holds 200
        bool IsAdThere;
        Refuel Offered;
        int After;  // points after RefuelWithAd, which refills even when it isn't offered
    } cases[] = {{101, true, Refuel::None, 200},
                 {100, true, Refuel::WithAd, 200},
                 {90, false, Refuel::WithGems, 190},
                 {0, false, Refuel::WithGems, 100}};
    for (const auto& [points, isAdThere, offered, after] : cases) {
        Points() = points;
        EXPECT_EQ(PointTank.Offered(isAdThere), offered) << points;
        PointTank.RefuelWithAd();
        EXPECT_EQ(Points(), after);
        // The next case has all advertisements of a day again.
        PointTank.chestPointsAdsRemaining = Gval::chestPointAdsPerDay;
    }
}

TEST_F(Tank, CostsMoreEachTimeUntilTheNextDay) {
    int spent = 0;
    for (const int price : {10, 25, 50}) {
        EXPECT_EQ(PointTank.NextPriceGems(), price);
        Points() = 0;
        EXPECT_TRUE(PointTank.RefuelWithGems());
        // The price is added to the sum within the check, so the gems fall to 990, 965 and 915.
        EXPECT_EQ(Gems(), 1000 - (spent += price));
    }
    Points() = 0;
    // With 915 gems left, a lack of gems can't be the reason for this refusal.
    EXPECT_FALSE(PointTank.RefuelWithGems()) << "the list of prices is at its end";
    EXPECT_EQ(PointTank.chestPointsAdsRemaining, 0) << "each refill for gems uses up an advertisement, too";
    EXPECT_EQ(PointTank.Offered(IsAdThere), Refuel::None);
    EXPECT_EQ(Points(), 0);

    ChestPointTank nextDay;
    // On a new device, the first day is noted as if it began tomorrow. So the second begins 48 hours from now.
    TimeUtils::SaveServerTime(TimeUtils::CurrentTime() + 2 * TimeUtils::DAY_AS_SECONDS);
    nextDay.Load();
    EXPECT_EQ(nextDay.Offered(IsAdThere), Refuel::WithAd);
    EXPECT_EQ(nextDay.NextPriceGems(), 10);
    // One gem less than the price of 10: the refusal must also leave these 9 untouched.
    PlayerWalletManager::Instance().SetCurrencyToValue({"HC", 9});
    EXPECT_FALSE(nextDay.RefuelWithGems());
    EXPECT_EQ(Gems(), 9);
}

TEST_F(Tank, OffersAllAdvertisementsWhenItsPreferencesCannotBeRead) {
    // The tank reads only encrypted texts.
    engine::Preferences::Set("ChestPointAds", "???");
    // Digits that aren't encrypted are as unreadable to the tank as the question marks.
    engine::Preferences::Set("ChestPointAdsRefreshTime", "12");
    PointTank.Load();
    EXPECT_EQ(PointTank.chestPointsAdsRemaining, Gval::chestPointAdsPerDay);
}

}  // namespace
}  // namespace vexa
