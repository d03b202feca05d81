/*
 * Keeps the land's triangles and interpolates the ground height at a place from them. Add lists
 * each triangle under the grid cells that its bounding box touches, so HeightAt tests only those
 * listed in one cell.
 */
#include "track/land/LandFaces.h"

#include "track/land/Grid.h"

namespace vexa {

constexpr float FaceCell = 16;  // metres

void LandFaces::Add(const Vector3 (&corners)[3]) {
    const auto index = static_cast<std::uint32_t>(_faces.size());
    const Vector3 second = corners[1] - corners[0], third = corners[2] - corners[0];
    _faces.push_back(
        {{corners[0].X, corners[0].Z}, {second.X, second.Z}, {third.X, third.Z}, corners[0].Y, second.Y, third.Y});
    const auto [west, east] = std::minmax({corners[0].X, corners[1].X, corners[2].X});
    const auto [south, north] = std::minmax({corners[0].Z, corners[1].Z, corners[2].Z});
    // The box may touch cells that the triangle itself misses. Such an entry costs a test but
    // gives no wrong height.
    for (int x = CellAt(west, FaceCell); x <= CellAt(east, FaceCell); ++x)
        for (int z = CellAt(south, FaceCell); z <= CellAt(north, FaceCell); ++z) _near[CellKey(x, z)].push_back(index);
}

std::optional<float> LandFaces::HeightAt(float x, float z) const {
    // A little below 0: else a place on the border between two faces could lie on neither, by a rounding error.
    constexpr float Edge = -1e-4f;
    const auto cell = _near.find(CellKey(CellAt(x, FaceCell), CellAt(z, FaceCell)));
    if (cell == _near.end()) return {};
    for (const std::uint32_t index : cell->second) {
        const Face& face = _faces[index];
        const Vector2 way = Vector2{x, z} - face.Origin;
        const float area = face.ToSecond.X * face.ToThird.Y - face.ToSecond.Y * face.ToThird.X;
        // Seen from above, an upright face is only a line: dividing by its area would fail.
        if (area == 0) continue;
        // Solves way = second * ToSecond + third * ToThird.
        const float second = (way.X * face.ToThird.Y - way.Y * face.ToThird.X) / area;
        const float third = (face.ToSecond.X * way.Y - face.ToSecond.Y * way.X) / area;
        // Inside the triangle, both shares are at least 0 and add up to at most 1. With Height 10,
        // rises 4 and 2, and shares 0.25 and 0.5, the result is 10 + 1 + 1 = 12. Where faces
        // overlap, the one added first wins.
        if (second >= Edge && third >= Edge && second + third <= 1 - Edge)
            return face.Height + second * face.RiseToSecond + third * face.RiseToThird;
    }
    return {};
}

}  // namespace vexa
