/*
 * Checks the popup that offers a bonus reward for an advertisement: when it comes, when it closes
 * by itself, and what each answer leads to. The fixture binds an ad service that answers within
 * the call, and puts a popup manager into the world. Offer asks for a popup, Run lets the world's
 * time pass, and Coins and Resets tell what came of it.
 */
#include "core/ports/Ads.h"
#include "store/crates/PopupBonusRewardNotification.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

class BonusReward : public SignedIn {
protected:
    // Advertisements that end at once, with `Result`.
    struct InstantAds : Ads {
        // ComesWithTheEndOfTheAdvertisement relies on this default for its first answer and sets
        // Finished before the second.
        ShowResult Result = ShowResult::Skipped;
        int Resets = 0;
        void ShowAd(AdPlacement, std::function<void(ShowResult)> callback) override { callback(Result); }
        void ResetAdTimers() override { ++Resets; }
    };

    void SetUp() override {
        SignedIn::SetUp();
        Ads::Bind(Advertisements);
        Popups = &Object::Create("Popups").Add<PopUpManager>();
    }
    // Null if no popup is active or the active one is of another kind. While an offer is open, a
    // new one waits, and the call returns the open one.
    PopupBonusRewardNotification* Offer() {
        ShowPopupBonusOffer({"SC", RewardType::Currency, 150});
        return dynamic_cast<PopupBonusRewardNotification*>(Popups->ActivePopup());
    }
    static int Coins() { return PlayerWalletManager::Instance().GetCurrencyById("SC").Amount; }
    static void Run(float seconds) {
        for (float left = seconds; left > 0; left -= 0.1f) World::Instance().Frame(0.1f);
    }

    InstantAds Advertisements;
    Ref<PopUpManager> Popups;
};

TEST_F(BonusReward, IsOfferedToPlayersThatKnowTheGame) {
    EXPECT_FALSE(Offer());
    StatsManager::Instance().Complete(StatIds::ALL_TUTORIALS_COMPLETE);
    ASSERT_TRUE(Offer());
    Offer();  // waits behind the first one
    Offer();  // isn't added: one offer waits already
    EXPECT_EQ(Popups->Waiting().size(), 1u);
}

TEST_F(BonusReward, ClosesAfterFifteenSecondsWithoutAnAnswer) {
    StatsManager::Instance().Complete(StatIds::ALL_TUTORIALS_COMPLETE);
    Offer();
    // 14.5 seconds are short of the limit, and one more makes 15.5. The half second on either side
    // leaves room for the rounding of Run's steps of 0.1.
    Run(14.5f);
    EXPECT_TRUE(Popups->PopupsActive);
    Run(1);
    EXPECT_FALSE(Popups->PopupsActive);
    EXPECT_EQ(Coins(), 0);
    EXPECT_EQ(Advertisements.Resets, 0) << "only a player's answer makes the next offer wait";

    Offer()->OnCancelClicked();
    EXPECT_FALSE(Popups->PopupsActive);
    EXPECT_EQ(Advertisements.Resets, 1);
}

TEST_F(BonusReward, ComesWithTheEndOfTheAdvertisement) {
    StatsManager::Instance().Complete(StatIds::ALL_TUTORIALS_COMPLETE);
    PopupBonusRewardNotification* offer = Offer();
    offer->OnOkClicked();
    Run(20);  // after an answer, the offer has no time limit any more
    ASSERT_EQ(Popups->ActivePopup(), offer) << "a player who broke off the advertisement may try again";
    EXPECT_EQ(Coins(), 0);
    Advertisements.Result = ShowResult::Finished;
    offer->OnOkClicked();
    EXPECT_EQ(Coins(), 150);
    EXPECT_NE(Popups->ActivePopup(), offer);
}

}  // namespace
}  // namespace vexa
