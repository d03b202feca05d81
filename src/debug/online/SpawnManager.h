#pragma once

#include <vector>

#include "core/UseEngine.h"

namespace vexa {

// Knows where cars start in "Game", the developers' bare scene: at the children of its object, in their order.
class SpawnManager : public Component {
public:
    // Null outside of that scene.
    static SpawnManager* Instance();
    // The place with that index; the last place for every index beyond it.
    Object& GetSpawnPoint(int index) const;
};

}  // namespace vexa
