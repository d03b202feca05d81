#pragma once

#include <vector>

#include "engine/graphics/DrawList.h"
#include "engine/graphics/FrameValues.h"
#include "engine/graphics/effects/SpriteBatch.h"

namespace engine {

// A mesh or a run of sprites that blends into the picture. Such things are drawn queue by queue, and within a queue
// from far to near.
struct BlendedThing {
    int Queue;
    float Distance;
    const DrawList::Batch* Mesh;  // null for a run of sprites
    SpriteBatch::Run Sprites;
};

// Adds the sun, the particles and the SpriteRenderers, as the camera `eye` sees them.
void AddSprites(const Camera& eye, const FrameValues& values, const Atmosphere& air, SpriteBatch& sprites,
                std::vector<BlendedThing>& blended);

}  // namespace engine
