#include "track/road/ColliderGenerator.h"

#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/Collider.h"
#include "track/build/Track.h"
#include "track/build/TrackBlock.h"

namespace vexa {

static RegisterComponent<ColliderGenerator> registered("ColliderGenerator");

// Makes blocks solid: switches on the colliders of their objects that show a mesh. A preview needs none, for nobody
// drives there.
void ColliderGenerator::Execute(Track& track) {
    if (CreateFor == ObjectMode::Preview) return;
    for (TrackBlock* block : track.TrackBlocks) {
        if (!block) continue;
        for (MeshRenderer* renderer : block->Owner().GetAllInChildren<MeshRenderer>(InactiveToo))
            if (MeshCollider* collider = renderer->Owner().Get<MeshCollider>()) collider->SetEnabled(true);
    }
}

}  // namespace vexa
