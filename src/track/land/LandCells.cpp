#include "track/land/LandCells.h"

#include "track/land/Grid.h"

namespace vexa {

namespace {

// The land is covered by squares of this size. Each is divided into four, and these again, until they are small enough
// for the place where they lie. Sizes and coordinates of cells are whole numbers, in units of `Grain`.
constexpr int SquareSize = 32;
constexpr float Diagonal = 1.4142f;  // of a square whose sides are 1 long

// Where the square begins that holds this coordinate.
int BeginningAt(float metres) { return CellAt(metres, LandCells::Grain * SquareSize) * SquareSize; }

}  // namespace

LandCells::LandCells(const Ground& ground, float margin) : _ground(ground) {
    const Bounds& area = ground.Area();
    const auto isBefore = [](int at, float end) { return static_cast<float>(at * Grain) < end; };
    for (int x = BeginningAt(area.Min.X - margin); isBefore(x, area.Max.X + margin); x += SquareSize)
        for (int z = BeginningAt(area.Min.Z - margin); isBefore(z, area.Max.Z + margin); z += SquareSize)
            Cover(x, z, SquareSize);
    for (auto& [key, corner] : _corners) Place(corner);
}

void LandCells::Cover(int x, int z, int size) {
    const float half = static_cast<float>(size * Grain) / 2;
    const Vector2 middle{static_cast<float>(x * Grain) + half, static_cast<float>(z * Grain) + half};
    const float toRoad = _ground.Road().DistanceAt(middle.X, middle.Y);
    if (IsTooLarge(size, middle, toRoad)) {
        for (const int dx : {0, size / 2})
            for (const int dz : {0, size / 2}) Cover(x + dx, z + dz, size / 2);
        return;
    }
    _cells.push_back({x, z, size, toRoad});
    for (const int dx : {0, size})
        for (const int dz : {0, size}) {
            const Corner unplaced{x + dx, z + dz, size, {}};
            Corner& corner = _corners.try_emplace(CellKey(x + dx, z + dz), unplaced).first->second;
            corner.Size = std::min(corner.Size, size);  // a larger cell may have brought the corner before
        }
}

bool LandCells::IsTooLarge(int size, Vector2 middle, float toRoad) const {
    if (size == 1) return false;
    const float toSide = static_cast<float>(size * Grain) / 2, toCorner = toSide * Diagonal;
    const float toArea = _ground.OutsideOf(middle.X, middle.Y);  // metres to the box around all roads
    // `toRoad` only knows roads within RoadMap::Reach of the middle. The corners of a large cell lie farther away: a
    // road may run there.
    const bool mayHideRoad = toCorner > RoadMap::Reach && toArea < toCorner;
    if (mayHideRoad) return true;
    // `toRoad` and `toArea` are measured from the middle of the cell. One of its corners may lie nearer to a road, by
    // up to `toCorner`. For the box, `toSide` is exact enough.
    const float cellToRoad = std::max(0.0f, toRoad - toCorner), cellToArea = toArea - toSide;
    return size > LargestAt(middle, cellToRoad, cellToArea);
}

int LandCells::LargestAt(Vector2 middle, float cellToRoad, float cellToArea) const {
    if (cellToRoad < 26) return 1;
    if (cellToRoad < 52) return 2;
    if (cellToRoad < RoadMap::Reach) return 4;
    const bool isWithinArea = cellToArea <= 0;
    if (isWithinArea) {
        static constexpr int ByRemoteness[] = {4, 8, 16};  // by how far, roughly, the nearest road is
        return ByRemoteness[_ground.Road().Remoteness(middle.X, middle.Y)];
    }
    // The mountains around the area want smaller cells than the plain behind them.
    if (cellToArea < 350) return 4;
    return cellToArea < 700 ? 8 : 16;
}

void LandCells::Place(Corner& corner) const {
    const auto x = static_cast<float>(corner.X * Grain), z = static_cast<float>(corner.Z * Grain);
    // Corners stray from the grid, because straight lines would show on long slopes. They stray by less than half of
    // the smallest cell beside them, so that the land isn't folded.
    const float stray = static_cast<float>(corner.Size * Grain) * 0.42f;
    const float strayedX = x + Noise(x * 0.37f + 0.5f, z * 0.41f) * stray;
    const float strayedZ = z + Noise(x * 0.43f, z * 0.39f + 0.5f) * stray;
    corner.Position = {strayedX, _ground.SmoothHeight(strayedX, strayedZ), strayedZ};
}

// Adds the corners of smaller neighbours that lie on a side of a cell, between the two ends of the side. Smaller cells
// come from halving larger ones. So when there is no corner in the middle of the side, there is none between its ends.
void LandCells::AddCornersWithin(int x, int z, int dx, int dz) {
    const int length = std::abs(dx + dz);  // one of them is 0
    if (length < 2) return;
    const int halfX = dx / 2, halfZ = dz / 2;
    const auto middle = _corners.find(CellKey(x + halfX, z + halfZ));
    if (middle == _corners.end()) return;
    AddCornersWithin(x, z, halfX, halfZ);
    _outline.push_back(middle->second.Position);
    AddCornersWithin(x + halfX, z + halfZ, halfX, halfZ);
}

const std::vector<Vector3>& LandCells::OutlineOf(const Cell& cell) {
    _outline.clear();
    const int sides[4][2] = {{0, cell.Size}, {cell.Size, 0}, {0, -cell.Size}, {-cell.Size, 0}};
    int x = cell.X, z = cell.Z;  // the corner at which a side begins
    for (const auto& [dx, dz] : sides) {
        _outline.push_back(_corners.at(CellKey(x, z)).Position);
        AddCornersWithin(x, z, dx, dz);
        x += dx;
        z += dz;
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
