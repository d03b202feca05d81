#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "track/land/Ground.h"

namespace vexa {

// Land as square cells, small beside the road and large far off. Where small cells lie along the side of a large one,
// the large one takes over their corners, so that no gap opens.
class LandCells {
public:
    static constexpr int Grain = 8;  // metres: the finest cells

    struct Cell {
        int X, Z;      // the corner with the lowest coordinates, in units of Grain
        int Size;      // the length of a side, in units of Grain
        float ToRoad;  // metres from the cell's middle to the road
    };

    // Makes cells for the ground's area, which is the box around all roads, and for `margin` metres around it.
    LandCells(const Ground& ground, float margin);

    const std::vector<Cell>& All() const { return _cells; }
    // The corners around a cell, clockwise from above: its own, and those of finer neighbours. Valid until the next
    // call.
    const std::vector<Vector3>& OutlineOf(const Cell& cell);
    Vector3 MiddleOf(const Cell& cell) const;

private:
    struct Corner {
        int X, Z;
        int Size;  // of the smallest cell beside it
        Vector3 Position;
    };

    // Covers a square of land: with one cell, or with smaller ones where that would be too large.
    void Cover(int x, int z, int size);
    // `toRoad` is how far the road is from the cell's middle, in metres.
    bool IsTooLarge(int size, Vector2 middle, float toRoad) const;
    // The largest size that is allowed for a cell with this middle. `cellToRoad` and `cellToArea` are how near the cell
    // comes to a road and to the ground's area, in metres.
    int LargestAt(Vector2 middle, float cellToRoad, float cellToArea) const;
    // Sets the corner's position: on the ground, and a little off the grid, because straight lines would show.
    void Place(Corner& corner) const;
    // Adds to the outline the corners that finer neighbours have on the side from x, z to x + dx, z + dz.
    void AddCornersWithin(int x, int z, int dx, int dz);

    const Ground& _ground;
    std::vector<Cell> _cells;
    std::unordered_map<std::int64_t, Corner> _corners;
    std::vector<Vector3> _outline;
};

}  // namespace vexa
