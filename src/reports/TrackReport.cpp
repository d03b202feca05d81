#include "reports/TrackReport.h"

#include <fmt/format.h>

#include "engine/base/Application.h"
#include "gamedata/MasterCatalog.h"
#include "reports/RacingLine.h"
#include "track/build/GoalCheckPoint.h"
#include "track/records/LoadTrack.h"

namespace vexa {

namespace {

constexpr float Step = 10;             // metres over which bends are measured
constexpr float StraightRadius = 600;  // metres; a wider bend counts as straight
constexpr float LongestLap = 240;      // seconds after which the driver gives up
constexpr float Room = 2;              // metres that the racing line keeps from the kerbs
constexpr int Refinements = 2;         // of the search for the car on the road: in each step, it must be quick
constexpr const char* UsualCarName = "brivido";

// Share of full lock; the driver boosts only while he steers less.
constexpr float StraightOn = 0.3f;
constexpr float BoostEvery = 0.3f, BoostFor = 0.2f;  // seconds: he taps the key again and again

}  // namespace

bool TrackFigures::DriveLap(TestDrive& drive, const Spline& center, TrackFigures& figures, const RacingLine* line,
                            float laps, const LapDriver& driver) {
    figures.LowestSpeed = 1e9f;
    figures.TopSpeed = figures.FarthestOff = figures.AirTime = figures.Lap = 0;
    float last = center.Nearest(drive.Position(), Refinements).Fraction, driven = 0;
    while (driven < laps) {
        const float speed = drive.Car().speed();                // km/h
        const float ahead = driver.LooksAhead + speed * 0.13f;  // metres: what is added is the way of half a second
        const float there = last + ahead / center.Length();
        const SplineFrame road = center.FrameAt(there);
        const float steer = drive.SteerTowards(road.Position + road.Right * (line ? line->AsideAt(there) : 0));
        const bool boosts =
            driver.Boosts && std::abs(steer) < StraightOn && std::fmod(figures.Lap, BoostEvery) < BoostFor;
        constexpr float FullGas = 1;
        drive.Step(FullGas, steer, boosts);
        const SplinePoint at = center.Nearest(drive.Position(), Refinements);
        const float change = at.Fraction - last;
        const float moved = change - std::round(change);  // over the track's start, the fraction leaps by 1
        driven += moved;
        last = at.Fraction;
        figures.Lap += Time::FixedStep;
        figures.TopSpeed = std::max(figures.TopSpeed, speed);
        figures.LowestSpeed = std::min(figures.LowestSpeed, speed);
        const Vector3 off = drive.Position() - at.Position;
        figures.FarthestOff = std::max(figures.FarthestOff, std::hypot(off.X, off.Z));
        if (drive.Car().GetInAirWheelsCount() == 4) figures.AirTime += Time::FixedStep;
        const bool isAstray = std::abs(moved) > 0.2f;  // it has come to another part of the road
        if (figures.Lap > LongestLap || isAstray) return false;
    }
    return true;
}

static void PutOnGrid(TestDrive& drive, const Track& track) {
    const Object& slot = *track.StartPositions.front();
    drive.Start(slot.Position(), slot.Rotation().EulerAngles().Y);
}

bool TrackFigures::DriveRunUp(TestDrive& drive, const Track& track, const RacingLine& line, const LapDriver& driver) {
    PutOnGrid(drive, track);
    const Spline& center = *track.CenterLine();
    // A share of a lap. It is above 0, as the road's start lies behind the grid.
    const float toLine =
        center.Nearest(track.Goal->Owner().Position()).Fraction - center.Nearest(drive.Position()).Fraction;
    TrackFigures unused;
    return DriveLap(drive, center, unused, &line, 1 + toLine, driver);  // a whole lap, and on to the finish line
}

void TrackFigures::MeasureShape(const Spline& center, TrackFigures& figures) {
    figures.Length = center.Length();
    figures.TightestCorner = 1e9f;
    const int count = std::max(3, static_cast<int>(center.Length() / Step));
    float straight = 0;
    // Twice round, for a straight that crosses the start.
    for (int i = 0; i < 2 * count; ++i) {
        const auto direction = [&](int k) {
            const Vector3 forward = center.FrameAt(static_cast<float>(k % count) / static_cast<float>(count)).Forward;
            return Vector3{forward.X, 0, forward.Z};
        };
        const float turn = Angle(direction(i), direction(i + 1)) * DegreesToRadians;
        const float radius = center.Length() / static_cast<float>(count) / std::max(turn, 1e-6f);
        figures.TightestCorner = std::min(figures.TightestCorner, radius);
        straight = radius > StraightRadius ? straight + center.Length() / static_cast<float>(count) : 0;
        figures.LongestStraight = std::max(figures.LongestStraight, std::min(straight, center.Length()));
    }
}

const CarValues& TrackFigures::UsualCar() { return *MasterCatalog::FindCarOfFile(UsualCarName); }

TrackFigures TrackFigures::Of(const std::string& trackId, const CarValues& car, Way way) {
    TrackFigures figures;
    TestDrive drive(car, TestDrive::Place::Nowhere);
    const Track* track = LoadTrack(trackId, ObjectMode::Play);
    if (!track || !track->CenterLine() || track->StartPositions.empty()) return figures;
    const Spline& center = *track->CenterLine();
    MeasureShape(center, figures);
    PutOnGrid(drive, *track);
    std::optional<RacingLine> line;
    if (way == Way::Line) line.emplace(center, track->RoadWidth / 2 - Room);
    const RacingLine* wanted = line ? &*line : nullptr;
    const bool hasRunUp = DriveLap(drive, center, figures, wanted);
    if (!hasRunUp || !DriveLap(drive, center, figures, wanted)) figures.Lap = 0;
    return figures;
}

// Reads no configuration: the car drives as its model is authored, whatever its card says.
int RunTrackReport(const std::vector<std::string>& arguments) {
    Application::SetHeadless(true);
    std::string carName = UsualCarName;
    std::vector<std::string> tracks;
    for (const std::string& argument : arguments)
        if (argument.starts_with("car="))
            carName = argument.substr(4);
        else
            tracks.push_back(argument);
    if (tracks.empty()) tracks = ShippedTracks();

    const CarValues* const car = MasterCatalog::FindCarOfFile(carName);
    if (!car) {
        fmt::print(stderr, "No car is called {}\n", carName);
        return 2;
    }
    fmt::print("{:<10} {:>7} {:>7} {:>7} {:>7} {:>8} {:>7} {:>8} {:>9} {:>9} {:>9} {:>6}   {}\n", "track", "length",
               "lap", "on line", "fastest", "slowest", "on line", "mean", "straight", "tightest", "off line", "air",
               car->File);
    int failed = 0;
    for (const std::string& track : tracks) {
        const TrackFigures f = TrackFigures::Of(track, *car);
        const TrackFigures line = TrackFigures::Of(track, *car, TrackFigures::Way::Line);
        const bool isFine = f.Lap > 0 && line.Lap > 0;
        fmt::print(
            "{:<10} {:5.0f} m {:5.1f} s {:5.1f} s {:7.0f} {:8.0f} {:7.0f} {:8.0f} {:7.0f} m {:7.0f} m {:7.1f} m "
            "{:4.1f} s{}\n",
            track, f.Length, f.Lap, line.Lap, std::max(f.TopSpeed, line.TopSpeed), f.LowestSpeed, line.LowestSpeed,
            f.Length / std::max(f.Lap, 1.0f) * 3.6f, f.LongestStraight, f.TightestCorner, f.FarthestOff, f.AirTime,
            isFine ? "" : "   NOT FINISHED");
        std::fflush(stdout);
        failed += !isFine;
    }
    return failed ? 1 : 0;
}

}  // namespace vexa
