#include "server/Roads.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "engine/base/Files.h"
#include "protocol/EventRecords.h"
#include "protocol/GhostData.h"

using namespace server;
using engine::Files;

// On every track, also when the link holds back the end of the drive; but not who is far from the line.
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
                if (now <= end - Behind) EXPECT_FALSE(roads.CanBe(track, laps, end, drive.Passed)) << now;
                roads.Follow(track, drive, point.Position(), now > end - Stall ? end : now);
            }
        EXPECT_TRUE(roads.CanBe(track, laps, end, drive.Passed)) << drive.Passed;
    }
}
