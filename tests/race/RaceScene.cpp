/*
 * Plays races in the race scene without a picture and checks what the player sees, earns and can
 * do. Usually a test brings the cars to the grid through GuestRace, waits, presses start and then
 * moves the world frame by frame. A KeyDriver drives for the player where a real lap is needed;
 * other tests teleport cars or report laps themselves. The world, the player's record, the
 * statistics and the clock are shared by the whole process, so the fixture sets them up and clears
 * them around each test.
 */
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
    // The clock starts at the same second and the random numbers at the same seed for each test.
    // So neither the date nor the draws of an earlier test decide how a race goes.
    void SetUp() override {
        Application::SetHeadless(true);
        Time::DriveByHand(1'700'000'000);
        Random::Shared() = Random(5);
        ConnectRooms();
        GuestRace::SignIn();
    }
    // The time scale outlives the world, and a test that left another one behind would slow or
    // stop the next. The world is cleared before the record is dropped, so the record is still
    // there while the objects go.
    void TearDown() override {
        Time::SetScale(1);
        World::Instance().Clear();
        PlayerData::Self.reset();
    }
    // Time passes in whole frames of 1/60 s, and a started frame is run to its end. Run(1 / 60.0f)
    // is exactly one frame: t is 0 for the first and has reached the limit before a second.
    static void Run(float seconds, bool paints = false) {
        for (float t = 0; t < seconds; t += 1 / 60.0f) {
            World::Instance().Frame(1 / 60.0f);
            if (paints) Canvas::PaintAll();
        }
    }
    // The condition is asked before each frame and once more at the end. One that holds already
    // costs no frame, and one that fails until the limit gives false. As a condition that comes
    // true is asked twice, it should bear being called again.
    static bool RunUntil(const std::function<bool()>& condition, float limit) {
        for (float t = 0; t < limit && !condition(); t += 1 / 60.0f) World::Instance().Frame(1 / 60.0f);
        return condition();
    }
    // A missing statistic makes at() throw, and one of another type makes the cast throw. Either
    // way the test fails here and doesn't read a wrong object.
    static const CarStat& CarStatistic() {
        const std::string& id = PlayerData::Self->PlayerBuilds.ActiveCar().StatId;
        return dynamic_cast<CarStat&>(*StatsManager::Instance().StatDictionary.at(id));
    }
    static RaceController& Controller() { return *World::Instance().FindFirst<RaceController>(); }
    // ASSERT_TRUE needs a function that returns void. When it fails, it leaves only this function,
    // and the calling test goes on with its next line. The ten seconds are the limit for the
    // countdown.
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
    own->Trophies = 3000;                                 // must not change what a place pays
    PlayerData::Self->Inventory.CarDatas.push_back(own);  // where the game looks up a car's trophies
    GoRacing("desert_1", 1);
    Object::Create("Driver").Add<KeyDriver>();
    ASSERT_TRUE(RunUntil(GuestRace::IsOver, 200));
    const std::shared_ptr<RaceObject> race = Controller().ActiveRaceObject;
    // The player and five rivals. The winner's 55 trophies and the last one's 5 are the bounds for
    // what the player can get below, whatever his place is.
    EXPECT_EQ(race->Results.FinalPositions.size(), 6u);
    EXPECT_TRUE(race->Results.LapTimesOf(*race->Player.PlayerCar)->LapsFinished());

    auto* panel = World::Instance().FindFirst<ChampionshipRaceResultPanelAI>();
    ASSERT_TRUE(panel);
    ASSERT_EQ(panel->Results.size(), 6u);
    EXPECT_EQ(panel->Results.front()->TrophyGain, 55);
    EXPECT_EQ(panel->Results.back()->TrophyGain, 5);
    const int trophies = PlayerData::Self->Progression.CareerTrophies;
    EXPECT_GE(trophies, 5) << "the player is paid as soon as he crosses the line";
    EXPECT_LE(trophies, 55);
    // A player in a hurry presses a key to skip the results.
    const auto isDone = [panel] { return panel->inspButtonsContainer->IsActive(); };
    // Each pass adds a full key press and then gives the panel 0.1 s to react. Twelve presses are
    // the limit, so a panel that ignores the key fails the test after a little more than a second.
    for (int i = 0; i < 12 && !isDone(); ++i) {
        Input::Add({.What = InputEvent::Kind::KeyDown, .Key = Key::Return});
        Input::Add({.What = InputEvent::Kind::KeyUp, .Key = Key::Return});
        Run(0.1f);
    }
    EXPECT_TRUE(isDone());
    Run(10);
    // The second click comes before any frame has run. It must neither pay again nor start another
    // race: RacesLaunched is 2 for the race just driven and the one that now waits on the grid.
    for (int click = 0; click < 2; ++click) panel->OnNextRaceButtonClicked();
    EXPECT_EQ(PlayerData::Self->Progression.CareerTrophies, trophies) << "paid again";
    EXPECT_TRUE(GuestRace::WaitForGrid());
    EXPECT_EQ(CarStatistic().RacesLaunched, 2);
}

// A league's crate is won in the car that it names, and the next crate may name another car. So the next crate doesn't
// come while the player drives for the present one.
TEST_F(RaceScene, TheLeaguesNextCrateWaitsUntilTheRaceIsOver) {
    GoRacing("desert_1", 1);
    LootBoxData& box = PlayerData::Self->Wallet.LootBoxData;
    TimeUtils::SaveServerTime(1'700'000'000);
    PlayerWalletManager::Instance().Initialize(PlayerData::Self->Wallet);
    // The player's only car: the next crate must name it.
    PlayerData::Self->Inventory.CarDatas = {std::make_shared<InventoryCarData>("v_str#1", /*amount=*/10)};
    box.LeagueLootboxCarId[0] = "v_str#3";
    // The last crate is made to be exactly one cycle old, so the next is due at once and only the
    // race holds it back. The same half second is then run with and without a race. The box names
    // v_str#3, which the player doesn't own, so a new crate shows by its name.
    box.LastLeagueLootboxGenerationTime[0] = TimeUtils::CurrentTime() - Gval::leagueChestCycleTime;
    Run(0.5f);
    EXPECT_EQ(box.LeagueLootboxCarId[0], "v_str#3") << "the next crate has come during the race";
    World::Instance().LoadScene("Game");  // a scene without a race
    Run(0.5f);
    EXPECT_EQ(box.LeagueLootboxCarId[0], "v_str#1");
}

// When the player finishes, some rivals are still driving. The results say how long ago the player was where these
// rivals are now.
TEST_F(RaceScene, RivalsWhoHaventFinishedAreShownWithTheirGap) {
    // Only the player's way is recorded, once a frame. A rival's gap is then read from that record
    // and compared with the gap in the results, which RateRace works out by itself.
    GoRacing("forest_4", 1);
    Object::Create("Driver").Add<KeyDriver>();
    const RaceObject& race = *Controller().ActiveRaceObject;
    const CarBaseData& player = *race.Player.PlayerCar;
    std::vector<float> driven;  // how far the player had come in each frame
    ASSERT_TRUE(RunUntil(
        [&] {
            driven.push_back(player.Driven);
            return GuestRace::IsOver();
        },
        200));
    const CupRows results = RateRace(race);
    const float playersTime = race.Results.LapTimesOf(player)->TotalTime();
    int stillDriving = 0;
    for (std::size_t i = 0; i < results.size(); ++i) {
        const PlayerLapTimes& lapTimes = *race.Results.FinalPositions[i];
        // Drivers who have finished have a real time, so there is no gap to work out for them. The
        // count of the others is checked at the end, because without any the loop would prove
        // nothing.
        if (lapTimes.LapsFinished()) continue;
        ++stillDriving;
        // The list grows with the player's way, so a binary search finds the first frame in which
        // he had come as far as the rival is now. If 120 entries follow from there to the end, he
        // was there 120 / 60 = 2 seconds ago.
        const auto playerWasThere = std::ranges::lower_bound(driven, lapTimes.Competitor()->Driven);
        const float secondsAgo = static_cast<float>(driven.end() - playerWasThere) / 60;
        EXPECT_NEAR(results[i]->TotalTime - playersTime, secondsAgo, 0.3f);
    }
    EXPECT_GT(stillDriving, 0);
}

// Nobody may brake hard, touch another car or leave the road after the finish, and yet all must be
// slow in the end. So the speed is checked twice: after 2 seconds the first car must still have
// more than half of its speed at the finish, and after 25 seconds each car must be below 5.
TEST_F(RaceScene, LetsCarsRollOutBehindTheFinish) {
    for (const char* track : {"desert_1", "desert_4"}) {
        GoRacing(track, 1);
        auto& driver = Object::Create("Driver").Add<KeyDriver>();
        ASSERT_TRUE(RunUntil(GuestRace::IsOver, 200));
        const RaceObject& race = *Controller().ActiveRaceObject;
        const std::vector<CarBaseData*> cars = CarsOf(race);
        const Spline& road = *race.BaseData.TrackInstance->CenterLine();
        const float atLine = cars.front()->drv()->speed();
        float closest = 1000, farthestOff = 0;  // metres: between two cars, and from the middle of the road
        constexpr int FramesASecond = 60;
        for (int frame = 0; frame < 25 * FramesASecond; ++frame) {
            Run(1 / 60.0f);
            if (frame == 2 * FramesASecond) {
                EXPECT_GT(cars.front()->drv()->speed(), atLine / 2) << "a car has braked hard";
            }
            for (const CarBaseData* car : cars) {
                const Vector3 place = car->Owner().Position();
                // A car that swerves as the race ends needs a moment to come back.
                if (frame >= 2 * FramesASecond)
                    farthestOff = std::max(farthestOff, Distance(place, road.Nearest(place).Position));
                // Each pair is measured in each frame, since a touch in the middle of the 25
                // seconds would no longer show at their end. The distance is from one car's
                // position to the other's, not between their bodies.
                for (const CarBaseData* other : cars)
                    if (other != car) closest = std::min(closest, Distance(place, other->Owner().Position()));
            }
        }
        EXPECT_GT(closest, 2) << "two cars have touched";
        EXPECT_LT(farthestOff, 8);
        for (const CarBaseData* car : cars) EXPECT_LT(car->drv()->speed(), 5);
        // The next track gets a KeyDriver of its own, so this one is removed first.
        driver.Owner().Destroy();
    }
}

// A car source that doesn't exist makes the building of the player's car fail on the way to the
// grid. The game must then show a notice, and its OK button must lead to the menu, so that the
// player isn't caught in a scene without his car.
TEST_F(RaceScene, LeadsBackToTheMenuWhenACarCannotBeMade) {
    const std::string car = std::exchange(PlayableCarBuilder::PlayerCarSource, "vehicles/no-such-car");
    GuestRace::GoToGrid("desert_1");
    // Gives null while there is no popup manager, no popup or a popup of another kind. RunUntil
    // takes the pointer as a yes or no, and the test later uses the same call to press the button.
    const auto notice = [] {
        const PopUpManager* popups = PopUpManager::Instance();
        return popups ? dynamic_cast<PopupNotification*>(popups->ActivePopup()) : nullptr;
    };
    EXPECT_TRUE(RunUntil(notice, 10));
    // The source is static and would spoil the cars of later tests. It is put back before the next
    // ASSERT_TRUE, which may leave the test early.
    PlayableCarBuilder::PlayerCarSource = car;
    ASSERT_TRUE(notice());
    notice()->OnOkClicked();
    EXPECT_TRUE(RunUntil([] { return World::Instance().SceneName() == Gval::MenuSceneName; }, 5));
}

TEST_F(RaceScene, HasJumpsAndCoinsOnTheRoad) {
    // The purse needn't be empty at the start, so only the difference counts: with 100 coins
    // before and 30 picked up, 130 must be there after the race, and still 130 after the way to
    // the menu.
    const int coinsBefore = PlayerWalletManager::Instance().GetCurrencyById("SC").Amount;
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
    // A reference to the purse's entry, not a copy, so the last check sees the amount as it is
    // after the menu button was pressed.
    const Currency& coins = PlayerWalletManager::Instance().GetCurrencyById("SC");
    EXPECT_EQ(coins.Amount, coinsBefore + picked.front().Amount);
    World::Instance().FindFirst<ChampionshipRaceResultPanelAI>()->OnMenuButtonClicked();
    EXPECT_EQ(coins.Amount, coinsBefore + picked.front().Amount) << "paid again on the way to the menu";
}

// Saves the player's record in a file, which a restart of the game can read.
class SavesOnDisk : public ServicesController {
public:
    // The object must outlast the change to the race scene, or the service that writes the record
    // would go with the old scene.
    void OnCreated() override {
        Owner().Persist();
        SetInstance(this, &Owner().Add<PlayerDataServiceLocal>());
    }
    // Neither callback is called. The guest has been signed in by SetUp already, and nothing is to
    // be loaded in place of his record.
    void Initialize(std::function<void()>, PlayerDataService::OnError) override {}
};

// The player closes the game while the results are shown, and starts it again.
TEST_F(RaceScene, IsPaidOnceWhenTheGameIsClosedAtTheResults) {
    Object::Create("Saves").Add<SavesOnDisk>();
    GoRacing("desert_4", 1);
    Object::Create("Driver").Add<KeyDriver>();
    ASSERT_TRUE(RunUntil(GuestRace::IsOver, 120));
    // The values are copied now, because the record they come from is dropped below. They are also
    // checked to be above 0, since a record that lost everything would otherwise compare as equal
    // to a player who earned nothing.
    const LootBoxData crates = PlayerData::Self->Wallet.LootBoxData;
    const int trophies = PlayerData::Self->Progression.CareerTrophies;
    const int coins = PlayerWalletManager::Instance().GetCurrencyById("SC").Amount;
    EXPECT_GT(trophies, 0);
    EXPECT_GT(coins, 0);
    EXPECT_GT(crates.SilverChestPoints, 0);
    // This stands for closing the game: neither the objects nor the record in memory are left, so
    // what is read next can come only from what was saved.
    World::Instance().Clear();
    PlayerData::Self.reset();

    std::shared_ptr<PlayerData> kept;
    // The callback fills `kept`, and the check follows without a frame in between. So the local
    // service has to answer before LoadPlayerData returns.
    Object::Create("Saves").Add<PlayerDataServiceLocal>().LoadPlayerData("guest", [&](auto player) { kept = player; });
    ASSERT_TRUE(kept);
    EXPECT_EQ(kept->Progression.CareerTrophies, trophies);
    EXPECT_EQ(kept->Wallet.LootBoxData.SilverChestPoints, crates.SilverChestPoints);
    PlayerWalletManager::Instance().Initialize(kept->Wallet);
    EXPECT_EQ(PlayerWalletManager::Instance().GetCurrencyById("SC").Amount, coins);
    // The cup had only this race, so the next cup has already begun. The device's preferences keep that cup, not the
    // player's record.
    GuestRace::SignIn();
    CupManager& cups = CupManager::Instance();
    cups.Initialize("street");
    EXPECT_EQ(cups.GetCupCompetitor("guest")->CupTrophies, 0) << "the race also counts in the next cup";
}

// A car is lost in three ways, one after the other in the same race: far from the road, on the
// road but too far ahead, and just beside the road. In each case both the reason and the return
// are checked.
TEST_F(RaceScene, PutsLostCarsBackOnTheRoad) {
    GoRacing("forest_1", 1);
    RaceRules& race = *Controller().StateRace->Rules;
    std::vector<KillReason> reasons;
    race.CarKilled.Add([&](CarBaseData&, KillReason reason) { reasons.push_back(reason); });
    PlayerCar& car = *Controller().ActiveRaceObject->Player.PlayerCar;
    const Spline& road = *Controller().ActiveRaceObject->BaseData.TrackInstance->CenterLine();
    // Being near the road isn't enough, as a car can be there before anything has happened. So a
    // reason must have been reported too, and the list is emptied before each new case.
    const auto isBack = [&] { return !reasons.empty() && road.Nearest(car.Owner().Position()).Distance < 8; };

    // The car flies far off the road.
    const Object& third = race.Checkpoints[2]->Owner();
    car.drv()->rigid().Teleport(third.Position() + third.Right() * 60 + Vector3::Up * 12, third.Rotation());
    EXPECT_TRUE(RunUntil(isBack, 6));
    ASSERT_FALSE(reasons.empty());
    EXPECT_EQ(reasons.back(), KillReason::OFF_ROAD);

    // The car takes a short cut to the third checkpoint, and has to go back to the last one that counts.
    reasons.clear();
    Run(1);
    // The car is set on the road itself, 1 above the checkpoint, so only the order of the
    // checkpoints can be wrong. Checkpoints[2] is the third, and the car hasn't passed those
    // before it.
    car.drv()->rigid().Teleport(third.Position() + Vector3::Up, third.Rotation());
    Run(2);
    EXPECT_TRUE(isBack());
    ASSERT_FALSE(reasons.empty());
    EXPECT_EQ(reasons.back(), KillReason::WRONG_CHECKPOINT);
    // The third checkpoint is where the car was put, and isBack can hold there too. Only the
    // distance of more than 30 proves that the car was really taken back.
    EXPECT_GT(Distance(car.Owner().Position(), third.Position()), 30);

    // The car is near the road, but behind its fence.
    reasons.clear();
    Run(1);
    const Object& first = race.Checkpoints[0]->Owner();
    // 14 to the side is more than the 8 that isBack allows. The car also gets a speed along the
    // road, so it isn't merely a car that stands still.
    car.drv()->rigid().Teleport(first.Position() + first.Right() * 14 + Vector3::Up, first.Rotation());
    car.drv()->rigid().SetVelocity(first.Forward() * 10);
    EXPECT_TRUE(RunUntil(isBack, 6));
    ASSERT_FALSE(reasons.empty());
    EXPECT_EQ(reasons.back(), KillReason::OFF_ROAD);
}

// The track is built before its cars. Its routes, its fog and its killzones must work for them all the same.
TEST_F(RaceScene, AHandMadeTrackServesCarsThatComeLater) {
    GoRacing("desert_3", 1);
    const RaceObject& race = *Controller().ActiveRaceObject;
    std::map<std::string, int> driversByRoute;  // "Bridge, left" and "Bridge, right" count together as "Brid"
    for (const Ref<OpponentCar>& car : race.BaseData.OpponentCars) {
        const auto& driver = *car->Owner().Get<Drv_AICarController>();
        ASSERT_TRUE(driver.waypointsContainer);
        EXPECT_TRUE(driver.Rival);
        ++driversByRoute[driver.waypointsContainer->Owner().Name.substr(0, 4)];
    }
    // A route that no car has counts as 0 here, because [] adds the missing name. So the check
    // fails with a number and doesn't throw.
    EXPECT_GE(driversByRoute["Brid"], 2);
    EXPECT_GE(driversByRoute["Leap"], 1);

    Body& body = race.Player.PlayerCar->drv()->rigid();
    // The car starts 4 behind the zone's middle and moves towards it at 20 a second, so it is
    // there after about 0.2 s. It drives into the zone and isn't simply set down inside.
    const auto throwInto = [&](const Object& zone, float height) {
        body.Teleport(zone.Position() - zone.Forward() * 4 + Vector3::Up * height, zone.Rotation());
        body.SetVelocity(zone.Forward() * 20);
    };
    const auto& air = *World::Instance().FindFirst<Environment>();
    for (const SetFogColor* fog : World::Instance().FindAll<SetFogColor>()) {
        if (fog->IsDefault) continue;
        throwInto(fog->Owner(), 1);
        // The fog changes slowly from one colour to the other. The extra second covers the way
        // into the zone, so the colour is read only when the change is complete. Green stands for
        // all of the colour.
        Run(fog->BlendDurationInSec + 1);
        EXPECT_NEAR(air.Air.Horizon.G, fog->TargetColor.G, 0.01f);
    }

    int kills = 0;
    Controller().StateRace->Rules->CarKilled.Add([&](CarBaseData& car, KillReason reason) {
        kills += &car == race.Player.PlayerCar && reason == KillReason::KILLZONE;
    });
    throwInto(World::Instance().FindFirst<Killzone>()->Owner(), -18);  // the zone lies deep below its object
    Run(1);
    // Exactly one: a car that falls through the zone for several steps must be reported once and
    // not once for each step.
    EXPECT_EQ(kills, 1);
}

// The car is turned both before the first checkpoint and far into the lap, since the right
// direction must be known in both places. The KeyDriver is switched off before the turn, or it
// would steer the car back by itself.
TEST_F(RaceScene, TurnsCarsRoundThatDriveTheWrongWay) {
    GoRacing("forest_4", 1);
    int kills = 0;
    PlayerCar& car = *Controller().ActiveRaceObject->Player.PlayerCar;
    Controller().StateRace->Rules->CarKilled.Add([&](CarBaseData& killed, KillReason) { kills += &killed == &car; });
    Object& driver = Object::Create("Driver");
    driver.Add<KeyDriver>();
    // After two seconds, the car hasn't come to the first checkpoint yet. After ten more, it is well into the lap.
    for (const float seconds : {2.0f, 10.0f}) {
        driver.SetActive(true);
        Run(seconds);
        driver.SetActive(false);
        // Anything that happened to the car while it was being driven must not count as the answer
        // to the turn.
        kills = 0;
        Body& body = car.drv()->rigid();
        // The car stays where it is and is turned by 180 degrees about the upright axis. Its
        // velocity is reversed as well, so it goes on rolling forwards, but against the direction
        // of the race.
        body.Teleport(body.StepPosition(), body.StepRotation() * Quaternion::Euler(0, 180, 0));
        body.SetVelocity(body.Velocity() * -1);
        EXPECT_TRUE(RunUntil([&] { return kills > 0; }, 2)) << "driven for " << seconds << " s";
    }
}

// Only the right arrow is held, so the car goes round and round near its place on the grid. After
// the key is released, no key is down at all, and the car must still come to more than 30 within
// four seconds.
TEST_F(RaceScene, PutsCarsThatTurnInCirclesBackOnTheRoad) {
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
    EXPECT_GT(car.drv()->speed(), 30) << "the car can't drive on";
}

TEST_F(RaceScene, EndsSomeTimeAfterAllOthersHaveFinished) {
    GoRacing("desert_1", 1);
    const std::shared_ptr<RaceObject> race = Controller().ActiveRaceObject;
    StateRace& state = *Controller().StateRace;
    // A short wait keeps the test short, and the pauses below are chosen around it: 3 seconds are
    // longer than this limit, 1.5 are shorter.
    state.Rules->SecondsForTheLast = 2;
    const auto& others = race->BaseData.OpponentCars;
    for (const Ref<OpponentCar>& car : others) {
        // All rivals but one have finished by now. Three seconds would use up the time of 2
        // seconds if it began with the first finisher, so a race that still runs shows that it
        // begins with the last rival.
        if (car == others.back()) Run(3);
        ASSERT_TRUE(GuestRace::IsRacing()) << "the player's time has run out while a rival was still driving";
        // Reports a finished lap without driving it. The race has one lap, so this takes the rival
        // home at the present race time.
        state.Rules->TakeLap(*car, state.RaceTimer->RaceTime);
    }
    Run(1.5f);
    EXPECT_TRUE(GuestRace::IsRacing());
    EXPECT_TRUE(state.StopwatchContainer->inspCountdownTimerContainer->IsActive()) << "no countdown is shown";
    ASSERT_TRUE(RunUntil(GuestRace::IsOver, 2));
    ASSERT_TRUE(race->Results.Settlement);
    EXPECT_EQ(race->Results.Settlement->PlayersPlace, 5) << "the last of six places, which count from 0";
    EXPECT_EQ(CarStatistic().RacesFinished, 1) << "a race also counts when the player's time has run out";
    EXPECT_EQ(CarStatistic().TotalRaceTime, 0) << "a player who hasn't finished has no time";
    auto* panel = World::Instance().FindFirst<ChampionshipRaceResultPanelAI>();
    ASSERT_TRUE(panel);
    EXPECT_EQ(panel->FinishTitle->Value, Localization::Translate("Menu/Race End Screen/Time Up"));
    panel->SwitchToResultsView();
    Run(2);
    const auto& last = dynamic_cast<UICompetitorItem&>(*panel->inspResultsLeaderboard->Items.back());
    EXPECT_EQ(last.InspRaceTimeLabel->Value, Localization::Translate("Race/Online/Not Home"));
}

// Drives hot laps until the time is up and checks the ghost that is left: its length must be that
// of the best lap, and it must end near where it began.
TEST_F(RaceScene, HotLapsLeaveAGhost) {
    GuestRace::GoToHotLaps("desert_2");
    ASSERT_TRUE(GuestRace::WaitForGrid());
    Run(1);
    GuestRace::PressStart();
    ASSERT_TRUE(RunUntil(GuestRace::IsRacing, 10));
    const std::shared_ptr<RaceObject> race = Controller().ActiveRaceObject;
    ASSERT_EQ(race->BaseData.OpponentCars.size(), 3u);  // the ghosts in content/ghosts/desert_2.json
    const Object& ghost = race->BaseData.OpponentCars.front()->Owner();
    const Vector3 start = ghost.Position();
    Object::Create("Driver").Add<KeyDriver>();
    Run(5);
    EXPECT_GT(Distance(start, ghost.Position()), 50);
    ASSERT_TRUE(RunUntil(GuestRace::IsOver, 200));
    EXPECT_GT(Controller().StateRace->RaceTimer->RaceTime, 120) << "the last lap may end after the time limit";
    EXPECT_TRUE(race->Results.BestLapImproved);
    ASSERT_TRUE(race->Results.PlayerGhostData);
    const Data3D lap = race->Results.PlayerGhostData->Unpack();
    const float best = race->Results.LapTimesOf(*race->Player.PlayerCar)->BestLap();
    EXPECT_NEAR(lap.Points.back().TimeStamp, best, 0.12f);
    EXPECT_LT(Distance(lap.Points.front().Position(), lap.Points.back().Position()), 40)
        << "the recording isn't a whole lap";

    const RaceEventData& event = *EventRaceManager::Instance().ActiveDailyEvent;
    const int drivers = static_cast<int>(event.Leaderboard->size());
    // The expected tier is worked out from the player's place on the event's leaderboard and the
    // number of its drivers, and then compared with what the race scene's own list shows for him.
    const int tier = EventTierCalculator().CalculatePlayerEventTier(event.PlayerPosition(), drivers);
    for (const PositionData& row : Controller().StateRace->inspPositionTracker->PositionData)
        if (row.IsLocal) EXPECT_EQ(row.Placement, tier) << "in spite of its name, Placement is the driver's tier";
}

// The number of the run is also the expected count, so a count that is missed or made twice shows
// in the run in which it happens. RestartRace leads back to a grid, where the next pass waits.
TEST_F(RaceScene, HotLapsCountEachTimeTheyAreDriven) {
    GuestRace::GoToHotLaps("desert_2");
    for (int run = 1; run <= 2; ++run) {
        ASSERT_TRUE(GuestRace::WaitForGrid());
        Run(1);
        GuestRace::PressStart();
        ASSERT_TRUE(RunUntil(GuestRace::IsRacing, 10));
        Controller().AfterRace();  // shows the results, which count the race as driven
        EXPECT_EQ(CarStatistic().EventsDriven, run);
        EXPECT_EQ(StatsManager::Instance().StatDictionary.at(StatIds::DAILY_RACE_EVENT_RACES_STARTED)->Amount, run);
        Controller().RestartRace();
    }
}

TEST_F(RaceScene, TheGridOfHotLapsCanBeLeft) {
    // Otherwise the driving lesson would begin on the grid, and it can't be left.
    StatsManager::Instance().Complete("TutorialControlsComplete");
    GuestRace::GoToHotLaps("desert_2");
    ASSERT_TRUE(GuestRace::WaitForGrid());
    Run(1);
    for (int press = 0; press < 2; ++press) Controller().OnBackPressed();  // an impatient player presses twice
    EXPECT_TRUE(RunUntil([] { return World::Instance().SceneName() == Gval::MenuSceneName; }, 5));
}

// The race is paused by the loss of focus and not by a button. When the focus returns, it must
// stay paused until the player himself ends the pause.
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
    Controller().StateRace->OnPauseButtonPressed();  // changes nothing, as the race is paused already
    Run(3);
    // Equal to the last digit, not just close: three seconds of frames have run, and not one of
    // them may move the car or the race's clock.
    EXPECT_EQ(car.drv()->rigid().StepPosition(), place);
    EXPECT_EQ(Controller().StateRace->RaceTimer->RaceTime, time);
    Controller().OnBackPressed();
    EXPECT_TRUE(GuestRace::IsRacing()) << "the back key must also end the pause";
    Run(1);
    EXPECT_GT(Controller().StateRace->RaceTimer->RaceTime, time + 0.9f);
}

// The second lap of a race, with all its jumps, crashes and changes of place. A few frames may still ask for memory:
// when a letter is drawn in a new size, when a list grows longer than ever, or when the log tells of a driver who was
// pushed off the road.
TEST_F(RaceScene, HardlyAsksForMemoryWhileItRuns) {
    // Three laps, so that the whole second lap is driven in a running race and the finish with its
    // results stays out of the count. The first lap lets lists and caches grow to their usual
    // size.
    GoRacing("desert_1", 3);
    OrvelDebug::LogOn = false;  // as players have it
    Object::Create("Driver").Add<KeyDriver>();
    while (GuestRace::LapsDone() < 1) Run(1 / 60.0f, /*paints=*/true);
    const std::size_t before = AllocationCount();
    int frames = 0;
    for (; GuestRace::LapsDone() < 2; ++frames) Run(1 / 60.0f, /*paints=*/true);
    const double allocationsAFrame = static_cast<double>(AllocationCount() - before) / frames;
    // On average less than one request in four frames. If the lap takes 3600 frames, fewer than
    // 900 requests are allowed in all.
    EXPECT_LT(allocationsAFrame, 0.25);
}

// The player minimises the window during the countdown. The race waits for him, without a sound.
TEST_F(RaceScene, WaitsForAPlayerWhoLeftDuringTheCountdown) {
    GuestRace::GoToGrid("desert_1", 1);
    ASSERT_TRUE(GuestRace::WaitForGrid());
    Run(1);
    GuestRace::PressStart();
    Run(2);
    World& world = World::Instance();
    world.SetFocused(false);
    world.SetPaused(true);
    // The state is also looked for among inactive objects, because it is inactive until the pause
    // begins. Both sides can then be compared at any time during the countdown.
    const auto isPaused = [] {
        return Controller().GetActiveState() == World::Instance().FindFirst<StatePaused>(InactiveToo);
    };
    EXPECT_TRUE(RunUntil(isPaused, 10));
    EXPECT_EQ(AudioListener::Volume(), 0);
    // The two calls undo those above in the opposite order. The player is back, but only the
    // resume button may bring back the race and its sound.
    world.SetPaused(false);
    world.SetFocused(true);
    Run(1);
    EXPECT_TRUE(isPaused());
    EXPECT_EQ(AudioListener::Volume(), 0) << "the player is back, but the race is still paused";
    World::Instance().FindFirst<StatePaused>()->OnResumeButtonClick();
    EXPECT_EQ(AudioListener::Volume(), 1);
    Run(1);
    EXPECT_GT(Controller().StateRace->RaceTimer->RaceTime, 0.9f);
}

TEST_F(RaceScene, CanBeRestartedOnlyWhenItPaysNothing) {
    GoRacing("desert_1", 1);
    Run(2);
    // Opens the pause, looks whether the button is switched on and resumes, so the race runs again
    // before the next call. `type` is a reference into the running race, so each assignment
    // changes the kind of race that the next pause sees.
    const auto mayRestart = [] {
        Controller().StateRace->OnPauseButtonPressed();
        auto& paused = dynamic_cast<StatePaused&>(*Controller().GetActiveState());
        const bool isOffered = paused.inspRestartButton->Owner().ActiveSelf();
        paused.OnResumeButtonClick();
        return isOffered;
    };
    RaceType& type = Controller().ActiveRaceObject->BaseData.RaceType;
    ASSERT_EQ(type, RaceType::Championship);
    EXPECT_FALSE(mayRestart());
    type = RaceType::TrackTest;
    EXPECT_TRUE(mayRestart());
    type = RaceType::Multiplayer;
    EXPECT_FALSE(mayRestart());
}

TEST_F(RaceScene, CarsStandStillOnTheGrid) {
    GuestRace::GoToGrid("desert_1", 1);
    ASSERT_TRUE(GuestRace::WaitForGrid());
    std::vector<std::pair<CarBaseData*, float>> heights;
    for (CarBaseData* car : CarsOf(*Controller().ActiveRaceObject))
        heights.emplace_back(car, car->Owner().Position().Y);
    EXPECT_EQ(heights.size(), 6u);
    // Looks 20 times, 0.1 s apart, because a car that bounces or slowly sinks could be at the
    // right height at a single moment. Start isn't pressed, so nothing else should move the cars.
    for (int i = 0; i < 20; ++i) {
        Run(0.1f);
        for (const auto& [car, height] : heights) EXPECT_NEAR(car->Owner().Position().Y, height, 0.05f) << car->Name();
    }
}

TEST_F(RaceScene, StartsOnceHoweverOftenStartIsTapped) {
    GuestRace::GoToGrid("desert_1", 1);
    ASSERT_TRUE(GuestRace::WaitForGrid());
    // The second tap comes in the same frame, before the first has had time to change the screen.
    for (int tap = 0; tap < 2; ++tap) EXPECT_NO_THROW(Controller().StatePrepareRace->OnClickContinue());
    EXPECT_TRUE(RunUntil(GuestRace::IsRacing, 10));
}

TEST_F(RaceScene, NamesAnOwnTrackAndItsDrivers) {
    GuestRace::GoToGrid("desert_1", 1);
    ASSERT_TRUE(GuestRace::WaitForGrid());
    RaceObject& race = *Controller().ActiveRaceObject;
    // The finished grid is turned into a test drive on an own track by changing its data, and the
    // panel is then filled anew. The angle brackets in the name must be shown as text and not be
    // read as markup.
    race.BaseData.RaceType = RaceType::TrackTest;
    race.RaceInfo.TrackData.TrackName = "Blue <loop>";
    race.RaceInfo.TrackData.Id = "own";
    // The panel is filled a second time when the player begins his drive anew.
    for (int time = 0; time < 2; ++time) Controller().StatePrepareRace->InitializePreRacePanel();
    const auto* panel = World::Instance().FindFirst<TrackTestPreRacePanel>();
    ASSERT_TRUE(panel);
    EXPECT_TRUE(panel->inspRaceHeader->Value.ends_with(Text::EscapeLine("Blue <loop>")));
    Run(0.1f);
    // Six rows after two fillings: the second must replace the rows of the first, or there would
    // be 12.
    EXPECT_EQ(panel->inspCompetitorItemContainer->Owner().Children().size(), 6u);

    race.RaceInfo.TrackData.Id = "desert_1";
    Controller().StatePrepareRace->InitializePreRacePanel();
    const std::string yourTrack = Localization::Translate("Editor/Your Track");
    EXPECT_EQ(panel->inspRaceHeader->Value.find(yourTrack), std::string::npos) << "desert_1 isn't the player's track";
}

// The player leaves the race. On the way to the menu, the window loses the focus.
TEST_F(RaceScene, CanBeLeftInTheMiddle) {
    // Leaving goes through the pause menu. The loss of focus that follows must not hold up the way
    // to the menu, and a race that was left pays no trophies.
    GoRacing("desert_1", 1);
    Run(2);
    Controller().StateRace->OnPauseButtonPressed();
    dynamic_cast<StatePaused&>(*Controller().GetActiveState()).OnCancelRaceButtonClick();
    World::Instance().SetFocused(false);
    EXPECT_TRUE(RunUntil([] { return World::Instance().SceneName() == Gval::MenuSceneName; }, 5));
    World::Instance().SetFocused(true);
    EXPECT_EQ(PlayerData::Self->Progression.CareerTrophies, 0);
}

// A test drive from the track editor has no commercial break after it. The break would come much later, in the menu,
// when the player leaves the editor.
TEST_F(RaceScene, OnlyARaceOfACupIsFollowedByACommercialBreak) {
    // Counts how often the game asks for a break. The answer is always no, so the game goes on
    // without one.
    struct Breaks : Ads {
        bool CommercialBreakCheck() override {
            ++Asked;
            return false;
        }
        int Asked = 0;
    };
    for (const auto [type, asked] : {std::pair(RaceType::Championship, 1), std::pair(RaceType::TrackTest, 0)}) {
        GoRacing("desert_1", 1);
        Controller().ActiveRaceObject->BaseData.RaceType = type;
        Controller().StateRace->QuickFinish();
        ASSERT_TRUE(RunUntil(GuestRace::IsOver, 5));
        // Bound only when the race is over, so just the questions asked on the way to the menu are
        // counted.
        Breaks ads;
        Ads::Bind(ads);  // until `ads` is destroyed
        Controller().ToMainMenu();
        EXPECT_EQ(ads.Asked, asked);
    }
}

// Twenty races are left in the middle, and every second one is restarted before.
TEST_F(RaceScene, LeavesNoMemoryBehind) {
    // The bytes that malloc has handed out and not got back, so memory that was freed but is kept
    // by the allocator doesn't count.
    const auto usedBytes = [] { return static_cast<double>(mallinfo2().uordblks); };
    double afterTenRaces = 0;
    for (int race = 1; race <= 20; ++race) {
        GoRacing("desert_1", 1);
        Run(1.5f);
        const bool isRestarted = race % 2 != 0;
        if (isRestarted) {
            Controller().StateRace->OnPauseButtonPressed();
            dynamic_cast<StatePaused&>(*Controller().GetActiveState()).OnRestartButtonClick();
            ASSERT_TRUE(GuestRace::WaitForGrid());
        }
        // Ten races fill whatever is loaded once and kept. Races 10 and 20 both have even numbers
        // and aren't restarted, so the two measurements are taken at the same moment of a race,
        // 1.5 s after its start.
        if (race == 10) afterTenRaces = usedBytes();
    }
    // Leaves room for 2 % and another million bytes. With 200 million bytes after ten races, the
    // limit is 205 million, so ten more races may add at most half a million each.
    EXPECT_LT(usedBytes(), afterTenRaces * 1.02 + 1e6);
}

}  // namespace
}  // namespace vexa
