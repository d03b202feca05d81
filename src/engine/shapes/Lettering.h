#pragma once

#include <string_view>

#include "engine/shapes/Mesh.h"

namespace engine {

// Block letters as stencils paint them, for boards and for the road: capitals and digits of height 1 in the plane
// z = 0, seen along z, centred over the origin. Other signs leave a gap.
Mesh MakeLettering(std::string_view text);

}  // namespace engine
