#include "reports/TrackReport.h"

#include <fmt/format.h>

#include "engine/base/Application.h"
#include "gamedata/MasterCatalog.h"
#include "reports/RacingLine.h"
#include "track/build/GoalCheckPoint.h"
#include "track/records/LoadTrack.h"

namespace vexa {

// A place on the road is told as a fraction of the road's length, from its start. The road leads round, so 1.25 is the
// same place as 0.25.

namespace {

constexpr float PieceLength = 10;      // metres: the road's bends are measured piece by piece
constexpr float StraightRadius = 600;  // metres; a wider bend counts as straight
constexpr float LongestLap = 240;      // seconds after which the driver gives up
constexpr float Room = 2;              // metres that the racing line keeps from the kerbs
constexpr int Refinements = 2;         // how often Spline::Nearest refines its search; more would slow each step
constexpr const char* UsualCarName = "brivido";

constexpr float StraightOn = 0.3f;  // share of full lock; the driver boosts only while he steers less than this
// The driver taps the boost key again and again: every BoostEvery seconds he holds it for BoostFor seconds.
constexpr float BoostEvery = 0.3f, BoostFor = 0.2f;

}  // namespace

bool TrackFigures::DriveLap(TestDrive& drive, const Spline& center, TrackFigures& figures, const RacingLine* line,
                            float laps, const LapDriver& driver) {
    figures.LowestSpeed = 1e9f;
    figures.TopSpeed = figures.FarthestOff = figures.AirTime = figures.Lap = 0;
    float& seconds = figures.Lap;  // grows while the car drives
    float place = center.Nearest(drive.Position(), Refinements).Fraction;
    float driven = 0;  // laps
    while (driven < laps) {
        // The driver steers for a point on the road ahead of him. The faster he is, the farther away it lies.
        const float speed = drive.Car().speed();   // km/h
        constexpr float MetresForEachKmh = 0.13f;  // the way that a car drives in about half a second
        const float ahead = driver.LooksAhead + speed * MetresForEachKmh;
        const float target = place + ahead / center.Length();
        const SplineFrame road = center.FrameAt(target);
        const float aside = line ? line->AsideAt(target) : 0;  // metres to the right of the road's middle
        const float steer = drive.SteerTowards(road.Position + road.Right * aside);
        const bool boosts = driver.Boosts && std::abs(steer) < StraightOn && std::fmod(seconds, BoostEvery) < BoostFor;
        constexpr float FullGas = 1;
        drive.Step(FullGas, steer, boosts);

        const SplinePoint now = center.Nearest(drive.Position(), Refinements);
        // When the car crosses the road's start, the fraction leaps from 1 to 0. Rounding takes this leap out.
        const float change = now.Fraction - place;
        const float moved = change - std::round(change);
        driven += moved;
        place = now.Fraction;

        seconds += Time::FixedStep;
        figures.TopSpeed = std::max(figures.TopSpeed, speed);
        figures.LowestSpeed = std::min(figures.LowestSpeed, speed);
        const Vector3 off = drive.Position() - now.Position;
        figures.FarthestOff = std::max(figures.FarthestOff, std::hypot(off.X, off.Z));
        if (drive.Car().GetInAirWheelsCount() == 4) figures.AirTime += Time::FixedStep;

        const bool isAstray = std::abs(moved) > 0.2f;  // the car has come to another part of the road
        if (seconds > LongestLap || isAstray) return false;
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
    const float grid = center.Nearest(drive.Position()).Fraction;
    const float finish = center.Nearest(track.Goal->Owner().Position()).Fraction;
    // From the road's start, a car comes first to the grid, and a little later to the finish line.
    const float toFinish = finish - grid;
    // The car crosses the finish line, and drives one whole lap more, so that it comes to the line again at full speed.
    const float laps = toFinish + 1;
    TrackFigures unused;
    return DriveLap(drive, center, unused, &line, laps, driver);
}

void TrackFigures::MeasureShape(const Spline& center, TrackFigures& figures) {
    figures.Length = center.Length();
    figures.TightestCorner = 1e9f;
    const int pieces = std::max(3, static_cast<int>(center.Length() / PieceLength));
    const float metresInPiece = center.Length() / static_cast<float>(pieces);  // close to PieceLength
    const auto directionAt = [&](int piece) {
        const float place = static_cast<float>(piece % pieces) / static_cast<float>(pieces);
        const Vector3 forward = center.FrameAt(place).Forward;
        return Vector3{forward.X, 0, forward.Z};
    };
    float straight = 0;  // metres, up to the present piece
    // This goes round the road twice, so that a straight that crosses the road's start is measured whole.
    for (int i = 0; i < 2 * pieces; ++i) {
        const float turn = Angle(directionAt(i), directionAt(i + 1)) * DegreesToRadians;
        const float radius = metresInPiece / std::max(turn, 1e-6f);
        figures.TightestCorner = std::min(figures.TightestCorner, radius);
        straight = radius > StraightRadius ? straight + metresInPiece : 0;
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
    const RacingLine* lineToDrive = line ? &*line : nullptr;  // null for the middle of the road
    // The first lap starts on the grid. The second lap begins at full speed, and replaces the figures of the first.
    const bool isFinished =
        DriveLap(drive, center, figures, lineToDrive) && DriveLap(drive, center, figures, lineToDrive);
    if (!isFinished) figures.Lap = 0;
    return figures;
}

// The car drives as its own file says, without parts and upgrades.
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
    // Each track is driven twice: first along the middle of the road, then along the racing line. A column "on line"
    // gives the same figure as the column before it, but measured in the second drive. "off line" is how far the car
    // came from the middle of the road in the first drive.
    fmt::print("{:<10} {:>7} {:>7} {:>7} {:>7} {:>8} {:>7} {:>8} {:>9} {:>9} {:>9} {:>6}   {}\n", "track", "length",
               "lap", "on line", "fastest", "slowest", "on line", "mean", "straight", "tightest", "off line", "air",
               car->File);
    int failed = 0;
    for (const std::string& track : tracks) {
        const TrackFigures middle = TrackFigures::Of(track, *car);
        const TrackFigures line = TrackFigures::Of(track, *car, TrackFigures::Way::Line);
        const float meanSpeed = middle.Length / std::max(middle.Lap, 1.0f) * 3.6f;  // km/h
        const bool isFine = middle.Lap > 0 && line.Lap > 0;
        fmt::print(
            "{:<10} {:5.0f} m {:5.1f} s {:5.1f} s {:7.0f} {:8.0f} {:7.0f} {:8.0f} {:7.0f} m {:7.0f} m {:7.1f} m "
            "{:4.1f} s{}\n",
            track, middle.Length, middle.Lap, line.Lap, std::max(middle.TopSpeed, line.TopSpeed), middle.LowestSpeed,
            line.LowestSpeed, meanSpeed, middle.LongestStraight, middle.TightestCorner, middle.FarthestOff,
            middle.AirTime, isFine ? "" : "   NOT FINISHED");
        std::fflush(stdout);
        failed += !isFine;
    }
    return failed ? 1 : 0;
}

}  // namespace vexa
