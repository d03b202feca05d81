#pragma once

#include "engine/shapes/Mesh.h"
#include "vehicle/body/CarBodyDesign.h"

namespace vexa {

// A wheel around its hub, its outer side towards x. `detail` 0 is the finest, 2 the plainest.
engine::Mesh MakeWheelMesh(const WheelDesign& design, float radius, float width, int detail);

}  // namespace vexa
