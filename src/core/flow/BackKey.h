#pragma once

#include <functional>

namespace vexa {

// The platform's back key (escape on a keyboard).
struct BackKey {
    // In this frame, and nobody has taken it.
    static bool WentDown();
    // One press leaves one thing: nobody else hears of it in this frame.
    static void Take();

    // Set by the tutorial, which holds the player on its steps; until then the key leaves no screen.
    static inline std::function<bool()> TutorialAllows;
    static bool MayLeave() { return TutorialAllows && TutorialAllows(); }
};

}  // namespace vexa
