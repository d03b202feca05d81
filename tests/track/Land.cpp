#include <gtest/gtest.h>

#include <algorithm>

#include "engine/base/Application.h"
#include "engine/base/Files.h"
#include "engine/physics/Physics.h"
#include "track/build/Track.h"
#include "track/land/LandCells.h"
#include "track/records/LoadTrack.h"

namespace vexa {
namespace {

// Very thin faces of the land are steep, so their colour stands out, and from afar they look like broken lines.
TEST(Land, HasNeitherFoldsNorSplintersOnAShippedTrack) {
    constexpr float Margin = 600;      // metres of land around the road
    constexpr float Thinnest = 0.06f;  // height of a face over its base, as a share of the base, seen from above
    Application::SetHeadless(true);
    for (const std::string& file : Files::List("tracks")) {
        Track* track = LoadTrack(file.substr(file.find('/') + 1), ObjectMode::Play);
        ASSERT_TRUE(track) << file;
        LandCells cells(Ground::Of(*track), Margin);
        for (const LandCells::Cell& cell : cells.All()) {
            const Vector3 middle = cells.MiddleOf(cell);
            const std::vector<Vector3>& outline = cells.OutlineOf(cell);
            for (std::size_t i = 0; i < outline.size(); ++i) {
                const Vector3 from = outline[i], to = outline[(i + 1) % outline.size()];
                const Vector2 side{to.X - from.X, to.Z - from.Z}, in{middle.X - from.X, middle.Z - from.Z};
                const float base = std::max(Length(side), Length(in));
                const float doubleArea = side.Y * in.X - side.X * in.Y;  // below 0 in a fold
                const float height = doubleArea / base;
                EXPECT_GT(height / base, Thinnest) << file << " at " << middle.X << ", " << middle.Z;
            }
        }
        World::Instance().Clear();
        Physics::Reset();
    }
}

}  // namespace
}  // namespace vexa
