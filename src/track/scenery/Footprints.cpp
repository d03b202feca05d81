#include "track/scenery/Footprints.h"

#include "track/land/Grid.h"

namespace vexa {

namespace {

// The ground is divided into cells. Each lists the taken circles that reach into it, so that few need to be compared.
constexpr float CellSize = 24;  // metres

template <class Visit>
void ForCellsAround(Vector3 at, float radius, const Visit& visit) {
    for (int x = CellAt(at.X - radius, CellSize); x <= CellAt(at.X + radius, CellSize); ++x)
        for (int z = CellAt(at.Z - radius, CellSize); z <= CellAt(at.Z + radius, CellSize); ++z) visit(CellKey(x, z));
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
