#include "server/Roads.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>

#include "engine/base/Files.h"
#include "protocol/EventRecords.h"
#include "protocol/GhostData.h"
#include "tests/server/DriveAgain.h"

using namespace server;
using engine::Files;

// A race counts only when the car has come to the line in its last lap. The link may stall on the last metres: then the
// car's last places all come at the end.
TEST(Roads, ARaceCountsOnlyWhenTheLastLapIsDriven) {
    constexpr double Stall = 5;    // seconds for which the link holds back the end of the race
    constexpr double FarAway = 8;  // a car that is so many seconds away from the line hasn't finished
    const Roads& roads = Roads::Shared();
    for (const std::string& file : Files::List("ghosts")) {
        const std::string track = std::filesystem::path(file).filename().string();
        SCOPED_TRACE(track);
        const auto best = engine::FromJson<vexa::GhostDTO>(Files::ReadJson(Files::Content() / (file + ".json"))[0]);
        const auto points = vexa::GhostData::Parse(best.GhostData).Unpack().Points;
        const double lapTime = static_cast<double>(best.Time);
        const int laps = roads.LapsOf(track);
        const double end = lapTime * laps;
        Roads::Drive drive;
        for (int lap = 0; lap < laps; ++lap)
            for (const vexa::DataPoint& point : points) {
                const double now = lap * lapTime + static_cast<double>(point.TimeStamp);
                if (now <= end - FarAway) EXPECT_FALSE(roads.CanBeRace(track, laps, end, drive.Passed)) << now;
                roads.Follow(track, drive, point.Position(), now > end - Stall ? end : now);
            }
        EXPECT_TRUE(roads.CanBeRace(track, laps, end, drive.Passed)) << drive.Passed;
    }
}

// A lap counts at the left and the right edge of the road, and on a side road where the track forks. It doesn't count
// when the drive along the side road is cut out.
TEST(Roads, ALapCountsOnTheWholeWidthAndOnASideRoad) {
    constexpr float Edge = 8, Apart = 40;  // metres: how far a lap is moved, and how far off a side road is
    using Points = std::vector<vexa::DataPoint>;
    const Roads& roads = Roads::Shared();
    int sideRoads = 0;
    for (const std::string& file : Files::List("ghosts")) {
        const std::string track = std::filesystem::path(file).filename().string();
        const engine::Json shipped = Files::ReadJson(Files::Content() / (file + ".json"));
        Points best;
        for (std::size_t i = 0; i < shipped.Size(); ++i) {
            SCOPED_TRACE(track + " " + std::to_string(i));
            const auto ghost = engine::FromJson<vexa::GhostDTO>(shipped[i]);
            const auto seconds = static_cast<double>(ghost.Time);
            const Points lap = vexa::GhostData::Parse(ghost.GhostData).Unpack().Points;
            if (i == 0) best = lap;
            for (const float aside : {-Edge, Edge}) {
                Points moved = lap;
                for (vexa::DataPoint& point : moved) {
                    const engine::Vector3 right = point.Rotation() * engine::Vector3::Right * aside;
                    point.X += right.X, point.Z += right.Z;
                }
                EXPECT_TRUE(roads.CanBeLap(track, moved, seconds)) << aside;
            }
            const auto isOnSideRoad = [&](const vexa::DataPoint& point) {
                return std::ranges::all_of(best, [&](const vexa::DataPoint& other) {
                    return Length(point.Position() - other.Position()) > Apart;
                });
            };
            const auto sideRoad = std::ranges::find_if(lap, isOnSideRoad);
            if (sideRoad == lap.end()) continue;
            ++sideRoads;
            Points cut = lap;
            const auto from = cut.begin() + (sideRoad - lap.begin()),
                       to = from + std::count_if(sideRoad, lap.end(), isOnSideRoad);
            const float saved = to->TimeStamp - from->TimeStamp;
            for (auto point = cut.erase(from, to); point != cut.end(); ++point) point->TimeStamp -= saved;
            EXPECT_FALSE(roads.CanBeLap(track, cut, seconds - static_cast<double>(saved)));
        }
    }
    EXPECT_EQ(sideRoads, 1) << "only Canyon Bridge has a side road: over a leap";
}

// The best lap that comes with the game: the same way in the same time, but with ten points a second. Without `isCopy`,
// DriveAgain would move the way a little to the side.
static std::vector<vexa::DataPoint> BestOf(const std::string& track) {
    const auto best =
        engine::FromJson<vexa::GhostDTO>(Files::ReadJson(Files::Content() / "ghosts" / (track + ".json"))[0]);
    const vexa::Data3D path = vexa::GhostData::Parse(best.GhostData).Unpack();
    return DriveAgain(path, /*seconds=*/best.Time, /*before=*/best.Time, /*isCopy=*/true).Points;
}

TEST(Roads, ALapRunsOnTheRoadOrIsPutBackThere) {
    using Points = std::vector<vexa::DataPoint>;
    const Points best = BestOf("desert_1");
    const auto isBelieved = [](const Points& lap) {
        return Roads::Shared().CanBeLap("desert_1", lap, static_cast<double>(lap.back().TimeStamp));
    };
    // The best lap, but for so many tenths of a second the car leaves the road, up to 30 metres to the side.
    const auto straying = [&](std::size_t tenths) {
        Points lap = best;
        for (std::size_t i = 0; i < tenths; ++i) {
            const float aside = 30 * std::min(1.0f, static_cast<float>(std::min(i, tenths - i)) / 15);
            vexa::DataPoint& point = lap[100 + i];
            const engine::Vector3 right = point.Rotation() * engine::Vector3::Right * aside;
            point.X += right.X, point.Z += right.Z;
        }
        return lap;
    };
    EXPECT_TRUE(isBelieved(straying(40))) << "a car may cut a bend";
    EXPECT_FALSE(isBelieved(straying(80)));
    // The same car leaves the road after 10 seconds, stands still from 15 to 16, and is put back to where it left.
    Points putBack = straying(80);
    putBack.resize(150);
    putBack.insert(putBack.end(), 10, putBack.back());
    putBack.insert(putBack.end(), best.begin() + 100, best.end());
    for (std::size_t i = 0; i < putBack.size(); ++i) putBack[i].TimeStamp = static_cast<float>(i) / 10;
    EXPECT_TRUE(isBelieved(putBack));
}

// The quickest laps begin at full speed, but a race begins on the grid.
TEST(Roads, ARaceTakesLongerThanItsQuickestLapsTogether) {
    constexpr std::size_t AllMarks = 1000;  // places along the road that the car has passed; no race has more
    constexpr double StandingStart = 2.4;   // seconds that a race loses because the cars begin at rest
    const engine::Json quickest = Files::ReadJson(Files::Content() / "catalog/quickest-laps.json");
    EXPECT_GT(quickest.Size(), 0u);
    for (const auto& [track, seconds] : quickest.Fields()) {
        const int laps = Roads::Shared().LapsOf(track);
        const double together = seconds.AsNumber() * laps;
        // The server may believe a race that is a little quicker than `together`, but not one that is 2 % quicker.
        EXPECT_FALSE(Roads::Shared().CanBeRace(track, laps, together * 0.98, AllMarks)) << track;
        EXPECT_TRUE(Roads::Shared().CanBeRace(track, laps, together + StandingStart, AllMarks)) << track;
    }
}

// Both laps are as quick as the one of the strongest car, but one is driven without ever braking.
TEST(Roads, NobodyTakesHairpinsAtFullSpeed) {
    constexpr float Seconds = 24;
    const auto best = engine::FromJson<vexa::GhostDTO>(Files::ReadJson(Files::Content() / "ghosts/desert_1.json")[0]);
    const vexa::Data3D path = vexa::GhostData::Parse(best.GhostData).Unpack();
    // The same way, but each metre takes the same time.
    std::vector<vexa::DataPoint> points = path.Points;
    float way = 0;
    for (std::size_t i = 1; i < points.size(); ++i) {
        way += Length(points[i].Position() - points[i - 1].Position());
        points[i].TimeStamp = way;
    }
    for (vexa::DataPoint& point : points) point.TimeStamp *= Seconds / way;
    const auto withoutBraking = DriveAgain({points}, Seconds, /*before=*/Seconds).Points;
    const auto withBraking = DriveAgain(path, Seconds, /*before=*/best.Time).Points;
    EXPECT_TRUE(Roads::Shared().CanBeLap("desert_1", withBraking, static_cast<double>(Seconds)));
    EXPECT_FALSE(Roads::Shared().CanBeLap("desert_1", withoutBraking, static_cast<double>(Seconds)));
}
