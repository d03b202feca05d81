#pragma once

#include <cstdint>
#include <optional>
#include <unordered_map>
#include <vector>

#include "core/UseEngine.h"

namespace vexa {

// The land as it is built: flat faces between corners. Things stand on these faces, not on the curves of
// Ground::SmoothHeight.
class LandFaces {
public:
    void Add(const Vector3 (&corners)[3]);
    // Nothing where no face lies.
    std::optional<float> HeightAt(float x, float z) const;

private:
    struct Face {
        Vector2 Origin, ToSecond, ToThird;  // seen from above
        float Height, RiseToSecond, RiseToThird;
    };
    std::vector<Face> _faces;
    std::unordered_map<std::int64_t, std::vector<std::uint32_t>> _near;  // the faces that touch a cell
};

}  // namespace vexa
