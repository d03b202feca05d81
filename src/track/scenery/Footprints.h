#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "core/UseEngine.h"

namespace vexa {

// The round places on the land on which something stands already.
class Footprints {
public:
    void Take(Vector3 at, float radius);
    bool IsFree(Vector3 at, float radius) const;

private:
    struct Circle {
        Vector2 Center;
        float Radius;
    };
    std::unordered_map<std::int64_t, std::vector<Circle>> _cells;  // each cell lists the circles that may touch it
};

}  // namespace vexa
