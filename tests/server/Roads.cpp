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

// On every track, also when the link holds back the end of the drive; but not for a car far from the line.
TEST(Roads, ARaceEndsWhereItsLastLapDoes) {
    constexpr double Stall = 5, Behind = 8;  // seconds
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
                if (now <= end - Behind) EXPECT_FALSE(roads.CanBeRace(track, laps, end, drive.Passed)) << now;
                roads.Follow(track, drive, point.Position(), now > end - Stall ? end : now);
            }
        EXPECT_TRUE(roads.CanBeRace(track, laps, end, drive.Passed)) << drive.Passed;
    }
}

// From kerb to kerb, on the side road of a track that parts, too; but not when a stretch is left out.
TEST(Roads, ALapCountsOnEachWay) {
    constexpr float Kerb = 8, Apart = 40;  // metres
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
            for (const float aside : {-Kerb, Kerb}) {
                Points moved = lap;
                for (vexa::DataPoint& point : moved) {
                    const engine::Vector3 right = point.Rotation() * engine::Vector3::Right * aside;
                    point.X += right.X, point.Z += right.Z;
                }
                EXPECT_TRUE(roads.CanBeLap(track, moved, seconds)) << aside;
            }
            const auto isBeside = [&](const vexa::DataPoint& point) {
                return std::ranges::all_of(best, [&](const vexa::DataPoint& other) {
                    return Length(point.Position() - other.Position()) > Apart;
                });
            };
            const auto parts = std::ranges::find_if(lap, isBeside);
            if (parts == lap.end()) continue;
            ++sideRoads;
            Points cut = lap;
            const auto from = cut.begin() + (parts - lap.begin()),
                       to = from + std::count_if(parts, lap.end(), isBeside);
            const float left = to->TimeStamp - from->TimeStamp;
            for (auto point = cut.erase(from, to); point != cut.end(); ++point) point->TimeStamp -= left;
            EXPECT_FALSE(roads.CanBeLap(track, cut, seconds - static_cast<double>(left)));
        }
    }
    EXPECT_EQ(sideRoads, 1) << "Canyon Bridge's leap";
}

static std::vector<vexa::DataPoint> BestOf(const std::string& track) {
    const auto best =
        engine::FromJson<vexa::GhostDTO>(Files::ReadJson(Files::Content() / "ghosts" / (track + ".json"))[0]);
    return DriveAgain(vexa::GhostData::Parse(best.GhostData).Unpack(), best.Time, best.Time, true).Points;
}

TEST(Roads, ALapRunsOnTheRoadOrIsPutBackThere) {
    using Points = std::vector<vexa::DataPoint>;
    const Points best = BestOf("desert_1");
    const auto isBelieved = [](const Points& lap) {
        return Roads::Shared().CanBeLap("desert_1", lap, static_cast<double>(lap.back().TimeStamp));
    };
    // For so many tenths of a second it is up to 30 metres beside the road.
    const auto strays = [&](std::size_t tenths) {
        Points lap = best;
        for (std::size_t i = 0; i < tenths; ++i) {
            const float aside = 30 * std::min(1.0f, static_cast<float>(std::min(i, tenths - i)) / 15);
            vexa::DataPoint& point = lap[100 + i];
            const engine::Vector3 right = point.Rotation() * engine::Vector3::Right * aside;
            point.X += right.X, point.Z += right.Z;
        }
        return lap;
    };
    EXPECT_TRUE(isBelieved(strays(40))) << "a bend is cut";
    EXPECT_FALSE(isBelieved(strays(80)));
    // It stands there for a second, and drives that part once more.
    Points again = strays(80);
    again.resize(150);
    again.insert(again.end(), 10, again.back());
    again.insert(again.end(), best.begin() + 100, best.end());
    for (std::size_t i = 0; i < again.size(); ++i) again[i].TimeStamp = static_cast<float>(i) / 10;
    EXPECT_TRUE(isBelieved(again));
}

TEST(Roads, ARaceBeginsStanding) {
    constexpr std::size_t AllMarks = 1000;
    const engine::Json quickest = Files::ReadJson(Files::Content() / "catalog/quickest-laps.json");
    EXPECT_GT(quickest.Size(), 0u);
    for (const auto& [track, seconds] : quickest.Fields()) {
        const int laps = Roads::Shared().LapsOf(track);
        const double flying = seconds.AsNumber() * laps;
        EXPECT_FALSE(Roads::Shared().CanBeRace(track, laps, flying * 0.98, AllMarks)) << track;
        EXPECT_TRUE(Roads::Shared().CanBeRace(track, laps, flying + 2.4, AllMarks)) << track;
    }
}

// As quick as the strongest car's lap, but without ever braking.
TEST(Roads, NobodyTakesHairpinsAtFullSpeed) {
    constexpr float Seconds = 24;
    const auto best = engine::FromJson<vexa::GhostDTO>(Files::ReadJson(Files::Content() / "ghosts/desert_1.json")[0]);
    std::vector<vexa::DataPoint> points = vexa::GhostData::Parse(best.GhostData).Unpack().Points, even;
    // As if each metre of the way took the same time.
    float way = 0;
    for (std::size_t i = 1; i < points.size(); ++i) {
        way += Length(points[i].Position() - points[i - 1].Position());
        points[i].TimeStamp = way;
    }
    for (vexa::DataPoint& point : points) point.TimeStamp *= Seconds / way;
    const auto lap = DriveAgain({points}, Seconds, Seconds).Points;
    const auto braking = DriveAgain(vexa::GhostData::Parse(best.GhostData).Unpack(), Seconds, best.Time).Points;
    EXPECT_TRUE(Roads::Shared().CanBeLap("desert_1", braking, static_cast<double>(Seconds)));
    EXPECT_FALSE(Roads::Shared().CanBeLap("desert_1", lap, static_cast<double>(Seconds)));
}
