#include <gtest/gtest.h>

#include <limits>
#include <tuple>

#include "career/OpponentData.h"
#include "career/events/EventRaceManager.h"
#include "engine/base/Files.h"
#include "engine/base/Localization.h"
#include "player/record/PlayerData.h"
#include "progression/tutorial/ViewTutorial.h"
#include "race/display/RaceStopwatchContainer.h"
#include "race/display/UIRaceFeedbackContainer.h"
#include "race/display/UIRacePositionItem.h"
#include "race/flow/TutorialStageDriving.h"
#include "race/results/UICompetitorItem.h"
#include "race/results/UIRaceResultsBoard.h"
#include "vehicle/assembly/PlayableCarBuilder.h"
#include "vehicle/input/Drv_MobileButtons.h"

namespace vexa {
namespace {

// What the race display writes, on its real screens. Times are written with a blank or two at the end.
class Display : public testing::Test {
protected:
    void SetUp() override {
        Object& canvas = Object::Create("Canvas");
        Screen = Instantiate("widgets/race/display", &canvas);
        World::Instance().Frame(0.02f);
    }
    void TearDown() override { World::Instance().Clear(); }
    const std::string& Text(const char* path) { return Screen->Find(path)->Get<engine::Text>()->Value; }

    Object* Screen = nullptr;
};

TEST_F(Display, WritesRaceTimes) {
    auto& clock = *Screen->GetInChildren<RaceStopwatchContainer>(InactiveToo);
    clock.Initialize();
    const std::pair<float, const char*> cases[] = {{0, "00:00.000 "}, {83.456f, "01:23.456 "}, {3600, "60:00.000 "}};
    for (const auto& [seconds, text] : cases) {
        clock.UpdateRaceTime(seconds);
        EXPECT_EQ(Text("Clock/Time"), text);
    }
}

TEST_F(Display, TellsWhatALapGainedOrLost) {
    auto& clock = *Screen->GetInChildren<RaceStopwatchContainer>(InactiveToo);
    clock.Initialize();
    const float noEarlierLap = std::numeric_limits<float>::max();
    clock.UpdateLapTimes(/*best=*/40, /*lap=*/40, noEarlierLap);
    EXPECT_EQ(Text("Clock/Best"), "00:40.000 ");
    EXPECT_FALSE(Screen->Find("Clock/Split")->IsActive()) << "the first lap has nothing to be compared with";
    // Below a minute, a blank follows the sign.
    const struct {
        float Best, Lap, PreviousBest;
        const char* Split;
    } cases[] = {
        {38.75f, 38.75f, 40, "- 1.250 "}, {38.75f, 51, 38.75f, "+ 12.250 "}, {38.75f, 113.75f, 38.75f, "+01:15.000 "}};
    for (const auto& [best, lap, previousBest, split] : cases) {
        clock.UpdateLapTimes(best, lap, previousBest);
        EXPECT_EQ(Text("Clock/Split"), split);
    }
}

TEST_F(Display, SaysWhenTheTimeIsOverThatTheLapStillCounts) {
    auto& clock = *Screen->GetInChildren<RaceStopwatchContainer>(InactiveToo);
    clock.Initialize();
    for (const auto& [left, text, meaning] :
         {std::tuple(75.0f, "1:15  ", "Race/HUD/Time Left"), std::tuple(0.0f, "0:00  ", "Race/HUD/Last Lap Counts")}) {
        constexpr float WholeTime = 120;
        clock.UpdateCountdownTimer(left, left / WholeTime);
        World::Instance().Frame(0.02f);
        EXPECT_EQ(Text("Countdown/Time"), text);
        EXPECT_EQ(Screen->Find("Countdown/Meaning")->Get<engine::Text>()->Term, meaning);
    }
}

TEST(HotLapRow, ShowsTheTimeAndTheTierOnceALapIsDriven) {
    auto& row = *Instantiate("widgets/race/position-item-hot-laps")->Get<UIRacePositionItem>();
    row.Initialize(/*place=*/2);
    PositionData driver;
    const std::string noTime = Localization::Translate("Race/Line Up/No Time");
    const char *firstTier = "<sprite=22>", *secondTier = "<sprite=23>";  // icons
    for (const auto& [time, tier, text, icon] :
         {std::tuple(PositionData::NoTime, -1, noTime.c_str(), "-"), std::tuple(83.456f, 2, "01:23.456 ", secondTier),
          std::tuple(83.456f, 1, "01:23.456 ", firstTier)}) {
        driver.Time = time;
        driver.Placement = tier;
        row.UpdateHotLap(driver);
        EXPECT_EQ(row.AdditionalInfoText->Value, text);
        EXPECT_EQ(row.PositionText->Value, icon);
    }
    World::Instance().Clear();
}

TEST_F(Display, NamesTheLapThatBegins) {
    auto& notices = *Screen->Get<UIRaceFeedbackContainer>();
    const std::tuple<int, int, const char*> cases[] = {
        {2, 3, "Second"}, {3, 3, "Final"}, {4, 5, "Fourth"}, {7, 9, "Fifth"}};  // there are no texts beyond the fifth
    for (const auto& [lap, laps, term] : cases) {
        notices.ShowLapFinishAnimation(lap, laps);
        EXPECT_EQ(Text("Lap Notice"), Localization::Translate(std::string("Race/HUD/LapNotifications/") + term));
    }
}

TEST_F(Display, ScoreBubblesTakeTurns) {
    auto& container = *Screen->Get<UIRaceFeedbackContainer>();
    for (const int expected : {0, 1, 2, 3, 4, 0}) {
        UIScorefeedbackItem& item = container.GetNextItemInPool();
        EXPECT_EQ(&item, container.FeedbackItems[static_cast<std::size_t>(expected)].Get());
        item.Owner().SetActive(true);
    }
    UIScorefeedbackItem& item = *container.FeedbackItems.front();
    // A score is five characters wide. It is filled up with blanks, but 0 with zeros.
    for (const auto& [score, text] : {std::pair(0.0f, "00000"), std::pair(412.9f, "  412")}) {
        item.UpdateScore(score);
        EXPECT_EQ(item.ScoreText->Value, text);
    }
}

TEST_F(Display, ALoneScoreBubbleMovesUp) {
    auto& container = *Screen->Get<UIRaceFeedbackContainer>();
    const auto height = [&](std::size_t i) { return container.FeedbackItems[i]->Owner().Get<Rect>()->Position.Y; };
    for (int i = 0; i < 2; ++i) container.GetNextItemInPool().Owner().SetActive(true);
    for (int i = 0; i < 20; ++i) World::Instance().Frame(0.02f);
    EXPECT_GT(height(0), height(1));
    container.FeedbackItems[0]->DisableObject();
    for (int i = 0; i < 20; ++i) World::Instance().Frame(0.02f);
    EXPECT_EQ(height(1), 0) << "the lone bubble takes the top place";
}

TEST_F(Display, ATapOnTheBoltBoostsOnceAtAnyFrameRate) {
    auto values = FromJson<CarValues>(Files::ReadJson(Files::Content() / "cars/marlowe.json"));
    auto& car = *PlayableCarBuilder::BuildPlayerCar(values).drv();
    car.SetCanControl(true);
    int boosts = 0;
    car.OnDrvNosStartUse.Add([&] { ++boosts; });
    auto& buttons = *Instantiate("widgets/driving-buttons", Screen->Parent())->Get<Drv_MobileButtons>();
    for (const float frame : {1 / 240.0f, 1 / 60.0f, 1 / 20.0f}) {
        car.Boost.SetNoS(car.Boost.NosChuckSize());
        World::Instance().Frame(0.02f);
        boosts = 0;
        const Rectangle bolt = buttons.RightNOSButton->Owner().Get<Rect>()->ScreenRectangle();
        Input::AddTap({bolt.X + bolt.Width / 2, bolt.Y + bolt.Height / 2});
        for (float t = 0; t < 3; t += frame) World::Instance().Frame(frame);
        EXPECT_EQ(boosts, 1) << frame;
    }
    Input::Clear();
}

TEST(DrivingLesson, GoesOnWhenAKeyForDrivingIsPressed) {
    auto& view = *Instantiate("widgets/tutorial/view")->Get<ViewTutorial>();
    auto& step = Object::Create("Step").Add<TutorialStepDriving>();
    step.StepUIType = TutorialStepUIType::MaskOnly;
    // Return doesn't drive, but it leads on, too.
    const struct {
        Key Pressed;
        bool GoesOn;
    } cases[] = {{Key::Left, true},   {Key::Right, true}, {Key::A, true},       {Key::D, true},
                 {Key::Return, true}, {Key::Space, true}, {Key::Escape, false}, {Key::X, false}};
    for (const auto& c : cases) {
        view.UpdateView(step);
        World::Instance().Frame(0.02f);
        ASSERT_TRUE(view.inspContinueButton->Interactable);
        Input::Add({.What = InputEvent::Kind::KeyDown, .Key = c.Pressed});
        World::Instance().Frame(0.02f);
        const bool wentOn = !view.inspContinueButton->Interactable;  // each step lets the button be used only once
        EXPECT_EQ(wentOn, c.GoesOn) << static_cast<int>(c.Pressed);
        Input::Clear();
    }
    World::Instance().Clear();
}

TEST(Competitor, ShowsGainsAndTimes) {
    auto& row = *Instantiate("widgets/race/competitor")->Get<UICompetitorItem>();
    CupCompetitorData driver;
    driver.Name = "<b>Ann";
    driver.VIP = true;
    driver.CupTrophies = 55;
    driver.CarTrophies = 120;
    const std::string vipIcon = "<sprite=20>", trophyIcon = "<sprite=2>";
    row.OnCreation(driver, /*cupPosition=*/0, /*highlightItem=*/true);
    EXPECT_EQ(row.InspPlayerNameLabel->Value, Text::Escape("<b>Ann") + vipIcon);
    EXPECT_EQ(row.InspRacePointsLabel->Value, "120" + trophyIcon);
    EXPECT_EQ(row.InspPositionLabel->Value, "1.");
    for (const auto& [gain, text] : {std::pair(15, "+15"), std::pair(0, "+0"), std::pair(-5, "-5")}) {
        driver.TrophyGain = gain;
        row.OnCreation(driver, RaceResultType::CupRaceResult, /*position=*/2, gain, /*highlightItem=*/false);
        EXPECT_EQ(row.InspPointsAddLabel->Value, text);
    }
    EXPECT_EQ(row.InspPositionLabel->Value, "3.");
    driver.CupTrophies = 0;
    row.OnCreation(driver, /*cupPosition=*/3, /*highlightItem=*/false);
    EXPECT_EQ(row.InspPositionLabel->Value, "-") << "a driver without trophies from the cup has no place yet";

    driver.CupTrophies = 15;
    row.ShowStanding(driver, /*cupPosition=*/1, /*highlightItem=*/false);
    EXPECT_EQ(row.InspRacePointsLabel->Value + row.InspPointsAddLabel->Value, "120" + trophyIcon + "Cup: +15");

    OpponentData ghost;
    row.OnCreation(ghost, RaceResultType::HotlapEvent, /*position=*/0, /*highlightItem=*/false);
    EXPECT_EQ(row.InspRacePointsLabel->Value, Localization::Translate("Race/Line Up/No Time"));
    World::Instance().Clear();
}

// The board has room for four of twenty drivers. The player is the nineteenth.
TEST(ResultsBoard, NumbersHotLapsByTheWholeRanking) {
    PlayerData::Self = std::make_shared<PlayerData>();
    PlayerData::Self->Profile.Id = "driver 19";
    RaceEventData event;
    RaceEventData::Ghosts laps(20);
    for (std::size_t i = 0; i < laps.size(); ++i) {
        laps[i].Time = 50 + static_cast<float>(i);
        laps[i].Player.emplace().Id = "driver " + std::to_string(i + 1);
    }
    event.SetLeaderboard(laps);
    auto& board = Object::Create("Board").Add<UIRaceResultsBoard>();
    board.inspUILeaderboardItem = "widgets/race/competitor-hot-laps";
    board.LeaderboardType = RaceResultType::HotlapEvent;
    board.Initialize(EventRaceManager::DriversInSight(event, /*rows=*/4), /*displayImmediatly=*/false);
    std::string places;
    for (const auto& row : board.Items) places += dynamic_cast<UICompetitorItem&>(*row).InspPositionLabel->Value;
    EXPECT_EQ(places, "1.18.19.20.");
    World::Instance().Clear();
    PlayerData::Self.reset();
}

// While the rows turn round to show another order, some of them are hidden.
TEST(ResultsBoard, NeverShowsADriverTwice) {
    auto& board = Object::Create("Board").Add<UIRaceResultsBoard>();
    board.inspUILeaderboardItem = "widgets/race/competitor";
    CupRows rows;
    for (const char* name : {"Ann", "Bo", "Cy", "Di"}) {
        rows.push_back(std::make_shared<CupCompetitorData>());
        rows.back()->Name = name;
    }
    const auto shownNames = [&board] {
        std::string all;
        for (const auto& item : board.Items) {
            const auto& row = dynamic_cast<UICompetitorItem&>(*item);
            const bool isShown = row.MovingPart->Owner().LocalScale().Y > 0.01f;
            if (isShown) all += row.InspPlayerNameLabel->Value + " ";
        }
        return all;
    };
    board.Initialize(rows, /*displayImmediatly=*/true);
    for (int i = 0; i < 30; ++i) World::Instance().Frame(0.02f);
    ASSERT_EQ(shownNames(), "Ann Bo Cy Di ");
    std::ranges::reverse(rows);
    board.RefreshLeaderboard(rows, RaceResultType::CupStandings);
    for (int i = 0; i < 15; ++i) {
        World::Instance().Frame(0.02f);
        const std::string shown = shownNames();
        EXPECT_TRUE(std::string("Ann Bo Cy Di ").starts_with(shown) || std::string("Di Cy Bo Ann ").starts_with(shown))
            << shown;
    }
    EXPECT_NE(shownNames(), "Di Cy Bo Ann ") << "the last rows open later than the first ones";
    board.EndMotion();
    EXPECT_EQ(shownNames(), "Di Cy Bo Ann ");
    World::Instance().Clear();
}

}  // namespace
}  // namespace vexa
