#pragma once

#include <string>
#include <vector>

namespace vexa {

// What a car wears: the ids of its skin and of the colours of its three paint channels. The model's own where they are
// empty.
struct CarLook {
    std::vector<std::string> Colors;
    std::string Skin;

    bool operator==(const CarLook&) const = default;
};

}  // namespace vexa
