#include "reports/QuickestLap.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "engine/base/Files.h"
#include "gamedata/MasterCatalog.h"
#include "race/drivers/GhostRecorder.h"
#include "reports/RacingLine.h"
#include "reports/TrackReport.h"
#include "track/build/GoalCheckPoint.h"
#include "track/records/LoadTrack.h"

namespace vexa {

static constexpr float FromKerbs = 2;             // metres that the line keeps from the kerbs
static constexpr double AsStrongAsAllowed = 100;  // a factor so large that every attribute of the car reaches its limit

// The driver who looks farther ahead is quicker where a road weaves, and the other driver in corners.
static constexpr LapDriver Drivers[] = {{.LooksAhead = 9, .Boosts = true}, {.LooksAhead = 16, .Boosts = true}};

// Adds the two laps that this driver finishes after a run-up; fewer when he doesn't come round.
static void AddLaps(const CarValues& car, const std::string& trackId, const LapDriver& driver,
                    std::vector<QuickestLap>& laps) {
    TestDrive drive(car, TestDrive::Place::Nowhere);  // LoadTrack brings the ground
    CarPartBuild build;
    build.Car = std::make_shared<InventoryCarData>(car.Id, 1);
    drive.Car().Owner().Get<CarValueControl>()->ChangeCarValues(car, build, AsStrongAsAllowed);
    const Track* track = LoadTrack(trackId, ObjectMode::Play);
    if (!track || !track->CenterLine() || !track->Goal) return;
    const Spline& center = *track->CenterLine();
    const RacingLine line(center, track->RoadWidth / 2 - FromKerbs);
    if (!TrackFigures::DriveRunUp(drive, *track, line, driver)) return;
    auto& recorder = drive.Car().Owner().Add<GhostRecorder>();
    TrackFigures figures;
    for (int lap = 0; lap < 2; ++lap) {
        recorder.StartRecording(drive.Car().Owner());
        constexpr float OneLap = 1;
        if (!TrackFigures::DriveLap(drive, center, figures, &line, OneLap, driver)) return;
        laps.push_back({figures.Lap, recorder.Points()});
    }
}

QuickestLap QuickestLap::Of(const CarValues& car, const std::string& trackId) {
    std::vector<QuickestLap> laps;
    for (const LapDriver& driver : Drivers) AddLaps(car, trackId, driver, laps);
    return laps.empty() ? QuickestLap() : *std::ranges::min_element(laps, {}, &QuickestLap::Seconds);
}

const CarValues& QuickestLap::CarFor(const std::string& track) {
    const auto seconds = [&](const CarValues* car) {
        const float lap = Of(*car, track).Seconds;
        return lap > 0 ? lap : std::numeric_limits<float>::max();
    };
    return **std::ranges::min_element(MasterCatalog::AllCars(), {}, seconds);
}

bool QuickestLap::Store(const std::string& track) {
    const float seconds = Of(CarFor(track), track).Seconds;
    const std::filesystem::path file = Files::Content() / "catalog/quickest-laps.json";
    Json all = std::filesystem::exists(file) ? Files::ReadJson(file) : Json::Object();
    all.Set(track, std::round(static_cast<double>(seconds) * 100) / 100);
    return seconds > 0 && Files::Write(file, all.Text(/*indented=*/true) + "\n");
}

}  // namespace vexa
