#pragma once

#include <vector>

#include "core/UseEngine.h"
#include "engine/scene/Listed.h"

namespace vexa {

// The colours of the dust and clods that tyres throw up from a track's land. They replace the Tints that a ground
// effect brings from its template. An effect without Tints isn't dyed on any track.
class LandTints : public engine::Listed<LandTints> {
public:
    std::vector<Color> Colors;
};

}  // namespace vexa
