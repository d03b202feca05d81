#pragma once

#include <map>
#include <string>
#include <vector>

#include "track/build/GeneratorBase.h"
#include "track/build/TrackBlock.h"

namespace vexa {

// Keeps ready copies of block templates, and hands them out in turn.
class TrackBlockPool : public Component {
public:
    // For the code that fills the pool. The pool itself doesn't look at these four.
    std::vector<Ref<TrackBlockSource>> objectsToPreload;
    std::vector<int> objectsToPreloadTimes;  // copies of each template
    bool hideObjectsInHierarchy = false;
    bool allObjectsLoaded = false;

    bool spawnAsChildren = true;
    bool onlyGetInactiveObjects = true;  // an active copy is in use
    bool instantiateIfNeeded = true;     // makes a further copy when all are in use
    std::map<std::string, std::vector<Ref<TrackBlockSource>>> instantiatedObjects;  // by type id
    std::map<std::string, int> poolCursors;                                         // which copy is next, by type id

    // The pool on the same object as `step`, which is one step of building a track. Null when there is no pool.
    static TrackBlockPool* Of(const GeneratorBase& step) { return step.Owner().Get<TrackBlockPool>(); }

    void PreloadObject(TrackBlockSource& source, int count) { AddObjectToPool(source, count); }
    void AddObjectToPool(TrackBlockSource& source, int count);
    // Null, after a message, when there is none to hand out.
    TrackBlockSource* GetNextObject(const TrackBlockSource& source, bool activateObject);
    void IncreasePoolCursor(const std::string& typeId);

    static void Describe(auto& type) {
        type.Field("objectsToPreload", &TrackBlockPool::objectsToPreload);
        type.Field("objectsToPreloadTimes", &TrackBlockPool::objectsToPreloadTimes);
        type.Field("hideObjectsInHierarchy", &TrackBlockPool::hideObjectsInHierarchy);
        type.Field("spawnAsChildren", &TrackBlockPool::spawnAsChildren);
        type.Field("onlyGetInactiveObjects", &TrackBlockPool::onlyGetInactiveObjects);
        type.Field("instantiateIfNeeded", &TrackBlockPool::instantiateIfNeeded);
    }

private:
    TrackBlockSource* AddCopy(const TrackBlockSource& original);
};

}  // namespace vexa
