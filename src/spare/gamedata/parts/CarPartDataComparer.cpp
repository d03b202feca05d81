#include "spare/gamedata/parts/CarPartDataComparer.h"

#include <tuple>

namespace vexa {

int CarPartDataComparer::Compare(const CarPartData& x, const CarPartData& y) {
    // Parts are sorted by kind, and within a kind the better one comes first.
    const auto worth = [](const CarPartData& part) {
        return std::tuple(-static_cast<int>(part.CarPartType), part.TrueTier(), part.Rarity, part.Level,
                          part.Experience, part.CarPartDataNumber);
    };
    const auto order = worth(y) <=> worth(x);
    return order < 0 ? -1 : order > 0 ? 1 : 0;
}

}  // namespace vexa
