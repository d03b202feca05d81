#include <gtest/gtest.h>
#include <malloc.h>

#include <utility>

#include "app/Boot.h"
#include "career/CupManager.h"
#include "career/events/EventRaceManager.h"
#include "core/flow/MainController.h"
#include "core/popups/PopupNotification.h"
#include "core/ports/Ads.h"
#include "core/values/Gval.h"
#include "core/values/OrvelDebug.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Application.h"
#include "engine/base/Random.h"
#include "engine/graphics/Environment.h"
#include "engine/sound/AudioListener.h"
#include "engine/ui/Canvas.h"
#include "gamedata/EventTierCalculator.h"
#include "player/record/PlayerWalletManager.h"
#include "player/record/StatsManager.h"
#include "player/saving/ServicesController.h"
#include "race/flow/ChampionshipPreRacePanel.h"
#include "race/flow/RaceController.h"
#include "race/flow/StatePaused.h"
#include "race/flow/StateRaceAI.h"
#include "race/results/ChampionshipRaceResultPanelAI.h"
#include "race/rules/DistanceJump.h"
#include "race/rules/RaceCollectibles.h"
#include "race/rules/SetUpRace.h"
#include "race/rules/SettleRace.h"
#include "reports/GuestRace.h"
#include "reports/KeyDriver.h"
#include "spare/player/PlayerDataServiceLocal.h"
#include "tests/race/Allocations.h"
#include "track/build/Killzone.h"
#include "track/land/SetFogColor.h"
#include "vehicle/assembly/PlayableCarBuilder.h"

namespace vexa {
namespace {

// The race scene as the player goes through it, without a picture.
class RaceScene : public testing::Test {
protected:
    void SetUp() override {
        Application::SetHeadless(true);
        Time::DriveByHand(1'700'000'000);
        Random::Shared() = Random(5);
        ConnectRooms();
        GuestRace::SignIn();
    }
    void TearDown() override {
        Time::SetScale(1);
        World::Instance().Clear();
        PlayerData::Self.reset();
    }
    static void Run(float seconds, bool paints = false) {
        for (float t = 0; t < seconds; t += 1 / 60.0f) {
            World::Instance().Frame(1 / 60.0f);
            if (paints) Canvas::PaintAll();
        }
    }
    static bool RunUntil(const std::function<bool()>& condition, float limit) {
        for (float t = 0; t < limit && !condition(); t += 1 / 60.0f) World::Instance().Frame(1 / 60.0f);
        return condition();
    }
    static const CarStat& CarStatistic() {
        const std::string& id = PlayerData::Self->PlayerBuilds.ActiveCar().StatId;
        return dynamic_cast<CarStat&>(*StatsManager::Instance().StatDictionary.at(id));
    }
    static RaceController& Controller() { return *World::Instance().FindFirst<RaceController>(); }
    static void GoRacing(const char* track, int laps) {
        GuestRace::GoToGrid(track, laps);
        ASSERT_TRUE(GuestRace::WaitForGrid());
        Run(1);
        GuestRace::PressStart();
        ASSERT_TRUE(RunUntil(GuestRace::IsRacing, 10));
    }
};

TEST_F(RaceScene, IsDrivenFromTheGridToTheNextRace) {
    const std::shared_ptr<InventoryCarData> own = PlayerData::Self->PlayerBuilds.ActiveBuild()->Car;
    own->Trophies = 3000;  // which change nothing in what a place pays
    PlayerData::Self->Inventory.CarDatas.push_back(own);
    GoRacing("desert_1", 1);
    Object::Create("Driver").Add<KeyDriver>();
    ASSERT_TRUE(RunUntil(GuestRace::IsOver, 200));
    const std::shared_ptr<RaceObject> race = Controller().ActiveRaceObject;
    EXPECT_EQ(race->Results.FinalPositions.size(), 6u);
    EXPECT_TRUE(race->Results.LapTimesOf(*race->Player.PlayerCar)->LapsFinished());

    auto* panel = World::Instance().FindFirst<ChampionshipRaceResultPanelAI>();
    ASSERT_TRUE(panel);
    ASSERT_EQ(panel->Results.size(), 6u);
    EXPECT_EQ(panel->Results.front()->TrophyGain, 55);
    EXPECT_EQ(panel->Results.back()->TrophyGain, 5);
    const int trophies = PlayerData::Self->Progression.CareerTrophies;
    EXPECT_GE(trophies, 5) << "paid at the line";
    EXPECT_LE(trophies, 55);
    const auto isDone = [panel] { return panel->inspButtonsContainer->IsActive(); };
    for (int i = 0; i < 12 && !isDone(); ++i) {
        Input::Add({.What = InputEvent::Kind::KeyDown, .Key = Key::Return});
        Input::Add({.What = InputEvent::Kind::KeyUp, .Key = Key::Return});
        Run(0.1f);
    }
    EXPECT_TRUE(isDone()) << "a player in a hurry needn't see all of it";
    Run(10);
    panel->OnNextRaceButtonClicked();
    panel->OnNextRaceButtonClicked();
    EXPECT_EQ(PlayerData::Self->Progression.CareerTrophies, trophies);
    EXPECT_TRUE(GuestRace::WaitForGrid());
    EXPECT_EQ(CarStatistic().RacesLaunched, 2);
}

// The next one may be for another car, in which he doesn't sit.
TEST_F(RaceScene, TheLeaguesCrateWaitsUntilTheDriverIsHome) {
    GoRacing("desert_1", 1);
    LootBoxData& box = PlayerData::Self->Wallet.LootBoxData;
    TimeUtils::SaveServerTime(1'700'000'000);
    PlayerWalletManager::Instance().Initialize(PlayerData::Self->Wallet);
    PlayerData::Self->Inventory.CarDatas = {std::make_shared<InventoryCarData>("v_str#1", 10)};
    box.LeagueLootboxCarId[0] = "v_str#3";
    box.LastLeagueLootboxGenerationTime[0] = TimeUtils::CurrentTime() - Gval::leagueChestCycleTime;
    Run(0.5f);
    EXPECT_EQ(box.LeagueLootboxCarId[0], "v_str#3");
    World::Instance().LoadScene("Game");
    Run(0.5f);
    EXPECT_EQ(box.LeagueLootboxCarId[0], "v_str#1");
}

TEST_F(RaceScene, RivalsOnTheWayAreAsFarBehindAsTheyDrove) {
    GoRacing("forest_4", 1);
    Object::Create("Driver").Add<KeyDriver>();
    const RaceObject& race = *Controller().ActiveRaceObject;
    const CarBaseData& player = *race.Player.PlayerCar;
    std::vector<float> driven;  // by the player, until each frame
    ASSERT_TRUE(RunUntil(
        [&] {
            driven.push_back(player.Driven);
            return GuestRace::IsOver();
        },
        200));
    const CupRows results = RateRace(race);
    const float players = race.Results.LapTimesOf(player)->TotalTime();
    int behind = 0;
    for (std::size_t i = 0; i < results.size(); ++i) {
        const PlayerLapTimes& lapTimes = *race.Results.FinalPositions[i];
        if (lapTimes.LapsFinished()) continue;
        ++behind;
        const auto passed = std::ranges::lower_bound(driven, lapTimes.Competitor()->Driven);
        EXPECT_NEAR(results[i]->TotalTime - players, static_cast<float>(driven.end() - passed) / 60, 0.3f);
    }
    EXPECT_GT(behind, 0);
}

TEST_F(RaceScene, LetsCarsRollOutBehindTheFinish) {
    for (const char* track : {"desert_1", "desert_4"}) {
        GoRacing(track, 1);
        auto& driver = Object::Create("Driver").Add<KeyDriver>();
        ASSERT_TRUE(RunUntil(GuestRace::IsOver, 200));
        const RaceObject& race = *Controller().ActiveRaceObject;
        const std::vector<CarBaseData*> cars = CarsOf(race);
        const Spline& road = *race.BaseData.TrackInstance->CenterLine();
        const float atLine = cars.front()->drv()->speed();
        float closest = 1000, farthestOff = 0;
        for (int i = 0; i < 25 * 60; ++i) {
            Run(1 / 60.0f);
            if (i == 120) {
                EXPECT_GT(cars.front()->drv()->speed(), atLine / 2) << "nobody brakes hard";
            }
            for (const CarBaseData* car : cars) {
                const Vector3 place = car->Owner().Position();
                // A car that swerves as the race ends needs a moment to come back.
                if (i >= 120) farthestOff = std::max(farthestOff, Distance(place, road.Nearest(place).Position));
                for (const CarBaseData* other : cars)
                    if (other != car) closest = std::min(closest, Distance(place, other->Owner().Position()));
            }
        }
        EXPECT_GT(closest, 2) << "they keep apart";
        EXPECT_LT(farthestOff, 8);
        for (const CarBaseData* car : cars) EXPECT_LT(car->drv()->speed(), 5);
        driver.Owner().Destroy();
    }
}

TEST_F(RaceScene, LeadsBackToTheMenuWhenACarCannotBeMade) {
    const std::string car = std::exchange(PlayableCarBuilder::PlayerCarSource, "vehicles/no-such-car");
    GuestRace::GoToGrid("desert_1");
    const auto notice = [] {
        const PopUpManager* popups = PopUpManager::Instance();
        return popups ? dynamic_cast<PopupNotification*>(popups->ActivePopup()) : nullptr;
    };
    EXPECT_TRUE(RunUntil(notice, 10));
    PlayableCarBuilder::PlayerCarSource = car;
    ASSERT_TRUE(notice());
    notice()->OnOkClicked();
    EXPECT_TRUE(RunUntil([] { return World::Instance().SceneName() == Gval::MenuSceneName; }, 5));
}

TEST_F(RaceScene, HasJumpsAndCoinsOnTheRoad) {
    const int before = PlayerWalletManager::Instance().GetCurrencyById("SC").Amount;
    GoRacing("desert_4", 1);
    Object::Create("Driver").Add<KeyDriver>();
    PlayerCar& car = *Controller().ActiveRaceObject->Player.PlayerCar;
    const auto jumps = World::Instance().FindAll<DistanceJump>();
    ASSERT_EQ(jumps.size(), 2u);
    ASSERT_TRUE(RunUntil(GuestRace::IsOver, 120));
    for (const DistanceJump* jump : jumps) {
        const auto* result = jump->ResultOf(car);
        ASSERT_TRUE(result);
        EXPECT_GT(result->Distance, 8);
    }
    const auto& picked = World::Instance().FindFirst<RaceCollectibles>()->PickedCurrencies;
    ASSERT_EQ(picked.size(), 1u);
    const Currency& wallet = PlayerWalletManager::Instance().GetCurrencyById("SC");
    EXPECT_EQ(wallet.Amount, before + picked.front().Amount);
    World::Instance().FindFirst<ChampionshipRaceResultPanelAI>()->OnMenuButtonClicked();
    EXPECT_EQ(wallet.Amount, before + picked.front().Amount);
}

// Keeps the record in a file, as far as it was saved.
class SavesOnDisk : public ServicesController {
public:
    void OnCreated() override {
        Owner().Persist();
        SetInstance(this, &Owner().Add<PlayerDataServiceLocal>());
    }
    void Initialize(std::function<void()>, PlayerDataService::OnError) override {}
};

// The player closes the game while the results are shown, and starts it again.
TEST_F(RaceScene, IsPaidOnceHoweverTheGameEnds) {
    Object::Create("Saves").Add<SavesOnDisk>();
    GoRacing("desert_4", 1);
    Object::Create("Driver").Add<KeyDriver>();
    ASSERT_TRUE(RunUntil(GuestRace::IsOver, 120));
    const LootBoxData crates = PlayerData::Self->Wallet.LootBoxData;
    const int trophies = PlayerData::Self->Progression.CareerTrophies;
    const int coins = PlayerWalletManager::Instance().GetCurrencyById("SC").Amount;
    EXPECT_GT(trophies, 0);
    EXPECT_GT(coins, 0);
    EXPECT_GT(crates.SilverChestPoints, 0);
    World::Instance().Clear();
    PlayerData::Self.reset();

    std::shared_ptr<PlayerData> kept;
    Object::Create("Saves").Add<PlayerDataServiceLocal>().LoadPlayerData("guest", [&](auto player) { kept = player; });
    ASSERT_TRUE(kept);
    EXPECT_EQ(kept->Progression.CareerTrophies, trophies);
    EXPECT_EQ(kept->Wallet.LootBoxData.SilverChestPoints, crates.SilverChestPoints);
    PlayerWalletManager::Instance().Initialize(kept->Wallet);
    EXPECT_EQ(PlayerWalletManager::Instance().GetCurrencyById("SC").Amount, coins);
    GuestRace::SignIn();
    CupManager& cups = CupManager::Instance();
    cups.Initialize("street");
    EXPECT_EQ(cups.GetCupCompetitor("guest")->CupTrophies, 0) << "the next cup has begun";
}

// A car that strays, or takes a short cut, comes back to the last checkpoint that counts.
TEST_F(RaceScene, PutsLostCarsBackOnTheRoad) {
    GoRacing("forest_1", 1);
    RaceRules& race = *Controller().StateRace->Rules;
    std::vector<KillReason> reasons;
    race.CarKilled.Add([&](CarBaseData&, KillReason reason) { reasons.push_back(reason); });
    PlayerCar& car = *Controller().ActiveRaceObject->Player.PlayerCar;
    const Spline& road = *Controller().ActiveRaceObject->BaseData.TrackInstance->CenterLine();
    const auto isBack = [&] { return !reasons.empty() && road.Nearest(car.Owner().Position()).Distance < 8; };

    const Object& third = race.Checkpoints[2]->Owner();
    car.drv()->rigid().Teleport(third.Position() + third.Right() * 60 + Vector3::Up * 12, third.Rotation());
    EXPECT_TRUE(RunUntil(isBack, 6));
    ASSERT_FALSE(reasons.empty());
    EXPECT_EQ(reasons.back(), KillReason::OFF_ROAD);

    reasons.clear();
    Run(1);
    car.drv()->rigid().Teleport(third.Position() + Vector3::Up, third.Rotation());
    Run(2);
    EXPECT_TRUE(isBack());
    ASSERT_FALSE(reasons.empty());
    EXPECT_EQ(reasons.back(), KillReason::WRONG_CHECKPOINT);
    EXPECT_GT(Distance(car.Owner().Position(), third.Position()), 30);

    // Behind the fence, though near the road.
    reasons.clear();
    Run(1);
    const Object& first = race.Checkpoints[0]->Owner();
    car.drv()->rigid().Teleport(first.Position() + first.Right() * 14 + Vector3::Up, first.Rotation());
    car.drv()->rigid().SetVelocity(first.Forward() * 10);
    EXPECT_TRUE(RunUntil(isBack, 6));
    ASSERT_FALSE(reasons.empty());
    EXPECT_EQ(reasons.back(), KillReason::OFF_ROAD);
}

// The track is built while the curtain is closed, long before its cars.
TEST_F(RaceScene, AHandMadeTrackServesCarsThatComeLater) {
    GoRacing("desert_3", 1);
    const RaceObject& race = *Controller().ActiveRaceObject;
    std::map<std::string, int> ways;
    for (const Ref<OpponentCar>& car : race.BaseData.OpponentCars) {
        const auto& driver = *car->Owner().Get<Drv_AICarController>();
        ASSERT_TRUE(driver.waypointsContainer);
        EXPECT_TRUE(driver.Rival);
        ++ways[driver.waypointsContainer->Owner().Name.substr(0, 4)];
    }
    EXPECT_GE(ways["Brid"], 2);
    EXPECT_GE(ways["Leap"], 1);

    Body& body = race.Player.PlayerCar->drv()->rigid();
    const auto throwInto = [&](const Object& zone, float height) {
        body.Teleport(zone.Position() - zone.Forward() * 4 + Vector3::Up * height, zone.Rotation());
        body.SetVelocity(zone.Forward() * 20);
    };
    const auto& air = *World::Instance().FindFirst<Environment>();
    for (const SetFogColor* fog : World::Instance().FindAll<SetFogColor>()) {
        if (fog->IsDefault) continue;
        throwInto(fog->Owner(), 1);
        Run(fog->BlendDurationInSec + 1);
        EXPECT_NEAR(air.Air.Horizon.G, fog->TargetColor.G, 0.01f);
    }

    int kills = 0;
    Controller().StateRace->Rules->CarKilled.Add([&](CarBaseData& car, KillReason reason) {
        kills += &car == race.Player.PlayerCar && reason == KillReason::KILLZONE;
    });
    throwInto(World::Instance().FindFirst<Killzone>()->Owner(), -18);
    Run(1);
    EXPECT_EQ(kills, 1);
}

TEST_F(RaceScene, SendsCarsBackAtOnceThatDriveTheWrongWay) {
    GoRacing("forest_4", 1);
    int kills = 0;
    PlayerCar& car = *Controller().ActiveRaceObject->Player.PlayerCar;
    Controller().StateRace->Rules->CarKilled.Add([&](CarBaseData& killed, KillReason) { kills += &killed == &car; });
    Object& driver = Object::Create("Driver");
    driver.Add<KeyDriver>();
    // Before the first checkpoint, and later in the lap.
    for (const float driven : {2.0f, 10.0f}) {
        driver.SetActive(true);
        Run(driven);
        driver.SetActive(false);
        kills = 0;
        Body& body = car.drv()->rigid();
        body.Teleport(body.StepPosition(), body.StepRotation() * Quaternion::Euler(0, 180, 0));
        body.SetVelocity(body.Velocity() * -1);
        EXPECT_TRUE(RunUntil([&] { return kills > 0; }, 2)) << "after " << driven << " s";
    }
}

TEST_F(RaceScene, FetchesCarsThatTurnInCircles) {
    GoRacing("desert_1", 1);
    int kills = 0;
    PlayerCar& car = *Controller().ActiveRaceObject->Player.PlayerCar;
    Controller().StateRace->Rules->CarKilled.Add([&](CarBaseData& killed, KillReason) { kills += &killed == &car; });
    InputEvent held;
    held.What = InputEvent::Kind::KeyDown;
    held.Key = Key::Right;
    Input::Add(held);
    EXPECT_TRUE(RunUntil([&] { return kills > 0; }, 10));
    held.What = InputEvent::Kind::KeyUp;
    Input::Add(held);
    Run(4);
    EXPECT_GT(car.drv()->speed(), 30) << "and lets him go on";
}

TEST_F(RaceScene, EndsWithoutThePlayerWhenTheOthersAreLongHome) {
    GoRacing("desert_1", 1);
    const std::shared_ptr<RaceObject> race = Controller().ActiveRaceObject;
    StateRace& state = *Controller().StateRace;
    state.Rules->SecondsForTheLast = 2;
    const auto& others = race->BaseData.OpponentCars;
    for (const Ref<OpponentCar>& car : others) {
        if (car == others.back()) Run(3);
        ASSERT_TRUE(GuestRace::IsRacing()) << "somebody else still drives";
        state.Rules->TakeLap(*car, state.RaceTimer->RaceTime);
    }
    Run(1.5f);
    EXPECT_TRUE(GuestRace::IsRacing());
    EXPECT_TRUE(state.StopwatchContainer->inspCountdownTimerContainer->IsActive()) << "he is told";
    ASSERT_TRUE(RunUntil(GuestRace::IsOver, 2));
    ASSERT_TRUE(race->Results.Settlement);
    EXPECT_EQ(race->Results.Settlement->PlayersPlace, 5);
    EXPECT_EQ(CarStatistic().RacesFinished, 1);
    EXPECT_EQ(CarStatistic().TotalRaceTime, 0) << "he has none";
    auto* panel = World::Instance().FindFirst<ChampionshipRaceResultPanelAI>();
    ASSERT_TRUE(panel);
    EXPECT_EQ(panel->FinishTitle->Value, Localization::Translate("Menu/Race End Screen/Time Up"));
    panel->SwitchToResultsView();
    Run(2);
    const auto& last = dynamic_cast<UICompetitorItem&>(*panel->inspResultsLeaderboard->Items.back());
    EXPECT_EQ(last.InspRaceTimeLabel->Value, Localization::Translate("Race/Online/Not Home"));
}

TEST_F(RaceScene, HotLapsLeaveAGhost) {
    GuestRace::GoToHotLaps("desert_2");
    ASSERT_TRUE(GuestRace::WaitForGrid());
    Run(1);
    GuestRace::PressStart();
    ASSERT_TRUE(RunUntil(GuestRace::IsRacing, 10));
    const std::shared_ptr<RaceObject> race = Controller().ActiveRaceObject;
    ASSERT_EQ(race->BaseData.OpponentCars.size(), 3u);
    const Object& ghost = race->BaseData.OpponentCars.front()->Owner();
    const Vector3 start = ghost.Position();
    Object::Create("Driver").Add<KeyDriver>();
    Run(5);
    EXPECT_GT(Distance(start, ghost.Position()), 50);
    ASSERT_TRUE(RunUntil(GuestRace::IsOver, 200));
    EXPECT_GT(Controller().StateRace->RaceTimer->RaceTime, 120) << "the lap under way is driven to its end";
    EXPECT_TRUE(race->Results.BestLapImproved);
    ASSERT_TRUE(race->Results.PlayerGhostData);
    const Data3D lap = race->Results.PlayerGhostData->Unpack();
    const float best = race->Results.LapTimesOf(*race->Player.PlayerCar)->BestLap();
    EXPECT_NEAR(lap.Points.back().TimeStamp, best, 0.12f);
    EXPECT_LT(Distance(lap.Points.front().Position(), lap.Points.back().Position()), 40) << "once round";

    const RaceEventData& event = *EventRaceManager::Instance().ActiveDailyEvent;
    const int count = static_cast<int>(event.Leaderboard->size());
    for (const PositionData& row : Controller().StateRace->inspPositionTracker->PositionData)
        if (row.IsLocal)
            EXPECT_EQ(row.Placement, EventTierCalculator().CalculatePlayerEventTier(event.PlayerPosition(), count));
}

TEST_F(RaceScene, HotLapsCountEachTimeTheyAreDriven) {
    GuestRace::GoToHotLaps("desert_2");
    for (int run = 1; run <= 2; ++run) {
        ASSERT_TRUE(GuestRace::WaitForGrid());
        Run(1);
        GuestRace::PressStart();
        ASSERT_TRUE(RunUntil(GuestRace::IsRacing, 10));
        Controller().AfterRace();
        EXPECT_EQ(CarStatistic().EventsDriven, run);
        EXPECT_EQ(StatsManager::Instance().StatDictionary.at(StatIds::DAILY_RACE_EVENT_RACES_STARTED)->Amount, run);
        Controller().RestartRace();
    }
}

TEST_F(RaceScene, TheGridOfHotLapsCanBeLeft) {
    StatsManager::Instance().Complete("TutorialControlsComplete");
    GuestRace::GoToHotLaps("desert_2");
    ASSERT_TRUE(GuestRace::WaitForGrid());
    Run(1);
    Controller().OnBackPressed();
    Controller().OnBackPressed();
    EXPECT_TRUE(RunUntil([] { return World::Instance().SceneName() == Gval::MenuSceneName; }, 5));
}

TEST_F(RaceScene, StandsStillWhilePaused) {
    GoRacing("desert_1", 1);
    Run(2);
    World::Instance().SetFocused(false);
    Run(0.1f);
    auto* paused = dynamic_cast<StatePaused*>(Controller().GetActiveState());
    ASSERT_TRUE(paused);
    const PlayerCar& car = *Controller().ActiveRaceObject->Player.PlayerCar;
    const Vector3 place = car.drv()->rigid().StepPosition();
    const float time = Controller().StateRace->RaceTimer->RaceTime;
    World::Instance().SetFocused(true);
    Controller().StateRace->OnPauseButtonPressed();  // twice is once
    Run(3);
    EXPECT_EQ(car.drv()->rigid().StepPosition(), place);
    EXPECT_EQ(Controller().StateRace->RaceTimer->RaceTime, time);
    Controller().OnBackPressed();
    EXPECT_TRUE(GuestRace::IsRacing()) << "the key that paused it goes on";
    Run(1);
    EXPECT_GT(Controller().StateRace->RaceTimer->RaceTime, time + 0.9f);
}

// Jumps, crashes, changes of place and laps included. Memory may be asked for by what comes for the first time, as a
// letter in a new size or a heap that must be larger than ever, and by the log of drivers that were pushed off the
// road.
TEST_F(RaceScene, AsksForNoMemoryWhileItRuns) {
    GoRacing("desert_1", 3);
    OrvelDebug::LogOn = false;  // as players have it
    Object::Create("Driver").Add<KeyDriver>();
    while (GuestRace::LapsDone() < 1) Run(1 / 60.0f, true);
    const std::size_t before = AllocationCount();
    int frames = 0;
    for (; GuestRace::LapsDone() < 2; ++frames) Run(1 / 60.0f, true);
    const double each = static_cast<double>(AllocationCount() - before) / frames;
    EXPECT_LT(each, 0.25);
}

// The player minimises the window while the lights count down: the race waits for him, and silently.
TEST_F(RaceScene, WaitsForAPlayerThatLeftDuringTheLights) {
    GuestRace::GoToGrid("desert_1", 1);
    ASSERT_TRUE(GuestRace::WaitForGrid());
    Run(1);
    GuestRace::PressStart();
    Run(2);
    World& world = World::Instance();
    world.SetFocused(false);
    world.SetPaused(true);
    const auto isPaused = [] {
        return Controller().GetActiveState() == World::Instance().FindFirst<StatePaused>(true);
    };
    EXPECT_TRUE(RunUntil(isPaused, 10));
    EXPECT_EQ(AudioListener::Volume(), 0);
    world.SetPaused(false);
    world.SetFocused(true);
    Run(1);
    EXPECT_TRUE(isPaused());
    EXPECT_EQ(AudioListener::Volume(), 0) << "the race still stands";
    World::Instance().FindFirst<StatePaused>()->OnResumeButtonClick();
    EXPECT_EQ(AudioListener::Volume(), 1);
    Run(1);
    EXPECT_GT(Controller().StateRace->RaceTimer->RaceTime, 0.9f);
}

TEST_F(RaceScene, IsRunAgainOnlyWhereNothingIsAtStake) {
    GoRacing("desert_1", 1);
    Run(2);
    const auto mayRestart = [] {
        Controller().StateRace->OnPauseButtonPressed();
        auto& paused = dynamic_cast<StatePaused&>(*Controller().GetActiveState());
        const bool isOffered = paused.inspRestartButton->Owner().ActiveSelf();
        paused.OnResumeButtonClick();
        return isOffered;
    };
    EXPECT_FALSE(mayRestart()) << "in the career";
    Controller().ActiveRaceObject->BaseData.RaceType = RaceType::TrackTest;
    EXPECT_TRUE(mayRestart());
    Controller().ActiveRaceObject->BaseData.RaceType = RaceType::Multiplayer;
    EXPECT_FALSE(mayRestart());
    Controller().ActiveRaceObject->BaseData.RaceType = RaceType::Championship;
}

TEST_F(RaceScene, ShowsCarsThatStandOnTheRoad) {
    GuestRace::GoToGrid("desert_1", 1);
    ASSERT_TRUE(GuestRace::WaitForGrid());
    std::vector<std::pair<CarBaseData*, float>> heights;
    for (CarBaseData* car : CarsOf(*Controller().ActiveRaceObject))
        heights.emplace_back(car, car->Owner().Position().Y);
    EXPECT_EQ(heights.size(), 6u);
    for (int i = 0; i < 20; ++i) {
        Run(0.1f);
        for (const auto& [car, height] : heights) EXPECT_NEAR(car->Owner().Position().Y, height, 0.05f) << car->Name();
    }
}

TEST_F(RaceScene, StartsOnceHoweverOftenStartIsTapped) {
    GuestRace::GoToGrid("desert_1", 1);
    ASSERT_TRUE(GuestRace::WaitForGrid());
    for (int tap = 0; tap < 2; ++tap) EXPECT_NO_THROW(Controller().StatePrepareRace->OnClickContinue());
    EXPECT_TRUE(RunUntil(GuestRace::IsRacing, 10));
}

TEST_F(RaceScene, NamesAnOwnTrackAndItsDrivers) {
    GuestRace::GoToGrid("desert_1", 1);
    ASSERT_TRUE(GuestRace::WaitForGrid());
    RaceObject& race = *Controller().ActiveRaceObject;
    race.BaseData.RaceType = RaceType::TrackTest;
    race.RaceInfo.TrackData.TrackName = "Blue <loop>";
    race.RaceInfo.TrackData.Id = "own";
    // Again when the drive is begun anew.
    for (int time = 0; time < 2; ++time) Controller().StatePrepareRace->InitializePreRacePanel();
    const auto* panel = World::Instance().FindFirst<TrackTestPreRacePanel>();
    ASSERT_TRUE(panel);
    EXPECT_TRUE(panel->inspRaceHeader->Value.ends_with(Text::EscapeLine("Blue <loop>")));
    Run(0.1f);
    EXPECT_EQ(panel->inspCompetitorItemContainer->Owner().Children().size(), 6u);
    race.RaceInfo.TrackData.Id = "desert_1";
    Controller().StatePrepareRace->InitializePreRacePanel();
    EXPECT_EQ(panel->inspRaceHeader->Value.find(Localization::Translate("Editor/Your Track")), std::string::npos);
}

// The window may lose the focus at any moment, also while the curtain closes.
TEST_F(RaceScene, CanBeLeftInTheMiddle) {
    GoRacing("desert_1", 1);
    Run(2);
    Controller().StateRace->OnPauseButtonPressed();
    dynamic_cast<StatePaused&>(*Controller().GetActiveState()).OnCancelRaceButtonClick();
    World::Instance().SetFocused(false);
    EXPECT_TRUE(RunUntil([] { return World::Instance().SceneName() == "MenuScene"; }, 5));
    World::Instance().SetFocused(true);
    EXPECT_EQ(PlayerData::Self->Progression.CareerTrophies, 0);
}

// Not behind a test drive from the track editor: the break would come in the menu, whenever he leaves the editor.
TEST_F(RaceScene, ACommercialBreakIsAskedForBetweenCups) {
    struct Breaks : Ads {
        bool CommercialBreakCheck() override { return ++Asked < 0; }
        int Asked = 0;
    };
    for (const auto [type, asked] : {std::pair(RaceType::Championship, 1), std::pair(RaceType::TrackTest, 0)}) {
        GoRacing("desert_1", 1);
        Controller().ActiveRaceObject->BaseData.RaceType = type;
        Controller().StateRace->QuickFinish();
        ASSERT_TRUE(RunUntil(GuestRace::IsOver, 5));
        Breaks ads;
        Ads::Bind(ads);
        Controller().ToMainMenu();
        EXPECT_EQ(ads.Asked, asked);
    }
}

// Twenty races, left or run again in the middle: nothing stays behind.
TEST_F(RaceScene, LeavesNothingBehind) {
    const auto used = [] { return static_cast<double>(mallinfo2().uordblks); };
    double afterTen = 0;
    for (int race = 1; race <= 20; ++race) {
        GoRacing("desert_1", 1);
        Run(1.5f);
        if (race % 2) {
            Controller().StateRace->OnPauseButtonPressed();
            dynamic_cast<StatePaused&>(*Controller().GetActiveState()).OnRestartButtonClick();
            ASSERT_TRUE(GuestRace::WaitForGrid());
        }
        if (race == 10) afterTen = used();
    }
    EXPECT_LT(used(), afterTen * 1.02 + 1e6);
}

}  // namespace
}  // namespace vexa
