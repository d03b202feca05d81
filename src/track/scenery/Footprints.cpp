#include "track/scenery/Footprints.h"

#include <cmath>

namespace vexa {

namespace {

constexpr float CellSize = 24;  // metres

template <class Visit>
void ForCellsAround(Vector3 at, float radius, const Visit& visit) {
    const auto cellOf = [](float metres) { return static_cast<int>(std::floor(metres / CellSize)); };
    for (int x = cellOf(at.X - radius); x <= cellOf(at.X + radius); ++x)
        for (int z = cellOf(at.Z - radius); z <= cellOf(at.Z + radius); ++z)
            visit(static_cast<std::int64_t>(x) << 32 | static_cast<std::uint32_t>(z));
}

}  // namespace

void Footprints::Take(Vector3 at, float radius) {
    ForCellsAround(at, radius, [&](std::int64_t key) { _cells[key].push_back({{at.X, at.Z}, radius}); });
}

bool Footprints::IsFree(Vector3 at, float radius) const {
    bool isFree = true;
    ForCellsAround(at, radius, [&](std::int64_t key) {
        const auto cell = _cells.find(key);
        if (cell == _cells.end()) return;
        for (const Circle& taken : cell->second)
            if (Length(taken.Center - Vector2{at.X, at.Z}) < taken.Radius + radius) isFree = false;
    });
    return isFree;
}

}  // namespace vexa
