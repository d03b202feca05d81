#pragma once

#include <optional>
#include <vector>

#include "core/UseEngine.h"

namespace vexa {

class TerrainGenerator;
class TrackBuilder;

// Chooses the theme's colour for each corner of the land.
class LandPaint {
public:
    // Water and the top of the track are heights in the world.
    LandPaint(const TerrainGenerator& settings, const TrackBuilder& theme, float water, float trackTop);

    // `toRoad` is the way to the nearest road's centre, in metres: level ground close to it has the verge's colour.
    std::uint32_t At(Vector3 corner, Vector3 middleOfFace, Vector3 normal, float toRoad) const;

private:
    std::vector<Color> _level, _rock;
    Color _high, _shore;
    std::optional<Color> _verge;
    float _patchSize, _rockLayer;  // metres from one colour to the next: across the land, and up a slope
    float _highFrom, _water;       // heights in the world
};

}  // namespace vexa
