#pragma once

#include <memory>

#include "engine/graphics/Texture.h"

namespace vexa {

// What years of racing leave on the asphalt: rubber where the wheels roll, mended patches, seams and cracks. Half
// grey leaves the road as it is. The picture repeats along the road and reaches from kerb to kerb.
std::shared_ptr<engine::Texture> MakeRoadWear();

}  // namespace vexa
