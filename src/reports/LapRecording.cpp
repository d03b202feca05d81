#include "reports/LapRecording.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <optional>

#include "backend/GameConfig.h"
#include "career/OpponentData.h"
#include "engine/base/Application.h"
#include "engine/base/Files.h"
#include "engine/base/Random.h"
#include "gamedata/MasterCatalog.h"
#include "player/CatalogOpponents.h"
#include "player/record/PlayerDataParser.h"
#include "protocol/EventRecords.h"
#include "race/drivers/GhostRecorder.h"
#include "reports/QuickestLap.h"
#include "reports/RacingLine.h"
#include "reports/TrackReport.h"
#include "track/build/GoalCheckPoint.h"
#include "track/records/LoadTrack.h"

namespace vexa {

static constexpr float KerbRoom = 2;  // metres that the widest line keeps from the kerbs

// Each track gets the ghosts of three drivers: a fast, an average and a slow one.
static constexpr std::size_t GhostDrivers = 3;

static float Rounded(float value, float stepsPerUnit) { return std::round(value * stepsPerUnit) / stepsPerUnit; }

// Every second sample, to the centimetre: nobody sees the difference, and the files are small.
static Data3D Thinned(const std::vector<DataPoint>& points) {
    Data3D path;
    for (std::size_t i = 0; i < points.size(); i += 2) {
        DataPoint point = points[i];
        for (float* value : {&point.X, &point.Y, &point.Z, &point.TimeStamp}) *value = Rounded(*value, 100);
        for (float* value : {&point.Rx, &point.Ry, &point.Rz, &point.Rw}) *value = Rounded(*value, 1000);
        path.Points.push_back(point);
    }
    return path;
}

static GhostDTO MakeGhost(const OpponentData& driver, const std::string& track, float seconds,
                          const std::vector<DataPoint>& points) {
    GhostDTO ghost;
    ghost.Id = driver.UserId;
    ghost.TrackId = track;
    ghost.Time = Rounded(seconds, 1000);
    ghost.GhostData = GhostData::Pack(Thinned(points)).Text();
    PlayerDTO& player = ghost.Player.emplace();
    player.Id = driver.UserId;
    player.Profile = PlayerProfileDTO{
        .Name = driver.Name, .CountryCode = driver.CountryCode, .Avatar = driver.Avatar, .IsVIP = driver.VIP};
    player.Setups.emplace().CarBuilds = {PlayerDataParser().CompressCarPartBuild(driver.Build)};
    return ghost;
}

// Drives a lap from finish line to finish line, with a flying start; nothing when the car doesn't come round. `breadth`
// is the share of the road's width that the driver uses: with 0 he keeps to the middle.
static std::optional<GhostDTO> DriveLap(const OpponentData& driver, const std::string& trackId, float breadth,
                                        bool takesSideRoads) {
    const CarValues& car = MasterCatalog::GetCarAssetData(driver.Build.Car->Id);
    TestDrive drive(car, TestDrive::Place::Nowhere);  // the track, loaded below, is the ground
    drive.Car().Owner().Get<CarValueControl>()->ChangeCarValues(car, driver.Build);
    const Track* track = LoadTrack(trackId, ObjectMode::Play);
    if (!track || !track->CenterLine() || !track->Goal) return std::nullopt;
    const Spline& center = *track->CenterLine();
    RacingLine line(center, breadth * (track->RoadWidth / 2 - KerbRoom));
    if (takesSideRoads) line.TakeSideRoads(center, track->SideRoads);
    if (!TrackFigures::DriveRunUp(drive, *track, line)) return std::nullopt;
    auto& recorder = drive.Car().Owner().Add<GhostRecorder>();
    recorder.StartRecording(drive.Car().Owner());
    TrackFigures figures;
    if (!TrackFigures::DriveLap(drive, center, figures, &line)) return std::nullopt;
    return MakeGhost(driver, trackId, figures.Lap, recorder.Points());
}

// Every driver drives several laps, each on another line, and one of his laps becomes his ghost: the first driver's
// quickest lap, the second driver's middle one, and the last driver's slowest.
//
// Where the road parts, the second driver takes the side road. His ghost shows that road to the players, and also to
// the server, which reads from the ghosts where a track's roads run.
static std::vector<GhostDTO> DriveLaps(const std::string& track) {
    Random::Shared() = Random(1);  // the same random numbers each time: the ghosts only change when the game does
    std::vector<GhostDTO> chosen;
    for (const auto& player : GetOpponents(GhostDrivers)) {
        std::vector<GhostDTO> laps;
        const std::size_t driver = chosen.size();  // from 0
        const bool takesSideRoads = driver == 1;
        for (const float breadth : {0.0f, 0.25f, 0.5f, 0.75f, 1.0f})
            if (auto lap = DriveLap(OpponentData(*player), track, breadth, takesSideRoads))
                laps.push_back(std::move(*lap));
        if (laps.empty()) continue;
        std::ranges::sort(laps, {}, &GhostDTO::Time);
        const std::size_t slowestLap = laps.size() - 1, lastDriver = GhostDrivers - 1;
        chosen.push_back(std::move(laps[slowestLap * driver / lastDriver]));
    }
    std::ranges::sort(chosen, {}, &GhostDTO::Time);
    return chosen;
}

int RecordGhosts(const std::vector<std::string>& arguments) {
    Application::SetHeadless(true);
    Time::DriveByHand(Time::UnixNow());  // time passes with the frames, however fast they are
    Problems problems;                   // in the documents; ignored here, as the tests report them
    GameConfig::Initialize(GameConfig::Load(GameConfig::Documents(), problems));
    for (const std::string& track : arguments.empty() ? ShippedTracks() : arguments) {
        const std::vector<GhostDTO> chosen = DriveLaps(track);
        if (chosen.size() < GhostDrivers) return 1;
        constexpr bool Indented = true;
        const std::string text = ToJson(chosen, JsonStyle::Wire).Text(Indented) + "\n";
        if (!Files::Write(Files::Content() / "ghosts" / (track + ".json"), text) || !QuickestLap::Store(track))
            return 1;
        std::printf("%-10s %.2f %.2f %.2f\n", track.c_str(), static_cast<double>(chosen[0].Time),
                    static_cast<double>(chosen[1].Time), static_cast<double>(chosen[2].Time));
    }
    return 0;
}

}  // namespace vexa
