#include "track/land/LandCells.h"

#include "track/land/Grid.h"

namespace vexa {

namespace {

constexpr int RootSize = 32;         // side of the largest cells, in units of `Grain`
constexpr float Diagonal = 1.4142f;  // of a square of 1

int RootAt(float metres) { return CellAt(metres, LandCells::Grain * RootSize) * RootSize; }

}  // namespace

LandCells::LandCells(const Ground& ground, float margin) : _ground(ground) {
    const Bounds& area = ground.Area();
    for (int x = RootAt(area.Min.X - margin); static_cast<float>(x * Grain) < area.Max.X + margin; x += RootSize)
        for (int z = RootAt(area.Min.Z - margin); static_cast<float>(z * Grain) < area.Max.Z + margin; z += RootSize)
            Divide(x, z, RootSize);
    for (auto& [key, corner] : _corners) Place(corner);
}

int LandCells::LargestAt(float x, float z, float toRoad, float outside) const {
    constexpr float Beside = 26, Near = 52;  // metres from the road
    if (toRoad < Beside) return 1;
    if (toRoad < Near) return 2;
    if (toRoad < RoadMap::Reach) return 4;
    if (outside <= 0) return 4 << _ground.Road().Remoteness(x, z);  // 4, 8 or 16
    // The mountains around the area want more corners than the plain behind them. Distances are metres.
    return outside < 350 ? 4 : outside < 700 ? 8 : 16;
}

void LandCells::Divide(int x, int z, int size) {
    const float half = static_cast<float>(size * Grain) / 2, toCorner = half * Diagonal;
    const float cx = static_cast<float>(x * Grain) + half, cz = static_cast<float>(z * Grain) + half;
    const float toRoad = _ground.Road().DistanceAt(cx, cz), outside = _ground.OutsideOf(cx, cz);
    // The map sees no road beyond its Reach: one may hide in the corner of a cell that is larger.
    const bool mayHideRoad = toCorner > RoadMap::Reach && outside < toCorner;
    const float nearest = std::max(0.0f, toRoad - toCorner);
    const float beyond = outside - half;  // from the ground's area to the cell: their sides are parallel
    if (size > 1 && (mayHideRoad || size > LargestAt(cx, cz, nearest, beyond))) {
        for (const int dx : {0, size / 2})
            for (const int dz : {0, size / 2}) Divide(x + dx, z + dz, size / 2);
        return;
    }
    _cells.push_back({x, z, size, toRoad});
    for (const int dx : {0, size})
        for (const int dz : {0, size}) {
            const auto [corner, isNew] =
                _corners.try_emplace(CellKey(x + dx, z + dz), Corner{x + dx, z + dz, size, {}});
            corner->second.Size = std::min(corner->second.Size, size);
        }
}

void LandCells::Place(Corner& corner) const {
    const auto x = static_cast<float>(corner.X * Grain), z = static_cast<float>(corner.Z * Grain);
    // Corners stray from the grid, which would show on long slopes. They stray by less than the width of the smallest
    // cell beside them: folded or splintered land would look like broken lines from afar.
    const float stray = static_cast<float>(corner.Size * Grain) * 0.42f;
    const float wx = x + Noise(x * 0.37f + 0.5f, z * 0.41f) * stray;
    const float wz = z + Noise(x * 0.43f, z * 0.39f + 0.5f) * stray;
    corner.Position = {wx, _ground.SmoothHeight(wx, wz), wz};
}

// Cells are halved, so a side without a corner in its middle has none at all.
void LandCells::AddCornersWithin(int x, int z, int dx, int dz) {
    if (std::abs(dx + dz) < 2) return;
    dx /= 2, dz /= 2;
    const auto middle = _corners.find(CellKey(x + dx, z + dz));
    if (middle == _corners.end()) return;
    AddCornersWithin(x, z, dx, dz);
    _outline.push_back(middle->second.Position);
    AddCornersWithin(x + dx, z + dz, dx, dz);
}

const std::vector<Vector3>& LandCells::OutlineOf(const Cell& cell) {
    _outline.clear();
    const int sides[4][2] = {{0, cell.Size}, {cell.Size, 0}, {0, -cell.Size}, {-cell.Size, 0}};
    int x = cell.X, z = cell.Z;
    for (const auto& [dx, dz] : sides) {
        _outline.push_back(_corners.at(CellKey(x, z)).Position);
        AddCornersWithin(x, z, dx, dz);
        x += dx, z += dz;
    }
    return _outline;
}

Vector3 LandCells::MiddleOf(const Cell& cell) const {
    Vector3 middle;
    for (const int dx : {0, cell.Size})
        for (const int dz : {0, cell.Size}) middle += _corners.at(CellKey(cell.X + dx, cell.Z + dz)).Position / 4;
    return {middle.X, _ground.SmoothHeight(middle.X, middle.Z), middle.Z};
}

}  // namespace vexa
