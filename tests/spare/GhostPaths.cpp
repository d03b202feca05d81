#include <gtest/gtest.h>

#include "spare/race/BuildNavMeshes_CombinedGhostPaths.h"

namespace vexa {
namespace {

// A line of 100 metres, 8 to each side, becomes a slab without gaps.
TEST(GhostPaths, AreThinnedOut) {
    Data3D lap;
    for (int i = 0; i < 10; ++i) lap.Points.push_back({static_cast<float>(i)});
    const auto points = BuildNavMeshes_CombinedGhostPaths::GetGhostPoints(lap, 3, 1);
    ASSERT_EQ(points.size(), 3u);
    EXPECT_EQ(points.front().X, 3);
    EXPECT_EQ(points.back().X, 9);
}

TEST(GhostPaths, BecomeASolidRoad) {
    BuildNavMeshes_CombinedGhostPaths stage;
    stage.EndType = EndKind::OpenButt;
    const Mesh road = stage.CreateMeshFromPathData({{0, 0}, {100, 0}});
    EXPECT_EQ(road.GetBounds().Size(), (Vector3{100, 16, 1}));
    float volume = 0;  // by the tetrahedra below all faces: right only when the shape is closed and faces outwards
    for (std::size_t i = 0; i < road.Indices.size(); i += 3) {
        const auto corner = [&](std::size_t k) { return road.Vertices[road.Indices[i + k]].Position; };
        volume += Dot(corner(0), Cross(corner(1), corner(2))) / 6;
    }
    EXPECT_NEAR(volume, 1600, 1);
}

}  // namespace
}  // namespace vexa
