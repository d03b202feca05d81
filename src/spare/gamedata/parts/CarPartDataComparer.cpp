#include "spare/gamedata/parts/CarPartDataComparer.h"

#include <tuple>

namespace vexa {

int CarPartDataComparer::Compare(const CarPartData& x, const CarPartData& y) {
    // The part of greater worth comes first. Kinds keep their own order, so they count with a minus.
    const auto worth = [](const CarPartData& part) {
        return std::tuple(-static_cast<int>(part.CarPartType), part.TrueTier(), part.Rarity, part.Level,
                          part.Experience, part.CarPartDataNumber);
    };
    const auto order = worth(y) <=> worth(x);
    return order < 0 ? -1 : order > 0 ? 1 : 0;
}

}  // namespace vexa
