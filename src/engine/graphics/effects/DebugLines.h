#pragma once

#include "engine/base/Math.h"

namespace engine {

// Lines in the world for developers, each drawn for one frame and over everything else.
class DebugLines {
public:
    // Off: lines cost nothing. The player never sees them.
    static inline bool AreShown = false;

    static void Add(Vector3 from, Vector3 to, Color color);
    // Since the last frame.
    static int Count();
    // Over the picture; with no line it costs nothing.
    static void Draw();
    static void Clear();
};

}  // namespace engine
