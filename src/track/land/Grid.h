#pragma once

#include <cmath>
#include <cstdint>

namespace vexa {

// The cell in which a place lies, of a row of cells that are so many metres wide.
inline int CellAt(float metres, float size) { return static_cast<int>(std::floor(metres / size)); }

// One number for a cell, to find it by.
inline std::int64_t CellKey(int x, int z) { return static_cast<std::int64_t>(x) << 32 | static_cast<std::uint32_t>(z); }

}  // namespace vexa
