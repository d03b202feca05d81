#pragma once

#include "engine/scene/Listed.h"

namespace engine {

// Beside a graphic that darkens the whole window: while its canvas shows, cameras with PostEffects draw the world
// behind it out of focus. The page stands out, and opens faster.
class Veil : public Listed<Veil> {
public:
    static bool IsAnyShown();
};

}  // namespace engine
