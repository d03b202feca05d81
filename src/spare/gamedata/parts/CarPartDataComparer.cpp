#include "spare/gamedata/parts/CarPartDataComparer.h"

#include <tuple>

namespace vexa {

int CarPartDataComparer::Compare(const CarPartData& x, const CarPartData& y) {
    constexpr int XFirst = -1, YFirst = 1;
    if (x.CarPartType != y.CarPartType) return x.CarPartType < y.CarPartType ? XFirst : YFirst;
    // Of two parts with the same tier the rarer one is worth more, and so on.
    const auto worth = [](const CarPartData& part) {
        return std::tuple(part.TrueTier(), part.Rarity, part.Level, part.Experience, part.CarPartDataNumber);
    };
    if (worth(x) == worth(y)) return 0;
    return worth(x) > worth(y) ? XFirst : YFirst;
}

}  // namespace vexa
