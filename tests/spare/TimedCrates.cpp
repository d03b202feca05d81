/*
 * Checks the dialog that sells, times or opens a crate, the price of cutting a wait short, and the
 * slot that a crate sits in. Show builds a dialog around a chest owned by the test, whose
 * callbacks append a word to Told, so one string records what happened and in what order. The
 * tests then call the dialog's button handlers directly and compare Told with the wallet, the
 * chest's state and the counted statistics. Advertisements answer through a stub, and waits are
 * shortened by moving a chest's ReadyTime instead of letting time pass.
 */
#include "core/ports/Ads.h"
#include "engine/ui/Image.h"
#include "spare/store/ChestBuyout.h"
#include "spare/store/PopupTimedLootBox.h"
#include "spare/store/TimedLootBoxItem.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

class TimedCrates : public SignedIn {
protected:
    // Answers inside ShowAd itself, so a test can check the outcome right after the click. Result
    // starts as Skipped, so a test that wants a reward must first set it to Finished.
    struct AdsOfTest : Ads {
        ShowResult Result = ShowResult::Skipped;
        void ShowAd(AdPlacement, std::function<void(ShowResult)> callback) override { callback(Result); }
    };

    // The base class signs the player in first. The reduction is pinned to 0.5 because the price
    // test expects a VIP to pay exactly the price of half a wait.
    void SetUp() override {
        SignedIn::SetUp();
        Ads::Bind(Advertisements);
        Popups = &Object::Create("Popups").Add<PopUpManager>();
        GameConfig::Economy.VIPChestOpeningTimeReduction = 0.5f;
    }
    // The dialog gets the chest by pointer, and the wait action captures it by reference, so the
    // caller's chest must outlive the use of the dialog. With mayWait false, OpenWithTimeAction
    // stays empty, and that is how the dialog learns that waiting isn't on offer. The cast throws
    // if another kind of popup is active.
    PopupTimedLootBox& Show(LootChestData& chest, bool mayWait = true) {
        PopupTimedLootBoxContent content;
        content.MaskClosesPopup = true;
        content.LootBoxData = &chest;
        content.PayWithCurrencyAction = [this] { Told += "paid "; };
        content.PayWithAdsAction = [this] { Told += "watched "; };
        content.PanelCloseExtraAction = [this] { Told += "left "; };
        if (mayWait)
            content.OpenWithTimeAction = [&chest] {
                chest.ReadyTime = TimeUtils::CalculateTargetTime(chest.BaseData().BoxUnlockTime);
            };
        ShowPopupTimedLootBox(content);
        return dynamic_cast<PopupTimedLootBox&>(*Popups->ActivePopup());
    }
    // The buttons that the player sees. "Buy" costs nothing once the crate is ready. "Wait" begins the crate's wait.
    // "Watch" shows an advertisement, and is there only when "Wait" isn't. "Open" is for VIPs, who needn't watch it.
    static std::string Buttons(const PopupTimedLootBox& popup) {
        // The order comes from this list and not from the container, and a space follows every
        // name, so expected strings end in a space.
        std::string seen;
        for (const char* name : {"Buy", "Watch", "Wait", "Open"})
            if (popup.inspButtonsContainer->Find(name)->IsActive()) seen += std::string(name) + " ";
        return seen;
    }

    AdsOfTest Advertisements;
    Ref<PopUpManager> Popups;
    std::string Told;
};

TEST_F(TimedCrates, OpenInTheWaysThatTheirStateAllows) {
    // The same idle "fcDaily" shows "Buy Wait " when it may wait and "Buy Watch " when it may not.
    // A VIP gets "Open " instead, but once the crate is ready the VIP, too, sees just "Buy ".
    static constexpr struct {
        const char* Id;  // no advertisement opens "dcSilver"
        LootChestStates State;
        bool MayWait, IsVIP;
        const char* Buttons;
    } cases[] = {
        {"fcDaily", LootChestStates::Idle, true, false, "Buy Wait "},
        {"fcDaily", LootChestStates::Idle, false, false, "Buy Watch "},
        {"fcDaily", LootChestStates::Idle, true, true, "Open "},
        {"dcSilver", LootChestStates::Idle, false, false, "Buy "},
        {"dcSilver", LootChestStates::Idle, true, true, "Buy Wait "},
        {"fcDaily", LootChestStates::Unlocking, true, false, "Buy Watch "},
        {"fcDaily", LootChestStates::Unlocking, true, true, "Open "},
        {"fcDaily", LootChestStates::Ready, true, true, "Buy "},
    };
    for (const auto& [id, state, mayWait, isVIP, buttons] : cases) {
        SCOPED_TRACE(std::string(id) + " " + std::to_string(static_cast<int>(state)) + (isVIP ? " VIP" : ""));
        Player->Profile.IsVIP = isVIP;
        // An unlocking chest needs a moment that is still ahead, here by 60 seconds; the other
        // states do without one.
        const std::int64_t readyTime = state == LootChestStates::Unlocking ? TimeUtils::CalculateTargetTime(60) : 0;
        LootChestData chest(id, ChestTypes::Drop, readyTime, state);
        PopupTimedLootBox& popup = Show(chest, mayWait);
        EXPECT_EQ(Buttons(popup), buttons);
        // The chest dies at the end of this pass, so its dialog is put away first.
        popup.Deactivate();
    }
}

TEST_F(TimedCrates, CostGemsForEachStepOfTheirWait) {
    GameConfig::LootBoxGeneralConfig.BuyoutGemBaseValue = 2;        // for each step
    GameConfig::LootBoxGeneralConfig.BuyoutTimeStepBaseValue = 10;  // minutes in a step
    // A step that has begun is paid in full: 600 seconds are one step of ten minutes and cost 2,
    // while 601 begin a second step and cost 4. An hour is six steps, so 12. Nothing is due for a
    // wait of zero or less.
    static constexpr struct {
        int Seconds, Gems;
    } cases[] = {{-5, 0}, {0, 0}, {30, 2}, {600, 2}, {601, 4}, {3600, 12}};
    for (const auto& [seconds, gems] : cases) EXPECT_EQ(CalculateBuyoutCost(seconds), gems) << seconds;
}

TEST_F(TimedCrates, CostLessTheLongerTheyHaveWaited) {
    PlayerWalletManager& wallet = PlayerWalletManager::Instance();
    LootChestData chest("dcSilver", ChestTypes::Drop, LootChestStates::Idle);
    const int wait = chest.BaseData().BoxUnlockTime;
    const int fullPrice = CalculateBuyoutCost(wait), halfPrice = CalculateBuyoutCost(wait / 2);
    // If both prices were equal, a wallet one gem short of the full price couldn't pay the half
    // price either, and the steps below would prove nothing.
    ASSERT_GT(fullPrice, halfPrice);
    wallet.SetCurrencyToValue({"HC", fullPrice - 1});

    PopupTimedLootBox& popup = Show(chest);
    popup.OnBuyWithCurrencyClicked();
    EXPECT_EQ(Told, "") << "the player lacks one gem";
    popup.OnOpenWithTimeClicked();
    EXPECT_EQ(chest.State(), LootChestStates::Unlocking);
    // Pretends that half of the wait is over, so the same dialog must work out the price anew at
    // the click.
    chest.ReadyTime = TimeUtils::CalculateTargetTime(wait / 2);
    popup.OnBuyWithCurrencyClicked();
    EXPECT_EQ(Told, "paid ");
    EXPECT_EQ(wallet.GetCurrencyById("HC").Amount, fullPrice - 1 - halfPrice);
    EXPECT_EQ(chest.State(), LootChestStates::Ready);
    EXPECT_FALSE(Popups->PopupsActive);

    Player->Profile.IsVIP = true;
    LootChestData next("dcSilver", ChestTypes::Drop, LootChestStates::Idle);
    // Exactly the halved price, so the purchase succeeds with nothing left over.
    wallet.SetCurrencyToValue({"HC", halfPrice});
    Show(next).OnBuyWithCurrencyClicked();
    EXPECT_EQ(wallet.GetCurrencyById("HC").Amount, 0) << "VIPs wait half as long, and so pay less";
}

TEST_F(TimedCrates, OnlyAnAdvertisementSeenToItsEndOpensThem) {
    LootChestData chest("fcDaily", ChestTypes::Drop, LootChestStates::Idle);
    PopupTimedLootBox& popup = Show(chest, /*mayWait=*/false);
    popup.OnBuyWithAdsClicked();
    EXPECT_EQ(Told, "") << "the player has skipped the advertisement";
    Advertisements.Result = ShowResult::Finished;
    // The skipped advertisement left the dialog usable, so the same button works again.
    popup.OnBuyWithAdsClicked();
    EXPECT_EQ(Told, "watched ");
    // Two clicks but one count: the skipped showing isn't recorded as an opening.
    EXPECT_EQ(Counted(StatIds::CHEST_AD_OPEN), 1);

    // A tap beside the dialog only closes it.
    Show(chest).MaskButton->Click();
    EXPECT_EQ(Told, "watched left ");
}

TEST_F(TimedCrates, ATapOnTheirSlotOpensThemOnceTheyAreReady) {
    auto& slot = Object::Create("Slot").Add<TimedLootBoxItem>();
    slot.OnLootBoxOpen = [this](LootChestData& chest) { Told += chest.Id; };
    LootChestData chest("dcGold", ChestTypes::Drop, TimeUtils::CalculateTargetTime(60), LootChestStates::Unlocking);
    slot.OnLootBoxClicked(&chest);
    EXPECT_EQ(Told, "");
    // The state isn't touched here; the next tap has to notice by itself that the time has come.
    chest.ReadyTime = TimeUtils::CurrentTime();
    slot.OnLootBoxClicked(&chest);
    EXPECT_EQ(Told, "dcGold");
    EXPECT_EQ(Counted(StatIds::CHEST_TIME_OPEN_FINISHED), 1);

    // The slot's halo lights up for a moment.
    slot.inspSpriteHalo = &Object::Create("Halo", &slot.Owner()).Add<Image>();
    slot.FlashHaloEffect();
    // The first pass checks the halo right after the flash, then runs 12 frames of 0.2 seconds.
    // The second pass finds it dark after those 2.4 seconds.
    for (const bool isLit : {true, false}) {
        EXPECT_EQ(slot.inspSpriteHalo->IsActive(), isLit);
        for (int i = 0; i < 12; ++i) World::Instance().Frame(0.2f);
    }
}

}  // namespace
}  // namespace vexa
