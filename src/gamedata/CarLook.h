#pragma once

#include <string>
#include <vector>

namespace vexa {

// What a car wears: the ids of its skin and of the colours of its three paint channels. Where one is missing or
// empty, the model's own counts.
struct CarLook {
    std::vector<std::string> Colors;
    std::string Skin;

    bool operator==(const CarLook&) const = default;
};

}  // namespace vexa
