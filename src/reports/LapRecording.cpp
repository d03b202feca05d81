#include "reports/LapRecording.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <map>

#include "engine/base/Application.h"
#include "engine/base/Files.h"
#include "player/record/PlayerDataParser.h"
#include "protocol/EventRecords.h"
#include "race/drivers/GhostRecorder.h"
#include "race/drivers/OpponentCar.h"
#include "reports/RaceRun.h"

namespace vexa {

static float Rounded(float value, float steps) { return std::round(value * steps) / steps; }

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
    player.Profile = {driver.Name, driver.CountryCode, driver.Avatar, false, driver.VIP, 0};
    player.Setups.emplace().CarBuilds = {PlayerDataParser().CompressCarPartBuild(driver.Build)};
    return ghost;
}

static std::vector<GhostDTO> BestLaps(const std::string& track) {
    std::map<std::string, GhostDTO> best;
    RaceRunSettings settings;
    settings.Track = track;
    settings.Laps = 4;
    settings.Player = false;
    // The first lap begins on the grid: recording starts where it ends.
    settings.LapEnded = [&](CarBaseData& car, float seconds) {
        auto* recorder = car.Owner().Get<GhostRecorder>();
        if (recorder) {
            const OpponentData& driver = *dynamic_cast<OpponentCar&>(car).Data;
            const auto known = best.find(driver.UserId);
            if (known == best.end() || seconds < known->second.Time)
                best[driver.UserId] = MakeGhost(driver, track, seconds, recorder->Points());
        } else {
            recorder = &car.Owner().Add<GhostRecorder>();
        }
        recorder->StartRecording(car.Owner());
    };
    RunRace(settings);
    std::vector<GhostDTO> laps;
    for (auto& [id, ghost] : best) laps.push_back(std::move(ghost));
    std::ranges::sort(laps, {}, &GhostDTO::Time);
    return laps;
}

int RecordGhosts(const std::vector<std::string>& arguments) {
    Application::SetHeadless(true);
    Time::DriveByHand(Time::UnixNow());
    std::vector<std::string> tracks = arguments;
    if (tracks.empty())
        for (const std::string& file : Files::List("tracks")) tracks.push_back(file.substr(file.find('/') + 1));
    for (const std::string& track : tracks) {
        const std::vector<GhostDTO> laps = BestLaps(track);
        if (laps.size() < 3) return 1;
        const std::vector<GhostDTO> chosen{laps.front(), laps[laps.size() / 2], laps.back()};
        const std::string text = ToJson(chosen, JsonStyle::Wire).Text(true) + "\n";
        if (!Files::Write(Files::Content() / "ghosts" / (track + ".json"), text)) return 1;
        std::printf("%-10s %.2f %.2f %.2f\n", track.c_str(), static_cast<double>(chosen[0].Time),
                    static_cast<double>(chosen[1].Time), static_cast<double>(chosen[2].Time));
    }
    return 0;
}

}  // namespace vexa
