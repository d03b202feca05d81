#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/shapes/Mesh.h"
#include "engine/shapes/Spline.h"

namespace engine {

// A corner of a cross-section: metres to the right of the path and above it.
struct LoftPoint {
    float X = 0, Y = 0;
    std::uint32_t Color = 0xffffffff;  // of the strip from this corner to the next one
    std::uint32_t EndColor = 0;        // of that strip at the next corner; 0 when all of it has the same colour
};

// One band that is swept along a path. Points go from left to right for a surface seen from above.
struct LoftLayer {
    std::string Material;
    std::vector<LoftPoint> Section;
    float Stripe = 0;  // metres of path, after which the colour changes to OtherColor and back; 0: no stripes
    std::uint32_t OtherColor = 0xffffffff;
    float UvLength = 10;  // metres of path after which the texture repeats; across the path it repeats each metre
    bool Level = false;   // stands upright even where the path leans to a side
    bool Caps = false;    // closes both ends; the section must be convex
};

// The places at which a path is cut for lofting: more of them where the path bends. Start and length are fractions of
// the path's length, and may run past 1 on a closed one. A cut follows after `step` metres, or where the path has
// turned by `turn` degrees.
std::vector<SplineFrame> CutSpline(const Spline& path, float start, float length, float step = 8, float turn = 4);

// The given cuts, and in bends a new one for each `turn` degrees, so that the path looks round. The new cuts lie no
// higher or lower than the straight surface between the given ones.
std::vector<SplineFrame> RoundBends(std::span<const SplineFrame> cuts, float turn = 1.4f);

// Appends the layer, swept over the cuts of a path, to the mesh; `distance` is how many metres along the path the first
// cut lies.
void BuildLoft(std::span<const SplineFrame> cuts, const LoftLayer& layer, float distance, Mesh& mesh);

}  // namespace engine
