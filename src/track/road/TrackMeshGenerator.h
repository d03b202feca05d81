#pragma once

#include <vector>

#include "track/build/GeneratorBase.h"

namespace vexa {

// Merges what stands still into few meshes: the blocks that were modelled ahead, and the scenery.
class TrackMeshGenerator : public GeneratorBase {
public:
    bool DestroyAfterCombine = true;  // destroys the merged blocks, unless they are solid

    void Execute(Track& track) override;
    Routine ExecuteInSteps(Track& track) override;
    // Hides the object and adds it to the lists: the merged mesh will show it.
    void FindRenderers(Object& object, std::vector<Object*>& objectsToCombine, std::vector<Object*>& objectsToDestroy);
    // Moves everything with a body out of the object, so that it stays free to move.
    static void ReParentDynamicObjects(Object& object);

    static void Describe(auto& type) {
        GeneratorBase::Describe(type);
        type.Field("DestroyAfterCombine", &TrackMeshGenerator::DestroyAfterCombine);
    }
};

// Takes the lofts away once their meshes exist, so that none is made anew during a race.
class DestroyShapeComponents : public GeneratorBase {
public:
    void Execute(Track& track) override;
};

}  // namespace vexa
