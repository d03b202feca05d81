#pragma once

#include "engine/scene/Listed.h"

namespace engine {

// Belongs on the object of a graphic that darkens the whole window. While that object and its canvas are shown,
// cameras with PostEffects draw the world out of focus. So the page stands out, and it opens faster, because a world
// that is out of focus is drawn in half the time.
class Veil : public Listed<Veil> {
public:
    static bool IsAnyShown();
};

}  // namespace engine
