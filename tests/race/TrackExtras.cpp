#include <gtest/gtest.h>

#include "core/sound/SoundManager.h"
#include "engine/base/Application.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "gamedata/MasterCatalog.h"
#include "race/rules/TrackCoinItem.h"
#include "race/rules/TrackHiddenBooster.h"
#include "track/records/LoadTrack.h"
#include "vehicle/assembly/TestDrive.h"

namespace vexa {
namespace {

constexpr float FullGas = 1, NoSteering = 0;  // for TestDrive::Step

BoxCollider& AddTrigger(Object& object, Vector3 size) {
    auto& box = object.Add<BoxCollider>();
    box.Size = size;
    box.SetTrigger(true);
    box.Rebuild();
    return box;
}

TEST(TrackExtras, TheTallyHasOneEntryForEachCurrency) {
    Object& object = Object::Create("Coins");
    auto& tally = object.Add<RaceCollectibles>();
    for (const Currency& picked : {Currency{"x", 5}, Currency{"y", 2}, Currency{"x", 3}}) tally.PickUpItem(picked);
    ASSERT_EQ(tally.PickedCurrencies.size(), 2u);
    EXPECT_EQ(tally.PickedCurrencies[0].Amount, 8);
    EXPECT_EQ(tally.PickedCurrencies[1].Amount, 2);
    World::Instance().Clear();
}

TEST(TrackExtras, ThePlayerPicksUpTheCoinsThatHeMeets) {
    TestDrive drive(MasterCatalog::GetCarAssetData("v_str#6"), TestDrive::Place::Plain);
    Object& stackObject = Object::Create("Stack");
    auto& stack = stackObject.Add<RaceItemStack>();
    stack.CollectibleControl = &stackObject.Add<RaceCollectibles>();
    std::vector<TrackCoinItem*> coins;  // two side by side on the car's way, and one far off
    for (const Vector3 place : {Vector3{-0.5f, 1, 20}, Vector3{0.5f, 1, 20}, Vector3{0, 1, 400}}) {
        Object& coin = Object::Create("Coin", &stackObject);
        coin.SetPosition(place);
        AddTrigger(coin, {4, 4, 1});
        coins.push_back(&coin.Add<TrackCoinItem>());
        coins.back()->Item.Currency = {"SC", 7};
    }
    drive.Start({});
    for (int i = 0; i < 200 && !coins[0]->Triggerred; ++i) drive.Step(FullGas, NoSteering);
    const Audio* ringing = SoundManager::GetUISoundAudio("GAME_coin");
    ASSERT_TRUE(ringing);
    EXPECT_FALSE(SoundManager::GetUISoundAudio(ringing->audioID + 1)) << "two coins at once ring only once";
    drive.For(1, FullGas, NoSteering);
    EXPECT_TRUE(coins[1]->Triggerred);
    EXPECT_FALSE(coins[0]->Owner().IsActive());
    EXPECT_FALSE(coins[2]->Triggerred);
    ASSERT_EQ(stack.CollectibleControl->PickedCurrencies.size(), 1u);
    EXPECT_EQ(stack.CollectibleControl->PickedCurrencies.front().Amount, 14);
}

TEST(TrackExtras, HiddenBoostersPushSlowCarsMost) {
    constexpr float TargetSpeed = 120;  // km/h
    // The factor is the share of the target speed that the car lacks. From half the target speed on, every car counts
    // as lacking only 0.5 km/h.
    const struct {
        float Speed, Factor;
    } cases[] = {{0, 1}, {30, 0.75f}, {59, 0.5083f}, {60, 0.00417f}, {200, 0.00417f}};
    for (const auto& [speed, factor] : cases)
        EXPECT_NEAR(TrackHiddenBooster::SpeedFactor(speed, TargetSpeed), factor, 0.0005f) << speed;
}

TEST(TrackExtras, BoostPadsThrowACarAlongTheRoad) {
    Application::SetHeadless(true);  // saves time: the car gets no meshes
    TestDrive drive(MasterCatalog::GetCarAssetData("v_str#6"), TestDrive::Place::Nowhere);
    const Track* track = LoadTrack("desert_6", ObjectMode::Play);
    ASSERT_TRUE(track);
    const Object& slot = *track->StartPositions.front();
    drive.Start(slot.Position(), slot.Rotation().EulerAngles().Y);
    const Spline& center = *track->CenterLine();
    float fastest = 0;  // km/h
    for (int i = 0; i < 400; ++i) {
        constexpr float Ahead = 15;  // metres to the point of the road for which the car heads
        const float here = center.Nearest(drive.Position()).Fraction;
        drive.Step(FullGas, drive.SteerTowards(center.At(here + Ahead / center.Length())));
        fastest = std::max(fastest, drive.Car().speed());
    }
    EXPECT_GT(fastest, 160) << "only the boost pads of the first straight bring a car to this speed";
}

// The push depends on how the booster is turned, not on where it stands.
TEST(TrackExtras, HiddenBoostersPushAlongTheirOwnAxes) {
    TestDrive drive(MasterCatalog::GetCarAssetData("v_str#6"), TestDrive::Place::Plain);
    drive.Start({500, 0, 0}, 90);
    Object& object = Object::Create("Booster");
    object.SetPlace({500, 0, 0}, Quaternion::Euler(0, 90, 0));  // its forward axis is the world's X axis
    auto& booster = object.Add<TrackHiddenBooster>();
    booster.BoostTime = 0.5f;
    booster.BoostForce = {0, 0, 2'000'000};
    AddTrigger(object, {6, 6, 6});
    drive.For(1, /*gas=*/0, NoSteering);
    EXPECT_GT(drive.Position().X, 501);
    EXPECT_NEAR(drive.Position().Z, 0, 0.5f);
    EXPECT_TRUE(booster.ActiveBoosters.empty());
}

// Where a road parts, the fences between its two branches meet in a nose. Cars that hit it head-on mustn't get stuck.
TEST(TrackExtras, TheNoseOfAForkLeadsCarsToEitherSide) {
    constexpr float RoadsApart = 23;  // metres between the middles of both roads, where the nose stands
    constexpr float RunUp = 50;       // metres
    constexpr float Speed = 35;       // metres a second
    Application::SetHeadless(true);
    TestDrive drive(MasterCatalog::GetCarAssetData("v_str#6"), TestDrive::Place::Nowhere);
    const Track* track = LoadTrack("desert_3", ObjectMode::Play);
    ASSERT_TRUE(track && !track->SideRoads.empty());
    const Spline &main = *track->CenterLine(), &side = track->SideRoads.front().Path;
    float at = 0;
    while (main.Nearest(side.At(at)).Distance < RoadsApart) at += 0.005f;
    const SplineFrame besideNose = main.FrameAt(main.Nearest(side.At(at)).Fraction);
    for (const float aside : {-1.5f, -1.0f, -0.5f, -0.2f, 0.0f, 0.2f, 0.5f, 1.0f, 1.5f}) {
        const SplineFrame start = main.FrameAt(main.Nearest(besideNose.Position - besideNose.Forward * RunUp).Fraction);
        drive.Start(start.Position + start.Right * (RoadsApart / 2 + aside),
                    std::atan2(besideNose.Forward.X, besideNose.Forward.Z) * RadiansToDegrees);
        drive.Car().rigid().SetVelocity(besideNose.Forward * Speed);
        float slowest = 1e9f;  // km/h
        for (int i = 0; i < 200; ++i) {
            drive.Step(FullGas, NoSteering);
            slowest = std::min(slowest, drive.Car().speed());
        }
        EXPECT_GT(slowest, 50) << aside;
        const float metresPastNose = Dot(drive.Position() - besideNose.Position, besideNose.Forward);
        EXPECT_GT(metresPastNose, 40) << aside;
    }
}

}  // namespace
}  // namespace vexa
