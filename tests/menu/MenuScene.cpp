/*
 * Plays the menu as its player would: taps, swipes, the back key and direct calls reach a real
 * menu scene that runs in simulated frames, and the tests then read texts, open pages, the wallet
 * and the inventory. The Menu fixture gives a signed-in player one car and opens the race page. A
 * test then changes the player's data, has the screen read them again, lets time pass and
 * compares. World, popups, wallet, stats and clock are reached through shared instances, so a test
 * that changes a global setting such as the language or the limit of badges puts it back itself.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cctype>
#include <map>
#include <set>

#include "app/Boot.h"
#include "app/ObjectPath.h"
#include "career/CupManager.h"
#include "core/popups/PopUpManager.h"
#include "core/popups/PopupConfirmation.h"
#include "core/ports/Ads.h"
#include "core/ports/Shop.h"
#include "core/ports/StartUp.h"
#include "core/values/EnvironmentSettings.h"
#include "core/values/Gval.h"
#include "core/values/TimeUtils.h"
#include "core/widgets/KeyFocus.h"
#include "core/widgets/LocalizedButton.h"
#include "core/widgets/NotificationIndicator.h"
#include "core/widgets/ProgressBar.h"
#include "engine/base/Application.h"
#include "engine/base/Localization.h"
#include "engine/base/Palette.h"
#include "engine/base/Preferences.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Rect.h"
#include "engine/ui/RecyclingList.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/Veil.h"
#include "engine/ui/text/InputField.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"
#include "garage/CarRepaint.h"
#include "garage/CardUpgrade.h"
#include "garage/GarageVehicleInstantiator.h"
#include "garage/PopupCosmeticConfirmation.h"
#include "garage/StatItem.h"
#include "garage/StateCardInfo.h"
#include "garage/UICard.h"
#include "menu/LootOfMenu.h"
#include "menu/StateShopView.h"
#include "menu/career/MapScrollPanel.h"
#include "menu/career/PopupLeagueUpdate.h"
#include "menu/career/StateRaceView.h"
#include "menu/days/DailyObjectivesController.h"
#include "menu/main/MainScreenScrollSnap.h"
#include "menu/main/MainScreenTopPanel.h"
#include "menu/main/MenuController.h"
#include "menu/main/PopupSettings.h"
#include "menu/main/StateMainScreen.h"
#include "multiplayer/MultiplayerController.h"
#include "player/record/StatsManager.h"
#include "player/saving/OrvelAssetBundleLoader.h"
#include "progression/PlayerProgressionManager.h"
#include "progression/PopupLevelUp.h"
#include "progression/RewardClaims.h"
#include "progression/days/LoginDays.h"
#include "progression/days/MedalRewards.h"
#include "services/PopupRateApp.h"
#include "social/PopupNameChangePrompt.h"
#include "social/mail/StateMailbox.h"
#include "store/PopupBuyMissingResource.h"
#include "store/PopupPurchaseConfirmation.h"
#include "store/PopupStoreOffer.h"
#include "store/Purchaser.h"
#include "store/StoreManager.h"
#include "store/crates/PopupOpenLootBoxes.h"
#include "store/crates/ShowRewards.h"
#include "store/crates/StateLootModule.h"
#include "store/crates/UICardFlippable.h"
#include "store/crates/UICardLootCollection.h"
#include "tests/player/SignedIn.h"
#include "vehicle/body/CarMeshes.h"

namespace vexa {
namespace {

// The cars of these tests. The player drives the Tsubame.
constexpr const char *Tsubame = "v_str#3", *Drover = "v_str#2", *Marlowe = "v_str#1", *Cortege = "v_ral#1",
                     *Kite = "v_dri#1";

// The menu scene as a signed-in player sees and touches it.
class Menu : public SignedIn {
protected:
    // The player's tracks, name, car and build are filled in before the scene is created, so that
    // the menu finds them when it first opens. The half second at the end matters too: the menu
    // ignores a tap that follows too closely on a change of page, and a test's first tap must
    // count.
    void SetUp() override {
        SignedIn::SetUp();
        LootScreen::Bind(Crates);
        // A new player's free crate is ready from the second call on.
        PlayerWalletManager::Instance().FreeChestIsReady();
        Player->RewardTracks = std::make_shared<Vexa2RewardTracks>(TrackProgressions());
        PlayerProgressionManager::Instance().Initialize(Player->Progression, Player->RewardTracks);
        Player->Profile.Name = "Ada";
        // Exactly the number of cards that unlocks a car. The player thus owns the Tsubame at
        // level 1 but is far from its first upgrade, which takes 20 cards. Tests that need an
        // upgrade raise Amount themselves.
        Player->Inventory.CarDatas = {std::make_shared<InventoryCarData>(Tsubame, InventoryCarData::CardsToUnlock)};
        auto build = std::make_shared<CarPartBuild>("street", Player->Inventory.CarDatas.front());
        Player->PlayerBuilds.PlayerCarBuilds = {build};
        Object& scene = *Instantiate("scenes/MenuScene");
        Controller = scene.GetInChildren<MenuController>();
        Controller->ToMainMenu();
        Run(0.5f);
    }
    // Taps that a test has queued but no frame has read would otherwise reach the menu of the next
    // test.
    void TearDown() override {
        SignedIn::TearDown();
        Input::Clear();
    }
    // Simulated time moves in steps of a sixtieth of a second, however fast the machine is. It is
    // rounded up to whole frames: Run(0.01f) still plays one. No real time is waited for.
    void Run(float seconds) {
        for (float t = 0; t < seconds; t += 1 / 60.0f) World::Instance().Frame(1 / 60.0f);
    }
    // Goes through the roots in turn and returns the first match. Inactive objects are found as
    // well, which the tests that expect IsActive() to be false rely on. A wrong path throws, and
    // GoogleTest reports the exception as a failure of the test, so callers need no check for
    // null.
    Object& Find(const char* path) {
        for (Object* root : World::Instance().Roots())
            if (Object* found = root->Find(path)) return *found;
        throw std::runtime_error(std::string("There is no ") + path);
    }
    // The layout is brought up to date first, because the tap goes to a position on the screen and
    // not to the object: after a change since the last frame, the old centre could belong to
    // something else. For the same reason, whatever covers the object can keep the tap from it.
    // The tenth of a second afterwards lets the menu react, and tests that measure pauses must add
    // it.
    void Tap(const char* path) {
        Canvas::LayOutNow();
        Input::AddTap(Find(path).Get<Rect>()->ScreenRectangle().Center());
        Run(0.1f);
    }
    static int Coins() { return PlayerWalletManager::Instance().GetCurrencyById("SC").Amount; }
    static void SetCoins(int amount) { PlayerWalletManager::Instance().SetCurrencyToValue({"SC", amount}); }
    // Gives -1 when no page counts as open. A result of RacePage therefore also tells the tests of
    // the loot screen that this screen has gone.
    int Page() {
        for (int page = 0; page < StateMainScreen::PageCount; ++page)
            if (Controller->MainScreen->IsPageOpen(page)) return page;
        return -1;
    }

    // Belongs to the scene that SetUp creates. A test that destroys this scene must not use the
    // pointer afterwards.
    MenuController* Controller = nullptr;
    // SetUp binds this as the LootScreen, through which other code asks for a crate to be shown.
    LootOfMenu Crates;
};

// The news that the player has reached a new tier of the career. Its Rank and LeagueStatus speak of the tier.
static ProgressionUpdatedEvent NewTier(int tier, int oldTrophies, int trophies) {
    // Only the news is filled in; the player's own trophies stay as they are. Callers choose the
    // two counts on either side of a threshold, such as 5490 and 5510 for the league that opens at
    // 5,500.
    ProgressionUpdatedEvent update;
    update.Rank = tier;
    update.OldTrophies = oldTrophies;
    update.Trophies = trophies;
    update.LeagueStatus = ProgressionUpdatedEvent::LeagueStatusChange::Increased;
    return update;
}

// The first tap on Race comes 0.1 seconds after the change to the garage and is dropped. That tap
// and the pause take another 0.4 seconds, so the next one comes half a second after the change and
// counts.
TEST_F(Menu, OpensWithTheRacePageAndTheWayToOthers) {
    EXPECT_EQ(Page(), StateMainScreen::RacePage);
    EXPECT_EQ(Find("Top Panel/Player/Name").Get<Text>()->Value, "Ada");
    Tap("Navigation Bar/Buttons/Garage");
    EXPECT_EQ(Page(), StateMainScreen::GaragePage);
    Tap("Navigation Bar/Buttons/Race");
    EXPECT_EQ(Page(), StateMainScreen::GaragePage) << "This tap came too soon after the last one.";
    Run(0.3f);
    Tap("Navigation Bar/Buttons/Race");
    EXPECT_EQ(Page(), StateMainScreen::RacePage);
    Run(0.3f);
    Tap("Navigation Bar/Buttons/Shop");
    Controller->OnBackPressed();
    EXPECT_EQ(Page(), StateMainScreen::RacePage);
    // An index outside the pages has to give null instead of reaching past the last page.
    constexpr int noSuchPage = 7;
    EXPECT_EQ(Controller->MainScreen->OnPageChanged(noSuchPage), nullptr);
}

// The pause in which taps are ignored must be counted from the latest change. The shop opens at 0
// and the garage at 0.15 seconds; the tap at 0.25 is early for the second change, though it might
// be late enough for the first. At 0.45 seconds, 0.3 after the garage opened, a tap works again.
TEST_F(Menu, ATapRightAfterTheSecondOfTwoPageChangesDoesNothing) {
    Controller->MainScreen->OnPageChanged(StateMainScreen::ShopPage);
    Run(0.15f);
    Controller->MainScreen->OnPageChanged(StateMainScreen::GaragePage);
    Run(0.1f);
    Tap("Navigation Bar/Buttons/Race");
    EXPECT_EQ(Page(), StateMainScreen::GaragePage);
    Run(0.1f);
    Tap("Navigation Bar/Buttons/Race");
    EXPECT_EQ(Page(), StateMainScreen::RacePage);
}

TEST_F(Menu, APageThatGlidesAwayNoLongerVeilsTheWorld) {
    for (const std::string page : {"Shop", "Garage", "Team", "Objectives"}) {
        SCOPED_TRACE(page);
        Tap(("Navigation Bar/Buttons/" + page).c_str());
        Run(1);
        EXPECT_TRUE(Veil::IsAnyShown());
        Tap("Navigation Bar/Buttons/Race");
        // The page is still drawn at this moment because it is gliding out. That the veil is gone
        // already shows that it goes when the glide begins and not when the page is switched off.
        EXPECT_TRUE(Find(("Main Screen/" + page + " Page").c_str()).Get<Canvas>()->Enabled());
        EXPECT_FALSE(Veil::IsAnyShown());
        Run(1);
    }
}

// The texts on the screen that code has written, by the paths of their objects. Digits are left out, because clocks go
// on between two calls.
static std::map<std::string, std::string> ShownTexts() {
    std::map<std::string, std::string> texts;
    for (Object* root : World::Instance().Roots())
        for (const Text* text : root->GetAllInChildren<Text>()) {
            // A text with a Term gets its words from the translations. What is left was put
            // together by code, and such a text keeps its old language unless that code runs
            // again.
            if (!text->Term.empty()) continue;
            // Objects with the same path share one entry, and the one visited last stays in it.
            std::string& shown = texts[PathOf(text->Owner())] = text->Value;
            // The parameter is unsigned because isdigit is undefined for negative values, and the
            // bytes of signs beyond ASCII are negative where char is signed. A clock such as
            // "12:34" becomes ":".
            std::erase_if(shown, [](unsigned char c) { return std::isdigit(c) != 0; });
        }
    return texts;
}

// Compares two ways to the same screen: a menu that was open while the language changed, and a
// menu built afresh in the new language. A text that differs was not written again after the
// change. Gifts, coins and badges are brought up beforehand so that more texts written by code are
// on the screen.
TEST_F(Menu, SpeaksANewLanguageAtOnce) {
    Player->Profile.IsVIP = true;  // a VIP has gifts in the shop
    PlayerWalletManager::Instance().IncrementBy(Gval::CURRENCY_SOFT, 12345, /*saveWallet=*/false);
    Controller->MainScreen->ShowBadges();
    dynamic_cast<StateRaceView*>(Controller->GetActiveState())->Refresh();
    Run(4);  // until the coins have counted up
    ShowPopupSettings();
    // One step back from English leads to German, which the assertion below makes sure of before
    // anything is compared.
    PopUpManager::Instance()->GetPopup<PopupSettings>()->PreviousLanguage();
    PopUpManager::Instance()->GetPopup<PopupSettings>()->Deactivate();
    ASSERT_EQ(Localization::Language(), "de");
    Run(0.1f);
    const auto changed = ShownTexts();
    // The old scene has to be gone before the new one is read. Both use the same paths, so their
    // texts would overwrite each other in the map. Controller points into the destroyed scene from
    // here on.
    Controller->Owner().Parent()->DestroyNow();
    Instantiate("scenes/MenuScene")->GetInChildren<MenuController>()->ToMainMenu();
    Run(1);
    const auto opened = ShownTexts();
    // The language outlives the scene, and other tests expect English texts. It is set back before
    // the comparisons, whose failures don't end the test.
    Localization::SetLanguage("en");
    // Guards against a comparison that succeeds because hardly any text was found. Below, paths
    // that exist in just one of the two menus are skipped.
    EXPECT_GT(opened.size(), 20u);
    for (const auto& [path, text] : opened)
        if (changed.contains(path)) EXPECT_EQ(changed.at(path), text) << path;
}

TEST_F(Menu, TheBackKeyAsksBeforeItQuits) {
    Controller->OnBackPressed();
    Run(0.5f);
    EXPECT_TRUE(dynamic_cast<PopupConfirmation*>(PopUpManager::Instance()->ActivePopup()));
    EXPECT_FALSE(Application::IsQuitting());
}

TEST_F(Menu, RewardsAreGivenOnceAndShown) {
    Player->Progression.CareerTrophies = 20;  // enough for the career's first reward
    Tap("Main Screen/Race Page/Career");
    Run(0.5f);
    Tap("Career/View/Road/Content/Career Step");
    // The index counts from 0, so 0 means that the career's first reward is claimed.
    EXPECT_EQ(Player->RewardTracks->CareerTrack.ProgressData.ClaimedRewardIndex, 0);
    EXPECT_EQ(Controller->GetActiveState(), Controller->LootModule) << "a crate is opened";
    Controller->LootModule->EndState();

    const int coins = Coins();
    bool isSeen = false;
    // The coins are added during this call, while the function passed along runs when the player
    // taps Continue. Comparing the coins before and after that tap shows that closing the popup
    // doesn't pay a second time.
    ShowRewards({{"SC", RewardType::Currency, 70}, {"HC", RewardType::Currency, 3}}, "Test", [&] { isSeen = true; });
    EXPECT_EQ(Coins(), coins + 70) << "The player has the coins before he sees them.";
    // The button is still hidden after 0.4 seconds and must be there after 1.4, once both rewards
    // have appeared.
    Run(0.4f);
    EXPECT_FALSE(Find("Popups/Rewards Popup/Frame/Buttons/Continue").IsActive()) << "The rewards are still appearing.";
    Run(1);
    EXPECT_FALSE(isSeen);
    Tap("Popups/Rewards Popup/Frame/Buttons/Continue");
    EXPECT_TRUE(isSeen);
    EXPECT_EQ(Coins(), coins + 70);
}

TEST_F(Menu, TheCalendarClosesOnceTodaysRewardIsTaken) {
    Tap("Main Screen/Race Page/Days/Calendar");
    Run(0.5f);
    const StateBase* calendar = Controller->GetActiveState();
    Controller->OnBackPressed();
    EXPECT_EQ(Controller->GetActiveState(), calendar) << "Today's reward isn't taken yet.";
    const std::vector<RewardDataDTO>& days = LoginDays::Track(/*isVip=*/false).TrackRewards;
    const auto amountOf = [](const auto& id) { return PlayerWalletManager::Instance().GetCurrencyById(id).Amount; };
    // The two days must pay in different currencies. If they shared one, the first day's reward
    // would also raise the amount that is compared for the second.
    ASSERT_NE(days[0].Id, days[1].Id);
    const int firstBefore = amountOf(days[0].Id), secondBefore = amountOf(days[1].Id);
    Tap("Calendar/View/Days/Day 2");
    EXPECT_EQ(amountOf(days[1].Id), secondBefore) << "This reward is for tomorrow.";

    // The second day has come, and the first day's reward wasn't taken. One tap now takes both.
    LoginDays::Track(/*isVip=*/false).ProgressData.ProgressAmount = 2;
    // The tap goes to the first day, yet the second must be paid as well. With today's reward
    // taken, the calendar has to close by itself within the next second, whereas the back key
    // couldn't close it before.
    Tap("Calendar/View/Days/Day 1");
    EXPECT_EQ(amountOf(days[0].Id), firstBefore + days[0].Amount);
    EXPECT_EQ(amountOf(days[1].Id), secondBefore + days[1].Amount);
    Run(1);
    EXPECT_EQ(Page(), StateMainScreen::RacePage);
}

TEST_F(Menu, ObjectivesLeadToTheirPlaceAndPayOnce) {
    // These objectives take the place of those that the game has drawn for the day.
    static const DailyObjectiveAsset objectives[] = {
        {"FreeChestsOpened", "", 1, {{"SC", RewardType::Currency, 30}}, RedirectToState::RaceView},
        {"DailySelectionPurchase", "", 1, {{"SC", RewardType::Currency, 40}}, RedirectToState::Shop},
        {"OverallLeagueStats", "RacesWon", 2, {{"SC", RewardType::Currency, 60}}, RedirectToState::RacePreview}};
    // A reference to the player's own list, so the page shows the replacements. The assets are
    // static and thus outlast the tracks, which stay in the player's record after the test's body
    // has ended.
    auto& today = Player->RewardTracks->DailyObjectives->Tracks;
    today.clear();
    for (const DailyObjectiveAsset& asset : objectives)
        today.push_back(std::make_shared<DailyObjectiveRewardTrack>(asset));
    const std::pair<const char*, int> places[] = {{"FreeChestsOpened", StateMainScreen::RacePage},
                                                  {"DailySelectionPurchase", StateMainScreen::ShopPage}};
    // A row is named after the second text of its asset, or after the first when the second is
    // empty. Hence "Objective FreeChestsOpened", but "Objective RacesWon".
    const std::string list = "Main Screen/Objectives Page/Objectives/Content/Objective ";
    for (const auto& [id, place] : places) {
        Tap("Navigation Bar/Buttons/Objectives");
        Run(1);
        // A tap on a row only chooses the objective. The button called Claim then leads to the
        // place where an unfinished objective can be fulfilled; for a finished one, the same
        // button pays.
        Tap((list + id).c_str());
        Tap("Main Screen/Objectives Page/Chosen/Claim");
        Run(1);
        EXPECT_EQ(Page(), place) << id;
    }

    const auto won = today.back();
    // The asset asks for two races won, so this completes the objective at one stroke.
    won->AddProgress(2);
    Tap("Navigation Bar/Buttons/Objectives");
    Run(1);
    const int coins = Coins();
    // The second round repeats the same two taps on an objective that has been paid already.
    for (int again = 0; again < 2; ++again) {
        Tap("Main Screen/Objectives Page/Objectives/Content/Objective RacesWon");
        Tap("Main Screen/Objectives Page/Chosen/Claim");
        Run(0.5f);
    }
    EXPECT_TRUE(won->Completed);
    // The 60 coins of the asset are only the base. The amount has to be worked out by the same
    // function that the game uses, or the comparison would break at another player level.
    const RewardDataDTO reward = RewardsOf(*won->Asset).front();  // its amount grows with the player's level
    ASSERT_EQ(reward.Id, Gval::CURRENCY_SOFT);
    EXPECT_GT(reward.Amount, 0);
    EXPECT_EQ(Coins(), coins + reward.Amount) << "paid once";
}

TEST_F(Menu, TheObjectivesClockGoesOnAfterAnotherPageLayOverIt) {
    Tap("Navigation Bar/Buttons/Objectives");
    Run(1);
    // The mailbox is inactive until it is opened, so the search must include inactive objects.
    auto* mailbox = World::Instance().FindFirst<StateMailbox>(/*inactiveToo=*/true);
    Controller->SetActiveState(mailbox);
    Run(1.5f);
    mailbox->EndState();
    Run(1.5f);
    // The reference follows the label, while the next line keeps a copy of what it says now.
    // Comparing the two later shows whether the clock was written again.
    const std::string& timeLeft = World::Instance().FindFirst<DailyObjectivesController>()->inspResetTimer->Value;
    const std::string before = timeLeft;
    // A whole minute passes, so the text has to change even if it shows no seconds.
    TimeUtils::SaveServerTime(TimeUtils::CurrentTime() + 60);
    Run(1.5f);
    EXPECT_NE(timeLeft, before);
}

TEST_F(Menu, GoesOnWithATutorialThatWasLeft) {
    // Leaves the race page and comes back, because the tutorial looks for its next step when that
    // page opens. The pause gives the pointer or the popup time to appear.
    const auto openRacePage = [&] {
        Controller->MainScreen->OnPageChanged(StateMainScreen::GaragePage);
        Controller->MainScreen->OnPageChanged(StateMainScreen::RacePage);
        Run(1.5f);
    };
    // The player has left the first cup before its end.
    for (const char* stat : {"TutorialControlsComplete", "FirstTutorialRaceFinished", "TutorialPlayerProfile"})
        StatsManager::Instance().Complete(stat);
    // The first race is finished but the stat for the whole cup is missing, so the tutorial has to
    // take the player back into the cup.
    openRacePage();
    const Object& pointer = Find("Tutorial/View/Pointer");
    EXPECT_TRUE(pointer.IsActive()) << "The pointer shows where the cup goes on.";
    Tap("Navigation Bar/Buttons/Garage");
    Run(0.5f);
    EXPECT_FALSE(pointer.IsActive()) << "The player may look around.";
    EXPECT_EQ(Page(), StateMainScreen::GaragePage);

    // The game was closed before the player had chosen a name.
    Player->Profile.Name.clear();
    openRacePage();
    auto* prompt = PopUpManager::Instance()->GetPopup<PopupNameChangePrompt>();
    EXPECT_TRUE(prompt->Owner().IsActive());
    // Holds markup and a format sign, either of which could garble a text that shows the name. The
    // prompt must stay open and take the keyboard back.
    prompt->inspNameInput->Set("<b>%s");
    prompt->OnApplyButtonClicked();
    EXPECT_TRUE(prompt->inspNameInput->IsFocused()) << "This name isn't allowed, so the player goes on typing.";
    prompt->inspNameInput->Set("Bo");
    prompt->OnApplyButtonClicked();
    Run(1.5f);
    EXPECT_TRUE(pointer.IsActive()) << "With a name, the player is led to the cup again.";
}

// The game was closed at the results of the first cup's last race.
TEST_F(Menu, OpensTheFirstCrateOnceThePlayerHasAName) {
    // The cup is complete, but the name is empty and the stat for the player's profile is missing.
    // The tutorial therefore has to ask for the name before it hands over the crate.
    Player->Profile.Name.clear();
    for (const char* stat : {"TutorialControlsComplete", "FirstTutorialRaceFinished", "TutorialCupComplete"})
        StatsManager::Instance().Complete(stat);
    Controller->MainScreen->OnPageChanged(StateMainScreen::GaragePage);
    Controller->MainScreen->OnPageChanged(StateMainScreen::RacePage);
    Run(1.5f);
    // Comparing with the translation instead of a written sentence keeps the test independent of
    // the exact words.
    EXPECT_EQ(Find("Tutorial/View/Dialog/Message").Get<Text>()->Value, Localization::Translate("Tutorial/Profile"));
    Tap("Tutorial/View/Continue");
    Run(1);
    auto* prompt = PopUpManager::Instance()->GetPopup<PopupNameChangePrompt>();
    ASSERT_TRUE(prompt->Owner().IsActive());
    prompt->inspNameInput->Set("Bo");
    prompt->OnApplyButtonClicked();
    Run(3);  // until the crate is filled
    Tap("Tutorial/View/Continue");
    Run(1);
    EXPECT_TRUE(Find("Loot/Open").IsActive());
}

TEST_F(Menu, ALetterGivesWhatLiesInItOnce) {
    PlayerMailboxMessageDTO gift, text, nonsense;
    gift.MessageId = "gift";
    gift.PendingReward = {static_cast<int>(RewardType::Currency), 1500, "SC"};
    text.MessageId = "text";
    nonsense.MessageId = "nonsense";
    // The amount is over a thousand million, so the coins at the end would give it away if this
    // reward were paid after all. The letter must still go away like the others.
    nonsense.PendingReward = {77, 1 << 30, "?"};  // there is no such type of reward
    Player->Mailbox.PlayerMessages = {gift, text, nonsense};
    const int coins = Coins();
    Tap("Main Screen/Race Page/Days/Mail");
    // Each round takes the letter at the top and expects it to leave the list, so the count goes
    // 3, 2, 1 and the mailbox ends up empty. The pauses let the list, the letter and the popup
    // move into place before the next tap.
    for (int left = 3; left > 0; --left) {
        Run(0.5f);
        EXPECT_EQ(Find("Mailbox/View/Messages").Get<RecyclingList>()->Count(), left);
        Tap("Mailbox/View/Messages/Content/Message");
        Run(0.5f);
        Tap("Mailbox/View/Letter/Frame/Take");
        Run(1);
        const bool isGift = left == 3;  // the first letter, and the only one that shows a reward
        if (isGift) Tap("Popups/Rewards Popup/Frame/Buttons/Continue");
    }
    EXPECT_EQ(Coins(), coins + 1500);
    EXPECT_TRUE(Find("Mailbox/View/Empty").IsActive());
}

TEST_F(Menu, ASwipeTurnsThePages) {
    // Down and the first Move arrive in the same frame and at the same place; after that, one Move
    // comes per frame. The release and the 1.5 seconds behind it let the pages settle before a
    // test looks at them.
    const auto swipe = [&](float from, float to, float seconds) {
        Canvas::LayOutNow();
        Input::Add({.What = InputEvent::Kind::Down, .Position = {from, 110}});
        for (float passed = 0; passed < seconds; passed += 1 / 60.0f) {
            Input::Add({.What = InputEvent::Kind::Move, .Position = {Lerp(from, to, passed / seconds), 110}});
            World::Instance().Frame(1 / 60.0f);
        }
        Input::Add({.What = InputEvent::Kind::Up, .Position = {to, 110}});
        Run(1.5f);
    };
    // Covers 200 units in 0.15 seconds, about 1,300 a second. The same way in a whole second,
    // further below, is too slow and too short to turn a page, while 900 units in a second are
    // enough because of their length.
    swipe(900, 700, 0.15f);
    EXPECT_EQ(Page(), StateMainScreen::TeamPage) << "A quick swipe turns to the next page.";
    swipe(700, 900, 0.15f);
    EXPECT_EQ(Page(), StateMainScreen::RacePage);
    swipe(700, 900, 1);
    EXPECT_EQ(Page(), StateMainScreen::RacePage) << "After a slow and short swipe, the page swings back.";
    swipe(300, 1200, 1);
    EXPECT_EQ(Page(), StateMainScreen::GaragePage) << "A slow but long swipe turns the page.";
    // Once the garage has glided in, the race page must no longer be drawn.
    EXPECT_FALSE(Find("Main Screen/Race Page").Get<Canvas>()->Enabled());
}

TEST_F(Menu, ACarThatThePlayerLacksCanBeLookedAtButNotDriven) {
    Tap("Navigation Bar/Buttons/Garage");
    Run(0.5f);
    // The card is found by the name that it shows. This is a car that the test never gives to the
    // player.
    const UICard* missing = nullptr;
    for (const UICard* card : World::Instance().FindAll<UICard>())
        if (card->Name() == "Micro RS") missing = card;
    ASSERT_TRUE(missing);
    Canvas::LayOutNow();
    Input::AddTap(missing->Owner().Get<Rect>()->ScreenRectangle().Center());
    Run(0.5f);
    EXPECT_EQ(Find("Car Page").GetInChildren<StateCardInfo>()->State, StateBase::StateActive);
    EXPECT_EQ(Find("Car Page/View/Panel/Upgrade/Cards/Value").Get<Text>()->Value, "0/10") << "cards found and needed";
    const std::string driven = Player->PlayerBuilds.ActiveCar().Id;
    const std::size_t cars = Player->Inventory.CarDatas.size();
    EXPECT_FALSE(Find("Car Page/View/Panel/Upgrade/Upgrade").IsActive());
    // Called directly, past the screen. The page itself must refuse a car without enough cards,
    // and not just rely on a button being out of reach.
    Find("Car Page").GetInChildren<StateCardInfo>()->OnSelect();
    EXPECT_EQ(Player->PlayerBuilds.ActiveCar().Id, driven);
    EXPECT_EQ(Player->Inventory.CarDatas.size(), cars);
}

TEST_F(Menu, TheCarTurnsByItselfAndGoesBackToItsPaceAfterAFinger) {
    GarageVehicleInstantiator& stage = *GarageVehicleInstantiator::Instance();
    // Measures the angle between the plate's direction before and after. It has no sign, so it
    // serves for both directions of turning. Ten degrees in half a second are the usual pace of 20
    // degrees a second.
    const auto degreesInHalfASecond = [&] {
        const Vector3 before = stage.Plate->Forward();
        Run(0.5f);
        return Angle(before, stage.Plate->Forward());
    };
    Run(3);
    EXPECT_NEAR(degreesInHalfASecond(), 10, 0.5f);
    // At 60 frames a second this is a pace of 300 degrees a second. Even without slowing down,
    // half a second would make 150 degrees, still less than the 180 at which the angle between two
    // directions begins to shrink again.
    stage.Turn(-5);  // degrees in one frame: a quick finger
    EXPECT_GT(degreesInHalfASecond(), 20);
    // The pace from the finger dies away within these three seconds.
    Run(3);
    EXPECT_NEAR(degreesInHalfASecond(), 10, 0.5f);
}

// Checks by calculation that no car is hidden behind the panel or cut off at the left while it
// turns. For each car, the corners of its body are turned about the stage's centre and projected
// through the garage's camera, 72 headings with two corners each.
TEST_F(Menu, EachCarTurnsBetweenTheEdgeOfTheScreenAndItsDetails) {
    Tap("Main Screen/Race Page/Car");
    Run(1);
    const float panel = Find("Car Page/View/Panel").Get<Rect>()->ScreenRectangle().X;
    const GarageVehicleInstantiator& stage = *GarageVehicleInstantiator::Instance();
    const Camera& eye = *stage.Eye->Get<Camera>();
    for (const CarValues* model : MasterCatalog::AllCars()) {
        const Bounds size = CarMeshes::Of(*model).Body[0]->GetBounds();
        // Both start at the opposite limit, so the first corners pull them to real positions. A
        // car that lay wholly behind the panel would still fail, through its right edge.
        float left = panel, right = 0;
        for (int heading = 0; heading < 360; heading += 5)
            for (const float end : {size.Min.Z, size.Max.Z}) {
                // Only corners on the side of Max.X are needed. Over a full turn they run along
                // the same circles as those on the other side, as long as the car is equally wide
                // left and right.
                const Vector3 corner =
                    Quaternion::Euler(0, static_cast<float>(heading), 0) * Vector3{size.Max.X, 0, end};
                const float seen = eye.WorldToScreen(stage.inspPreviewParent->Position() + corner).X;
                left = std::min(left, seen), right = std::max(right, seen);
            }
        EXPECT_GT(left, 0) << model->File;
        EXPECT_LT(right, panel) << model->File;
    }
}

TEST_F(Menu, APartStandsThereInTheColourOfItsCardAndInAShapeOfItsOwn) {
    GarageVehicleInstantiator& stage = *GarageVehicleInstantiator::Instance();
    // Collects the mesh of each part shown so far. Inserting one that is already there reports
    // false, which means that two parts share a shape.
    std::set<const Mesh*> shapes;
    for (const CarPartAssetData* part : MasterCatalog::AllParts()) {
        SCOPED_TRACE(part->Id + " " + part->CardIcon);
        stage.Initialize(*part);
        // The part that was just set up is the last child of the preview's parent.
        const auto& shown = *stage.inspPreviewParent->Children().back()->Get<MeshRenderer>();
        EXPECT_EQ(std::ranges::count(shown.GetMesh()->Parts, "dyed", &MeshPart::Material), 1);
        // The colour stands behind the digit and a dash, as in "part-engine-2-blue".
        std::string_view color = part->CardIcon;
        // In "part-engine-2-blue" the digit stands at index 12. Cutting off 14 characters, up to
        // and including the dash behind it, leaves "blue".
        color.remove_prefix(color.find_first_of("1234") + 2);
        EXPECT_EQ(shown.GetMaterial("dyed")->Color(), Palette::Find(color));
        EXPECT_TRUE(shapes.insert(shown.GetMesh().get()).second);
    }
}

TEST_F(Menu, TheTopPanelNamesTheTeamAndTakesItsTimeToCountUpGains) {
    // The angle brackets would be read as markup if the panel showed the name as it is, so the
    // label must hold the escaped form.
    UIUpdateManager::Instance().UpdateEvents().QueueEvent(TeamInformationUpdateEvent("Slow <Lane>"));
    Run(0.1f);
    EXPECT_EQ(Find("Top Panel/Player/Team").Get<Text>()->Value, Text::EscapeLine("Slow <Lane>"));

    // Coins ("SC") take 1.15 seconds, plus 0.1 for each coin above a full hundred: at least for one, at most for ten.
    // Gems ("HC") take 0.6 seconds, plus 0.1 for each gem above a multiple of three.
    const struct {
        const char* Currency;
        int Gain;
        float Seconds;
    } cases[] = {{"SC", 100, 1.25f}, {"SC", 7, 1.85f}, {"SC", 1010, 2.15f}, {"HC", 3, 0.6f}, {"HC", 5, 0.8f}};
    // By the rule above, 7 coins take 1.15 + 0.7 = 1.85 seconds. A gain of 100 has no rest and
    // counts as one, 1.25. With 1010 the rest is ten, 2.15. Five gems are two above a multiple of
    // three, 0.6 + 0.2 = 0.8.
    for (const auto& [currency, gain, seconds] : cases)
        EXPECT_FLOAT_EQ(MainScreenTopPanel::CalculateCurrencyGainEffectTime(currency, gain), seconds) << gain;
}

TEST_F(Menu, NoPageStandsBeforeACarThatComesOutOfACrate) {
    // The car's page is opened below without a tap on a card, so it must be told beforehand which
    // car to show.
    Find("Car Page").GetInChildren<StateCardInfo>()->Initialize(Player->Inventory.CarDatas.front());
    StateBase* home = Controller->GetActiveState();
    for (const char* name : {"Mailbox", "Calendar", "Career", "Leagues", "Events", "Car Page"}) {
        auto& page = *Find(name).GetInChildren<StateWithView>();
        Controller->SetActiveState(&page);
        Run(0.1f);
        Controller->SetActiveState(Controller->LootModule);
        // The page stays among the open states, but its view must make room for the loot. Once the
        // loot screen ends, the same page has to come back without being opened again.
        EXPECT_FALSE(page.ViewRoot->IsActive()) << name;
        Controller->LootModule->EndState();
        EXPECT_TRUE(page.ViewRoot->IsActive()) << name;
        // Returns to the state in which the menu began, so the next page in the list doesn't open
        // on top of this one.
        Controller->EndChildStates({home});
    }
}

TEST_F(Menu, TheTeamsPagesLieInsideAPageOfTheMenu) {
    Tap("Navigation Bar/Buttons/Team");
    Run(1);
    const Object& list = Find("Main Screen/Team Page/Pages/Suggestions");
    const Object& founding = Find("Main Screen/Team Page/Pages/Creation");
    const auto* bar = Find("Navigation Bar/Buttons").Get<Canvas>();
    EXPECT_TRUE(list.IsActive());
    // Founding a team replaces the list inside the team's page. Unlike a page such as the mailbox,
    // it leaves the navigation bar in place, and the menu still counts the team's page as open.
    Tap("Main Screen/Team Page/Pages/Suggestions/Create");
    EXPECT_TRUE(founding.IsActive() && !list.IsActive());
    EXPECT_TRUE(bar->Enabled() && Controller->MainScreen->IsPageOpen(StateMainScreen::TeamPage));

    Controller->SetActiveState(Controller->LootModule);
    EXPECT_FALSE(founding.IsActive() || bar->Enabled()) << "nothing stands before what comes out of a crate";
    // Ending the loot screen must restore the inner page that was open, and not the list with
    // which the team's page begins.
    Controller->LootModule->EndState();
    EXPECT_TRUE(founding.IsActive() && bar->Enabled());

    auto* pager = World::Instance().FindFirst<MainScreenScrollSnap>();
    // The pager is sent to the page on which it already stands, as after a swipe that swings back.
    pager->GoToScreen(StateMainScreen::TeamPage);
    Run(0.5f);
    EXPECT_TRUE(founding.IsActive()) << "a swipe that turns no page closes nothing";
    Tap("Navigation Bar/Buttons/Team");
    Run(0.5f);
    EXPECT_TRUE(list.IsActive() && !founding.IsActive()) << "the page's own button leads back to its beginning";
    Tap("Main Screen/Team Page/Pages/Suggestions/Create");
    // The menu names the new page as soon as the glide begins. The old page must keep its contents
    // until it is out of sight, or the player would see it change on its way out.
    pager->NextScreen();
    EXPECT_EQ(Page(), StateMainScreen::ObjectivesPage);
    EXPECT_TRUE(founding.IsActive()) << "The team's page still glides away.";
    Run(1.5f);
    EXPECT_FALSE(founding.IsActive());
}

TEST_F(Menu, TheChosenCarIsDriven) {
    // Nine cards are one short of the ten that unlock a car. The object is shared with the
    // inventory, so raising its Amount further below changes the player's own car.
    const auto other = std::make_shared<InventoryCarData>(Drover, 9);
    Player->Inventory.CarDatas.push_back(other);
    Player->PlayerBuilds.PlayerCarBuilds.clear();  // the player has never chosen a car
    Controller->MainScreen->OnPageChanged(StateMainScreen::GaragePage);
    Run(1);
    Tap("Main Screen/Garage Page/Cards/Content/Drover");
    Run(0.5f);
    auto* page = Find("Car Page").GetInChildren<StateCardInfo>();
    EXPECT_FALSE(Find("Car Page/View/Select").IsActive()) << "a card is missing";
    EXPECT_TRUE(Find("Car Page/View/Panel/Upgrade/Find").IsActive());
    // Called past the hidden button, this must leave the driven car as it is.
    page->OnSelect();
    EXPECT_NE(Player->PlayerBuilds.ActiveCar().Id, other->Id);
    other->Amount = 10;
    // The test has changed the amount behind the page's back, so the page must be told to look
    // again before its button appears.
    page->UpdateCardInformation();
    Tap("Car Page/View/Select");
    EXPECT_EQ(Player->PlayerBuilds.ActiveCar().Id, other->Id);
    EXPECT_EQ(Page(), StateMainScreen::RacePage) << "Choosing a car leads back to the race page.";
}

TEST_F(Menu, HotLapsAreDrivenInACarThatIsChosenForThem) {
    // Ten cards are just enough for the car to be driven.
    const auto other = std::make_shared<InventoryCarData>(Drover, 10);
    Player->Inventory.CarDatas.push_back(other);
    Tap("Main Screen/Race Page/Events/Daily");
    Run(0.5f);
    Find("Events/View/Car").SetActive(true);  // there are no events without a server
    // The button on the events' page opens the garage, and the choice made there has to find its
    // way back to the events instead of to the race page, where choosing a car otherwise leads.
    Tap("Events/View/Car");
    Run(1);
    EXPECT_EQ(Page(), StateMainScreen::GaragePage);
    Tap("Main Screen/Garage Page/Cards/Content/Drover");
    Run(0.5f);
    Tap("Car Page/View/Select");
    Run(0.5f);
    EXPECT_EQ(Player->PlayerBuilds.ActiveCar().Id, other->Id);
    EXPECT_TRUE(Find("Events/View").IsActive()) << "Choosing a car leads back to the events.";
    Controller->GetActiveState()->EndState();
    EXPECT_EQ(Page(), StateMainScreen::RacePage);
}

TEST_F(Menu, TheGarageCountsCardsThatWereFoundWhileACarsPageWasOpen) {
    Controller->MainScreen->OnPageChanged(StateMainScreen::GaragePage);
    Run(1);
    // Looks the card up anew at each call, since the list may have changed its rows meanwhile.
    // Without a Drover in the list, the result is an empty text.
    const auto status = [] {
        const auto cards = World::Instance().FindAll<UICard>();
        const auto shown = std::ranges::find(cards, "Drover", [](const UICard* card) { return card->Name(); });
        return shown == cards.end() ? "" : (*shown)->inspProgression->inspBarValueText->Value;
    };
    const std::string before = status();
    Tap("Main Screen/Garage Page/Cards/Content/Tsubame");
    Run(0.5f);
    Player->Inventory.CarDatas.push_back(std::make_shared<InventoryCarData>(Drover, 12));
    // Closing the Tsubame's page uncovers the garage. This is the moment at which the garage has
    // to count again.
    Controller->GetActiveState()->EndState();
    Run(0.5f);
    EXPECT_NE(status(), before);
    // Twelve cards are past the ten that unlock the car, so the bar now counts towards the 20 of
    // its first upgrade.
    EXPECT_EQ(status(), "12/20");
}

TEST_F(Menu, TheGarageListsWhatCanBeFoundBeforeWhatIsLocked) {
    Controller->MainScreen->OnPageChanged(StateMainScreen::GaragePage);
    Run(1);
    const Object& cards = Find("Main Screen/Garage Page/Cards/Content");
    EXPECT_TRUE(cards.Find("Drover"));
    // The list makes rows only around what is in view, so a missing row tells that the card stands
    // further down.
    EXPECT_FALSE(cards.Find("Cortege")) << "The list has no row yet for this locked car, far below.";
}

TEST_F(Menu, TheGarageShowsWhichCarsCanRiseAndWhichAreLocked) {
    const auto car = std::make_shared<InventoryCarData>(Drover, 0);
    Player->Inventory.CarDatas.push_back(car);
    const struct {
        int Cards, Coins;
        const char* Bar;
        bool IsLocked;
    } cases[] = {
        {9, 350, "9/10", true}, {10, 350, "10/20", false}, {25, 349, "25/20", false}, {25, 350, "Upgrade", false}};
    // Nine cards leave the car locked, and with ten it is unlocked and aims at 20. With 25, the
    // cards suffice, and the coins decide: 349 are one too few, so the bar goes on counting, and
    // 350 turn it into "Upgrade". Each round enters the garage afresh, because amounts are changed
    // without the page's knowledge.
    for (const auto& c : cases) {
        car->Amount = c.Cards;
        SetCoins(c.Coins);
        Controller->MainScreen->OnPageChanged(StateMainScreen::GaragePage);
        Run(1);
        const auto cards = World::Instance().FindAll<UICard>();
        const auto shown = std::ranges::find(cards, "Drover", [](const UICard* card) { return card->Name(); });
        ASSERT_NE(shown, cards.end());
        EXPECT_EQ((*shown)->inspProgression->inspBarValueText->Value, c.Bar) << c.Coins;
        EXPECT_EQ((*shown)->inspLevelText->Value == "Locked", c.IsLocked) << c.Cards;
        EXPECT_EQ((*shown)->inspCardSpecText->Owner().ActiveSelf(), !c.IsLocked) << "the car's power";
        Controller->MainScreen->OnPageChanged(StateMainScreen::RacePage);
    }
}

TEST_F(Menu, TheShopTakesGemsOnlyForWhatItGives) {
    PlayerWalletManager& wallet = PlayerWalletManager::Instance();
    const auto gems = [&wallet] { return wallet.GetCurrencyById("HC").Amount; };
    wallet.SetCurrencyToValue({"HC", 150});
    Controller->MainScreen->OnPageChanged(StateMainScreen::ShopPage);
    Run(1);
    // Clicks the button directly, because its row may lie outside the visible part of the list,
    // where a tap wouldn't reach it. If the question is still open after the answer, it is closed
    // here, so that it doesn't stand in the way of the next purchase.
    const auto buy = [&](const char* product) {
        Find((std::string("Main Screen/Shop Page/List/Rows/") + product).c_str()).Get<Button>()->Click();
        Run(0.5f);
        auto* question = PopUpManager::Instance()->GetPopup<PopupPurchaseConfirmation>();
        EXPECT_TRUE(question->Owner().IsActive());
        question->OnOkClicked();
        if (question->Owner().IsActive()) question->Deactivate();
        Run(0.2f);
    };
    buy("set_coins/Items/set_coins 2");
    EXPECT_EQ(gems(), 150) << "These coins cost more gems than the player has.";
    // The set costs 100 gems, which leaves 50 of the 150, and brings 10,000 coins to a player who
    // had none.
    buy("set_coins/Items/set_coins 1");
    EXPECT_EQ(gems(), 50);
    EXPECT_EQ(Coins(), 10000);
    wallet.SetCurrencyToValue({"HC", 60});
    // The first click only shows what the crate may hold and must cost nothing. Exactly the 60
    // gems in the wallet are its price, so buying it leaves 0 and also tests the limit.
    Find("Main Screen/Shop Page/List/Rows/set_chests/Items/set_chests 1").Get<Button>()->Click();
    Run(0.5f);
    auto* crate = PopUpManager::Instance()->GetPopup<PopupOpenLootBoxes>();
    ASSERT_TRUE(crate->Owner().IsActive());
    EXPECT_EQ(crate->inspLootBoxContents->Children().size(), 7u) << "four rarities, parts, paint and coins";
    EXPECT_EQ(gems(), 60);
    crate->OnBuyWithCurrencyClicked();
    Run(0.2f);
    EXPECT_EQ(gems(), 0);
    EXPECT_EQ(Controller->GetActiveState(), Controller->LootModule);
    // The crate's cards are in the inventory as soon as the loot screen opens, before any card is
    // turned.
    EXPECT_GT(Player->Inventory.CarDatas.size(), 1u);
}

// The first coins of a day are free, and the next ones cost an advertisement.
TEST_F(Menu, ASecondTapOnAGiftStartsNoAdvertisement) {
    struct : Ads {
        // Only counts the calls. The function for the result is never called, so the advertisement
        // seems to go on and brings no reward.
        void ShowAd(AdPlacement, std::function<void(ShowResult)>) override { ++Shown; }
        int Shown = 0;
    } ads;
    Ads::Bind(ads);
    Controller->MainScreen->OnPageChanged(StateMainScreen::ShopPage);
    Run(1);
    const auto before = Coins();
    // The first tap takes the free coins. The second comes 0.15 seconds later and is taken for a
    // double tap, so it must not start an advertisement. After another half second, the third tap
    // is meant and starts one.
    for (const auto& [pauseAfterTap, advertisements] : {std::pair(0.15f, 0), std::pair(0.5f, 0), std::pair(0.0f, 1)}) {
        Find("Main Screen/Shop Page/List/Rows/set_daily/Items/set_daily 1").Get<Button>()->Click();
        EXPECT_EQ(ads.Shown, advertisements);
        EXPECT_GT(Coins(), before);
        Run(pauseAfterTap);
    }
}

// A payment that goes through late may open a crate while an advertisement covers the menu.
TEST_F(Menu, AGiftForAnAdvertisementComesWhenTheLootScreenHasClosed) {
    struct : Ads {
        // Keeps the function for the result, so the test itself decides when the advertisement
        // ends.
        void ShowAd(AdPlacement, std::function<void(ShowResult)> callback) override { End = std::move(callback); }
        std::function<void(ShowResult)> End;
    } ads;
    Ads::Bind(ads);
    Controller->MainScreen->OnPageChanged(StateMainScreen::ShopPage);
    Run(1);
    const auto tap = [&] {
        Find("Main Screen/Shop Page/List/Rows/set_daily/Items/set_daily 1").Get<Button>()->Click();
        Run(1);
    };
    tap();  // the first coins of a day are free
    tap();
    ASSERT_TRUE(ads.End);
    // The loot screen opens while the advertisement is still running.
    Controller->SetActiveState(Controller->LootModule);
    const int before = Coins();
    // The reward is earned now but has to wait, since the loot screen is showing something else.
    // It must be neither lost nor given early: the coins come only after that screen has ended.
    ads.End(ShowResult::Finished);
    Run(0.1f);
    EXPECT_EQ(Coins(), before);
    Controller->LootModule->EndState();
    Run(0.1f);
    EXPECT_GT(Coins(), before);
}

// The question "Not enough coins" may stay open over midnight. Then the shop sells another card in the same place.
TEST_F(Menu, NobodyPaysForAnotherCardThanTheOneHeChose) {
    struct : Shop {
        // Keeps the purchase that was waiting for coins, so that the test can let it go on at a
        // time of its own choice.
        bool OfferMissing(MissingResourceType, int, int, std::function<void()> buy) override {
            GoOn = std::move(buy);
            return true;
        }
        std::function<void()> GoOn;
    } shop;
    Shop::Bind(shop);
    Controller->MainScreen->OnPageChanged(StateMainScreen::ShopPage);
    Run(1);
    // The third deal of the day. Its button is called "set_daily 3".
    const auto deal = [] { return *StoreManager::Instance().FindProduct("set_daily", 2); };
    ASSERT_TRUE(deal().IsCard() && deal().BuyCurrencyId == "SC");
    // The first round must end without a purchase because the card has changed, so the second one
    // starts with the same coins and cars. It stays on the same day and shows that the waiting
    // purchase does go through otherwise.
    for (const bool isNextDay : {true, false}) {
        // Without coins the purchase can't be completed, which makes the shop ask OfferMissing and
        // hand over GoOn.
        SetCoins(0);
        Find("Main Screen/Shop Page/List/Rows/set_daily/Items/set_daily 3").Get<Button>()->Click();
        Run(0.5f);
        PopUpManager::Instance()->GetPopup<PopupPurchaseConfirmation>()->OnOkClicked();
        const std::string chosen = deal().ProductId;
        // A new day may happen to offer the same card in this place. Days are skipped until it is
        // another one, or the test would prove nothing.
        while (isNextDay && deal().ProductId == chosen) {
            TimeUtils::SaveServerTime(TimeUtils::GetNextResetServerTime());
            Run(1.5f);
        }
        // Now there are coins enough, so a lack of them can't be the reason if the purchase
        // doesn't happen.
        SetCoins(1000);
        const std::size_t cars = Player->Inventory.CarDatas.size();
        shop.GoOn();
        const bool hasPaid = Coins() != 1000, hasNewCar = Player->Inventory.CarDatas.size() != cars;
        EXPECT_EQ(hasPaid, !isNextDay);
        EXPECT_EQ(hasNewCar, !isNextDay);
    }
}

TEST_F(Menu, ADealNamesTheCardsThatTheCarThenNeeds) {
    // This is a copy, so the stack sizes set below don't touch the shop's own deal.
    StoreProductData deal = *StoreManager::Instance().FindProduct("set_daily", 2);
    ASSERT_FALSE(Player->Inventory.GetCardIfItExists(deal.ProductId));
    // The player has no card of this car, so the counts start at 0. Four of the ten for unlocking
    // show "4/10". Ten unlock the car, and the goal moves on to the first upgrade, "10/20". With
    // twenty, that goal is just reached and doesn't move on.
    for (const auto& [cards, shown] : {std::pair(4, "4/10"), std::pair(10, "10/20"), std::pair(20, "20/20")}) {
        deal.StackSize = cards;
        ASSERT_TRUE(ShowPurchaseConfirmation(deal, ShopWare::Of(deal, 2), {}));
        Run(0.2f);
        auto* question = PopUpManager::Instance()->GetPopup<PopupPurchaseConfirmation>();
        EXPECT_EQ(question->OwnedCards->inspBarValueText->Value, shown);
        question->Deactivate();
        Run(0.5f);
    }
}

TEST_F(Menu, TheShopBeginsANewDayWhileItIsOpen) {
    PlayerWalletManager::Instance().SetCurrencyToValue({"HC", 100});
    Controller->MainScreen->OnPageChanged(StateMainScreen::ShopPage);
    Run(1);
    const int price = StoreManager::RefreshPrice();
    Find("Main Screen/Shop Page").Get<StateShopView>()->RefreshDailyProductsClicked();
    // Each day's first refresh has the lowest price, and a refresh makes the next one dearer.
    EXPECT_GT(StoreManager::RefreshPrice(), price);
    // The day changes under the open page. Nothing calls the page here; it has to notice by itself
    // within the next second and a half.
    TimeUtils::SaveServerTime(TimeUtils::GetNextResetServerTime());
    Run(1.5f);
    EXPECT_EQ(StoreManager::RefreshPrice(), price);
}

TEST_F(Menu, AnOfferLeadsBackOrToTheOtherOffers) {
    struct : Shop {
        void ShowOffers() override { StateShopView::ShowOffers(); }
    } shop;
    Shop::Bind(shop);
    Purchaser::Instance().Initialize();
    int timesBack = 0;
    PopupStoreOfferContent offer;
    offer.Product = "hot_offer_starter";
    offer.IsInterstitial = true;
    // Counts how often the offer was refused. Closing it must call this, while the way to the
    // other offers must not, so the count is still 1 at the end.
    offer.CancelAction = [&timesBack] { ++timesBack; };
    ASSERT_TRUE(ShowStoreOffer(offer));
    Run(0.5f);
    Tap("Popups/Store Offer/Frame/Header/Close");
    EXPECT_EQ(timesBack, 1);
    ASSERT_TRUE(ShowStoreOffer(offer));
    Run(0.5f);
    Tap("Popups/Store Offer/Frame/Buttons/More");
    EXPECT_EQ(Page(), StateMainScreen::ShopPage);
    EXPECT_EQ(timesBack, 1);
}

TEST_F(Menu, ANameIsTakenOnlyWhenItIsFit) {
    Tap("Top Panel/Player");
    Run(0.5f);
    Tap("Popups/Player Info/Frame/Buttons/Edit");
    Run(0.5f);
    auto* prompt = PopUpManager::Instance()->GetPopup<PopupNameChangePrompt>();
    // The refused name comes first because the prompt stays open after it and can be used again.
    // The second one is tidied before it is kept: the double space becomes one and the space at
    // the end goes.
    for (const auto& [typed, kept] : {std::pair("A.B", "Ada"), std::pair("Grace  Hop ", "Grace Hop")}) {
        prompt->inspNameInput->Set(typed);
        prompt->OnApplyButtonClicked();
        EXPECT_EQ(Player->Profile.Name, kept);
        const bool isTaken = Player->Profile.Name != "Ada";
        EXPECT_EQ(prompt->Owner().IsActive(), !isTaken);
    }
}

TEST_F(Menu, ACrateIsOpenedOnceAndItsCoinsCountUp) {
    Tap("Main Screen/Race Page/Crates/Free");
    EXPECT_EQ(Controller->GetActiveState(), Controller->LootModule);
    // The new cards belong to the player already, though the crate is still closed on the screen.
    EXPECT_GE(Player->Inventory.CarDatas.size(), 2u);
    // The back key must not skip a crate that hasn't been opened.
    Controller->OnBackPressed();
    EXPECT_EQ(Controller->GetActiveState(), Controller->LootModule);
    Run(1);
    Tap("Loot/Open");
    Run(2);
    Tap("Loot/Reveal All");
    Run(15);  // each new car is shown for a while
    Tap("Loot/Continue");
    Run(3);
    EXPECT_EQ(Page(), StateMainScreen::RacePage);
    EXPECT_EQ(Find("Top Panel/Coins/Amount").Get<Text>()->Value, "60")
        << "Each free crate holds 60 coins, and the player had none.";
    Tap("Main Screen/Race Page/Crates/Free");
    EXPECT_EQ(Page(), StateMainScreen::RacePage) << "The next free crate isn't ready yet.";
}

TEST_F(Menu, TheLootScreenCanAlwaysBeLeft) {
    StateLootModule& loot = *Controller->LootModule;
    // Enters the state first and then hands it the loot, as SetUp of NewCars does. After 0.2
    // seconds the screen must have closed again if there was nothing to show.
    const auto open = [&](const std::vector<RewardDataDTO>& rewards) {
        Controller->SetActiveState(&loot);
        loot.InitializeState(GiveRewards(rewards, "careerPath"));
        Run(0.2f);
    };
    open({{"", RewardType::Trophies, 5}});
    EXPECT_EQ(Page(), StateMainScreen::RacePage) << "Trophies need no loot screen.";
    open({{"lcNone", RewardType::Chest, 1}});
    EXPECT_EQ(Page(), StateMainScreen::RacePage) << "There is no such crate.";
    open({{"pcHuge", RewardType::Chest, 5}});
    Run(1.5f);
    Tap("Loot/Open");
    Run(0.5f);
    // This cuts off the animation halfway. When the screen comes back, it must not wait for cards
    // that will never land; Continue has to work within half a second.
    loot.Owner().SetActive(false);  // another screen opens while the cards fly
    Run(0.2f);
    loot.Owner().SetActive(true);
    Run(0.5f);
    Tap("Loot/Continue");
    EXPECT_EQ(Page(), StateMainScreen::RacePage);
}

// Begins each test with a crate that was just tapped open and holds two cars which the player
// didn't have. Each new car is presented by itself on the showcase, and these tests are about how
// that goes together with turning the cards.
class NewCars : public Menu {
protected:
    void SetUp() override {
        Menu::SetUp();
        Loot loot;
        loot.ChestIcon = "chest";
        constexpr int enough = InventoryCarData::CardsToUnlock;
        for (const char* id : {Marlowe, Drover}) {
            // The loot only describes what the screen shows. The inventory is filled by hand here,
            // with just the cards that unlock each car, as if the crate had brought all of them.
            loot.Cards.push_back(std::make_shared<InventoryCardData>(id, enough));
            Player->Inventory.CarDatas.push_back(std::make_shared<InventoryCarData>(id, enough));
        }
        Controller->SetActiveState(Controller->LootModule);
        Controller->LootModule->InitializeState(loot);
        Run(1.5f);
        Tap("Loot/Open");
    }
    // Turns one card directly by its place in the collection, so no tap has to hit a card that may
    // still be moving.
    void Turn(std::size_t card) { Find("Loot/Cards").Get<UICardLootCollection>()->Cards()[card]->Flip(); }
};

TEST_F(NewCars, ShowThemselvesOneAfterTheOther) {
    Run(2);
    Turn(0);
    Run(0.5f);
    // The second card is turned while the first car is being presented. Its own showcase must wait
    // for its turn and not be lost, so two taps are needed before the cards are back.
    Turn(1);
    for (int car = 0; car < 2; ++car) {
        Run(1.5f);
        EXPECT_TRUE(Find("Loot/Showcase").IsActive());
        Tap("Loot/Showcase");
    }
    Run(1.5f);
    // The cards are made small while a car is presented; a scale above a half tells that they have
    // returned.
    EXPECT_GT(Find("Loot/Cards").LocalScale().X, 0.5f) << "The cards are seen again.";
    Tap("Loot/Continue");
    EXPECT_EQ(Page(), StateMainScreen::RacePage);
}

TEST_F(NewCars, LeaveTheOthersToBeTurnedTogether) {
    Run(0.7f);
    Turn(0);  // while the last card still flies
    Run(2);
    // Nothing else may be offered while the showcase is open. Once it is tapped away, one card is
    // left unturned, and the button for the rest must appear.
    EXPECT_FALSE(Find("Loot/Reveal All").IsActive());
    Tap("Loot/Showcase");
    Run(0.5f);
    EXPECT_TRUE(Find("Loot/Reveal All").IsActive());
}

TEST_F(Menu, BecomingAVIPTurnsTheLockedCard) {
    Player->Wallet.LootBoxData.SilverChestsUnlocked = 1;
    Tap("Main Screen/Race Page/Crates/Silver");
    Run(1.5f);
    Tap("Loot/Open");
    Run(2);
    Tap("Loot/Reveal All");
    // Long enough for the showcases of all new cars to pass by themselves.
    Run(20);
    auto* cards = Find("Loot/Cards").Get<UICardLootCollection>();
    // The last card is meant for VIPs and stays unturned when all others are revealed. The player
    // may leave or become a VIP.
    UICardFlippable& locked = *cards->Cards().back();
    EXPECT_FALSE(locked.IsFlipped());
    EXPECT_TRUE(Find("Loot/Continue").IsActive());
    EXPECT_TRUE(Find("Loot/Get VIP").IsActive());
    const auto held = locked.Card->StackData();
    // Looks the card up again at each call, because the player may not have it at all before the
    // locked card turns. A missing card counts as 0.
    const auto owned = [&] {
        const auto card = Player->Inventory.GetCardIfItExists(held->Id);
        return card ? card->Amount : 0;
    };
    const int before = owned();
    // Only the profile changes. The open loot screen must notice it, turn the card and give what
    // it holds, which the last line compares with the amount from before.
    Player->Profile.IsVIP = true;
    Run(2);
    EXPECT_TRUE(locked.IsFlipped());
    EXPECT_FALSE(Find("Loot/Get VIP").IsActive());
    EXPECT_EQ(owned(), before + held->Amount);
}

TEST_F(Menu, AnUpgradeTakesCardsAndCoinsAndShowsThePlayersNewLevel) {
    InventoryCarData& car = *Player->Inventory.CarDatas.front();
    Tap("Main Screen/Race Page/Car");
    Run(0.6f);
    // Price and number of cards are read from the game for the car's present level, and the
    // amounts below are built around them. With 20 cards and 350 coins, the player gets 400 coins,
    // fails with 19 cards, succeeds with 25 and keeps 5 cards and 50 coins.
    const CardUpgrade step = CardUpgrade::Of(car);
    ASSERT_GT(step.Price, 0);
    SetCoins(step.Price + 50);
    car.Amount = step.RequiredAmount - 1;
    Tap("Car Page/View/Panel/Upgrade/Upgrade");
    EXPECT_EQ(car.StatLevel, 1) << "a card is missing";
    // The failed attempt may have opened a popup that offers the missing cards. It would cover the
    // button for the next tap.
    PopUpManager::Instance()->ForceCloseAll();
    car.Amount = step.RequiredAmount + 5;
    Tap("Car Page/View/Panel/Upgrade/Upgrade");
    EXPECT_EQ(car.StatLevel, 2);
    EXPECT_EQ(car.Amount, 5);
    EXPECT_EQ(Coins(), 50);
    // The car is at level 2 by now and has too few cards for another step. A tap this soon after
    // the first is taken for a double tap and must neither upgrade nor ask for cards.
    Tap("Car Page/View/Panel/Upgrade/Upgrade");
    EXPECT_EQ(car.StatLevel, 2);
    EXPECT_FALSE(PopUpManager::Instance()->ActivePopup()) << "a double tap asks for no more cards";
    Run(2);  // the screen shows the car's new level first, and then the player's
    ASSERT_TRUE(PopUpManager::Instance()->GetPopup<PopupLevelUp>()->Owner().IsActive());
    EXPECT_FLOAT_EQ(Find("Top Panel").Get<MainScreenTopPanel>()->inspPlayerXPProgress->FillAmount,
                    UIUpdateManager::Instance().CurrentDisplayedExp().LvlProgress)
        << "The bar shows the new level at once.";
    PopUpManager::Instance()->ForceCloseAll();
    Tap("Car Page/View/Back");
    EXPECT_EQ(Page(), StateMainScreen::RacePage);
}

// For example, the game may tell of a lost connection while the player looks at his new level.
TEST_F(Menu, ALevelUpThatWasCoveredCanStillBeClosed) {
    PopUpManager& popups = *PopUpManager::Instance();
    popups.Show<PopupLevelUp>(std::make_shared<PopupLevelUpContent>());
    Run(1.5f);
    PopupConfirmationContent question;
    ShowPopupConfirmation(question, PopupPriority::Top);
    Run(0.5f);
    popups.ActivePopup()->Deactivate();
    // The popup that was covered appears once more, and its button has to come with it, although
    // its first appearance was interrupted.
    Run(1.5f);
    EXPECT_TRUE(popups.GetPopup<PopupLevelUp>()->inspContinueButton->IsActive());
}

TEST_F(Menu, EachLevelUpCanBeClosed) {
    PopUpManager& popups = *PopUpManager::Instance();
    // The second round finds the popup as the first has left it, so anything that isn't reset when
    // it closes would keep the button away.
    for (const char* levelUp : {"first", "second"}) {
        popups.Show<PopupLevelUp>(std::make_shared<PopupLevelUpContent>());
        Run(1.5f);
        ASSERT_TRUE(popups.GetPopup<PopupLevelUp>()->inspContinueButton->IsActive()) << levelUp;
        popups.GetPopup<PopupLevelUp>()->OnContinueButtonClicked();
        Run(1);
    }
}

TEST_F(Menu, TheQuestionForAnOpinionCoversNothingAndWaitsLongOnceClosed) {
    ConnectRooms();
    PopUpManager& popups = *PopUpManager::Instance();
    StatsManager::Instance().Complete(StatIds::ALL_TUTORIALS_COMPLETE);
    // A reference into the player's record, so adding to it counts as more time driven.
    float& driven = StatsManager::Instance().Record()->OverallLeagueStats.TotalRaceTime;
    driven = 3600;  // seconds, enough for the question
    RateAppManager::NoteRace(/*isWon=*/true);
    PlayerProgressionManager::Instance().QueueProgressUpdate(NewTier(4, 3990, 4040));
    Ask<StartUp>().OnMenuOpened(/*first=*/false);
    Run(0.1f);
    auto* news = dynamic_cast<PopupLeagueUpdate*>(popups.ActivePopup());
    ASSERT_TRUE(news);
    // The next league opens at 5,500 trophies.
    EXPECT_NE(news->Message->Value.find("5,500"), std::string::npos) << news->Message->Value;
    // Closing the news must not bring up the question at once. It has to wait until the menu opens
    // the next time.
    news->Deactivate();
    Run(0.1f);
    EXPECT_FALSE(popups.ActivePopup());
    Ask<StartUp>().OnMenuOpened(/*first=*/false);
    Run(0.1f);
    ASSERT_TRUE(dynamic_cast<PopupRateApp*>(popups.ActivePopup()));
    popups.ActivePopup()->Deactivate();

    // Once closed, the question waits for ten more hours of racing.
    driven += 5 * 3600;
    EXPECT_FALSE(RateAppManager::IsDue());
    driven += 5 * 3600;
    EXPECT_TRUE(RateAppManager::IsDue());
}

TEST_F(Menu, ALackOfCardsNamesThePartThatLiesReady) {
    SetCoins(400);
    // One card short of the 20 that an engine needs for its first upgrade. The 400 coins suffice
    // throughout, so the single card added in the second round makes the difference.
    const auto engine = std::make_shared<InventoryPartData>("cp_eng#1", 19);
    Player->Inventory.CarPartDatas = {engine};
    Player->PlayerBuilds.ActiveBuild()->Fit(engine);
    for (const bool isReady : {false, true}) {
        if (isReady) engine->Amount = 20;
        PopupBuyMissingResourceContent lack;
        lack.MissingResourceType = MissingResourceType::Card;
        ShowBuyMissingResource(lack);
        auto& popup = dynamic_cast<PopupBuyMissingResource&>(*PopUpManager::Instance()->ActivePopup());
        EXPECT_EQ(popup.Description->Value.find("A part is ready meanwhile: Engine.") != std::string::npos, isReady);
        popup.Deactivate();
    }
}

TEST_F(Menu, ACarsPageShowsWhatACrateHasBroughtThere) {
    Player->Inventory.CarDatas.push_back(std::make_shared<InventoryCarData>(Drover, 15));
    Controller->MainScreen->OnPageChanged(StateMainScreen::GaragePage);
    Run(1);
    Tap("Main Screen/Garage Page/Cards/Content/Drover");
    Run(0.5f);
    // Seven cards for the Drover raise its 15 to 22, and ten for the Marlowe unlock a new car. The
    // first must show on the page that is open below, the second needs a showcase.
    Loot loot = GiveRewards({{Drover, RewardType::CardDrop, 7}, {Marlowe, RewardType::CardDrop, 10}}, "");
    loot.ChestIcon = "chest";
    Ask<LootScreen>().Show(loot);
    Run(1.5f);
    Tap("Loot/Open");
    Run(2);
    Tap("Loot/Reveal All");
    Run(3);
    EXPECT_TRUE(Find("Loot/Showcase").IsActive()) << "The new car is shown before the crate can be left.";
    Tap("Loot/Showcase");
    Run(3);
    Tap("Loot/Continue");
    Run(0.5f);
    EXPECT_EQ(Find("Car Page/View/Panel/Upgrade/Cards/Value").Get<Text>()->Value, "22/20");
    // The showcase used the same stage for the Marlowe. Afterwards the Drover, to which the open
    // page belongs, has to stand there again.
    const Object& shown = *GarageVehicleInstantiator::Instance()->inspPreviewParent->Children().back();
    EXPECT_EQ(shown.Name, MasterCatalog::GetCarAssetData(Drover).File);
}

TEST_F(Menu, ACarsPageShowsNoGainThatIsOutOfReach) {
    Tap("Main Screen/Race Page/Car");
    const ProgressBar& speed = *Find("Car Page").GetInChildren<StateCardInfo>()->inspSpeedStatItem->inspProgressBar;
    // The second bar tells of a gain only where it reaches beyond the first. With 10 cards and no
    // coins the next level is out of reach, so it must not.
    EXPECT_LE(speed.inspAdditionalBarFill->FillAmount, speed.inspBarFill->FillAmount);
}

TEST_F(Menu, ACarsPageShowsTheNextLevelOnceItIsInReach) {
    auto& page = *Find("Car Page").GetInChildren<StateCardInfo>();
    const auto car = Player->Inventory.CarDatas.front();
    // The first case lacks one card, the second lacks coins, and the third has both. Only then may
    // the label name the gain with a plus sign.
    for (const auto& [cards, coins, isInReach] : {std::tuple{19, 9000, false}, {20, 10, false}, {20, 9000, true}}) {
        car->Amount = cards;
        SetCoins(coins);
        page.Initialize(car);
        page.UpdateCardInformation();
        EXPECT_EQ(page.inspSpecLabel->Value.find('+') != std::string::npos, isInReach)
            << cards << " cards, " << coins << " coins";
        EXPECT_EQ(page.inspStatUpgradeButton->Owner().Get<Image>()->Sprite, "button-green")
            << "The button always works: it sells what is missing.";
    }
}

TEST_F(Menu, NewsWaitUntilWinningsHaveCountedUpAndTheRacePageIsOpen) {
    ConnectRooms();
    const PopupBase* news = PopUpManager::Instance()->GetPopup<PopupLeagueUpdate>();
    // By the panel's rule, 50 coins take 1.15 + 1.0 = 2.15 seconds to count up, as no more than
    // ten steps are added. After 1.5 seconds they are still counting, and the news must wait.
    UIUpdateManager::Instance().AddCurrencyIncreaseUpdate("SC", 50, /*explosion=*/false);
    PlayerProgressionManager::Instance().QueueProgressUpdate(NewTier(4, 3990, 4040));
    Ask<StartUp>().OnMenuOpened(/*first=*/false);
    Run(1.5f);
    EXPECT_FALSE(news->Owner().IsActive());
    Tap("Navigation Bar/Buttons/Garage");
    // The counting is over after these three seconds, but the garage is open. That alone must
    // still hold the news back.
    Run(3);
    EXPECT_FALSE(news->Owner().IsActive());
    Tap("Navigation Bar/Buttons/Race");
    Run(0.5f);
    EXPECT_TRUE(news->Owner().IsActive());
}

TEST_F(Menu, ATypedNameStaysWhileAnotherPopupIsOpen) {
    ShowNameChange();
    auto& prompt = *PopUpManager::Instance()->GetPopup<PopupNameChangePrompt>();
    prompt.inspNameInput->Set("Eve");
    const std::string face = MasterCatalog::SpriteCatalog().Avatars.at(3);
    ASSERT_TRUE(prompt.inspAvatars->Select(face));
    // A popup of higher priority takes the prompt's place for a moment. The prompt must come back
    // with the name and the picture that were chosen but not yet applied.
    ShowPopupConfirmation({}, PopupPriority::Top);
    PopUpManager::Instance()->ActivePopup()->Deactivate();
    EXPECT_EQ(PopUpManager::Instance()->ActivePopup(), &prompt);
    EXPECT_EQ(prompt.inspNameInput->Value, "Eve");
    EXPECT_EQ(prompt.inspAvatars->Current()->Id, face);

    prompt.Deactivate();
    ShowNameChange();
    EXPECT_EQ(prompt.inspNameInput->Value, "Ada") << "Closing the prompt drops what was typed.";
}

TEST_F(Menu, AnotherCarsUpgradeIsOfferedToo) {
    const auto other = std::make_shared<InventoryCarData>(Drover, 25);
    Player->Inventory.CarDatas.push_back(other);
    SetCoins(400);
    Find("Main Screen/Race Page").Get<StateRaceView>()->Refresh();
    // Refers to the label itself, so the last line reads what the race page shows after the
    // player's return.
    const auto& hint = *Find("Main Screen/Race Page/Below Car/Upgrade").GetInChildren<Text>();
    // <sprite=0> is the picture of a coin.
    EXPECT_TRUE(hint.Value.starts_with("Upgrade Drover") && hint.Value.ends_with("350<sprite=0>")) << hint.Value;
    Tap("Main Screen/Race Page/Below Car/Upgrade");
    Run(0.6f);
    Tap("Car Page/View/Panel/Upgrade/Upgrade");
    EXPECT_EQ(other->StatLevel, 2);
    PopUpManager::Instance()->ForceCloseAll();
    Tap("Car Page/View/Back");
    // The Drover is at level 2 and the Tsubame still at level 1. With 50 coins left no upgrade is
    // possible, so the hint now suggests changing cars.
    EXPECT_TRUE(hint.Value.starts_with("Drive Drover")) << hint.Value;
}

TEST_F(Menu, ANewLeagueHidesNoUpgradeForLong) {
    const auto hintWith = [&](int trophies, int coins) {
        Player->Progression.CareerTrophies = trophies;
        SetCoins(coins);
        Find("Main Screen/Race Page").Get<StateRaceView>()->Refresh();
        return Find("Main Screen/Race Page/Below Car/Upgrade").GetInChildren<Text>()->Value;
    };
    Player->Inventory.CarDatas.front()->Amount = 25;
    // Rally opens at 300 trophies. The news of it hides an upgrade only until the player has won 60 more.
    EXPECT_EQ(hintWith(310, 400), "Rally is open");
    // At 500 trophies, 200 more than Rally needs, an upgrade that is ready comes first. Without
    // coins nothing is ready, and the news of Rally returns to the same place.
    EXPECT_EQ(hintWith(500, 400), "Upgrade ready  ·  350<sprite=0>");
    EXPECT_EQ(hintWith(500, 0), "Rally is open");
}

TEST_F(Menu, TheGaragesBadgeCallsOnlyForWhatThePlayerHasNotSeen) {
    // Gives the badge's number and the name of its picture, or an empty text when it is hidden.
    // The high limit keeps badges elsewhere from hiding this one.
    const auto badge = [&] {
        NotificationIndicator::ShowAtMost(99);  // all badges
        Controller->MainScreen->ShowBadges();
        const Object& shown = Find("Navigation Bar/Buttons/Garage/Badge");
        if (!shown.ActiveSelf()) return std::string();
        return shown.GetInChildren<Text>()->Value + " " + shown.Get<Image>()->Sprite;
    };
    auto& cars = Player->Inventory.CarDatas;
    cars.push_back(std::make_shared<InventoryCarData>(Drover, 25));
    EXPECT_EQ(badge(), "");
    SetCoins(400);
    EXPECT_EQ(badge(), "1 badge");
    // Visiting the garage once marks what can be upgraded there as seen. The badge keeps its
    // number but changes to the quieter picture.
    Controller->MainScreen->OnPageChanged(StateMainScreen::GaragePage);
    Controller->MainScreen->OnPageChanged(StateMainScreen::RacePage);
    EXPECT_EQ(badge(), "1 badge-known");
    SetCoins(0);
    EXPECT_EQ(badge(), "");
    SetCoins(400);
    EXPECT_EQ(badge(), "1 badge-known") << "The player has already seen this upgrade.";
    cars.front()->Amount = 25;
    // Each car counts by itself: both upgrades cost 350, so the 400 coins would pay for only one,
    // yet the badge says 2. One unseen upgrade is enough to bring back the loud picture.
    EXPECT_EQ(badge(), "2 badge");
    NotificationIndicator::ShowAtMost(3);  // as usual
}

TEST_F(Menu, OnlyBadgesOnTheOpenPageCountTowardsTheLimit) {
    Player->Progression.CareerTrophies = 5000;  // a league's reward waits
    Player->Inventory.CarDatas.front()->Amount = 25;
    SetCoins(400);
    Find("Main Screen/Race Page").Get<StateRaceView>()->Refresh();
    Controller->MainScreen->ShowBadges();
    Run(1.5f);
    const Object& upgrade = Find("Navigation Bar/Buttons/Garage/Badge");
    // With room for one badge, another one on the race page is shown before the garage's. Opening
    // the shop takes that page away, and the place becomes free for the garage.
    NotificationIndicator::ShowAtMost(1);
    EXPECT_FALSE(upgrade.ActiveSelf());
    EXPECT_TRUE(Find("Navigation Bar/Buttons/Shop/Badge").ActiveSelf()) << "The limit doesn't hold for gifts.";
    Controller->MainScreen->OnPageChanged(StateMainScreen::ShopPage);
    Run(1.5f);
    EXPECT_TRUE(upgrade.ActiveSelf());
    NotificationIndicator::ShowAtMost(3);  // as usual
}

TEST_F(Menu, TheLastMedalsOfADayAreClaimedWithoutTrouble) {
    DailyMedalRewardTrack& medals = Player->RewardTracks->GetDailyRewardTrack("street");
    medals.AddProgress(1000);
    // Takes as many rewards as the day allows resets. One claim is then left, the last of the day,
    // and the 1000 medals are meant to suffice for all of them.
    for (int i = 0; i < medals.Config.MaximumResets; ++i) TakeMedalReward("street");
    Tap("Main Screen/Race Page/League");
    Run(1);
    std::string troubles;
    // Gathers each line of the log that is more than information. It refers to a local text, so
    // the earlier listener is put back before the test ends.
    const LogListener before = SetLogListener([&](LogLevel level, std::string_view line) {
        if (level != LogLevel::Info) troubles += line;
    });
    Tap("Leagues/View/Row/Cards/street/Open/Medals/Available/Claim");
    EXPECT_EQ(Controller->GetActiveState(), Controller->LootModule.Get());
    Controller->LootModule->EndState();
    Run(1);
    SetLogListener(before);
    EXPECT_EQ(troubles, "");
    EXPECT_FALSE(Find("Leagues/View/Row/Cards/street/Open/Medals/Done/Time").Get<Text>()->Value.empty());
}

TEST_F(Menu, ALeagueToComeShowsTheCarThatThePlayerHasForIt) {
    // Opens the leagues afresh each time, so the card for drift is built from the cars that the
    // player has at that moment.
    const auto shown = [&] {
        Tap("Main Screen/Race Page/League");
        Run(1);
        const std::string name = Find("Leagues/View/Row/Cards/drift/Open/Car Name").Get<Text>()->Value;
        Tap("Leagues/View/Close");
        Run(1);
        return name;
    };
    EXPECT_EQ(shown(), "4 cars to find");
    Player->Inventory.CarDatas.push_back(std::make_shared<InventoryCarData>(Kite, 10));
    EXPECT_TRUE(shown().starts_with("Kite"));
    // Going from 5490 to 5510 trophies passes the 5,500 at which the league opens. The news must
    // name the drift car that the player already has.
    ShowLeagueUpdate(NewTier(5, 5490, 5510));
    auto* news = dynamic_cast<PopupLeagueUpdate*>(PopUpManager::Instance()->ActivePopup());
    ASSERT_TRUE(news);
    EXPECT_NE(news->Message->Value.find("Kite"), std::string::npos) << news->Message->Value;
}

TEST_F(Menu, APartIsTriedFittedAndUpgraded) {
    for (const char* id : {"cp_eng#1", "cp_eng#2", "cp_eng#5"})
        Player->Inventory.CarPartDatas.push_back(std::make_shared<InventoryPartData>(id, 25));
    // The build is shared with the player's record, so it shows at each step whether a part was
    // really fitted.
    const auto build = Player->PlayerBuilds.ActiveBuild();
    const auto text = [&](const char* path) { return Find(path).Get<Text>()->Value; };
    SetCoins(400);
    Find("Main Screen/Race Page").Get<StateRaceView>()->Refresh();
    EXPECT_EQ(text("Main Screen/Race Page/Below Car/Upgrade/Text"), "Part ready");
    Tap("Main Screen/Race Page/Below Car/Upgrade");
    Run(0.6f);
    const std::string before = text("Car Page/View/Build/Slots/Speed/Value");
    EXPECT_EQ(text("Car Page/View/Build/Slots/Speed/Gain"), "");
    Tap("Car Page/View/Build/Slots/Grid/Engine");
    Run(0.5f);
    EXPECT_EQ(Find("Car Page/View/Build/Collection/Cards").Get<RecyclingList>()->Count(), 4)
        << "all engines of the car's league, found or not";
    // One tap tries the engine: the gain appears beside the speed, but the build stays empty. Only
    // the Fit button in the card's menu puts it in.
    Tap("Car Page/View/Build/Collection/Cards/Content/Night Shift Turbo");
    EXPECT_EQ(text("Car Page/View/Build/Slots/Speed/Gain"), "+28");
    EXPECT_TRUE(build->Parts.empty());
    EXPECT_TRUE(Find("Car Page/View/Tabs/Parts/Badge").ActiveSelf());
    Tap("Car Page/View/Build/Collection/Cards/Content/Night Shift Turbo/Menu/Fit");
    Run(1);
    ASSERT_EQ(build->Parts.size(), 1u);
    EXPECT_FALSE(Find("Car Page/View/Tabs/Parts/Badge").ActiveSelf()) << "no better part lies ready";
    EXPECT_EQ(build->Parts.front()->Id, "cp_eng#2");
    const std::string speed = text("Car Page/View/Build/Slots/Speed/Value");
    // The speed shown must have risen by exactly the gain that was promised while trying.
    EXPECT_EQ(std::stoi(speed), std::stoi(before) + 28);
    Tap("Car Page/View/Tabs/Upgrade");
    Run(1.1f);
    EXPECT_EQ(text("Car Page/View/Panel/Upgrade/Speed/Value"), speed) << "Both tabs show the same speed.";
    Tap("Car Page/View/Tabs/Parts");

    Tap("Car Page/View/Build/Slots/Grid/Engine");
    Run(0.5f);
    EXPECT_EQ(Find("Car Page/View/Build/Collection/Cards").Get<RecyclingList>()->Count(), 3)
        << "without the fitted one";
    Tap("Car Page/View/Build/Slots/Grid/Engine/Card/Menu/Upgrade");
    Run(0.5f);
    Tap("Car Page/View/Panel/Upgrade/Upgrade");
    EXPECT_EQ(build->Parts.front()->StatLevel, 2);
    PopUpManager::Instance()->ForceCloseAll();
    // The part's page lies on top of the car's page, so the first step back leads to the car and
    // the second to the race page.
    Controller->OnBackPressed();
    EXPECT_EQ(text("Car Page/View/Name"), "Tsubame") << "The part's page leads back to the car's.";
    Controller->OnBackPressed();
    EXPECT_EQ(Page(), StateMainScreen::RacePage);
}

TEST_F(Menu, PaintIsTriedForFreeAndBoughtWithItsCard) {
    InventoryCarData& car = *Player->Inventory.CarDatas.front();
    for (const char* id : {"skin_flames", "col#4"})
        Player->Inventory.CustomizationDatas.push_back(std::make_shared<InventoryCustomizationData>(id, 1));
    Tap("Main Screen/Race Page/Car");
    Run(0.6f);
    const GarageVehicleInstantiator& stage = *GarageVehicleInstantiator::Instance();
    // Puts the same colour on two places of the car. The single card covers only the first, so the
    // second must stay as it was.
    const auto choose = [&] {
        Tap("Car Page/View/Tabs/Paint");
        Tap("Car Page/View/Panel/Paint/Slots/Slot 1");
        Tap("Car Page/View/Panel/Paint/Cards/Content/Signal Orange");
        for (const MeshRenderer* part : stage.inspPreviewParent->GetAllInChildren<MeshRenderer>())
            EXPECT_EQ(part->Opacity, 1) << "The car stays while its paint changes.";
        Tap("Car Page/View/Panel/Paint/Slots/Slot 2");
        Tap("Car Page/View/Panel/Paint/Cards/Content/Signal Orange");  // there is only one card
    };
    choose();
    Tap("Car Page/View/Tabs/Upgrade");
    // A reference, so it shows the later looks too. Leaving the Paint tab must have undone what
    // was only tried.
    const CarLook& shown = stage.Look();
    const std::string ownPaint = CarCustomization::Of(car).Ids[CarCustomization::SkinSlot + 1];
    EXPECT_EQ(shown.Colors[0], ownPaint) << "Paint that wasn't bought comes off.";
    choose();
    EXPECT_EQ(shown.Colors[0], "col#4");
    Tap("Car Page/View/Panel/Paint/Buy");
    Run(0.5f);
    PopUpManager::Instance()->GetPopup<PopupCosmeticConfirmation>()->ConfirmationButtonClick();
    // Only the first place has been bought. The skin's card was never used and is still there,
    // while the colour's card is spent.
    EXPECT_EQ(car.ColorIds, (std::vector<std::string>{"col#4", "", ""}));
    EXPECT_EQ(car.SplatMapId, "");
    EXPECT_EQ(Player->Inventory.CustomizationDatas[0]->Amount, 1);
    EXPECT_EQ(Player->Inventory.CustomizationDatas[1]->Amount, 0);
    EXPECT_EQ(CarRepaint(Player->Inventory.CarDatas.front()).ItemCards("col#4"), 0);
}

TEST_F(Menu, EachCarCanGoBackToItsFactoryPaint) {
    OrvelAssetBundleLoader::Instance().Init({.AssetBundleFiles = {"splatmap"}}, [](bool) {});  // loads the skins
    for (const CarValues* model : MasterCatalog::AllCars()) {
        const auto car = std::make_shared<InventoryCarData>(model->Id, 10);
        // The factory paint is worked out before other ids are written into the car, and kept as a
        // value to compare with at the end.
        const CarCustomization factory = CarCustomization::Of(*car);
        for (const std::string& id : factory.Ids) EXPECT_TRUE(MasterCatalog::FindCard(id)) << model->File;
        car->SplatMapId = "skin_camo";
        car->ColorIds = {"col#1", "col#2", "col#3"};
        CarRepaint repaint(car);
        for (std::size_t slot = 0; slot < factory.Ids.size(); ++slot)
            EXPECT_TRUE(repaint.SetNewCustomization(slot, factory.Ids[slot])) << model->File;
        // This test gives the player no cards of paint, so going back must be possible without
        // them.
        EXPECT_TRUE(repaint.BuyCustomization());
        EXPECT_EQ(CarCustomization::Of(*car), factory);
    }
}

TEST_F(Menu, ACrateAfterTheFirstCupBringsTheCardsForTheFirstUpgrade) {
    ConnectRooms();  // so that the tutorial can hold back the back key, too
    StatsManager::Instance().Complete(StatIds::TUTORIAL_CUP_COMPLETE);
    // A reference to the player's count of gold crates, which goes to 1 when the tutorial gives
    // the crate and back to 0 when it is opened.
    const int& crates = Player->Wallet.LootBoxData.GoldChestsUnlocked;
    const auto openRacePage = [&] {
        Controller->MainScreen->OnPageChanged(StateMainScreen::GaragePage);
        Controller->MainScreen->OnPageChanged(StateMainScreen::RacePage);
        Run(3);
    };
    openRacePage();
    EXPECT_EQ(crates, 1);
    // Neither the back key nor the navigation bar may lead away while the tutorial waits for the
    // crate to be opened.
    Controller->OnBackPressed();
    Tap("Navigation Bar/Buttons/Garage");
    EXPECT_EQ(Page(), StateMainScreen::RacePage) << "The player has to open the crate first.";
    Tap("Tutorial/View/Continue");
    EXPECT_EQ(Controller->GetActiveState(), Controller->LootModule);
    EXPECT_TRUE(StatsManager::Instance().IsCompleted(StatIds::ALL_TUTORIALS_COMPLETE));
    Controller->EndActiveState();

    // The race page opens a second time with all tutorials complete. No other crate may come, and
    // the cards from the first one must suffice for the car's next level.
    openRacePage();
    EXPECT_EQ(Page(), StateMainScreen::RacePage);
    EXPECT_EQ(crates, 0) << "The crate is given only once.";
    EXPECT_TRUE(CardUpgrade::Of(*Player->Inventory.CarDatas.front()).HasCards);
}

TEST_F(Menu, AnAdvertisementMayComeBeforeEachRaceOfTheCareer) {
    CupManager::Instance().Initialize("street");
    struct : Ads {
        // Counts the request and never calls the function it is given. The race therefore doesn't
        // start, the menu stays open, and the second way to a race can be tried.
        void ShowForcedAd(std::function<void()>) override { ++Asked; }
        int Asked = 0;
    } ads;
    Ads::Bind(ads);
    Tap("Main Screen/Race Page/Race");
    EXPECT_EQ(ads.Asked, 1);
    Tap("Main Screen/Race Page/Tracks/All");
    Run(1);
    Tap("Track List/View/Scroll/Tracks/desert_1");
    EXPECT_EQ(ads.Asked, 2);
}

TEST_F(Menu, MapAndTopPanelTellTheSameOfTheNextCar) {
    Player->Progression.CareerTrophies = 400;
    Find("Top Panel").Get<MainScreenTopPanel>()->Refresh();
    Tap("Main Screen/Race Page/Career");
    Run(0.5f);
    const auto tiers = Find("Career/View/Map").GetAllInChildren<MapMarkerTier>();
    // The first marker on the map that shows a car stands for the next car. The top panel must
    // name the same number of trophies at the end of its text.
    const auto next = std::ranges::find_if(tiers, [](const auto* tier) { return tier->Car->Owner().ActiveSelf(); });
    ASSERT_NE(next, tiers.end());
    const std::string& goal = Find("Top Panel/Trophies/Next Goal").Get<Text>()->Value;
    EXPECT_TRUE(goal.ends_with(" at " + (*next)->CarTrophies->Value)) << goal << ", " << (*next)->CarTrophies->Value;
}

TEST_F(Menu, LeadsThroughTheCareer) {
    CupManager::Instance().Initialize("street");
    Player->Inventory.CarDatas.push_back(std::make_shared<InventoryCarData>(Cortege, 10));
    Player->Progression.CareerTrophies = 400;
    Tap("Main Screen/Race Page/Career");
    Run(0.5f);
    EXPECT_EQ(Find("Career/View/Map").Get<MapScrollPanel>()->inspTrophiesCount->Value, "400");
    Tap("Career/View/Road/Content/Career Step");
    EXPECT_EQ(Controller->GetActiveState(), Controller->LootModule.Get()) << "the first step pays";
    EXPECT_EQ(Player->RewardTracks->CareerTrack.ProgressData.ClaimedRewardIndex, 0);
    Controller->LootModule->EndState();
    Tap("Career/View/Close");
    // With 400 trophies, four rewards are within reach and one has been claimed.
    EXPECT_EQ(Find("Main Screen/Race Page/Career/Badge/Amount").Get<Text>()->Value, "3") << "Three more rewards wait.";

    // The first tap on a newly opened league gives its kit, and the second one chooses the league.
    Tap("Main Screen/Race Page/League");
    Run(0.5f);
    Tap("Leagues/View/Row/Cards/touring/Choose");
    EXPECT_TRUE(Find("Leagues/View").IsActive()) << "Touring is still locked.";
    Tap("Leagues/View/Row/Cards/rally/Choose");
    ASSERT_EQ(Controller->GetActiveState(), Controller->LootModule.Get());
    Controller->LootModule->EndState();
    Tap("Leagues/View/Row/Cards/rally/Choose");
    EXPECT_EQ(Page(), StateMainScreen::RacePage);
    EXPECT_EQ(CupManager::Instance().ActiveLeague->Id, "rally");

    CupManager::Instance().ActiveRace->BaseData.LapCount = 4;  // more than the track has by itself
    Tap("Main Screen/Race Page/Tracks");
    Run(0.5f);
    // The player and five rivals.
    EXPECT_EQ(Find("Race Preview/View/Drivers").Children().size(), 6u);
    EXPECT_TRUE(Find("Race Preview/View/Place/Facts").Get<Text>()->Value.ends_with("4 laps"));
    Tap("Race Preview/View/Close");
    EXPECT_EQ(Page(), StateMainScreen::RacePage);
}

TEST_F(Menu, ACardLiesThereForEachDriverFound) {
    EnvironmentSettings::Active().PlayOffline = true;
    // Counts only the cards that have fully unfolded. A place whose card is still flat, or on its
    // way, is left out.
    const auto names = [this] {
        std::vector<std::string> names;
        for (Object* place : Find("Online Queue/View/Drivers").Children())
            if (Object& card = *place->Find("Card"); card.LocalScale().Y > 0.99f)
                names.push_back(card.Find("Name")->Get<Text>()->Value);
        return names;
    };
    for (const char* attempt : {"first", "second"}) {
        // The queue is inactive until it is opened. Going through it twice shows that leaving it
        // clears the cards of the first attempt: the second must begin with the player alone
        // again.
        Controller->SetActiveState(World::Instance().FindFirst<MultiplayerController>(/*inactiveToo=*/true));
        Run(0.5f);
        EXPECT_EQ(names(), std::vector<std::string>{"Ada"}) << attempt;
        Run(3);  // three of the five bots have come by now
        EXPECT_EQ(Find("Online Queue/View/Players").Get<Text>()->Value, "4/6");
        const auto found = names();
        // Four different names prove that no driver was laid out twice.
        EXPECT_EQ(std::set(found.begin(), found.end()).size(), 4u) << attempt;
        Tap("Online Queue/View/Cancel");
    }
    EnvironmentSettings::Active().PlayOffline = false;
}

// Checks that the arrow keys lead from each control on the screen to each other one.
void ExpectWaysBetweenAll() {
    // The spots are read once and stay unchanged, so pointers into this list can serve as the
    // identity of a control.
    const auto spots = KeyFocus::Spots();
    ASSERT_GT(spots.size(), 3u);
    for (const KeyFocus::Spot& start : spots) {
        // A way in one direction doesn't promise a way back, so the search starts anew from each
        // control. It follows the four arrows from each spot that is still open, and a spot is
        // opened only when it is reached for the first time, which ends the search even where the
        // arrows run in circles.
        std::set<const KeyFocus::Spot*> reached{&start};
        std::vector<const KeyFocus::Spot*> open{&start};
        while (!open.empty()) {
            const KeyFocus::Spot* from = open.back();
            open.pop_back();
            for (const Vector2 direction : {Vector2{-1, 0}, Vector2{1, 0}, Vector2{0, 1}, Vector2{0, -1}})
                if (const auto* next = KeyFocus::NextTo(from->Place, direction, spots);
                    next && reached.insert(next).second)
                    open.push_back(next);
        }
        for (const KeyFocus::Spot& spot : spots)
            EXPECT_TRUE(reached.contains(&spot))
                << start.Control->Owner().Name << " doesn't lead to " << spot.Control->Owner().Name << " in "
                << spot.Control->Owner().Parent()->Name;
    }
}

TEST_F(Menu, ArrowsLeadFromEachControlToEachOther) {
    // The race page is checked first, before any tap. The pauses below let a page finish its
    // glide, so that controls still in motion don't count.
    ExpectWaysBetweenAll();
    for (const char* page : {"Navigation Bar/Buttons/Shop", "Navigation Bar/Buttons/Garage",
                             "Navigation Bar/Buttons/Objectives", "Top Panel/Settings"}) {
        SCOPED_TRACE(page);
        Tap(page);
        Run(1);
        ExpectWaysBetweenAll();
    }
}

}  // namespace
}  // namespace vexa
