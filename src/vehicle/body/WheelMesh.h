#pragma once

#include "engine/shapes/Mesh.h"
#include "vehicle/body/CarBodyDesign.h"

namespace vexa {

// A wheel with its hub at the origin. Its outer side points along x. `detail` 0 is the finest, 2 the plainest.
engine::Mesh MakeWheelMesh(const WheelDesign& design, float radius, float width, int detail);

}  // namespace vexa
