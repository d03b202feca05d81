#pragma once

#include <cmath>
#include <cstdint>

namespace vexa {

// The number of the cell in which a coordinate lies, when cells are `size` metres wide.
inline int CellAt(float metres, float size) { return static_cast<int>(std::floor(metres / size)); }

// One number for a cell, to find it by.
inline std::int64_t CellKey(int x, int z) { return static_cast<std::int64_t>(x) << 32 | static_cast<std::uint32_t>(z); }

}  // namespace vexa
