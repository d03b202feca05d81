/*
 * Hands out the children of its object as starting places, by index.
 */
#include "debug/online/SpawnManager.h"

#include <algorithm>

#include "core/values/TheOne.h"

namespace vexa {

static RegisterComponent<SpawnManager> registered("SpawnManager");

SpawnManager* SpawnManager::Instance() { return FindTheOne<SpawnManager>(); }

Object& SpawnManager::GetSpawnPoint(int index) const {
    const std::vector<Object*>& points = Owner().Children();
    // With four children, index 6 gives 3 and -1 gives 0. Without children, `last` is 0 and at()
    // throws.
    const int last = std::max(0, static_cast<int>(points.size()) - 1);
    return *points.at(static_cast<std::size_t>(std::clamp(index, 0, last)));
}

}  // namespace vexa
