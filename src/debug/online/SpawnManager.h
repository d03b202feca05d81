#pragma once

#include <vector>

#include "core/UseEngine.h"

namespace vexa {

// Knows where cars start in "Game", the developers' bare scene. Each child of this component's object is a starting
// place.
class SpawnManager : public Component {
public:
    // Null outside of that scene.
    static SpawnManager* Instance();
    // The starting place with that index. When there are too few places, it is the last one.
    Object& GetSpawnPoint(int index) const;
};

}  // namespace vexa
