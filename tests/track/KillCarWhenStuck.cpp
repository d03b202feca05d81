#include "track/rules/KillCarWhenStuck.h"

#include <gtest/gtest.h>

#include "engine/base/Application.h"
#include "engine/base/Files.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "reports/TrackReport.h"
#include "track/build/Track.h"

namespace vexa {

// A car doesn't know by itself where the road leads. KillCarWhenStuck tells the car when it goes another way: then its
// slide is no drift.
TEST(KillCarWhenStuck, CountsASlideAsADriftOnlyInTheRoadsDirection) {
    Application::SetHeadless(true);
    CarValues car;
    car.File = "cortege";
    FromJson(Files::ReadJson(Files::Content() / "cars/cortege.json"), car);
    for (const bool isWrongWay : {false, true}) {
        TestDrive drive(car, TestDrive::Place::Plain);
        Track& track = Object::Create("Track").Add<Track>();
        track.TrackPath = &track.Owner().Add<SplineShape>();
        drive.Start({0, 0, 0});
        drive.ReachSpeed(110);
        // A road that bends as the car is about to, in its direction or in the opposite one.
        const Vector3 from = drive.Position(), to = from + Vector3{40, 0, 40};
        const Vector3 ahead = from + Vector3::Forward * 22, behind = to - Vector3::Right * 22;
        Spline& road = track.TrackPath->Splines.emplace_back();
        if (isWrongWay) {
            road.Add(to, to, behind);
            road.Add(from, ahead, from);
        } else {
            road.Add(from, from, ahead);
            road.Add(to, behind, to);
        }
        road.ComputeLength();
        drive.Car().Owner().Add<KillCarWhenStuck>();
        drive.For(0.8f, /*gas=*/1, /*steer=*/1);
        // IsDrifting: the car slides through the bend. DriftingNow: the slide has gone on long enough to be a drift.
        EXPECT_EQ(drive.Car().Stunts.IsDrifting(), !isWrongWay) << "a slide through a bend counts at once";
        drive.For(0.5f, 1, 1);
        EXPECT_EQ(drive.Car().Stunts.DriftingNow, !isWrongWay) << "a slide that goes on begins a drift";
        EXPECT_EQ(drive.Car().Stunts.DriftPoints > 0, !isWrongWay);
    }
}

namespace {
struct Kills : Component {
    int Count = 0;
    void Hear(const EventKillzoneEntered&) { ++Count; }
};
}  // namespace

TEST(KillCarWhenStuck, PutsBackACarThatStandsButNotOneThatHasJustGotFree) {
    Application::SetHeadless(true);
    CarValues car;
    car.File = "cortege";
    FromJson(Files::ReadJson(Files::Content() / "cars/cortege.json"), car);
    constexpr float Patience = 2.5f;  // seconds for which a car may stand
    for (const float seconds : {1.8f, 2.3f, 3.0f}) {
        TestDrive drive(car, TestDrive::Place::Plain);
        Track& track = Object::Create("Track").Add<Track>();
        track.EventManager = &track.Owner().Add<EventManager>();
        auto& kills = track.Owner().Add<Kills>();
        track.EventManager->AddListener(&kills, &Kills::Hear);
        drive.Start({0, 0, 0});
        drive.Car().Owner().Add<KillCarWhenStuck>();
        drive.For(seconds, /*gas=*/0, /*steer=*/0);
        EXPECT_EQ(kills.Count, seconds > Patience);
        drive.For(3, 1, 0);
        EXPECT_EQ(kills.Count, seconds > Patience) << "stood for " << seconds << " s";
        // A car that is wedged into a corner with full gas trembles, and goes nowhere.
        const Vector3 corner = drive.Position() + Vector3{0, 0, 30};
        for (const float side : {-1.0f, 1.0f}) {
            Object& wall = Object::Create("Wall");
            wall.SetLayer(Physics::Layer("LevelObjectCollider"));
            wall.SetPlace(corner + Vector3{side * 7, 0, 0}, Quaternion::Euler(0, side * 45, 0));
            wall.Add<BoxCollider>().Size = {20, 6, 1};
        }
        kills.Count = 0;
        drive.For(8, 1, 0);
        EXPECT_GT(kills.Count, 0);
    }
}

}  // namespace vexa
