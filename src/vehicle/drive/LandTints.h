#pragma once

#include <vector>

#include "core/UseEngine.h"
#include "engine/scene/Listed.h"

namespace vexa {

// The colours of the dust and clods that tyres throw up from a track's land. A ground effect whose Tints aren't empty
// gets these colours instead of its own Tints.
class LandTints : public engine::Listed<LandTints> {
public:
    std::vector<Color> Colors;
};

}  // namespace vexa
