/*
 * Tests the preview shown before a race: its groups, its play buttons, its set-up for a chosen
 * race and its descriptions of races. The fixture builds one panel from its layout on a canvas,
 * and the tests fetch the parts that share its owner. RacePreviewSetUp joins them together: it
 * passes the race to the main controller, chooses the league, fills the texts and readies the play
 * button. The race and error callbacks only count, so a test can tell that each ran exactly as
 * often as it should.
 */
#include "career/CupManager.h"
#include "career/events/EventRaceManager.h"
#include "career/events/EventTickets.h"
#include "core/flow/MainController.h"
#include "core/ports/Shop.h"
#include "engine/scene/Make.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "spare/menu/ItemRaceInfo.h"
#include "spare/menu/RacePreviewRightPanel.h"
#include "spare/menu/RacePreviewSetUp.h"
#include "spare/menu/TrackPreviewDescription.h"
#include "spare/menu/ViewRacePreviewPlayButtonContainer.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

struct SparePreview : SignedIn {
    void SetUp() override {
        SignedIn::SetUp();
        Sheet = &Object::Create("Sheet");
        Sheet->Add<Canvas>();
        Panel = &Make<RacePreviewRightPanel>("../src/spare/menu/race-preview", Sheet);
    }

    Object* Sheet = nullptr;
    RacePreviewRightPanel* Panel = nullptr;
};

TEST_F(SparePreview, BeginsWithAllGroupsOfTheRaceAndThenShowsOneAtATime) {
    const auto seen = [&] {
        std::string names;
        // The names come in this fixed order, whichever group was switched on last, and the track
        // is listed whenever it is visible.
        for (const char* group : {"Track", "Cup", "Event"})
            if (Panel->Owner().Find(group)->IsActive()) names += std::string(group) + " ";
        return names;
    };
    Panel->Initialize(RaceType::Championship);
    EXPECT_EQ(seen(), "Track Cup ");
    EXPECT_EQ(Panel->CurrentIndex, 1) << "the last group that is shown";
    EXPECT_EQ(Panel->ChangeIcon->Sprite, "ticket") << "the button shows which group comes next";
    Panel->OnChangeButtonPressed();
    EXPECT_EQ(seen(), "Track Event ") << "the group for events holds the track, too";
    // Events are the last group, so the next press goes round to the track alone.
    Panel->OnChangeButtonPressed();
    EXPECT_EQ(seen(), "Track ");
    Panel->Initialize(RaceType::VexaEvent);
    EXPECT_EQ(seen(), "Track Event ");
}

TEST_F(SparePreview, ARaceStartsOnceAndAnEventOnlyWithATicket) {
    struct : Shop {
        bool OfferMissing(MissingResourceType type, int, int, std::function<void()>) override {
            // Only offers of event tickets are counted. An offer of anything else would leave the
            // number unchanged and fail the checks below.
            TicketOffers += type == MissingResourceType::EventTicket;
            return true;
        }
        int TicketOffers = 0;
    } shop;
    Shop::Bind(shop);
    auto& buttons = *Panel->Owner().Get<ViewRacePreviewPlayButtonContainer>();
    int races = 0;
    buttons.Initialize(RaceType::Championship, [&races] { ++races; });
    EXPECT_FALSE(buttons.inspEventPlayButton->Owner().IsActive());
    // The second click must do nothing, or the same race would start twice.
    for (int press = 0; press < 2; ++press) buttons.inspDefaultPlayButton->Get<Button>()->Click();
    EXPECT_EQ(races, 1);

    // Set before Initialize(), because the amount of tickets is expected in the text right after
    // it.
    PlayerWalletManager::Instance().SetCurrencyToValue({"ET", 0});
    buttons.Initialize(RaceType::VexaEvent, [&races] { ++races; });
    EXPECT_EQ(buttons.inspTicketAmountDisplay->Value, "0<sprite=6>\n<size=50%>Event tickets");
    // Called directly, not through the button. Without a ticket no race starts, so the press isn't
    // used up and each one brings another offer.
    for (int press = 0; press < 2; ++press) buttons.OnPlayButtonClicked();
    EXPECT_EQ(shop.TicketOffers, 2);
    buttons.TogglePlayButtonInteractability();
    EXPECT_FALSE(buttons.inspEventPlayButton->Interactable) << "without a ticket";

    // A race, a daily event and a ticket are all in place before the button is judged again.
    Object::Create("Main").Add<MainController>().ActiveRaceObject = std::make_shared<RaceObject>();
    EventRaceManager::Instance().ActiveDailyEvent = std::make_shared<RaceEventData>();
    EventTickets::GiveForAd();
    buttons.TogglePlayButtonInteractability();
    EXPECT_TRUE(buttons.inspEventPlayButton->Interactable) << "with a ticket";
    const int held = EventTickets::Count();
    buttons.OnPlayButtonClicked();
    EXPECT_EQ(EventTickets::Count(), held) << "the player pays only when the ghosts of his opponents have come";
    // The count is still 1 from the championship: the event's race waits for the ghosts, just as
    // the payment does.
    EXPECT_EQ(races, 1);
    EXPECT_EQ(shop.TicketOffers, 2);
}

TEST_F(SparePreview, IsSetUpForAChosenRace) {
    auto& main = Object::Create("Main").Add<MainController>();
    auto& preview = *Panel->Owner().Get<RacePreviewSetUp>();
    auto& buttons = *Panel->Owner().Get<ViewRacePreviewPlayButtonContainer>();
    int races = 0, errors = 0;
    const auto setUpAndGetLeague = [&](const std::shared_ptr<RaceObject>& race, const char* league) {
        // The league is read back from the CupManager, since setting up a preview also changes the
        // active league there.
        preview.Initialize(RaceType::ChampionshipSprint, race, league, [&races] { ++races; }, [&errors] { ++errors; });
        return CupManager::Instance().ActiveLeague->Id;
    };
    // Without a race, the error callback runs once and the play button is hidden. The empty league
    // id still ends with "street" as the active league.
    EXPECT_EQ(setUpAndGetLeague(nullptr, ""), "street");
    EXPECT_EQ(errors, 1);
    EXPECT_FALSE(buttons.inspDefaultPlayButton->IsActive());

    const auto race = std::make_shared<RaceObject>();
    EXPECT_EQ(setUpAndGetLeague(race, "rally"), "rally");
    EXPECT_EQ(errors, 1);
    EXPECT_EQ(main.ActiveRaceObject, race);
    // The set-up writes the chosen type into the race object itself, so whoever else holds the
    // race sees the change.
    EXPECT_EQ(race->RaceInfo.RaceType, RaceType::ChampionshipSprint);
    EXPECT_EQ(preview.inspTextRaceInfo->Value, race->TrackWithLaps().TranslatedName());
    buttons.inspDefaultPlayButton->Get<Button>()->Click();
    EXPECT_EQ(races, 1);
}

TEST_F(SparePreview, OnlyACupsNextRaceIsShownInColour) {
    RaceObject race;
    race.RaceInfo.TrackData.Id = "here";
    race.RaceInfo.TrackData.TrackTheme = TrackTheme::Forest;
    race.RaceInfo.TrackData.TrackSurface = TrackSurface::Gravel;
    race.RaceInfo.RaceType = RaceType::Championship;
    race.BaseData.LapCount = 2;
    auto& item = Make<ItemRaceInfo>("../src/spare/menu/race-info", Sheet);
    // The same item is filled twice, first as the next race and then as another one. The second
    // pass shows that colour and icon are also taken back, not only switched on.
    for (const bool isNext : {true, false}) {
        // A race counts as the next one if the id of its track equals the id passed here.
        item.SetupItem(race, isNext ? "here" : "there");
        EXPECT_EQ(item.inspTrackThemeImage->Sprite, "theme-forest");
        EXPECT_EQ(item.inspRaceTypeIcon->Sprite, "race-stage");
        EXPECT_EQ(item.inspTrackThemeImage->Greyscale, !isNext);
        EXPECT_EQ(item.inspNextRaceIcon->IsActive(), isNext);
        EXPECT_FALSE(item.inspRaceResultIcon->IsActive());
    }

    auto& description = *Panel->Owner().Get<TrackPreviewDescription>();
    description.SetDescription(race);
    EXPECT_EQ(description.InspLapCountText->Value, "Gravel") << "in spite of its name, this text shows the surface";
    EXPECT_EQ(description.InspRaceTypeText->Value, race.RaceInfo.TrackData.Type() + ", 2 laps");

    auto& count = *Panel->Owner().Find("Cup/Count")->Get<UICupRaceContainer>();
    // The four entries point to one and the same race, which is enough because only their number
    // is shown.
    count.InitializeObjects(std::vector(4, std::make_shared<RaceObject>()));
    // The index starts at 0 and the text at 1, so index 1 is shown as "2/4".
    count.SelectCurrentTrack(1);  // the second race
    EXPECT_EQ(count.Owner().Get<Text>()->Value, "2/4");
}

}  // namespace
}  // namespace vexa
