#pragma once

#include <vector>

#include "core/UseEngine.h"
#include "engine/scene/Listed.h"

namespace vexa {

// The colours of what tyres throw up from a track's land. They replace the Tints of ground effects that have some.
class LandTints : public engine::Listed<LandTints> {
public:
    std::vector<Color> Colors;
};

}  // namespace vexa
