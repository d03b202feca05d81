#pragma once

#include "core/UseEngine.h"

namespace vexa {

// The platform's back key (escape on a keyboard).
struct BackKey {
    // The key went down in this frame, and nobody has taken it.
    static bool WentDown(const Component* asker = nullptr);
    // One press leaves one thing: nobody else hears of it in this frame.
    static void Take();
    // For what covers everything else: as long as it is active, only it hears of the key.
    static void Keep(Component& cover);
};

}  // namespace vexa
