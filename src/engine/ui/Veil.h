#pragma once

#include "engine/scene/Listed.h"

namespace engine {

// Beside a graphic that darkens the whole window: while its canvas shows, what cameras with PostEffects see behind it
// is out of focus. That sets a page off, and leaves it the time that it needs to open.
class Veil : public Listed<Veil> {
public:
    static bool IsAnyShown();
};

}  // namespace engine
