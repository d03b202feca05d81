#include "spare/player/ItemCompressor.h"

#include "protocol/CompactText.h"

namespace vexa {

// Reads the first fields of an id such as "2|1|". A field that is empty or missing gets no number.
template <std::size_t Count>
static std::array<std::optional<int>, Count> Fields(std::string_view productId) {
    std::array<std::optional<int>, Count> fields;
    const std::vector<std::string> pieces = CompactText::Split(productId, ItemCompressor::PRIMARY_SEPARATOR);
    for (std::size_t i = 0; i < Count && i < pieces.size(); ++i) fields[i] = CompactText::ToInt(pieces[i]);
    return fields;
}

std::array<std::optional<int>, 3> ItemCompressor::ParseDailyStoreProductCarPart(std::string_view productId) {
    return Fields<3>(productId);
}
std::array<std::optional<int>, 4> ItemCompressor::ParseDailyStoreProductBoostPart(std::string_view productId) {
    return Fields<4>(productId);
}

}  // namespace vexa
