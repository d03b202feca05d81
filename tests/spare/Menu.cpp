/*
 * Drives menu widgets and popups in the world of a signed-in player, without real input or a real
 * clock. The fixture prepares the player's reward tracks, offers a canvas for widgets that need
 * one and moves the world on in small frames. A test builds a widget from a layout or by hand,
 * calls or clicks it, lets frames pass where a movement or a queued event has to finish, and then
 * reads the widget's public fields. Popups are shown through a PopUpManager, which a test creates
 * before it opens one.
 */
#include "core/flow/BaseController.h"
#include "core/values/FormattingExtensions.h"
#include "core/widgets/UICollection.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/scene/Make.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Rect.h"
#include "engine/ui/RecyclingList.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"
#include "progression/rewards/UIRewardItem.h"
#include "protocol/HighscoreRecords.h"
#include "spare/menu/ChangeLeaguePanel.h"
#include "spare/menu/ChangeLocalization.h"
#include "spare/menu/ContainerMap.h"
#include "spare/menu/LeagueChangeButton.h"
#include "spare/menu/LeagueSelectScroller.h"
#include "spare/menu/MainScreenBGController.h"
#include "spare/menu/MultipleCurrenciesPanel.h"
#include "spare/menu/RankMenuToggle.h"
#include "spare/menu/ShopScroller.h"
#include "spare/menu/StateLeagueSelect.h"
#include "spare/progression/PopUpLoginReward.h"
#include "spare/social/LanguageSelector.h"
#include "spare/social/UIHighscoreItem.h"
#include "spare/store/PopupGemBuyout.h"
#include "tests/player/SignedIn.h"
#include "track/build/Track.h"

namespace vexa {
namespace {

struct SpareMenu : SignedIn {
    void SetUp() override {
        SignedIn::SetUp();
        // Comes after the base SetUp(), since that prepares the player whose tracks are replaced
        // here.
        Player->RewardTracks = std::make_shared<Vexa2RewardTracks>(TrackProgressions());
    }
    static void Run(float seconds) {
        // Time passes only in whole frames, and a remainder takes a frame of its own: Run(0.12f)
        // makes three frames, 0.15 seconds in all.
        for (float left = seconds; left > 0; left -= 0.05f) World::Instance().Frame(0.05f);
    }
    static Object& Sheet() {
        // Each call makes another sheet, so widgets that have to share a canvas need the same
        // returned object.
        Object& sheet = Object::Create("Sheet");
        sheet.Add<Canvas>();
        return sheet;
    }
};

TEST_F(SpareMenu, TheChosenLeagueGrowsAndShowsItsName) {
    auto& strip = Make<ChangeLeaguePanel>("../src/spare/menu/league-strip", &Sheet());
    int told = -1;
    strip.OnSetLeaguePressed = [&](int league) { told = league; };
    strip.Initialize();
    Run(0.3f);
    strip.Buttons[2]->Owner().Get<LeagueChangeButton>()->ChangeButton->Click();
    // The callback has run by the time Click() returns. Only the change of size needs the frames
    // that follow.
    EXPECT_EQ(told, 2);
    Run(1.2f);
    for (std::size_t i = 0; i < strip.Buttons.size(); ++i) {
        EXPECT_EQ(strip.Buttons[i]->Size, Vector2(160, i == 2 ? 200.0f : 100.0f)) << i;
        EXPECT_EQ(strip.Buttons[i]->Owner().Get<LeagueChangeButton>()->LeagueNameText->IsActive(), i == 2) << i;
    }
}

TEST_F(SpareMenu, EachLeagueCanStandInTheMiddle) {
    auto& page = Make<StateLeagueSelect>("../src/spare/menu/league-select");
    page.Initialize([](const std::string&) {});
    Object::Create("Controller").Add<BaseController>().SetActiveState(&page);
    const std::vector<RacingLeague>& leagues = MasterCatalog::AllLeagues();
    // The loop takes in the first and the last league, which could not reach the middle if
    // scrolling stopped with the outer cards at the edge of the view.
    for (std::size_t i = 0; i < leagues.size(); ++i) {
        page.scroller->ScrollToLeague(leagues[i].Id);
        Run(1);
        const Object* card = page.scroller->List->RowAt(static_cast<int>(i));
        ASSERT_TRUE(card) << leagues[i].Id;
        EXPECT_NEAR(card->Get<Rect>()->ScreenRectangle().Center().X, Canvas::ScreenSize().X / 2, 2) << leagues[i].Id;
    }
}

TEST_F(SpareMenu, APriceForTheWaitIsAcceptedOrDeclined) {
    auto& popups = Object::Create("Popups").Add<PopUpManager>();
    std::string answers;
    for (const bool mayCancel : {true, false}) {
        PopupGemBuyoutContent content;
        content.BuyoutPrice = 40;
        content.ConfirmationAction = [&] { answers += "yes "; };
        // An empty CancelAction is what hides the cancel button. The first popup is therefore
        // cancelled and the second confirmed, which gives "no " and then "yes ".
        if (mayCancel) content.CancelAction = [&] { answers += "no "; };
        ShowPopupGemBuyout(content);
        // The cast to a reference throws std::bad_cast if another kind of popup is active, so the
        // test fails here instead of reading fields that aren't there.
        auto& asked = dynamic_cast<PopupGemBuyout&>(*popups.ActivePopup());
        EXPECT_EQ(asked.inspButtonText->Value, ToMoneyFormat(40, "HC"));
        EXPECT_EQ(asked.inspCancelButton->IsActive(), mayCancel);
        mayCancel ? asked.CancelButtonClick() : asked.ConfirmationButtonClick();
        EXPECT_FALSE(popups.PopupsActive);
    }
    EXPECT_EQ(answers, "no yes ");
}

TEST_F(SpareMenu, TheDialogOfTheDaysRewardsEmptiesWhenItCloses) {
    auto& popups = Object::Create("Popups").Add<PopUpManager>();
    ShowLoginRewardPopUp({{"SC", RewardType::Currency, 100}, {"HC", RewardType::Currency, 10}});
    auto& dialog = dynamic_cast<PopUpLoginReward&>(*popups.ActivePopup());
    ASSERT_EQ(dialog.RewardContainer->Items.size(), 2u);

    // This reference is used only while the dialog is open, because closing it empties Items.
    Object& first = dialog.RewardContainer->Items.front()->Owner();
    PopUpLoginReward::SetAllObjectChildsDark(first);
    EXPECT_EQ(first.GetInChildren<UIRewardItem>()->Icon->Tint, Color(0, 0, 0, 1));
    EXPECT_FALSE(first.GetInChildren<UIRewardItem>()->Amount->Enabled());

    dialog.MaskButton->Click();
    EXPECT_FALSE(popups.PopupsActive);
    EXPECT_TRUE(dialog.RewardContainer->Items.empty());
}

TEST_F(SpareMenu, TheArrowsLeafThroughTheFlagsInACircle) {
    LanguageSelector& selector = Object::Create("Flags").Add<LanguageSelector>();
    selector.inspFlagPreview = &selector.Owner().Add<Image>();
    // For three languages, the selector shows the first three flags of the catalog: "unknown", "US" and "FI". It begins
    // with "unknown", because the player has no country.
    selector.languages = {"en", "fi", "hi"};
    selector.Initialize();
    EXPECT_EQ(selector.CurrentSelectedFlag(), MasterCatalog::SpriteCatalog().CurrentFlag());
    const auto countryShown = [&] {
        constexpr std::size_t prefix = 8;  // before the country in a flag's name
        // substr() throws std::out_of_range for a name shorter than the prefix, so each flag's
        // name needs at least 8 characters.
        return selector.CurrentSelectedFlag().substr(prefix) + " ";
    };
    std::string seen = countryShown();
    // Three steps forward pass the last flag and end at "unknown" again. The first step back then
    // crosses the same border the other way, to "FI".
    for (const bool next : {true, true, true, false, false}) {
        next ? selector.OnNextLanguageClick() : selector.OnPreviousLanguageClick();
        seen += countryShown();
    }
    EXPECT_EQ(seen, "unknown US FI unknown FI US ");
}

TEST_F(SpareMenu, ASwitchChoosesBetweenTwoLanguages) {
    // 1 stands for German, any other number for English.
    for (const auto& [choice, code] :
         {std::pair(1, "de"), std::pair(2, "en"), std::pair(1, "de"), std::pair(0, "en")}) {
        // From the second case on, each call has to change the language, so none of them passes
        // just because the right one was already set.
        ChangeLocalization(choice);
        EXPECT_EQ(Localization::Language(), code) << choice;
    }
}

TEST_F(SpareMenu, ATracksRoadFitsIntoItsPicture) {
    auto& background = Object::Create("Background").Add<MainScreenBGController>();
    background.TrackPreview = &Object::Create("Eye").Add<Camera>();
    Track& track = Object::Create("Track").Add<Track>();
    EXPECT_FALSE(background.CreateTrackPreview(background.Owner(), track)) << "the track has no road yet";
    track.TrackPath = &track.Owner().Add<SplineShape>();
    Spline& road = track.TrackPath->Splines.emplace_back();
    // The second and third vectors lie 10 before and 10 behind the point on the same line. That
    // keeps the road straight, so its bounds are just its width and its length.
    road.Add({0, 0, 0}, {0, 0, -10}, {0, 0, 10});
    road.Add({0, 0, 300}, {0, 0, 290}, {0, 0, 310});
    // Comes after the last point, since the length depends on all of them.
    road.ComputeLength();
    track.RoadWidth = 20;
    const Object* line = background.CreateTrackPreview(background.Owner(), track);
    ASSERT_TRUE(line);
    EXPECT_EQ(line->Get<MeshRenderer>()->GetBounds().Size(), Vector3(20, 0, 300));
    // The expected size is the distance from the centre of the road to its corner: half the width
    // is 10 and half the length is 150, which gives about 150.33.
    EXPECT_NEAR(background.TrackPreview->OrthographicSize, std::hypot(10, 150), 0.01);
}

TEST_F(SpareMenu, AMenuOfRanksOpensAndCloses) {
    auto& toggle = Object::Create("Toggle").Add<RankMenuToggle>();
    toggle.RankMenu = &Object::Create("Menu");
    // The menu object starts out active, so the first toggle closes it.
    toggle.ToggleMenu();
    EXPECT_FALSE(toggle.RankMenu->IsActive());
    toggle.ToggleMenu();
    EXPECT_TRUE(toggle.RankMenu->IsActive());
}

TEST_F(SpareMenu, TheShopsListGoesToARow) {
    Object& view = Object::Create("Shop", &Sheet());
    view.Add<Rect>().Size = {400, 300};
    auto& shop = view.Add<ScrollView>();
    shop.Content = &Object::Create("Rows", &view).Add<Rect>();
    shop.Content->Anchor = Anchor::Top;
    shop.Content->Size = {400, 1300};
    for (int i = 0; i < 13; ++i) {
        auto& row = Object::Create("Row", &shop.Content->Owner()).Add<Rect>();
        row.Anchor = Anchor::Top;
        row.Size = {400, 100};
        // Downwards is negative here: row 7 begins 700 below the top of the content.
        row.Position = {0, -100.0f * static_cast<float>(i)};
    }
    Run(0.1f);
    constexpr int end = 1300 - 300;  // as far as the list can be scrolled
    // The normalized position is 1 at the top and 0 at the bottom, so it is turned round and
    // scaled to give the distance from the top: 0.6 becomes 400. Rounding removes small float
    // errors.
    const auto scrolled = [&shop] { return std::lround((1 - shop.NormalizedPosition().Y) * end); };
    // This jumps at once, so no frame has to pass before the check. ScrollToSegment() below is
    // given time to arrive.
    CenterScrollerToFreeChest(shop);
    EXPECT_EQ(scrolled(), 400) << "the free crate stands 40 % of the way down, see FreeChestPosition";
    // With lacksVIPRow set, the target lies one row higher, so index 2 leads to 100. Row 12 would
    // need 1200, but the list ends at 1000.
    const std::tuple<int, bool, int> cases[] = {{7, false, 700}, {2, true, 100}, {12, false, end}};
    for (const auto& [index, lacksVIPRow, to] : cases) {
        ScrollToSegment(shop, index, lacksVIPRow);
        Run(0.4f);
        EXPECT_EQ(scrolled(), to) << index;
    }

    // The list stops under a finger.
    ScrollToSegment(shop, 0);
    Run(0.1f);
    shop.OnTouched({});
    const auto held = scrolled();
    Run(0.4f);
    EXPECT_EQ(scrolled(), held);
    EXPECT_TRUE(held > 0 && held < end) << held;

    ClearStore(shop);
    Run(0.1f);
    EXPECT_TRUE(shop.Content->Owner().Children().empty());
}

TEST_F(SpareMenu, SeveralCurrenciesChangeAtOnce) {
    PlayerWalletManager::Instance().SetCurrencyToValue({"SC", 1000});
    PlayerWalletManager::Instance().SetCurrencyToValue({"HC", 20});
    UIUpdateManager::Instance().Initialize();
    Object& purse = Object::Create("Purse", &Sheet());
    // The purse is switched off while the panel gets its texts, so that they are in place when it
    // becomes active.
    purse.SetActive(false);
    auto& panel = purse.Add<MultipleCurrenciesPanel>();
    panel.inspSCValueText = &Object::Create("Coins", &purse).Add<Text>();
    panel.inspHCValueText = &Object::Create("Gems", &purse).Add<Text>();
    purse.SetActive(true);
    MultipleCurrenciesDecreasedEvent paid;
    // Nothing here lowers the wallet: the event carries the amounts paid, and the panel shows 1000
    // - 250 and 20 - 5. It has no text for "ET" and must cope with that entry all the same.
    paid.UpdatedCurrencies = {{"SC", 250}, {"HC", 5}, {"ET", 1}};
    UIUpdateManager::Instance().UpdateEvents().QueueEvent(paid);
    // The event is only queued, so frames have to pass before the panel shows its effect.
    Run(0.2f);
    EXPECT_EQ(panel.inspSCValueText->Value, "750<sprite=0>");
    EXPECT_EQ(panel.inspHCValueText->Value, "15<sprite=1>");
}

TEST_F(SpareMenu, ThePlayerStandsBetweenTheTiersOfAMap) {
    auto& map = Object::Create("Map").Add<ContainerMap>();
    map.PlayerMarker = &Object::Create("Player", &map.Owner());
    for (int tier = 0; tier < 19; ++tier) {
        // Tiers 0 to 18 get the letters "a" to "s". Past the last tier the name is empty.
        map.Markers.push_back(&Object::Create(ContainerMap::GetLeagueTierMarkerChar(tier), &map.Owner()));
        map.Markers.back()->SetLocalPosition({0, 0, 64.0f * static_cast<float>(tier)});
    }
    EXPECT_EQ(map.Markers.back()->Name, "s");
    EXPECT_EQ(ContainerMap::GetLeagueTierMarkerChar(19), "");
    // A reference into the configuration, not a copy, so the borders written here are the ones the
    // map works with.
    std::vector<int>& borders = GameConfig::LeagueCalculatorConfig.LeagueClimbRequisites;
    borders.clear();
    for (int tier = 0; tier < 19; ++tier) borders.push_back(100 * tier);
    // The markers stand 64 apart, and the map scrolls by 1/32 of that: by 2 for each tier. In the first tier and in the
    // last one, the player stands at the tier's own marker.
    const std::tuple<int, int, float> cases[] = {
        {0, 50, 0}, {1, 150, 2 * 1.5f}, {17, 1725, 2 * 17.25f}, {18, 5000, 2 * 18}};
    for (const auto& [tier, trophies, scrolled] : cases) {
        // Tier 1 reaches from 100 to 200, so 150 trophies stand halfway and the map scrolls by 2 *
        // 1.5 = 3. Tier 17 begins at 1700, so 1725 is a quarter of the way and gives 34.5.
        map.SetPlayerProgressionPointMarker(tier, trophies);
        EXPECT_FLOAT_EQ(map.GetProgressionPointOnMap(), scrolled) << tier;
    }
}

TEST_F(SpareMenu, ARowShowsADriversPlaceNameAndTime) {
    auto& row = Object::Create("Row", &Sheet()).Add<UIHighscoreItem>();
    row.inspPositionText = &Object::Create("Position", &row.Owner()).Add<Text>();
    row.inspNameText = &Object::Create("Name", &row.Owner()).Add<Text>();
    row.inspTimeText = &Object::Create("Time", &row.Owner()).Add<Text>();
    HighscoreDTO best;
    best.PlayerData.PlayerName = "Ada";
    best.TotalTime = 83.456f;
    row.OnCreation(best, 3);
    // The place is shown as it was passed, with nothing added, and 83.456 seconds become one
    // minute and 23.456 seconds.
    EXPECT_EQ(row.inspPositionText->Value + " " + row.inspNameText->Value + " " + row.inspTimeText->Value,
              "3 Ada 1:23.456");
}

}  // namespace
}  // namespace vexa
