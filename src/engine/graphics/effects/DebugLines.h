#pragma once

#include "engine/base/Math.h"

namespace engine {

// Lines in the world for developers, each drawn for one frame and over everything else.
class DebugLines {
public:
    // While this is false, lines cost nothing and nobody sees them.
    static inline bool AreShown = false;

    static void Add(Vector3 from, Vector3 to, Color color);
    // How many lines were added in this frame.
    static int Count();
    // Each frame calls Draw, which draws the lines over the picture, and then Clear.
    static void Draw();
    static void Clear();
};

}  // namespace engine
