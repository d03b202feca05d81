#include "track/rules/KillCarWhenStuck.h"

#include <gtest/gtest.h>

#include "engine/base/Application.h"
#include "engine/base/Files.h"
#include "reports/TrackReport.h"
#include "track/build/Track.h"

namespace vexa {

TEST(KillCarWhenStuck, LetsASlideBeADriftOnlyWhereTheRoadGoes) {
    Application::SetHeadless(true);
    CarValues car;
    car.File = "cortege";
    FromJson(Files::ReadJson(Files::Content() / "cars/cortege.json"), car);
    for (const bool isWrongWay : {false, true}) {
        TestDrive drive(car, TestDrive::Place::Plain);
        Track& track = Object::Create("Track").Add<Track>();
        track.TrackPath = &track.Owner().Add<SplineShape>();
        drive.Start({});
        drive.ReachSpeed(110);
        // A road that bends as the car is about to, for those who come from the one end or from the other.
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
        drive.Steps(0.8f, 1, 1);
        EXPECT_EQ(drive.Car().Stunts.IsDrifting(), !isWrongWay) << "at once, where the road turns, too";
        drive.Steps(0.5f, 1, 1);
        EXPECT_EQ(drive.Car().Stunts.DriftingNow, !isWrongWay);
        EXPECT_EQ(drive.Car().Stunts.DriftPoints > 0, !isWrongWay);
    }
}

}  // namespace vexa
