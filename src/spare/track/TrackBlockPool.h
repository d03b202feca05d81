#pragma once

#include <map>
#include <string>
#include <vector>

#include "track/build/GeneratorBase.h"
#include "track/build/TrackBlock.h"

namespace vexa {

// Keeps ready copies of block templates.
class TrackBlockPool : public Component {
public:
    std::vector<Ref<TrackBlockSource>> objectsToPreload;
    std::vector<int> objectsToPreloadTimes;  // copies of each template
    bool hideObjectsInHierarchy = false;
    bool spawnAsChildren = true;
    bool onlyGetInactiveObjects = true;
    bool instantiateIfNeeded = true;
    bool allObjectsLoaded = false;
    std::map<std::string, std::vector<Ref<TrackBlockSource>>> instantiatedObjects;  // by type id
    std::map<std::string, int> poolCursors;

    // The one beside that step of a theme.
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
