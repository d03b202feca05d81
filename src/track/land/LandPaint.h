#pragma once

#include <optional>
#include <vector>

#include "core/UseEngine.h"

namespace vexa {

class TerrainGenerator;
class TrackBuilder;

// Paints the land in the colours of the track's theme. The land is made of triangles, and has a colour at each corner.
class LandPaint {
public:
    // Each theme is a TrackBuilder. `water` and `trackTop` are heights in the world.
    LandPaint(const TerrainGenerator& settings, const TrackBuilder& theme, float water, float trackTop);

    // The colour at a corner of a triangle. `middle` and `normal` are those of the triangle. `toRoad` is the distance
    // from the corner to the centre of the nearest road, in metres.
    std::uint32_t At(Vector3 corner, Vector3 middle, Vector3 normal, float toRoad) const;

private:
    Color RockAt(float height) const;
    Color LevelAt(Vector3 corner, float toRoad) const;

    std::vector<Color> _level;     // of level ground, in patches
    std::vector<Color> _rock;      // of slopes, in layers
    Color _high, _shore;           // of level ground high above the track, and just above the water
    std::optional<Color> _verge;   // of level ground beside a road
    float _patchSize, _rockLayer;  // metres from one colour to the next: across the land, and upwards
    float _highFrom, _water;       // heights in the world
};

}  // namespace vexa
