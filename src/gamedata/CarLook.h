#pragma once

#include <string>
#include <vector>

namespace vexa {

// What a car wears: the ids of its skin and of the colours of its three paint channels. Where an id is missing
// or empty, the car has the skin or the colour of its model.
struct CarLook {
    std::vector<std::string> Colors;
    std::string Skin;

    bool operator==(const CarLook&) const = default;
};

}  // namespace vexa
