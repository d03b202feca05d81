#include <gtest/gtest.h>

#include "spare/race/BuildNavMeshes_CombinedGhostPaths.h"

namespace vexa {
namespace {

TEST(GhostPaths, AreThinnedOut) {
    Data3D lap;
    for (int i = 0; i < 10; ++i) lap.Points.push_back({static_cast<float>(i)});
    const auto points = BuildNavMeshes_CombinedGhostPaths::GetGhostPoints(lap, /*step=*/3, /*skip=*/1);
    // Of the points 0, 3, 6 and 9, the first is skipped.
    ASSERT_EQ(points.size(), 3u);
    EXPECT_EQ(points.front().X, 3);
    EXPECT_EQ(points.back().X, 9);
}

// A line of 100 metres, with 8 metres to each side, becomes a slab of one metre without gaps. The slab stands upright,
// in the plane of X and Y.
TEST(GhostPaths, BecomeASolidRoad) {
    BuildNavMeshes_CombinedGhostPaths builder;
    builder.EndType = EndKind::OpenButt;
    const Mesh road = builder.CreateMeshFromPathData({{0, 0}, {100, 0}});
    EXPECT_EQ(road.GetBounds().Size(), (Vector3{100, 16, 1}));
    // Adds up the tetrahedra between the origin and each face. The sum is the volume only when the shape is closed and
    // all its faces look outwards.
    float volume = 0;
    for (std::size_t i = 0; i < road.Indices.size(); i += 3) {
        const auto corner = [&](std::size_t k) { return road.Vertices[road.Indices[i + k]].Position; };
        volume += Dot(corner(0), Cross(corner(1), corner(2))) / 6;
    }
    EXPECT_NEAR(volume, 100 * 16 * 1, 1);
}

}  // namespace
}  // namespace vexa
