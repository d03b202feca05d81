#pragma once

#include <vector>

#include "track/build/GeneratorBase.h"

namespace vexa {

// Merges ready-made blocks and the scenery, which all stand still, into a few meshes.
class TrackMeshGenerator : public GeneratorBase {
public:
    bool DestroyAfterCombine = true;  // destroys the merged blocks, except those with a collider

    void Execute(Track& track) override;
    Routine ExecuteInSteps(Track& track) override;
    // Hides the object and adds it to those that the merged mesh will show. If it is to be destroyed after that
    // (DestroyAfterCombine), it comes into the second list, too.
    void FindRenderers(Object& object, std::vector<Object*>& objectsToCombine, std::vector<Object*>& objectsToDestroy);
    // Takes things with a physics body out of the object: they must stay free to move.
    static void ReParentDynamicObjects(Object& object);

    static void Describe(auto& type) {
        GeneratorBase::Describe(type);
        type.Field("DestroyAfterCombine", &TrackMeshGenerator::DestroyAfterCombine);
    }
};

// Removes the RoadLoft components once they have made the road's meshes, so that no mesh is made anew during a race.
class DestroyShapeComponents : public GeneratorBase {
public:
    void Execute(Track& track) override;
};

}  // namespace vexa
