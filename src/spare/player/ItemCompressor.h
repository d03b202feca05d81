#pragma once

#include <array>
#include <optional>
#include <string_view>

namespace vexa {

// Reads the product ids of the older parts shop: numbers between bars. A field that is no number is left to chance
// by the caller.
struct ItemCompressor {
    static constexpr char PRIMARY_SEPARATOR = '|';
    static constexpr char SECONDARY_SEPARATOR = ':';

    // Type, rarity and surface.
    static std::array<std::optional<int>, 3> ParseDailyStoreProductCarPart(std::string_view productId);
    static std::array<std::optional<int>, 4> ParseDailyStoreProductBoostPart(std::string_view productId);
};

}  // namespace vexa
