/*
 * Plays through the days of a player and checks which hot offer is active on each, and what ends
 * it. On sets the count of days played and lets the controller choose again, so a test can ask for
 * the same day repeatedly. Later moves the server's time on, which makes an offer run out. The
 * tutorials must be marked complete before an offer can come.
 */
#include "gamedata/MasterCatalog.h"
#include "store/HotOfferController.h"
#include "store/Purchaser.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

class HotOffers : public SignedIn {
protected:
    // The offer that a player sees on his first, second ... day of play.
    HotOfferType On(int day) {
        Player->PlayerStatistics->DaysPlayed.Amount = static_cast<float>(day);
        _controller->Initialize();
        return _controller->ActiveType();
    }
    void SetUp() override {
        SignedIn::SetUp();
        _controller = &Object::Create("Offers").Add<HotOfferController>();
    }
    void Later(int seconds) { TimeUtils::SaveServerTime(TimeUtils::CurrentTime() + seconds); }

    HotOfferController* _controller = nullptr;
};

TEST_F(HotOffers, EachKindComesOnceAndOneAtATime) {
    EXPECT_EQ(On(3), HotOfferType::None) << "the player is still in the tutorial";
    Player->PlayerStatistics->AllTutorialsComplete.Completed = true;
    EXPECT_EQ(On(1), HotOfferType::None);
    EXPECT_EQ(On(2), HotOfferType::Starter);

    // A cup of the rally league brings a second offer, which waits until the first one is over.
    LeagueStat rally(MasterCatalog::GetLeague("rally").StatId);
    rally.CupsFinished = 1;
    StatsManager::Instance().UpdateStat(rally);
    // One second before its end the starter offer is still active, although the league's offer is
    // waiting. The next second ends it.
    Later(HotOfferController::OfferLasts - 1);
    EXPECT_EQ(On(2), HotOfferType::Starter);
    Later(1);
    EXPECT_EQ(On(2), HotOfferType::None) << "each day has at most one offer";
    EXPECT_EQ(On(3), HotOfferType::League);
    _controller->ExpireActiveOffer();
    EXPECT_EQ(On(3), HotOfferType::None);
    EXPECT_EQ(On(4), HotOfferType::None) << "the seasonal offer comes on the fifth day at the earliest";
    EXPECT_EQ(On(5), HotOfferType::Seasonal);
    _controller->ExpireActiveOffer();
    // The starter, league and seasonal offers have all had their turn, so a later day brings none
    // of them again.
    EXPECT_EQ(On(9), HotOfferType::None);
}

TEST_F(HotOffers, EndWhenTheyArePaid) {
    Player->PlayerStatistics->AllTutorialsComplete.Completed = true;
    ASSERT_EQ(On(2), HotOfferType::Starter);
    Purchaser::Instance().OnPurchaseCompleted("gems_small");
    EXPECT_EQ(On(2), HotOfferType::Starter) << "something else was paid";
    Purchaser::Instance().OnPurchaseCompleted("hot_offer_starter");
    // ActiveType is asked directly, without another Initialize: the payment itself must end the
    // offer.
    EXPECT_EQ(_controller->ActiveType(), HotOfferType::None);
}

}  // namespace
}  // namespace vexa
