#include "track/road/TrackMeshGenerator.h"

#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "track/build/Track.h"
#include "track/build/TrackBlock.h"
#include "track/road/RoadLoft.h"
#include "track/scenery/SceneryBatch.h"

namespace vexa {

void TrackMeshGenerator::FindRenderers(Object& object, std::vector<Object*>& objectsToCombine,
                                       std::vector<Object*>& objectsToDestroy) {
    MeshRenderer* renderer = object.Get<MeshRenderer>();
    if (!renderer) return Log("No renderer on " + object.Name);
    if (!renderer->GetMesh()) return LogError("MeshFilter has no Mesh in object " + object.Name);
    if (std::ranges::find(objectsToCombine, &object) == objectsToCombine.end()) objectsToCombine.push_back(&object);
    renderer->SetEnabled(false);
    if (DestroyAfterCombine && !object.Get<Collider>()) objectsToDestroy.push_back(&object);
}

// What physics moves stays in the world when its block is destroyed.
void TrackMeshGenerator::ReParentDynamicObjects(Object& object) {
    constexpr bool KeepWorldPlace = true;
    for (Body* body : object.GetAllInChildren<Body>(InactiveToo))
        body->Owner().SetParent(object.Parent(), KeepWorldPlace);
}

// Shows all these objects as one.
static void AddMerged(const std::vector<Object*>& objects, Track& track) {
    auto mesh = std::make_shared<Mesh>();
    for (Object* object : objects) mesh->Append(*object->Get<MeshRenderer>()->GetMesh(), object->World());
    mesh->MergeParts();
    Object& holder = Object::Create("Blocks", track.RootObject);
    holder.SetLayer(Physics::Layer("Track"));
    holder.Add<MeshRenderer>().SetMesh(mesh);
}

// A block is a piece of the road. The mesh of a dynamic block, which is bent along the road's path, is made by a
// RoadLoft. All other blocks stand as the theme has them, and are merged here.
void TrackMeshGenerator::Execute(Track& track) {
    SceneryBatch::Of(track).Finish(track);
    if (CreateFor == ObjectMode::Edit) return;  // in the editor, each block may still change
    std::vector<Object*> toCombine, toDestroy;
    for (TrackBlock* block : track.TrackBlocks) {
        const bool isDynamic = dynamic_cast<DynamicTrackBlock*>(block);
        if (!block || isDynamic) continue;
        ReParentDynamicObjects(block->Owner());  // here "dynamic" means: moved by physics
        FindRenderers(block->Owner(), toCombine, toDestroy);
    }
    if (toCombine.empty()) return;
    AddMerged(toCombine, track);
    Log("combined " + std::to_string(toCombine.size()) + " objects");
    for (Object* object : toDestroy) object->Destroy();
}

Routine TrackMeshGenerator::ExecuteInSteps(Track& track) {
    while (SceneryBatch::Of(track).ShowNext()) co_await NextFrame();
    Execute(track);
}

void DestroyShapeComponents::Execute(Track& track) {
    const auto lofts = track.RootObject->GetAllInChildren<RoadLoft>(InactiveToo);
    Log("Destroying " + std::to_string(lofts.size()) + " lofts");
    for (RoadLoft* loft : lofts) loft->Owner().Remove(*loft);
}

static RegisterComponent<TrackMeshGenerator> registeredCombiner("TrackMeshGenerator");
static RegisterComponent<DestroyShapeComponents> registeredCleaner("DestroyShapeComponents");

}  // namespace vexa
