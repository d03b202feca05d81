#pragma once

namespace vexa {

// The platform's back key (escape on a keyboard).
struct BackKey {
    // In this frame, and nobody has taken it.
    static bool WentDown();
    // One press leaves one thing: nobody else hears of it in this frame.
    static void Take();
};

}  // namespace vexa
