#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/Mesh.h"
#include "engine/Spline.h"

namespace engine {

// A corner of a cross-section: metres to the right of the path and above it.
struct LoftPoint {
    float X = 0, Y = 0;
    std::uint32_t Color = 0xffffffff;  // of the strip that starts here
};

// One band that is swept along a path. Points go from left to right for a surface seen from above.
struct LoftLayer {
    std::string Material;
    std::vector<LoftPoint> Section;
    // The span of the path, as fractions of its length. It may run past 1 on a closed path.
    float Start = 0, Length = 1;
    float Step = 6;                         // metres between two rings where the path is straight
    float TurnStep = 4;                     // degrees of turn after which another ring follows
    std::uint32_t OtherColor = 0xffffffff;  // every second stripe multiplies by this
    float Stripe = 0;                       // metres; 0 for none
    float UvLength = 10;                    // metres of path for one turn of the texture
    bool Level = false;                     // ignores the bank, for what stands upright beside the road
    bool Caps = false;                      // closes the ends of a section that is seen from all sides
};

// Appends the layer, swept along the path, to the mesh.
void BuildLoft(const Spline& path, const LoftLayer& layer, Mesh& mesh);

}  // namespace engine
