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
    // The height of the face at this place; nothing where there is no face.
    std::optional<float> HeightAt(float x, float z) const;

private:
    struct Face {
        Vector2 Origin, ToSecond, ToThird;  // seen from above
        float Height, RiseToSecond, RiseToThird;
    };
    std::vector<Face> _faces;
    // The land is divided into the cells of a grid. For the key of each cell, this holds the indices of the faces that
    // lie in the cell, at least in part.
    std::unordered_map<std::int64_t, std::vector<std::uint32_t>> _near;
};

}  // namespace vexa
