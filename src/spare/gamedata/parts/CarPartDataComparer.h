#pragma once

#include "gamedata/parts/CarPartData.h"

namespace vexa {

// The order of a garage: type by type, and in each the best part first.
struct CarPartDataComparer {
    // Below 0 when x comes first; 0 only for the very same part.
    static int Compare(const CarPartData& x, const CarPartData& y);
    bool operator()(const CarPartData& x, const CarPartData& y) const { return Compare(x, y) < 0; }
};

}  // namespace vexa
