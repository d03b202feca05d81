#pragma once

#include <array>
#include <optional>
#include <string_view>

namespace vexa {

// Reads the product ids of the older parts shop: fields between bars, as "2|1|". A field may be empty.
struct ItemCompressor {
    static constexpr char PRIMARY_SEPARATOR = '|';
    static constexpr char SECONDARY_SEPARATOR = ':';  // no id contains it yet

    // Type, rarity and surface.
    static std::array<std::optional<int>, 3> ParseDailyStoreProductCarPart(std::string_view productId);
    // The first four fields of a boost's id. Nothing uses them yet.
    static std::array<std::optional<int>, 4> ParseDailyStoreProductBoostPart(std::string_view productId);
};

}  // namespace vexa
