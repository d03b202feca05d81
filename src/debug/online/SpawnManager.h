#pragma once

#include <vector>

#include "core/UseEngine.h"

namespace vexa {

// Knows where the cars of a bare scene start: at the children of its object, in their order.
class SpawnManager : public Component {
public:
    // Null outside of such scenes.
    static SpawnManager* Instance();
    // The place with that index; the last place for every index beyond it.
    Object& GetSpawnPoint(int index) const;
};

}  // namespace vexa
