#pragma once

#include <vector>

#include "core/UseEngine.h"
#include "engine/scene/Listed.h"

namespace vexa {

// The colours of the dust and clods that tyres throw up from a track's land. A ground effect that has Tints of its own
// gets these colours instead.
class LandTints : public engine::Listed<LandTints> {
public:
    std::vector<Color> Colors;
};

}  // namespace vexa
