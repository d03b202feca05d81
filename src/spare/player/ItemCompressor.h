#pragma once

#include <array>
#include <optional>
#include <string_view>

namespace vexa {

// Reads the product ids of the older parts shop, as "2|1|": numbers between bars. For a field without a number the
// caller draws one.
struct ItemCompressor {
    static constexpr char PRIMARY_SEPARATOR = '|';
    static constexpr char SECONDARY_SEPARATOR = ':';

    // Type, rarity and surface.
    static std::array<std::optional<int>, 3> ParseDailyStoreProductCarPart(std::string_view productId);
    // The same with a fourth field.
    static std::array<std::optional<int>, 4> ParseDailyStoreProductBoostPart(std::string_view productId);
};

}  // namespace vexa
