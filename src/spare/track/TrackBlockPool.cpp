/*
 * Keeps lists of copied blocks by type id and walks each list in a circle with a cursor of its
 * own. AddObjectToPool has to run for a type id before GetNextObject can serve it. The pool keeps
 * no record of loans: unless onlyGetInactiveObjects is off, a copy counts as free while its object
 * is inactive, so users give it back by deactivating it.
 */
#include "spare/track/TrackBlockPool.h"

namespace vexa {

TrackBlockSource* TrackBlockPool::AddCopy(const TrackBlockSource& original) {
    Object& copy = *Clone(original.Owner(), spawnAsChildren ? &Owner() : nullptr);
    auto* source = copy.Get<TrackBlockSource>();
    instantiatedObjects[original.TypeId].push_back(source);
    return source;
}

void TrackBlockPool::AddObjectToPool(TrackBlockSource& source, int count) {
    source.Owner().SetActive(false);  // its copies start hidden, too
    // Another call with the same type id keeps the earlier copies and the cursor, and adds to
    // them.
    instantiatedObjects.try_emplace(source.TypeId);
    poolCursors.try_emplace(source.TypeId, 0);
    for (int i = 0; i < count; ++i) AddCopy(source);
}

void TrackBlockPool::IncreasePoolCursor(const std::string& typeId) {
    int& cursor = poolCursors[typeId];
    // With three copies the cursor runs 0, 1, 2 and then 0 again.
    if (++cursor >= static_cast<int>(instantiatedObjects[typeId].size())) cursor = 0;
}

TrackBlockSource* TrackBlockPool::GetNextObject(const TrackBlockSource& source, bool activateObject) {
    const std::string& id = source.TypeId;
    const auto pool = instantiatedObjects.find(id);
    if (pool == instantiatedObjects.end() || pool->second.empty()) {
        LogError("Object " + source.Name() + " with type id " + id + " hasn't been preloaded");
        return nullptr;
    }
    auto& copies = pool->second;
    const auto takeNext = [&]() -> TrackBlockSource* {
        TrackBlockSource* next = copies[static_cast<std::size_t>(poolCursors[id])];
        IncreasePoolCursor(id);
        return next;
    };
    TrackBlockSource* found = nullptr;
    if (!onlyGetInactiveObjects) {
        found = takeNext();  // it will do even if it is in use
    } else {
        // One round at most, so that the search ends when all copies are in use. The cursor is
        // then back where it began.
        for (std::size_t tried = 0; tried < copies.size() && !found; ++tried) {
            TrackBlockSource* copy = takeNext();
            if (copy && !copy->Owner().IsActive()) found = copy;
        }
        if (!found && !instantiateIfNeeded) {
            LogWarning("No free instance of " + id + ": preload more of them");
            return nullptr;
        }
        if (!found) {
            engine::Log("Made another instance of " + id);
            // All copies shall be alike, but `source` may be another template with the same type id. So `source` is
            // copied only if the first copy has been destroyed.
            found = AddCopy(copies.front() ? *copies.front() : source);
        }
    }
    // A copy that is left inactive still counts as free, so a later call may hand it out again.
    if (found && activateObject) found->Owner().SetActive(true);
    return found;
}

static RegisterComponent<TrackBlockPool> registered("TrackBlockPool");

}  // namespace vexa
