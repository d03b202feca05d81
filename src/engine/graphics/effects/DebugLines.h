#pragma once

#include "engine/base/Math.h"

namespace engine {

// Lines in the world for developers, each drawn for one frame and over everything else.
class DebugLines {
public:
    // While this is false, lines cost nothing and nobody sees them.
    static inline bool AreShown = false;

    static void Add(Vector3 from, Vector3 to, Color color);
    // How many lines were added since the last frame.
    static int Count();
    // Draws the lines over the picture; without any it costs nothing.
    static void Draw();
    static void Clear();
};

}  // namespace engine
